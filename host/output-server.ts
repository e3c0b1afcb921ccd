import { readFile } from 'node:fs/promises';
import { createServer, type Server, type ServerResponse } from 'node:http';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';

const usualPort = 8080;
/** Milliseconds within which every browser that follows asks again, also when an answer is lost on its way. */
const askedWithin = 10_000;

/** What the local network gets while the user presents: one page, and the passage that it shows. Nothing else. */
export class OutputServer {
  private server?: Server;
  /** The page that has started it, and may stop it. */
  private holder?: unknown;
  private text = '';
  private end?: ReturnType<typeof setTimeout>;

  constructor(
    /** The built app. */
    private readonly pages: string,
    private readonly port = usualPort,
  ) {}

  async start(holder: unknown, text: string): Promise<number> {
    if (this.holder !== undefined && this.holder !== holder) {
      throw Object.assign(new Error('Another window presents already'), { code: 'OTHER_WINDOW' });
    }
    clearTimeout(this.end);
    this.server ??= await this.listen();
    this.holder = holder;
    this.text = text;
    return (this.server.address() as { port: number }).port;
  }

  show(holder: unknown, text: string): void {
    if (holder === this.holder) this.text = text;
  }

  /** Whoever follows gets to see that nothing is presented any more; then it ends. */
  stop(holder: unknown): void {
    if (holder !== this.holder) return;
    this.holder = undefined;
    this.text = '';
    this.end = setTimeout(() => this.close(), askedWithin);
  }

  /** The page that has started it is gone, and may come back: the last passage stays where it is shown. */
  leave(holder: unknown): void {
    if (holder !== this.holder) return;
    this.holder = undefined;
    this.close();
  }

  /** Also for the browsers that hold a connection open. */
  private close(): void {
    this.server?.close();
    this.server?.closeAllConnections();
    this.server = undefined;
  }

  private async listen(): Promise<Server> {
    const server = createServer((request, response) => void this.answer(request.url ?? '', response));
    server.on('clientError', (_e, socket) => socket.end('HTTP/1.1 400 Bad Request\r\n\r\n'));
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(this.port, resolve);
    });
    server.on('error', (e) => console.error(String(e)));
    return server;
  }

  private async answer(url: string, response: ServerResponse): Promise<void> {
    const path = url.replace(/[?#].*/, '');
    const put = (status: number, type: string, body: string) =>
      response
        .writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store', 'X-Content-Type-Options': 'nosniff' })
        .end(body);
    if (path === '/check') return void put(200, 'application/json', JSON.stringify({ text: this.text }));
    const page =
      path === '/' && (await readFile(join(this.pages, 'assets/webserver/index.html'), 'utf8').catch(() => undefined));
    if (page) put(200, 'text/html', page);
    else put(404, 'text/html', '<strong>Not found</strong>');
  }
}

/** Where other machines of the local networks reach this one. */
export const networkAddresses = (): string[] =>
  Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
