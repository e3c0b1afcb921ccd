/*
 * Times the notes at two sizes: a store of 20,000 in each of the settings, and one note of 200
 * pages in the web setting alone. The first part asks the services directly. The second works in a
 * single page of the built app, where writing, opening, typing and storing build on each other and
 * so must keep their order.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { atMost, compared, more, times, type Figure } from './figure';
import { app } from './pages';
import { PlainBrowser } from './plain-browser';
import { serve, settings } from './serving';
import { withServices } from './services-page';

/** In ms, rounded up. */
const frame = 17;

/** What a writer of many years waits for: among all notes, and in a very long one. */
export async function measureNotes(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) {
    const { list, search } = await withServices(setting, (page) => page.evaluate(() => window.services.measureNotes()));
    figures.push({ what: `A list of 20,000 notes, ${setting}`, ours: list, aim: atMost(150) });
    figures.push({ what: `A search in 20,000 notes, ${setting}`, ours: search, aim: atMost(300) });
  }
  return [...figures, ...(await measureLongNote())];
}

async function measureLongNote(): Promise<Figure[]> {
  const served = await serve('web', app);
  const browser = await PlainBrowser.start();
  const figures = await browser.visit(`${served.address}#/tabs/notes/notes-home`, async (page) => {
    // The store is made when the start has ended.
    await wait(3000);
    await page.evaluate(() => window.times.writeLongNote());
    await page.evaluate(() => window.times.openNotes());
    // Each round closes the note again, so that the next one opens it afresh. The time comes from
    // the page itself and leaves out the second of rest and the closing.
    const opened = await compared(
      5,
      () => page.evaluate(() => window.times.setPlainNote()),
      async () => {
        const time = await page.evaluate(() => window.times.openNote());
        await wait(1000);
        await page.evaluate(() => window.times.closeNote());
        return time;
      },
    );
    // The last round above has closed the note, and the keys need an open one.
    await page.evaluate(() => window.times.openNote());
    await wait(2000);
    const key = await compared(
      25,
      () => page.evaluate(() => window.times.typeInField()),
      () => page.evaluate(() => window.times.typeInNote()),
    );
    const stored = await page.evaluate(() => window.times.storeNote());
    return [
      { what: 'A note of 200 pages', ...opened, aim: times(2.5) },
      { what: 'A key in it', ...key, aim: more(frame) },
      { what: 'Longest task while it is stored', ours: stored, aim: atMost(50) },
    ];
  });
  await browser.close();
  await served.close();
  return figures;
}
