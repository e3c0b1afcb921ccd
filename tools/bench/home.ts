/*
 * Measures two waits on the home page: the start with many records, and a search across many
 * modules. For the start, two copies of the app are served, and the one without records gives the
 * floor. For the search, the app is served with a folder full of modules, and each word is
 * searched several times in a visit of its own. The searches have fixed limits instead of a floor.
 */
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { makeSamples } from '../../library/samples/make';
import { largeCollection } from '../../library/samples/sermons/large-collection';
import { atMost, median, more, repeated, type Figure } from './figure';
import { app, writeServices } from './pages';
import { PlainBrowser } from './plain-browser';
import { serve, settings } from './serving';
import { compareStarts } from './start';

/** What the home page lets a reader wait for. */
export async function measureHome(): Promise<Figure[]> {
  return [...(await measureOwnCards()), ...(await measureCrossSearch())];
}

/** A start that shows the newest of 100,000 records, beside one with none. */
async function measureOwnCards(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) {
    // This copy also gets the services script, which is needed to write the records into it.
    const ours = await serve(setting, async (folder) => {
      await app(folder);
      await writeServices(folder);
    });
    const start = (browser: PlainBrowser, address: string) =>
      browser.visit(address, (page) => page.evaluate(() => window.times.home!));
    // The limit is the floor plus 150 ms: if the empty app starts in 400, the full one may take
    // 550.
    const times = await compareStarts(setting, await serve(setting, app), ours, start, writeRecords);
    figures.push({ what: `Start to the home page with 100,000 records, ${setting}`, ...times, aim: more(150) });
  }
  return figures;
}

/**
 * Fills the stores from within the served app, because a browser keeps them by origin and the
 * measured start must find them there.
 */
const writeRecords = (browser: PlainBrowser, address: string) =>
  browser.visit(address, async (page) => {
    // The stores are made when the start has ended.
    await wait(3000);
    await page.evaluate(async () => {
      const script = document.createElement('script');
      script.src = 'services.js';
      // The services exist on the window only once the script has run, so the writing waits for
      // its load event. A script that cannot be loaded rejects the promise and ends the
      // measurement.
      await new Promise((loaded, failed) => {
        script.onload = loaded;
        script.onerror = failed;
        document.head.append(script);
      });
      await window.services.writeYears(window.services.userData, 100_000);
    });
  });

/** Ten modules, one of them with 240,000 paragraphs. */
async function writeTenModules(folder: string): Promise<void> {
  // Each name stands for three files: message1 gives message1, message1c and message1s.
  const sermons = ['message1', 'kor1', 'kor2', 'kor3', 'kor4'].flatMap((name) => [name, `${name}c`, `${name}s`]);
  for (const name of ['bible2', ...sermons, 'songbooks1', 'poembooks1']) {
    await copyFile(`.data/library/${name}.db`, join(folder, `${name}.db`));
  }
  await makeSamples(folder, [largeCollection]);
}

async function measureCrossSearch(): Promise<Figure[]> {
  const served = await serve('desktop', app, writeTenModules);
  const browser = await PlainBrowser.start();
  const search = (word: string) =>
    browser.visit(served.address, async (page) => {
      await wait(2000);
      // The repetition returns only the median time to the first hits, so the pauses are gathered
      // on the side and get their own median. With seven runs that is the fourth in order of size,
      // and one slow run does not shift it much.
      const pauses: number[] = [];
      const hits = await repeated(7, async () => {
        const times = await page.evaluate((text) => window.times.search({ text, from: 'home' }), word);
        pauses.push(times.longestTask);
        await wait(500);
        return times.hits;
      });
      return { hits, pause: median(pauses) };
    });
  const one = await search('light');
  // Runs after the first word is finished, so the two searches do not slow each other down.
  const most = await search('the');
  await browser.close();
  await served.close();
  return [
    { what: 'First hits of a word in ten modules', ours: one.hits, aim: atMost(500) },
    { what: 'Longest pause of the screen meanwhile', ours: one.pause, aim: atMost(50) },
    { what: 'First of 300,000 hits', ours: most.hits, aim: atMost(2000) },
    { what: 'Longest pause of the screen meanwhile', ours: most.pause, aim: atMost(50) },
  ];
}
