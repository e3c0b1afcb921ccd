/*
 * Measures reading a chapter and searching a Bible through the app's services in a page. On the
 * desktop, bare statements on the same kind of data give the floor, run directly on the database
 * file in the folder that the page is served with. The web edition has no such floor and is held
 * to fixed limits, among them the number of requests for a chapter.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { NodeSqlite } from '../../host/node-sqlite';
import { fulltextQuery, type SearchFlag } from '../../src/services/search-text';
import { atMost, more, timesOrMore, type Figure } from './figure';
import { middleTime } from './in-page/work-times';
import { withServices } from './services-page';

interface Search {
  name: string;
  text: string;
  flags: SearchFlag[];
}
/**
 * Has a name of its own because it also serves for the longest pause and for the web edition.
 */
const mostFrequent: Search = { name: 'the most frequent word', text: 'the', flags: [] };
const searches: Search[] = [
  { name: 'a rare word', text: 'apothecary', flags: [] },
  { name: 'two words', text: 'faith hope', flags: [] },
  { name: 'a phrase', text: 'in the beginning', flags: ['E'] },
  mostFrequent,
];

/** What the services answer in a page, beside the bare statements. */
export async function measureBibles(): Promise<Figure[]> {
  const desktop = await withServices('desktop', async (page, folder) => {
    const db = new NodeSqlite(join(folder, 'bible1.db'));
    const figures: Figure[] = [
      { what: "A chapter's data, desktop", floor: await timeQuery(db), ours: await timeChapter(page), aim: more(2) },
    ];
    for (const search of searches) {
      const floor = await timeStatement(db, search);
      const ours = await timeSearch(page, search);
      // The larger allowance counts. A floor of 2 ms allows 7, since 2 + 5 is more than 3 × 2,
      // while a floor of 10 ms allows 30.
      figures.push({ what: `Search for ${search.name}, desktop`, floor, ours, aim: timesOrMore(3, 5) });
    }
    const ours = await longestTask(page, mostFrequent);
    figures.push({ what: 'Longest pause of the screen meanwhile', ours, aim: atMost(50) });
    return figures;
  });
  const web = await withServices('web', async (page): Promise<Figure[]> => [
    { what: "Requests for a chapter's verses, web", unit: 'count', ours: await countRequests(page), aim: atMost(1) },
    { what: `Search for ${mostFrequent.name}, web`, ours: await timeSearch(page, mostFrequent), aim: atMost(1000) },
    { what: 'Longest pause of the screen meanwhile', ours: await longestTask(page, mostFrequent), aim: atMost(50) },
  ]);
  return [...desktop, ...web];
}

/**
 * The run's number picks the chapter, so run 4 reads chapter 5. The measurement in the page counts
 * in the same way and reads the same book, which keeps the two comparable.
 */
const timeQuery = (db: NodeSqlite) =>
  middleTime((chapter) =>
    db.all('SELECT verse, text FROM scriptures WHERE book = ? AND chapter = ? ORDER BY rowid', [43, chapter + 1]),
  );

/**
 * Builds the query with the app's own function, so both sides look for the same thing. The plus
 * before rank makes it an expression, so SQLite sorts the rows itself instead of leaving the order
 * to the full-text table.
 */
const timeStatement = (db: NodeSqlite, { text, flags }: Search) =>
  middleTime(() =>
    db.all('SELECT rowid, book, chapter, verse, rank FROM scriptures_search WHERE text MATCH ? ORDER BY +rank', [
      fulltextQuery(text, new Set(flags)),
    ]),
  );

/** All that the read page asks for. */
const timeChapter = (page: Page) =>
  page.evaluate(async () => {
    // Fetched before the timing starts, so that opening the module does not count towards a
    // chapter.
    const bible = await window.services.bibles.getModule(1);
    return window.services.middleTime((chapter) => {
      const place = { bookNumber: 43, chapterNumber: chapter + 1 };
      return Promise.all([
        bible.getBooks(),
        bible.getVerses(place),
        bible.getVersesSuperscripts(place),
        bible.getPreviousChapter(place),
        bible.getNextChapter(place),
      ]);
    });
  });

const timeSearch = (page: Page, search: Search) =>
  page.evaluate(async ({ text, flags }) => {
    const bible = await window.services.bibles.getModule(1);
    return window.services.middleTime(() => window.services.search(bible, text, flags));
  }, search);

const longestTask = (page: Page, search: Search) =>
  page.evaluate(async ({ text, flags }) => {
    const bible = await window.services.bibles.getModule(1);
    return window.services.longestTask(() => window.services.search(bible, text, flags));
  }, search);

const countRequests = (page: Page) =>
  page.evaluate(async () => {
    const bible = await window.services.bibles.getModule(1);
    // Drops the entries for everything loaded so far, including what opening the module needed.
    // Only requests made for the verses are left to count.
    performance.clearResourceTimings();
    await bible.getVerses({ bookNumber: 43, chapterNumber: 3 });
    return performance.getEntriesByType('resource').filter(({ name }) => name.includes('/bible/')).length;
  });
