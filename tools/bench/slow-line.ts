import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { Served } from './serving';

/** A usual line at home: ms to the server and back, and bits in a ms. */
const roundTrip = 60;
const speed = 10_000;

/** What is served on this machine, reached as over such a line. */
export async function overSlowLine(served: Served): Promise<Served> {
  const { port, hostname, pathname } = new URL(served.address);
  const open = new Set<Socket>();
  let free = 0;
  const line = createServer((browser) => {
    const server = connect(Number(port), hostname);
    // To connect takes a way there and back of its own.
    const connected = performance.now() + roundTrip;
    pass(browser, server, () => Math.max(connected, performance.now()));
    // All connections share the line.
    pass(server, browser, (size) => (free = Math.max(free, performance.now()) + (size * 8) / speed));
  });

  /** `sent` tells when the last of so many bytes has left. */
  function pass(from: Socket, to: Socket, sent: (size: number) => number): void {
    let last = Promise.resolve();
    const later = (size: number, step: () => void) => {
      const due = sent(size) + roundTrip / 2;
      last = last.then(async () => {
        await wait(due - performance.now());
        step();
      });
    };
    open.add(from);
    from.on('data', (data) => later(data.length, () => to.write(data)));
    from.on('end', () => later(0, () => to.end()));
    // A browser breaks off what it doesn't need any more.
    from.on('error', () => to.destroy());
    from.on('close', () => open.delete(from));
  }

  await once(line.listen(0, '127.0.0.1'), 'listening');
  return {
    ...served,
    address: `http://127.0.0.1:${(line.address() as AddressInfo).port}${pathname}`,
    async close() {
      line.close();
      for (const socket of open) socket.destroy();
      await served.close();
    },
  };
}
