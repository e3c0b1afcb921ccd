import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { writeAnswer } from '../../src/content/long-answers';
import type { ModuleRecord } from '../../src/content/module-record';
import { answerSermons, answerSermonUpdate } from '../../src/content/sermons/sermon-answers';
import { sermonKinds, type SermonCategory } from '../../src/content/sermons/sermon-kinds';
import { InstalledSermons } from '../../src/content/sermons/sermon-sources';
import { LoggerService } from '../../src/services/logger';
import { SqliteDatabase } from '../../src/services/storage/sqlite';

const address = /^\/(export|ext\/readermobile|ext\/readeronline)\/(message|kor)\/?(.*)$/;

/** The sermons of a folder of module files. */
export function installedSermons(folder: string, category: SermonCategory, records: ModuleRecord[]): InstalledSermons {
  const databases = new FolderDatabases(folder, { readonly: true });
  const open = (id: number, suffix: string) => SqliteDatabase.create(databases, `${category}${id}${suffix}.db`);
  const openFiles = async (id: number) => ({
    module: await open(id, ''),
    content: await open(id, 'c'),
    search: await open(id, 's'),
  });
  const logger = new LoggerService({ error: () => {} });
  return new InstalledSermons(sermonKinds[category], { list: async () => records, openFiles }, logger);
}

/** The online side of the sermons in a folder. `publish` puts those of another folder in their place. */
export async function sermonLibrary(folder: string, records: ModuleRecord[]) {
  const requests: string[] = [];
  const instead: Record<string, unknown> = {};
  let served = { folder, message: installedSermons(folder, 'message', records), kor: installedSermons(folder, 'kor', records) }; // prettier-ignore
  const answer = async (path: string, query: URLSearchParams): Promise<string | Buffer | undefined> => {
    if (path in instead) return JSON.stringify(instead[path]);
    const [, area, category, rest] = address.exec(path) ?? [];
    if (area === 'export') return readFileSync(join(served.folder, `${category}${rest}`));
    const sermons = served[category as SermonCategory];
    const found = await (area === 'ext/readeronline'
      ? answerSermons(sermons, rest, query)
      : answerSermonUpdate(sermons, rest));
    return found === undefined ? undefined : writeAnswer(found);
  };
  const server = createServer((request, response) => {
    requests.push(request.url!);
    const { pathname, searchParams } = new URL(request.url!, 'http://localhost');
    answer(pathname, searchParams).then(
      (body) => response.writeHead(body === undefined ? 404 : 200).end(body),
      (e: unknown) => response.writeHead(500).end(String(e)),
    );
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  afterAll(() => server.close());
  return {
    host: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    /** Answers by path that stand in for the real ones; undefined is none. */
    instead,
    publish(folder: string, records: ModuleRecord[]) {
      served = { folder, message: installedSermons(folder, 'message', records), kor: installedSermons(folder, 'kor', records) }; // prettier-ignore
    },
  };
}
