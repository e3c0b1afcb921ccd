import { existsSync, readFileSync, rmSync } from 'node:fs';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/**
 * Listens for this machine only and answers the port. Without a wish it is the one that a file tells, as long as nobody
 * else has it: browsers keep a compiled program by its address. The file is gone from then on. Who has seen the app run
 * and end well writes it again; after a kill, others may have answered the window on the old port.
 */
export async function listen(server: Server, lastPort: string, wish?: number): Promise<number> {
  const last = existsSync(lastPort) ? Number(readFileSync(lastPort, 'utf8')) : 0;
  rmSync(lastPort, { force: true });
  if (wish !== undefined) await listenOn(server, wish);
  else await listenOn(server, last).catch(() => listenOn(server, 0));
  return (server.address() as AddressInfo).port;
}

const listenOn = (server: Server, port: number) =>
  new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => {
      server.off('error', reject);
      resolve();
    });
  });
