/*
 * Serves the books of a folder over HTTP on this machine, answering from the same installed
 * sources and answer functions that the app's code provides. A request is first compared with
 * `instead`, then `answer` picks a file or a query by its path, and the result becomes a status
 * and a body. `served` holds the current books, and `publish` swaps it while the server keeps its
 * address.
 */
import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { answerChanges, answerEntries } from '../../src/content/entries/entry-answers';
import { writeAnswer } from '../../src/content/long-answers';
import type { ModuleRecord } from '../../src/content/module-record';
import { InstalledPoems } from '../../src/content/poems/poems-sources';
import { answerMusicsheet, answerSongs } from '../../src/content/songs/songs-answers';
import { InstalledSongs } from '../../src/content/songs/songs-sources';
import { LoggerService } from '../../src/services/logger';
import { SqliteDatabase } from '../../src/services/storage/sqlite';

/** The songbooks and poem books of a folder of module files. */
export function installedEntries(folder: string, records: ModuleRecord[]) {
  const databases = new FolderDatabases(folder, { readonly: true });
  const shelf = (name: string) => ({
    list: async () => records,
    openFiles: async (id: number) => ({ module: await SqliteDatabase.create(databases, `${name}${id}.db`) }),
    // The sheets lie in a file of their own, `songbooks1m.db` beside `songbooks1.db`; a book
    // without one gives undefined rather than an error.
    openExtraFile: async (id: number) =>
      existsSync(join(folder, `${name}${id}m.db`)) ? SqliteDatabase.create(databases, `${name}${id}m.db`) : undefined,
  });
  const logger = new LoggerService({ error: () => {} });
  return {
    songs: new InstalledSongs(shelf('songbooks'), logger),
    poems: new InstalledPoems(shelf('poembooks'), logger),
  };
}

/**
 * The online side of the books in a folder. `publish` puts those of another folder in their place; its files can still be
 * the old ones.
 */
export async function entryLibrary(folder: string, records: ModuleRecord[]) {
  let served = { files: folder, ...installedEntries(folder, records) };

  async function answer(path: string, query: URLSearchParams): Promise<string | Buffer | undefined> {
    // For `/export/songbooks1.db` the category is `songbooks1` and the rest `.db`, which are
    // joined again for the file name. For `/ext/` paths the rest is what follows the category.
    const [, area, category, rest] = /^\/(export|ext\/\w+)\/(\w+)\/?(.*)$/.exec(path) ?? [];
    if (area === 'export') return readFileSync(join(served.files, `${category}${rest}`));
    // Comes before the choice by category, as `answerSongs` would otherwise get the path of a
    // sheet.
    if (rest.startsWith('musicsheet/')) return answerMusicsheet(served.songs, rest.slice('musicsheet/'.length));
    const entries = category === 'songs' ? served.songs : served.poems;
    const found = await (rest.startsWith('updates/')
      ? answerChanges(entries, rest.slice('updates/'.length))
      : category === 'songs'
        ? answerSongs(served.songs, rest, query)
        : answerEntries(entries, rest, query));
    return found === undefined ? undefined : writeAnswer(found);
  }

  const server = createServer((request, response) => {
    // `library` is declared further down, but its port is not known to a caller before it exists.
    // The compared address includes the query, and the first matching end wins.
    const instead = Object.entries(library.instead).find(([end]) => request.url!.endsWith(end))?.[1];
    if (instead) return void response.writeHead(instead.status).end(instead.body);
    const { pathname, searchParams } = new URL(request.url!, 'http://localhost');
    // An empty or undefined answer becomes 404, and a throw, such as for a file that is not there,
    // becomes 500.
    answer(pathname, searchParams).then(
      (body = '') => response.writeHead(body ? 200 : 404, { 'content-length': Buffer.byteLength(body) }).end(body),
      (e: unknown) => response.writeHead(500).end(String(e)),
    );
  });
  // Port 0 lets the system pick a free one, which `address()` can tell once the server listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  afterAll(() => server.close());
  const library = {
    host: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** What is answered in place of the real answer, by the end of the address. */
    instead: {} as Record<string, { status: number; body?: string }>,
    // Pass the old folder as `files` to list new books while exports still give the old ones.
    publish(folder: string, records: ModuleRecord[], files = folder) {
      served = { files, ...installedEntries(folder, records) };
    },
  };
  return library;
}
