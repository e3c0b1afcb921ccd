import { WebSocket } from 'ws';
import { HostConnection } from '../../src/platform/host/connection';
import { hostAddress } from '../../src/platform/host/contract';
import { HostDatabases } from '../../src/platform/host/databases';
import { HostFiles } from '../../src/platform/host/files';
import { HostValues } from '../../src/platform/host/values';

const sockets = new Map<string, WebSocket>();
const closedPages = new Set<string>();

/** As a browser's: it names the page's origin. */
function PageSocket(address: string): WebSocket {
  if (closedPages.has(address)) throw new Error('The page is closed');
  const socket = new WebSocket(address, { origin: new URL(address).origin.replace('ws', 'http') });
  sockets.set(address, socket);
  return socket;
}
Object.assign(globalThis, { WebSocket: Object.assign(PageSocket, { OPEN: WebSocket.OPEN }) });

/** The page's side of a running host, without a browser. */
export async function connectPage(pageAddress: string) {
  const address = pageAddress.replace('http', 'ws') + hostAddress;
  closedPages.delete(address);
  const host = new HostConnection(address);
  await host.socket();
  const socket = sockets.get(address)!;
  return {
    host,
    values: new HostValues(host),
    databases: new HostDatabases(host),
    files: new HostFiles(host, pageAddress),
    /** The page comes back after a second. */
    loseSocket: () => socket.terminate(),
    /** What was called before still goes out, as from a browser's page. */
    async close() {
      closedPages.add(address);
      await new Promise((resolve) => setTimeout(resolve));
      socket.close();
    },
  };
}
