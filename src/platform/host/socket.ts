/*
 * Opens a WebSocket and makes two-way calls over it with birpc. Queries and downloads carry a call
 * number, under which the pieces and the progress that arrive meanwhile find their callback. When
 * the socket closes, the waiting calls are rejected and `lost` settles; nothing here opens it
 * again.
 */
import { createBirpc } from 'birpc';
import type { DownloadProgress } from '../files';
import { deserialize, serialize, type HostCalls, type PageCalls, type RowPiece } from './contract';

/** One socket to the process behind the window. Connections opened through it end with it. */
export interface HostSocket {
  readonly calls: HostCalls;
  /** Settles when the socket is lost; every call that waits, and every later one, fails. */
  readonly lost: Promise<void>;
  /** Runs a query whose pieces go to `take` in their order, the last one included. */
  query(connection: number, sql: string, params: unknown[], take: (...piece: RowPiece) => void): Promise<void>;
  download(address: string, path: string, progress?: DownloadProgress): Promise<void>;
}

export function openSocket(address: string, valueChanged: PageCalls['valueChanged']): Promise<HostSocket> {
  const socket = new WebSocket(address);
  const rows = new Map<number, (...piece: RowPiece) => void>();
  const progress = new Map<number, DownloadProgress>();
  // Queries and downloads count together, from 1, so no number is used twice on one socket.
  let lastCall = 0;

  const calls = createBirpc<HostCalls, PageCalls>(
    {
      // A piece for a call that has already ended finds no callback and is dropped.
      rows: (call, ...piece) => rows.get(call)?.(...piece),
      progress: (call, received, total, piece) => progress.get(call)?.(received, total ?? undefined, piece),
      valueChanged,
    },
    {
      post: (text: string) => {
        // Fails before anything is sent, so this error lacks the `sent` mark that calls cut off by
        // the closing get.
        if (socket.readyState !== socket.OPEN) throw connectionLost();
        socket.send(text);
      },
      on: (receive) => {
        socket.onmessage = ({ data }) => receive(data);
      },
      serialize,
      deserialize,
      timeout: -1,
    },
  );

  const lost = new Promise<void>((resolve) => {
    socket.onclose = () => {
      // `sent` tells that the call went out and only its answer is missing: the process may have
      // carried it out. HostValues doesn't save such a value again.
      void calls.$rejectPendingCalls(({ reject }) => reject(Object.assign(connectionLost(), { sent: true })));
      resolve();
    };
  });

  return new Promise((resolve, reject) => {
    // After the opening this does nothing more, since the promise is already settled; a later loss
    // shows through `onclose`.
    socket.onerror = () => reject(connectionLost());
    socket.onopen = () =>
      resolve({
        calls,
        lost,
        async query(connection, sql, params, take) {
          const call = ++lastCall;
          rows.set(call, take);
          try {
            // The last piece is the answer itself, so it is handed over here, after those that
            // came through `rows`.
            take(...(await calls.queryRows(connection, call, sql, params)));
          } finally {
            rows.delete(call);
          }
        },
        async download(from, path, received) {
          const call = ++lastCall;
          if (received) progress.set(call, received);
          try {
            await calls.downloadFile(call, from, path);
          } finally {
            // Also after a failure, or the callback would stay in the map as long as the socket's
            // handlers do.
            progress.delete(call);
          }
        },
      });
  });
}

export const connectionLost = () => new Error('The connection to the process behind the window is lost');
