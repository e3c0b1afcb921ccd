import send from '@fastify/send';
import { createHash, randomBytes } from 'node:crypto';
import { createWriteStream, writeFileSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { dirname, join, relative } from 'node:path';
import { pipeline } from 'node:stream';
import { pipeline as writing } from 'node:stream/promises';
import { WebSocketServer, type WebSocket } from 'ws';
import { unfinished } from '../src/platform/files';
import { diskFull, filesAddress, hostAddress } from '../src/platform/host/contract';
import { moveFile, removeFile } from './app-files';
import type { DataFolder } from './data-folder';
import { listen } from './listen';

/** The files of the program itself, which hold nothing of the user. Their address doesn't change from run to run. */
const programAddress = '/program/';
/** The build names them after what is in them. */
const programFile = String.raw`[\w-]+-[\w-]{8}\.(?:js|css)`;

const safety = {
  // The start page has a policy of its own, beside this one.
  'Content-Security-Policy': "object-src 'none'; frame-ancestors 'none'",
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
  'Cross-Origin-Resource-Policy': 'same-origin',
};

export interface PageServerOptions {
  /** The one of the last run or any free one, when it isn't given. */
  port?: number;
  /** The built app, which an update may replace. */
  pages: () => string;
  /** Where a file of the program lies, also of the version that an open window still runs. */
  folderOf: (program: string) => string;
  folder: DataFolder;
  /** What goes into the head of the start page, each time it is asked for. */
  markup: () => string;
  connected: (socket: WebSocket) => void;
}

export interface PageServer {
  /** Begins with the run's secret; whoever doesn't know it gets nothing but the program's files. */
  address: string;
  close(): Promise<void>;
}

export async function servePages({
  port,
  pages,
  folderOf,
  folder,
  markup,
  connected,
}: PageServerOptions): Promise<PageServer> {
  const secret = `/${randomBytes(18).toString('base64url')}/`;
  const server = createServer((request, response) => {
    answer(request, response).catch((e: unknown) => {
      console.error(String(e));
      response.writeHead(404).end();
    });
  });
  const lastPort = join(folder.own, 'port');
  const ownPort = await listen(server, lastPort, port);
  const ownHost = `127.0.0.1:${ownPort}`;
  const origin = `http://${ownHost}`;

  /** The path behind an address of this server, or nothing for anybody but the app's own page. */
  function pathBehind(start: string, { url = '', headers }: IncomingMessage): string | undefined {
    const own = headers.host === ownHost && [undefined, origin].includes(headers.origin);
    return own && url.startsWith(start) ? url.slice(start.length).replace(/[?#].*/, '') : undefined;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const path = pathBehind(secret, request);
    const program = pathBehind(programAddress, request)?.match(`^${programFile}$`)?.[0];
    if (path === undefined && !program) return void response.writeHead(404).end();

    for (const [name, value] of Object.entries(safety)) response.setHeader(name, value);
    response.setHeader('Cache-Control', 'no-store');
    if (request.method === 'PUT') {
      if (!path?.startsWith(filesAddress)) return void response.writeHead(405).end();
      const file = folder.file(decodeURIComponent(path.slice(filesAddress.length)));
      return void response.writeHead(await received(request, file)).end();
    }
    if (path === '') {
      const page = await readFile(join(pages(), 'index.html'), 'utf8');
      response.setHeader('Content-Type', 'text/html; charset=utf-8');
      return void response.end(startPage(page, markup()));
    }
    const { statusCode, headers, stream } = path?.startsWith(filesAddress)
      ? await sendFrom(folder.root, ownFile(path.slice(filesAddress.length)), request)
      : await sendFrom(program ? folderOf(program) : pages(), program ?? path!, request);
    if (program && statusCode < 400) response.setHeader('Cache-Control', 'max-age=31536000, immutable');
    response.writeHead(statusCode, headers);
    // Players break off whenever the user seeks.
    pipeline(stream, response, () => undefined);
  }

  const ownFile = (path: string) => encodeURI(relative(folder.root, folder.file(decodeURIComponent(path))));

  let shown = false;
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, socket, head) => {
    // A page may go at any moment.
    socket.on('error', () => undefined);
    if (request.headers.origin === origin && pathBehind(secret, request) === hostAddress) {
      shown = true;
      sockets.handleUpgrade(request, socket, head, connected);
    } else socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
  });

  return {
    address: origin + secret,
    async close() {
      for (const socket of sockets.clients) socket.terminate();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      if (shown) writeFileSync(lastPort, String(ownPort));
    },
  };
}

/** Puts what the page sends in the place of the file, and gives the status of the answer. */
async function received(request: IncomingMessage, file: string): Promise<number> {
  const beside = file + unfinished;
  try {
    await mkdir(dirname(file), { recursive: true });
    await writing(request, createWriteStream(beside, { flush: true }));
    await moveFile(beside, file);
    return 204;
  } catch (e) {
    console.error(`${file} wasn't written: ${e}`);
    await removeFile(beside);
    return (e as NodeJS.ErrnoException).code === 'ENOSPC' ? diskFull : 500;
  }
}

const startPage = (page: string, markup: string): string => {
  const moved = page
    .replaceAll(new RegExp(`(src|href)="(${programFile})"`, 'g'), `$1="${programAddress}$2"`)
    .replaceAll(new RegExp(`"\\./(${programFile})":`, 'g'), `"${programAddress}$1":`);
  // The page's policy names its one inline script, the list of the files' digests.
  const list = (text: string) => /<script type="importmap">(.*?)<\/script>/.exec(text)?.[1] ?? '';
  const digest = (text: string) => createHash('sha256').update(text).digest('base64');
  return moved.replace(digest(list(page)), digest(list(moved))).replace(/<head[^>]*>/i, (head) => head + markup);
};

const sendFrom = (root: string, path: string, request: IncomingMessage) =>
  send(request, path, { root, index: false, dotfiles: 'ignore', cacheControl: false });
