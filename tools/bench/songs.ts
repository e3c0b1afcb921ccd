/*
 * Measures the songs in the running app, first as the web edition and then on the desktop. Each
 * setting gets its own server, with the large songbook among its modules, and one browser that
 * makes all the visits. The functions in window.times do the work in the page and return the
 * times, which become figures with their aims at the end. Only the zooming has a floor to be
 * compared with.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { makeSamples } from '../../library/samples/make';
import { largeSongbook } from '../../library/samples/songs/composed-songbook';
import { type Aim, atMost, compared, repeated, type Figure } from './figure';
import { app } from './pages';
import { PlainBrowser, type PlainPage } from './plain-browser';
import { serve, settings, type ServedSetting } from './serving';

/** 30 frames a second, or as many as the machine has for a picture that does nothing else. */
const smooth: Aim = { text: 'at most 33 or 1.3 times', limit: (floor) => Math.max(33, 1.3 * floor) };

/** What a congregation waits for that is already standing: a songbook of 4,000 songs in three languages. */
export async function measureSongs(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) figures.push(...(await measure(setting)));
  return figures;
}

async function measure(setting: ServedSetting): Promise<Figure[]> {
  const served = await serve(setting, app, (folder) => makeSamples(folder, [largeSongbook]));
  const browser = await PlainBrowser.start();
  const open = <T>(place: string, work: (page: PlainPage) => Promise<T>) =>
    browser.visit(`${served.address}#/tabs/${place}`, work);

  // Each of the five rounds is a visit of its own that starts at the Bible, while the later
  // measurements repeat their work within one visit.
  const home = await repeated(5, () =>
    open('bible/bible-home/1', async (page) => {
      // The start has ended, also on a slow machine.
      await wait(2000);
      return page.evaluate(() => window.times.songsHome());
    }),
  );
  const { key, song } = await open(`songs/songs-home/${largeSongbook.id}`, async (page) => {
    const typed = ['1', '12', '125', 'm', 'mo', 'and', 'Ada', '2', 'the'];
    const key = await repeated(typed.length, (at) =>
      page.evaluate((text) => window.times.filterSongs(text), typed[at]),
    );
    // Each round looks for another number, 1005, 1015 and so on up to 1065, counted from 0 as the
    // index into the typed texts is. The time of this filtering is dropped; only that of opening
    // the song is returned.
    const song = await repeated(7, async (time) => {
      // These have one language, so that their text comes at once.
      await page.evaluate((text) => window.times.filterSongs(text), String(1005 + time * 10));
      const words = await page.evaluate(() => window.times.openFirstSong());
      await wait(700);
      await page.evaluate(() => window.times.closeSong());
      return words;
    });
    return { key, song };
  });
  const sheets = await open(`songs/songs-read/${largeSongbook.id}/20/en`, async (page) => {
    await page.evaluate(() => window.times.showSheet());
    await page.slowDown(4);
    // The first function gives the floor, the second our time. A floor of 16 ms leaves the limit
    // at 33, as 1.3 times 16 is only 20.8; a floor of 30 ms raises it to 39.
    const frame = await compared(
      3,
      () => page.evaluate(() => window.times.zoomSheet(true)),
      () => page.evaluate(() => window.times.zoomSheet(false)),
    );
    // Back to full speed, or the change of key would be timed on the slowed page too.
    await page.slowDown(1);
    const sheet = await repeated(7, async () => {
      const time = await page.evaluate(() => window.times.switchKey());
      await wait(300);
      return time;
    });
    return { frame, sheet };
  });
  await browser.close();
  await served.close();
  return [
    { what: `Listing of 4,000 songs after the tap, ${setting}`, ours: home, aim: atMost(150) },
    { what: `From a typed digit or letter to its songs, ${setting}`, ours: key, aim: atMost(50) },
    { what: `From the tap on a song to its words, ${setting}`, ours: song, aim: atMost(100) },
    { what: `From a tap to a music sheet, ${setting}`, ours: sheets.sheet, aim: atMost(150) },
    { what: `A frame while a sheet is zoomed on a slow device, ${setting}`, ...sheets.frame, aim: smooth },
  ];
}
