import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { findBrowser } from '../../host/app-window';

/** Ended with the program, however that ends. */
const running = new Set<ChildProcess>();
process.on('exit', () => running.forEach((browser) => browser.kill()));

const flags = ['--headless=new', '--remote-debugging-port=0', '--window-size=1200,900', '--no-first-run'];
/** Milliseconds in which every page has long started. */
const startTime = 1500;

/**
 * A browser as people have it. One that is driven, as in tests, compiles a page's program anew at every start and notes
 * where each request comes from, which nearly doubles the time until a text can be read. So here nobody listens until a
 * page has started.
 */
export class PlainBrowser {
  private browser!: ChildProcess;
  private port!: string;

  private constructor(
    private readonly profile: string,
    private readonly moreFlags: readonly string[],
  ) {}

  /** One that has never been anywhere. */
  static async start(moreFlags: readonly string[] = []): Promise<PlainBrowser> {
    const browser = new PlainBrowser(await mkdtemp(join(tmpdir(), 'reader-bench-')), moreFlags);
    await browser.launch();
    return browser;
  }

  /** It still knows the pages that it has shown. */
  async restart(): Promise<void> {
    await this.end();
    await this.launch();
  }

  private async launch(): Promise<void> {
    const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
    const all = [...flags, ...this.moreFlags, ...asRoot, `--user-data-dir=${this.profile}`];
    const notice = join(this.profile, 'DevToolsActivePort');
    await rm(notice, { force: true });
    this.browser = spawn(findBrowser(), all, { stdio: 'ignore' });
    running.add(this.browser);
    for (;;) {
      const [port, rest] = (await readFile(notice, 'utf8').catch(() => '')).split('\n');
      this.port = port;
      if (rest) return;
      if (this.browser.exitCode !== null) throw new Error('The browser has ended by itself');
      await wait(50);
    }
  }

  private async end(): Promise<void> {
    const ended = once(this.browser, 'exit');
    this.browser.kill();
    await ended;
    running.delete(this.browser);
  }

  /** Opens a page, and runs work with it when it has started. */
  async visit<T>(address: string, work: (page: PlainPage) => Promise<T>): Promise<T> {
    const { id, webSocketDebuggerUrl } = await this.ask(`new?${encodeURIComponent(address)}`);
    await wait(startTime);
    const socket = new WebSocket(webSocketDebuggerUrl);
    await once(socket, 'open');
    const page = new PlainPage(socket);
    const result = await work(page);
    await page.stopWorkers();
    socket.close();
    await this.ask(`close/${id}`);
    return result;
  }

  async close(): Promise<void> {
    await this.end();
    await rm(this.profile, { recursive: true, maxRetries: 10 });
  }

  private async ask(command: string): Promise<Record<string, string>> {
    const answer = await fetch(`http://127.0.0.1:${this.port}/json/${command}`, { method: 'PUT' });
    return command.startsWith('new') ? ((await answer.json()) as Record<string, string>) : {};
  }
}

export class PlainPage {
  private last = 0;

  constructor(private readonly socket: WebSocket) {}

  /** The function can use nothing but its argument and what the page has. */
  async evaluate<T, A = undefined>(work: (argument: A) => T | Promise<T>, argument?: A): Promise<T> {
    const expression = `(${work})(${JSON.stringify(argument)})`;
    const options = { awaitPromise: true, returnByValue: true };
    const { result, exceptionDetails } = await this.send('Runtime.evaluate', { expression, ...options });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value as T;
  }

  /** Browsers do that half a minute after the last page; until then a new one would share a process that is warm. */
  async stopWorkers(): Promise<void> {
    await this.send('ServiceWorker.enable', {});
    await this.send('ServiceWorker.stopAllWorkers', {});
  }

  /** As on a device with a part of this machine's speed. */
  async slowDown(factor: number): Promise<void> {
    await this.send('Emulation.setCPUThrottlingRate', { rate: factor });
  }

  private async send(method: string, params: object): Promise<any> {
    const id = ++this.last;
    this.socket.send(JSON.stringify({ id, method, params }));
    for (;;) {
      const [data] = (await once(this.socket, 'message')) as [Buffer];
      const answer = JSON.parse(String(data));
      if (answer.error) throw new Error(answer.error.message);
      if (answer.id === id) return answer.result;
    }
  }
}
