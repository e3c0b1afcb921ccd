import { once } from 'node:events';
import { connect, type AddressInfo, type Socket } from 'node:net';
import Fastify from 'fastify';
import { expect, it } from 'vitest';
import { endUntakenAnswers } from './untaken-answers';

it('answers that nobody takes make room for later ones', async () => {
  const length = 60_000_000;
  const app = Fastify({ forceCloseConnections: true });
  endUntakenAnswers(app);
  app.get('/', async () => 'x'.repeat(length));
  await app.listen({ port: 0, host: '127.0.0.1' });
  const { port } = app.server.address() as AddressInfo;

  const clients: Socket[] = [];
  while (clients.length < 5) {
    const client = connect(port, '127.0.0.1');
    client.write('GET / HTTP/1.1\r\nHost: library\r\nConnection: close\r\n\r\n');
    await once(client, 'readable');
    clients.push(client);
  }
  const taken = clients.map((client) => {
    let bytes = 0;
    client.on('data', (data) => (bytes += data.length)).on('error', () => undefined);
    client.resume();
    return new Promise((resolve) => client.on('close', () => resolve(bytes > length)));
  });
  expect(await Promise.all(taken)).toEqual([false, false, true, true, true]);
  await app.close();
});
