import send from '@fastify/send';
import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, relative } from 'node:path';
import { pipeline } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import { filesAddress, hostAddress } from '../src/platform/host/contract';
import type { DataFolder } from './data-folder';

const online = 'http: https:';
const contentSecurityPolicy = [
  "default-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  `connect-src 'self' ${online} ws: wss:`,
  `img-src 'self' data: blob: ${online}`,
  `media-src 'self' data: blob: ${online}`,
  "font-src 'self' data:",
  "object-src 'none'",
  "base-uri 'self'",
  "frame-ancestors 'none'",
].join('; ');

const safety = {
  'Content-Security-Policy': contentSecurityPolicy,
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
  // Each run has its own address, so whatever a browser kept would never be asked for again.
  'Cache-Control': 'no-store',
};

export interface PageServerOptions {
  port: number;
  /** The built app. */
  pages: string;
  folder: DataFolder;
  /** What goes into the head of the start page, each time it is asked for. */
  markup: () => string;
  connected: (socket: WebSocket) => void;
}

export interface PageServer {
  /** Begins with the run's secret; whoever doesn't know it gets nothing. */
  address: string;
  close(): Promise<void>;
}

export async function servePages({ port, pages, folder, markup, connected }: PageServerOptions): Promise<PageServer> {
  const secret = `/${randomBytes(18).toString('base64url')}/`;
  const server = createServer((request, response) => {
    answer(request, response).catch((e: unknown) => {
      console.error(String(e));
      response.writeHead(404).end();
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  const ownHost = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  const origin = `http://${ownHost}`;

  /** The path behind the secret, or nothing for anybody but the app's own page. */
  function pathOf({ url = '', headers }: IncomingMessage): string | undefined {
    const own = headers.host === ownHost && [undefined, origin].includes(headers.origin);
    return own && url.startsWith(secret) ? url.slice(secret.length).replace(/[?#].*/, '') : undefined;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const path = pathOf(request);
    if (path === undefined) return void response.writeHead(404).end();

    for (const [name, value] of Object.entries(safety)) response.setHeader(name, value);
    if (path === '') {
      const page = await readFile(join(pages, 'index.html'), 'utf8');
      response.setHeader('Content-Type', 'text/html; charset=utf-8');
      return void response.end(page.replace(/<head[^>]*>/i, (head) => head + markup()));
    }
    const { statusCode, headers, stream } = path.startsWith(filesAddress)
      ? await sendFrom(folder.root, ownFile(path.slice(filesAddress.length)), request)
      : await sendFrom(pages, path, request);
    response.writeHead(statusCode, headers);
    // Players break off whenever the user seeks.
    pipeline(stream, response, () => undefined);
  }

  const ownFile = (path: string) => encodeURI(relative(folder.root, folder.file(decodeURIComponent(path))));

  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, socket, head) => {
    // A page may go at any moment.
    socket.on('error', () => undefined);
    if (request.headers.origin === origin && pathOf(request) === hostAddress) {
      sockets.handleUpgrade(request, socket, head, connected);
    } else socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
  });

  return {
    address: origin + secret,
    async close() {
      for (const socket of sockets.clients) socket.terminate();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}

const sendFrom = (root: string, path: string, request: IncomingMessage) =>
  send(request, path, { root, index: false, dotfiles: 'ignore', cacheControl: false });
