import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { type WebSocket, WebSocketServer } from 'ws';
import { relayToken } from '../src/services/presenter/relay';

/** One presenter's public page. */
interface Presentation {
  html: string;
  viewers: Set<ServerResponse>;
  /** A lost connection may end after the next one has begun. */
  presenters: Set<WebSocket>;
  /** When the last of them ended; the presenter and the viewers may come back. */
  leftAt: number;
}

const path = '/readerserver/';
const largestText = 2 ** 20; // bytes
const keptFor = 12 * 3600_000; // ms
/** Both sides take a connection that is silent for longer as dead. */
const heartbeat = 10_000; // ms

const shown = (html: string) => `data: ${JSON.stringify(html)}\n\n`;

/** A browser that has fallen asleep takes nothing; it asks again when it wakes. */
function tell(viewer: ServerResponse, event: string): void {
  if (viewer.writableLength > largestText) viewer.destroy();
  else viewer.write(event);
}

/** Hands what an app presents to everyone who has opened its page. */
export function serveRelay(app: FastifyInstance, pages: string): void {
  const presentations = new Map<string, Presentation>();
  const sockets = new WebSocketServer({ noServer: true, maxPayload: largestText });

  app.server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => undefined);
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://relay');
    const refuse = (status: string) => void socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`);
    if (pathname !== `${path}host`) return refuse('404 Not Found');
    const token = searchParams.get('access_token') ?? '';
    void relayToken(searchParams.get('time') ?? '').then((expected) => {
      if (token !== expected) return refuse('403 Forbidden');
      sockets.handleUpgrade(request, socket, head, (presenter) => {
        // The same for every connection of one presentation, and no way back to the token.
        const id = createHash('sha256').update(token).digest('base64url').slice(0, 12).replace(/[-_]/g, 'x');
        const presentation = presentations.get(id) ?? {
          html: '',
          viewers: new Set(),
          presenters: new Set(),
          leftAt: 0,
        };
        presentations.set(id, presentation);
        presentation.presenters.add(presenter);
        presenter.on('error', (e) => console.error(String(e)));
        presenter.on('message', (data: Buffer, binary) => {
          if (binary) return;
          presentation.html = data.toString();
          for (const viewer of presentation.viewers) tell(viewer, shown(presentation.html));
        });
        presenter.on('close', () => {
          presentation.presenters.delete(presenter);
          presentation.leftAt = Date.now();
        });
        presenter.send(id);
      });
    });
  });

  app.get<{ Params: { id: string } }>(`${path}:id`, async ({ params: { id } }, reply) => {
    if (!presentations.has(id)) return reply.code(404).type('text/html').send('<strong>Not found</strong>');
    const page = await readFile(join(pages, 'assets/webserver/index.html'), 'utf8');
    void reply.header('cache-control', 'no-store').type('text/html');
    return page.replace('<html', `<html data-events="${id}/events"`);
  });

  app.get<{ Params: { id: string } }>(`${path}:id/events`, (request, reply) => {
    const presentation = presentations.get(request.params.id);
    if (!presentation) return void reply.code(404).send();
    reply.hijack();
    const viewer = reply.raw;
    viewer.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
    viewer.write(`retry: 500\n\n${shown(presentation.html)}`);
    presentation.viewers.add(viewer);
    viewer.on('close', () => presentation.viewers.delete(viewer));
  });

  const timer = setInterval(() => {
    for (const [id, { viewers, presenters, leftAt }] of presentations) {
      for (const viewer of viewers) tell(viewer, 'event: pulse\ndata:\n\n');
      for (const presenter of presenters) presenter.send(id);
      if (!presenters.size && !viewers.size && Date.now() - leftAt > keptFor) presentations.delete(id);
    }
  }, heartbeat);
  app.addHook('preClose', async () => {
    clearInterval(timer);
    for (const presenter of sockets.clients) presenter.terminate();
  });
}
