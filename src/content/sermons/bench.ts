/*
 * Measures how long lists, sermons and searches take with a large module, each beside a floor to
 * compare it with. `measureSermons` writes sample modules to a temporary folder, bundles the
 * service for a page, and starts a host and a browser. The list, the sermon and one search are
 * timed inside the page; the search of the web edition and the bare SQL statement are timed in
 * Node. `middleTime` does the timing on both sides, so it is handed to the page as source text
 * together with `findFirst`.
 */
import { build } from 'esbuild';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import type { Measurement } from '../../../host/bench';
import { DataFolder } from '../../../host/data-folder';
import { startHost } from '../../../host/host';
import { buildMachinePage, openMachinePage } from '../../../host/machine-page';
import { NodeSqlite } from '../../../host/node-sqlite';
import { makeSamples } from '../../../library/samples/make';
import { composedCollection } from '../../../library/samples/sermons/large-collection';
import { startLibrary } from '../../../library/server';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { BackendService } from '../../services/backend';
import { Catalogue } from '../catalogue';
import { ReaderApi } from '../reader-api';
import { sermonKinds } from './sermon-kinds';
import type { SermonModuleDatabase } from './sermon-module';
import type { MessageService } from './sermon-service';
import { OnlineSermons } from './sermon-sources';

/**
 * What the program of `buildService` puts on the page's window, for the functions that run there
 * through `page.evaluate`.
 */
declare global {
  interface Window {
    sermons: MessageService;
    middleTime: typeof middleTime;
    findFirst: typeof findFirst;
  }
}

/** Ids of the modules, which are their numbers of sermons. */
const sizes = [12, 3000];
/**
 * Both searches and the bare statement look for the same word, or their times could not be
 * compared.
 */
const mostFrequentWord = 'the';

/** What a page waits for in a collection of 3,000 sermons with 240,000 paragraphs. */
export async function measureSermons(): Promise<Measurement[]> {
  // Data, pages and the bundled program all lie below this folder, so removing it at the end
  // clears everything.
  const temporary = await mkdtemp(join(tmpdir(), 'reader-bench-'));
  const folder = new DataFolder('desktop', join(temporary, 'data'));
  folder.make();
  const databases = dirname(folder.database('message.db'));
  // The samples are written and their catalogue is closed before the host starts on the folder.
  await installSermons(databases);
  await buildMachinePage(temporary);
  // Lies in the folder that the host serves as its pages, where the script tag below finds it by
  // its bare name.
  await buildService(join(temporary, 'sermons.js'));
  const host = await startHost({ setting: 'desktop', folder, pages: temporary });
  const { browser, page } = await openMachinePage(host.address);
  try {
    await page.addScriptTag({ url: 'sermons.js' });
    // The floor is the same work on the module of 12 sermons, so the distance between the two
    // numbers is what the size costs.
    const compared = async (name: string, wait: (page: Page, id: number) => Promise<number>): Promise<Measurement> => {
      // The first time the page still compiles the program.
      await wait(page, sizes[0]);
      return { name, floor: await wait(page, sizes[0]), value: await wait(page, sizes[1]) };
    };
    // The statement alone, without service, page or network: the floor of both searches.
    const floor = await timeStatement(folder.database(`message${sizes[1]}s.db`));
    return [
      await compared('List of 3,000 sermons, beside 12', timeList),
      await compared('A sermon of 3,000, beside one of 12', timeSermon),
      { name: 'First page of 240,000 hits', floor, value: await timeSearch(page, sizes[1]) },
      { name: 'The same in the web edition', floor, value: await timeOnlineSearch(databases) },
    ];
  } finally {
    // The browser goes before the host it talks to, and the folder last, when the host no longer
    // uses it.
    await browser.close();
    await host.close();
    await rm(temporary, { recursive: true });
  }
}

async function installSermons(folder: string): Promise<void> {
  await makeSamples(folder, sizes.map(composedCollection));
  const catalogue = new Catalogue('message', contentNeeds(folder, ''));
  const db = await catalogue.getDatabase();
  for (const id of sizes) {
    // Each sample also gets a row in the catalogue; its id is its number of sermons, as the file
    // names and the timing functions expect.
    const module = { id, title: `${id} sermons`, language: 'en', lastmodified: '2026-01-01', entries: id };
    await db.transaction((upgrade) => catalogue.writeRow(upgrade, module));
  }
  await db.close();
}

/** A program that gives the page the service of the sermons. */
async function buildService(outfile: string): Promise<void> {
  // The two functions are pasted in as text, so they must not use anything else from this module:
  // a constant from above would be undefined in the page. The imports in the text are resolved
  // from three folders up.
  await build({
    stdin: {
      contents: `
        import { BackendService } from './src/services/backend';
        import { LoggerService } from './src/services/logger';
        import { UserContentService } from './src/services/user-content';
        import { MessageService } from './src/content/sermons/sermon-service';
        const { machine } = window;
        Object.assign(window, { middleTime: ${middleTime}, findFirst: ${findFirst} });
        window.sermons = new MessageService({
          ...machine,
          backendService: new BackendService(machine.runtime),
          loggerService: new LoggerService(machine.log),
          userContentService: new UserContentService(machine.databases),
        });`,
      resolveDir: join(import.meta.dirname, '../../..'),
    },
    bundle: true,
    outfile,
  });
}

/** As the page starts to read it: nothing is kept from before. */
const timeList = (page: Page, id: number) =>
  page.evaluate(async (id) => {
    // Getting the module is not timed. Without `forget` only the first round would read the
    // sermons, and the others would find the kept list.
    const module = await window.sermons.getModule(id);
    return window.middleTime(async () => {
      module.forget();
      await module.getSermons();
    });
  }, id);

const timeSermon = (page: Page, id: number) =>
  page.evaluate(async (id) => {
    const module = await window.sermons.getModule(id);
    // A sermon from the middle of the list: index 6 of 12, or 1500 of 3,000. The sizes must be
    // even for this to be a whole index.
    const sermon = (await module.getSermons())[id / 2];
    return window.middleTime(async () => {
      await module.getReadContentParams(sermon);
      await module.getVerses(sermon);
    });
  }, id);

const timeSearch = (page: Page, id: number) =>
  page.evaluate(
    async ([id, word]) => {
      // The word comes in as an argument, because this function runs in the page and cannot see
      // the constants of this module.
      const module = await window.sermons.getModule(id);
      return window.middleTime(() => window.findFirst(module, word));
    },
    [id, mostFrequentWord] as const,
  );

async function timeOnlineSearch(folder: string): Promise<number> {
  // Port 0 lets the system choose a free port; the address that results is passed on as the online
  // side of the runtime.
  const library = await startLibrary({ port: 0, data: folder });
  try {
    const runtime = { setting: 'web', online: new URL(library.url).host, systemVersion: '', pageHost: '', secure: false } as const; // prettier-ignore
    const api = new ReaderApi(new BackendService(runtime), 'message');
    // The same search as in the page, but with each question going through `ReaderApi` to the
    // library over HTTP.
    const module = await new OnlineSermons(sermonKinds.message, api).getModule(sizes[1]);
    return await middleTime(() => findFirst(module, mostFrequentWord));
  } finally {
    await library.close();
  }
}

/** As many hits as the page of results shows at first. Runs in Node and in the page, as does the next one. */
async function findFirst(module: SermonModuleDatabase, word: string): Promise<void> {
  // The search finds the places of all hits; texts are read for the first 100 only.
  const { results } = await module.searchFulltext(new Set(), word);
  await module.readHits(results.slice(0, 100), new Set(), word);
}

async function timeStatement(file: string): Promise<number> {
  const db = new NodeSqlite(file);
  // The plus sign makes `rank` a plain expression, so SQLite sorts the rows itself instead of
  // having the full-text table deliver them in order.
  const sql = 'SELECT rowid, datetime, id_translation, number, rank FROM paragraphs WHERE text MATCH ? ORDER BY +rank';
  return middleTime(() => db.all(sql, [mostFrequentWord]));
}

/** In ms, of several rounds. */
async function middleTime(work: () => Promise<unknown>): Promise<number> {
  // Returns the median, so that a single slow round does not count: 9, 3, 4, 5, 4, 6, 30 are
  // sorted to 3, 4, 4, 5, 6, 9, 30, and index 3 gives 5. The index has to change along with the
  // number of rounds.
  const rounds: number[] = [];
  for (let round = 0; round < 7; round++) {
    const start = performance.now();
    await work();
    rounds.push(performance.now() - start);
  }
  return rounds.sort((a, b) => a - b)[3];
}
