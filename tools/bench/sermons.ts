/*
 * Times a list, a sermon and a search within a page that holds only the services. A list and a
 * sermon of the large collection have the same task in the small one as their floor. The search
 * has a bare SQL statement instead, which Node.js runs on the large collection's database file.
 * Each setting writes both collections into a folder of its own, and the desktop is done before
 * the web starts.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { NodeSqlite } from '../../host/node-sqlite';
import { makeSamples } from '../../library/samples/make';
import { composedCollection } from '../../library/samples/sermons/large-collection';
import { atMost, timesOrMore, type Figure } from './figure';
import { middleTime } from './in-page/work-times';
import { withServices } from './services-page';

/** Ids of the modules, which are their numbers of sermons. */
const [few, many] = [12, 3000];
const mostFrequentWord = 'the';

/** What a page waits for in a collection of 3,000 sermons with 240,000 paragraphs. */
export async function measureSermons(): Promise<Figure[]> {
  const likeFew = timesOrMore(1.5, 50);
  const desktop = await withServices(
    'desktop',
    async (page, folder): Promise<Figure[]> => {
      // The first time the page still compiles the program.
      await timeList(page, few);
      await timeSermon(page, few);
      return [
        { what: 'List of 3,000 sermons, beside one of 12', floor: await timeList(page, few), ours: await timeList(page, many), aim: likeFew }, // prettier-ignore
        { what: 'A sermon of 3,000, beside one of 12', floor: await timeSermon(page, few), ours: await timeSermon(page, many), aim: likeFew }, // prettier-ignore
        { what: 'First page of 240,000 hits, desktop', floor: await timeStatement(folder), ours: await timeSearch(page), aim: atMost(1000) }, // prettier-ignore
      ];
    },
    writeCollections,
  );
  const web = await withServices(
    'web',
    async (page, folder): Promise<Figure[]> => [
      { what: 'First page of 240,000 hits, web', floor: await timeStatement(folder), ours: await timeSearch(page), aim: atMost(1000) }, // prettier-ignore
    ],
    writeCollections,
  );
  return [...desktop, ...web];
}

const writeCollections = (folder: string) => makeSamples(folder, [few, many].map(composedCollection));

/** As the page starts to read it: nothing is kept from before. */
const timeList = (page: Page, id: number) =>
  page.evaluate(async (id) => {
    const module = await window.services.sermons.getModule(id);
    return window.services.middleTime(async () => {
      // This belongs to the timed work: done once before it, later rounds would find the list that
      // the first one had read.
      module.forget();
      await module.getSermons();
    });
  }, id);

const timeSermon = (page: Page, id: number) =>
  page.evaluate(async (id) => {
    const module = await window.services.sermons.getModule(id);
    // Read before the timing starts, so the list doesn't count. Half the id is the middle of the
    // list, index 6 of 12 or 1500 of 3,000; an odd id would find nothing.
    const sermon = (await module.getSermons())[id / 2];
    return window.services.middleTime(async () => {
      await module.getReadContentParams(sermon);
      await module.getVerses(sermon);
    });
  }, id);

/**
 * The function runs in the page, where the constants above don't exist, so the id and the word are
 * passed as arguments.
 */
const timeSearch = (page: Page) =>
  page.evaluate(
    async ([id, word]) => {
      const module = await window.services.sermons.getModule(id);
      return window.services.middleTime(() => window.services.search(module, word, []));
    },
    [many, mostFrequentWord] as const,
  );

async function timeStatement(folder: string): Promise<number> {
  const db = new NodeSqlite(join(folder, `message${many}s.db`));
  // The plus makes the order an expression, so that SQLite sorts all hits itself instead of asking
  // the table for them by rank.
  const sql = 'SELECT rowid, datetime, id_translation, number, rank FROM paragraphs WHERE text MATCH ? ORDER BY +rank';
  const time = await middleTime(() => db.all(sql, [mostFrequentWord]));
  await db.close();
  return time;
}
