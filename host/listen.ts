import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/**
 * Answers the port on which the server listens, for this machine only. Without a wish it is the one of the last run,
 * which a file tells, as long as nobody else has it: browsers keep a compiled program by its address.
 */
export async function listen(server: Server, lastPort: string, wish?: number): Promise<number> {
  const last = existsSync(lastPort) ? Number(readFileSync(lastPort, 'utf8')) : 0;
  if (wish !== undefined) await listenOn(server, wish);
  else await listenOn(server, last).catch(() => listenOn(server, 0));
  const { port } = server.address() as AddressInfo;
  if (port !== last) writeFileSync(lastPort, String(port));
  return port;
}

const listenOn = (server: Server, port: number) =>
  new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => {
      server.off('error', reject);
      resolve();
    });
  });
