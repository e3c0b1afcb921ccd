import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { LastingSocket } from './lasting-socket';

Object.assign(globalThis, { WebSocket });
afterEach(() => vi.useRealTimers());

test('a connection that is there stays, however long nobody says a word', async () => {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
  await once(server, 'listening');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const events = { opened: vi.fn(), received: vi.fn(), failed: vi.fn() };
  const socket = new LastingSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`, events);
  const [other] = (await once(server, 'connection')) as [WebSocket];
  await expect.poll(() => events.opened).toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(3600_000);
  other.send('still here');
  await expect.poll(() => events.received).toHaveBeenCalledWith('still here');
  expect(events.opened).toHaveBeenCalledTimes(1);
  expect(events.failed).not.toHaveBeenCalled();
  socket.close();
  server.close();
});
