/*
 * Connects one page to the host: calls from its socket are handed to the databases, files, stored
 * values, output and updates, and notices go back over the same socket as events. Each page has
 * its own database connections and abort signal, while the facilities are shared by all pages.
 * That sharing lets a changed value reach the other pages and lets a file move make every page
 * release the file. Paths from the page go through the data folder before use. When the socket
 * closes, everything held in its name is released.
 */
import { createBirpc, type BirpcReturn } from 'birpc';
import type { WebSocket } from 'ws';
import type { DownloadProgress } from '../src/platform/files';
import { deserialize, serialize, type HostCalls, type PageCalls } from '../src/platform/host/contract';
import { fileExists, isDatabase, moveFile, removeFile } from './app-files';
import type { DataFolder } from './data-folder';
import { downloadFileDesktop } from './download';
import type { KeepAwake } from './keep-awake';
import type { LogFile } from './log-file';
import { networkAddresses, type OutputServer } from './output-server';
import { PageDatabases } from './page-databases';
import type { StoredValuesFile } from './stored-values';
import { openPackage } from './system-browser';
import type { Updates } from './updates';
import { openAddress } from './system-browser';

const progressEvery = 100; // ms

export interface Facilities {
  folder: DataFolder;
  values: StoredValuesFile;
  log: LogFile;
  awake: KeepAwake;
  output: OutputServer;
  updates: Updates;
  /** Of all pages. */
  openDatabases: Set<PageDatabases>;
  /** Those that are open, each with a copy of the stored values. */
  pages: Set<BirpcReturn<PageCalls, HostCalls>>;
}

/**
 * Answers one page. What it holds (connections, downloads, the machine's wakefulness) ends with its socket. Settles when
 * all is stored that the page has changed.
 */
export function answerPage(
  socket: WebSocket,
  { folder, values, log, awake, output, updates, openDatabases, pages }: Facilities,
): Promise<void> {
  // Belongs to this page alone, but is listed with the others, so that a move asked for by any
  // page can reach it.
  const databases = new PageDatabases(folder);
  openDatabases.add(databases);
  const left = new AbortController();

  const page = createBirpc<PageCalls, HostCalls>(
    {
      openDatabase: (name) => databases.open(name),
      closeDatabase: (connection) => databases.close(connection),
      deleteDatabase: (name) => databases.delete(name),
      copyDatabase: (name, copy) => databases.copy(name, copy),
      async queryRows(connection, call, sql, params) {
        const sent: Promise<void>[] = [];
        // Rows leave as events while the query is still running; the call number tells the page
        // which query they belong to.
        const last = await databases.rows(connection, sql, params, (...piece) =>
          sent.push(page.rows.asEvent(call, ...piece)),
        );
        // The answer goes out after the pieces have been sent, so the page doesn't take the query
        // for finished before it has its rows.
        await Promise.all(sent);
        return last;
      },
      runStatements: (connection, statements) => databases.run(connection, statements),

      setValue: (key, value) => {
        // The page that made the change is left out, as it has the value already. The others are
        // told without waiting for them or for the storing.
        for (const other of pages) if (other !== page) void other.valueChanged.asEvent(key, value);
        return values.set(key, value);
      },

      fileExists: async (path) => fileExists(folder.file(path)),
      removeFile: async (path) => removeFile(folder.file(path)),
      async moveFile(...paths) {
        const [from, to] = paths.map((path) => folder.file(path));
        // The callback goes through the databases of all pages, this one included, as any of them
        // may have either path open.
        await moveFile(from, to, () => openDatabases.forEach((window) => window.letGo([from, to])));
      },
      fileIsDatabase: async (path) => isDatabase(folder.file(path)),
      downloadFile: (call, address, path) =>
        downloadFileDesktop(
          address,
          folder.file(path),
          seldom((received, total, piece) => void page.progress.asEvent(call, received, total ?? null, piece)),
          left.signal,
        ),

      logError: async (text) => log.error(text),
      // The socket serves as the name of the holder, here and for the output. It is the same
      // object that the close handler below uses to release both.
      keepAwake: async (on) => awake.set(socket, on),
      openAddress: async (address) => openAddress(address),

      startOutput: (html) => output.start(socket, html),
      showOutput: async (html) => output.show(socket, html),
      stopOutput: async () => output.stop(socket),
      networkAddresses: async () => networkAddresses(),

      checkForUpdates: async () => (await updates.check()) ?? null,
      downloadUpdate: () => updates.download(),
      installUpdate: () => updates.install(),
      installPackage: (path) => openPackage(folder.file(path)),
    },
    {
      post: (text: string) => socket.send(text),
      on: (receive) => socket.on('message', (data: Buffer) => receive(data.toString())),
      serialize,
      deserialize,
      timeout: -1,
      // An answer that can't be written goes back as a failure; thrown, it would end the process.
      onGeneralError: () => true,
    },
  );

  // Nothing is awaited between joining the set and sending the known values, so no change by
  // another page can fall in between and be missed.
  pages.add(page);
  // One whose connection was lost for a while has missed what others have changed.
  for (const [key, value] of values.known()) void page.valueChanged.asEvent(key, value);
  // An "error" event without a listener would be thrown and could end the process for all pages.
  socket.on('error', (e) => log.error(String(e)));
  return new Promise((stored) =>
    socket.on('close', () => {
      // Leaves both sets first, so that no value or file move is passed on to a page that is gone.
      pages.delete(page);
      openDatabases.delete(databases);
      left.abort();
      awake.set(socket, false);
      output.leave(socket);
      // Settles only when closeAll has, and a failure there is logged rather than passed on, so
      // whoever waits for this page gets no rejection.
      stored(databases.closeAll().catch((e: unknown) => log.error(String(e))));
    }),
  );
}

/** A notice for each piece that arrives would drown the page. */
function seldom(tell: DownloadProgress): DownloadProgress {
  // At 0 the first notice goes out at once. If pieces of 10 and 20 then arrive within 100 ms, they
  // are only added up, and a piece of 5 after that time is told as 35. The piece that completes a
  // known total is told without delay.
  let last = 0;
  let untold = 0;
  return (received, total, piece) => {
    untold += piece;
    if (received !== total && Date.now() - last < progressEvery) return;
    tell(received, total, untold);
    last = Date.now();
    untold = 0;
  };
}
