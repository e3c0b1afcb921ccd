/*
 * Times two kinds of search in the built app, for each setting: one for hits in the Bible, with a
 * rare and a frequent word, and one that marks words within a long chapter. Each word of the first
 * kind gets its own page and seven rounds, which give both the delay of the hits and the longest
 * pause of the screen.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { atMost, median, repeated, type Figure } from './figure';
import { app } from './pages';
import { PlainBrowser } from './plain-browser';
import { serve, settings, type ServedSetting } from './serving';

/** How long hits are awaited after their page, and marks after a key. */
export async function measureSearch(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) figures.push(...(await measure(setting)));
  return figures;
}

async function measure(setting: ServedSetting): Promise<Figure[]> {
  const served = await serve(setting, app);
  const browser = await PlainBrowser.start();
  const search = (word: string) =>
    browser.visit(`${served.address}#/tabs/bible/bible-home/1`, async (page) => {
      const pauses: number[] = [];
      await page.evaluate(() => window.times.openSearch());
      const afterPage = await repeated(7, async () => {
        const {
          page: shown,
          hits,
          longestTask,
        } = await page.evaluate((text) => window.times.search({ text, from: 'bible' }), word);
        pauses.push(longestTask);
        await wait(500);
        // Hits that come before their page count as 0: a page at 80 ms with hits at 130 gives 50,
        // with hits at 70 it gives 0.
        return Math.max(0, hits - shown);
      });
      // The pauses are gathered beside the rounds' own result, so they get their median here.
      return { afterPage, pause: median(pauses) };
    });
  const rare = await search('apothecary');
  const frequent = await search('the');
  const key = await browser.visit(`${served.address}#/tabs/bible/bible-read/1/19/119`, async (page) => {
    await page.evaluate(() => window.times.openInlineSearch());
    // One round for each word, in this order and in the same page, so no round repeats an earlier
    // word.
    const words = ['thy', 'statutes', 'lord', 'precepts', 'law', 'ing', 'the'];
    return repeated(words.length, (time) => page.evaluate((word) => window.times.mark(word), words[time]));
  });
  await browser.close();
  await served.close();
  return [
    { what: `Hits of a rare word after their page, ${setting}`, ours: rare.afterPage, aim: atMost(0) },
    { what: `Hits of the most frequent word after their page, ${setting}`, ours: frequent.afterPage, aim: atMost(setting === 'web' ? 1000 : 250) }, // prettier-ignore
    { what: 'Longest pause of the screen meanwhile', ours: frequent.pause, aim: atMost(50) },
    { what: `From a key to the hits in 176 verses, ${setting}`, ours: key, aim: atMost(50) },
  ];
}
