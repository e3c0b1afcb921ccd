/*
 * Times the sermon screens of the built app for each setting: the list, its filter, a search and a
 * long sermon. Two collections are written into the served folder first, a large one and one with
 * a single sermon of 400 paragraphs. The list is opened in a new page for every round, whereas the
 * other measurements each keep one page, so their steps must leave it ready for the next round.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { makeSamples } from '../../library/samples/make';
import { largeCollection } from '../../library/samples/sermons/large-collection';
import { writeSermons } from '../../tests/stand-ins/sermon-files';
import { atMost, compared, median, repeated, times, type Figure } from './figure';
import { app } from './pages';
import { PlainBrowser, type PlainPage } from './plain-browser';
import { serve, settings, type ServedSetting } from './serving';

/**
 * Serves both as the number of paragraphs and as the id of the collection, which the page's
 * address and the written file must share.
 */
const longSermon = 400;

/** What a reader waits for among 3,000 sermons, and in a sermon of 400 paragraphs. */
export async function measureSermonScreens(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) figures.push(...(await measure(setting)));
  return figures;
}

async function measure(setting: ServedSetting): Promise<Figure[]> {
  const served = await serve(setting, app, writeCollections);
  const browser = await PlainBrowser.start();
  const visit = <T>(fragment: string, work: (page: PlainPage) => Promise<T>) =>
    browser.visit(served.address + fragment, work);

  // A new page for each of the 5 rounds, so that no round finds a list which an earlier one has
  // opened.
  const list = await repeated(5, () =>
    visit('', async (page) => {
      // The sections behind the first one get ready meanwhile.
      await wait(2000);
      return page.evaluate(() => window.times.openList());
    }),
  );
  const home = (module: number) => `#/tabs/message/message-home/${module}`;
  const letters = await visit(home(largeCollection.id), async (page) => {
    const typed: number[] = [];
    // Grows by one character at a time, as in typing, up to "evening 2"; then "f" starts a word
    // that doesn't go on from the text before it.
    for (const text of ['e', 'ev', 'eve', 'even', 'eveni', 'evenin', 'evening', 'evening ', 'evening 2', 'f', 'fi']) {
      typed.push(await page.evaluate((letters) => window.times.filter(letters), text));
      await wait(200);
    }
    return median(typed);
  });
  const hits = await visit(home(largeCollection.id), async (page) => {
    const first: number[] = [];
    const next: number[] = [];
    for (let time = 0; time < 5; time++) {
      first.push(await page.evaluate(() => window.times.searchSermons('the')));
      await wait(500);
      next.push(await page.evaluate(() => window.times.nextHits()));
      // Clears the hits away for the next search. Neither this nor the half second of waiting is
      // part of the two times.
      await page.evaluate(() => window.times.closeHits());
    }
    return { first: median(first), next: median(next) };
  });
  const sermon = await visit(home(longSermon), async (page) => {
    await page.evaluate(() => window.times.openParagraphs('Long'));
    // The paragraph is named by its number as text, here the middle one of the 400.
    const open = () => page.evaluate(() => window.times.openSermon('200'));
    // This first opening isn't counted; it comes before the rounds, so none of them is the first
    // to open the sermon in this page.
    await open();
    return compared(
      9,
      () => page.evaluate(() => window.times.setPlainSermon()),
      async () => {
        await wait(300);
        const time = await open();
        await wait(500);
        return time;
      },
    );
  });
  await browser.close();
  await served.close();
  return [
    { what: `List of 3,000 sermons on the screen, ${setting}`, ours: list, aim: atMost(150) },
    { what: `A letter in the filter of 3,000 sermons, ${setting}`, ours: letters, aim: atMost(50) },
    { what: `A sermon of 400 paragraphs at its 200th, ${setting}`, ...sermon, aim: times(1.5) },
    { what: `240,000 hits on the screen, ${setting}`, ours: hits.first, aim: atMost(1000) },
    { what: `The next page of hits, ${setting}`, ours: hits.next, aim: atMost(100) },
  ];
}

async function writeCollections(folder: string): Promise<void> {
  await makeSamples(folder, [largeCollection]);
  const paragraph = 'And he opened his mouth, and taught them, saying, that every man should look to his own way. ';
  const numbers = Array.from({ length: longSermon }, (_, at) => at + 1);
  // Each paragraph is kept under its number, from 1 to 400, and also begins with it, so the one
  // opened as "200" is the 200th. Four times a sentence of 18 words makes 72, or 28,800 in the
  // whole sermon.
  const paragraphs = Object.fromEntries(
    numbers.map((number) => [number, `<p><pn>${number}</pn> ${paragraph.repeat(4)}</p>`]),
  );
  writeSermons(folder, 'message', longSermon, {
    about: { title: 'Long sermons', language: 'lt' },
    translations: { 1: 'English' },
    sermons: [{ datetime: '65-0101', id_translation: 1, title: 'Long sermon', paragraphs }],
  });
}
