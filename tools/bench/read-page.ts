/*
 * Times turning to the next chapter and colouring a verse in the built app, for each setting.
 * Ordinary turns share one open page and are set against plain markup, whereas long texts get a
 * new, slowed page for each round. One server and one browser last through a setting, and the
 * server's folder also gets a made-up Bible with the longest text.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { writeBible } from '../../tests/stand-ins/bible-files';
import { atMost, compared, median, repeated, times, type Figure } from './figure';
import { app } from './pages';
import { PlainBrowser, type PlainPage } from './plain-browser';
import { serve, settings, type ServedSetting } from './serving';

/** What the text of the next chapter waits for, and a colour. */
export async function measureReadPage(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) figures.push(...(await measure(setting)));
  return figures;
}

async function measure(setting: ServedSetting): Promise<Figure[]> {
  const served = await serve(setting, app, writeLongText);
  const browser = await PlainBrowser.start();
  const open = <T>(place: string, work: (page: PlainPage) => Promise<T>) =>
    browser.visit(`${served.address}#/tabs/bible/bible-read/${place}`, async (page) => {
      // A busy machine takes its time to start the app.
      await page.evaluate(() => window.times.readable);
      return work(page);
    });

  const chapters = await open('1/43/1', (page) =>
    compared(
      15,
      () => page.evaluate(() => window.times.setPlainMarkup()),
      async () => {
        // The neighbour's text is fetched meanwhile.
        await wait(500);
        return page.evaluate(() => window.times.turn());
      },
    ),
  );
  // Rounds count from 0 and verses from 1, so the 9 rounds colour verses 1 to 9, a new one each
  // time.
  const frames = await open('1/43/3', (page) =>
    repeated(9, (time) => page.evaluate((verse) => window.times.highlight(verse), time + 1)),
  );
  const turnSlowly = async (place: string) => {
    const floor: number[] = [];
    const ours = await repeated(9, () =>
      open(place, async (page) => {
        // Slowed only now, when the text can be read, so that the start of the app isn't slowed
        // with it.
        await page.slowDown(4);
        const time = await page.evaluate(() => window.times.turn());
        await wait(1000);
        // The floor is taken in the same slowed page, after the turn and a second of rest, so that
        // both times bear the same handicap.
        floor.push(await page.evaluate(() => window.times.setPlainMarkup()));
        return time;
      }),
    );
    return { floor: median(floor), ours };
  };
  const psalm = await turnSlowly('1/19/118');
  // Turns from the 3 verses of chapter 1 to the 400 of chapter 2 in the Bible that writeLongText
  // makes.
  const sermon = await turnSlowly('400/1/1');
  await browser.close();
  await served.close();
  return [
    { what: `Next chapter, ${setting}`, ...chapters, aim: times(1.5) },
    { what: `Frames from the tap to the coloured verse, ${setting}`, unit: 'count', ours: frames, aim: atMost(1) },
    { what: `A psalm of 176 verses on a slow device, ${setting}`, ...psalm, aim: atMost(60) },
    { what: `A text of 400 paragraphs on a slow device, ${setting}`, ...sermon, aim: atMost(60) },
  ];
}

/** A short chapter, and one as long as a long sermon. */
function writeLongText(folder: string): void {
  const paragraph =
    'And he opened his mouth, and taught them, saying, that every man should look to his own way while it was day. ';
  // Verses count from 1. Four times a sentence of 22 words makes 88, so the chapter of 400 verses
  // has 35,200 words.
  const chapter = (number: number, length: number) =>
    Array.from({ length }, (_, at): [number, number, number, string] => [1, number, at + 1, paragraph.repeat(4)]);
  writeBible(folder, 'bible400.db', {
    books: [[1, 'Long texts', 'Long', 0]],
    verses: [...chapter(1, 3), ...chapter(2, 400)],
  });
}
