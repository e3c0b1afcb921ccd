import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { browserFlags, findBrowser } from '../../host/app-window';
import { atMost, compared, times, type Figure } from './figure';
import { app, barePage } from './pages';
import { PlainBrowser } from './plain-browser';
import { serve, settings, type Served, type ServedSetting } from './serving';
import { overSlowLine } from './slow-line';

const chapter = '#/tabs/bible/bible-read/1/43/3';
/** What the page has to show: its first tab, or a text. */
type Sight = 'usable' | 'readable';

/** From the address to a text that can be read, for those who come for the first time and for those who come back. */
export async function measureStart(): Promise<Figure[]> {
  const [bare, ours] = [await serveBarePage('web'), await serve('web', app)];
  const size = async (sight: Sight) => ({ floor: await sizeUntil(sight, bare), ours: await sizeUntil(sight, ours) });
  const first = (floor: Served, ours: Served) =>
    compared(
      5,
      () => timeFirstVisit(floor),
      () => timeFirstVisit(ours),
    );
  const figures: Figure[] = [
    { what: 'Web edition until the first tab can be used', unit: 'kB', ...(await size('usable')), aim: atMost(300) },
    { what: 'Web edition until a chapter can be read', unit: 'kB', ...(await size('readable')), aim: atMost(300) },
    { what: 'First visit to a chapter, web', ...(await first(bare, ours)), aim: times(2.5) },
  ];
  const [bareFar, oursFar] = [await overSlowLine(bare), await overSlowLine(ours)];
  figures.push({ what: 'The same over a usual line', ...(await first(bareFar, oursFar)), aim: times(2.5) });
  await bareFar.close();
  await oursFar.close();
  for (const setting of settings) {
    const time = await compareReturns(setting);
    figures.push({ what: `Start to the last chapter, ${setting}`, ...time, aim: times(2.5) });
  }
  const time = await compareReturns('web', overSlowLine);
  figures.push({ what: 'Start to the last chapter, web, over a usual line', ...time, aim: times(2.5) });
  return figures;
}

/** It shows the chapter with which the app is opened. */
async function serveBarePage(setting: ServedSetting): Promise<Served> {
  const library = await serve('web', barePage);
  const answer = await fetch(`${library.address}ext/readeronline/bible/1/43/3`);
  const plain = (await answer.text()).replace(/<[^>]*>/g, '');
  await library.close();
  return serve(setting, async (folder) => {
    await barePage(folder);
    await writeFile(join(folder, 'chapter.json'), plain);
  });
}

async function timeFirstVisit({ address }: Served): Promise<number> {
  const browser = await PlainBrowser.start();
  const time = await timeStart(browser, address);
  await browser.close();
  return time;
}

const timeStart = (browser: PlainBrowser, address: string) =>
  browser.visit(address + chapter, (page) => page.evaluate(() => window.times.readable));

/** In kB, all that a browser without a cache has asked for by the time when the page shows it. */
async function sizeUntil(sight: Sight, { address }: Served): Promise<number> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  // What a worker fetches for the page would not be counted.
  const page = await browser.newPage({ serviceWorkers: 'block' });
  const session = await page.context().newCDPSession(page);
  const asked = new Map<string, number>();
  const sizes = new Map<string, number>();
  session.on('Network.requestWillBeSent', ({ requestId, timestamp }) => asked.set(requestId, timestamp));
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => sizes.set(requestId, encodedDataLength));
  await session.send('Network.enable');
  await page.goto(sight === 'usable' ? address : address + chapter);
  const time = await page.evaluate((sight) => window.times[sight], sight);
  await page.waitForTimeout(300);
  await browser.close();
  const [start] = asked.values();
  const inTime = [...sizes].filter(([request]) => asked.get(request)! - start < time / 1000);
  return inTime.reduce((sum, [, size]) => sum + size, 0) / 1000;
}

async function compareReturns(setting: ServedSetting, reached = async (served: Served) => served) {
  const [bare, ours] = [await reached(await serveBarePage(setting)), await reached(await serve(setting, app))];
  return compareStarts(setting, bare, ours, timeStart, setting === 'web' ? keepRelease : undefined);
}

/** Whoever stays for some seconds has the whole web edition from then on. */
const keepRelease = (browser: PlainBrowser, address: string) =>
  browser.visit(address, (page) => page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined)));

/** The browser knows the pages, and the app what was open. On the desktop both begin anew, as when a window is opened. */
export async function compareStarts(
  setting: ServedSetting,
  bare: Served,
  ours: Served,
  time: (browser: PlainBrowser, address: string) => Promise<number>,
  prepareOurs = async (_browser: PlainBrowser, _address: string): Promise<void> => {},
): Promise<{ floor: number; ours: number }> {
  const desktop = setting === 'desktop';
  const flags = desktop ? browserFlags : [];
  const [one, other] = [await PlainBrowser.start(flags), await PlainBrowser.start(flags)];
  await prepareOurs(other, ours.address);
  const start = async (browser: PlainBrowser, served: Served) => {
    if (desktop) await Promise.all([browser.restart(), served.restart()]);
    return time(browser, served.address);
  };
  const startBare = () => start(one, bare);
  const startOurs = () => start(other, ours);
  // A browser keeps the compiled program from the second visit on.
  await compared(3, startBare, startOurs);
  const times = await compared(9, startBare, startOurs);
  for (const closed of [one, other, bare, ours]) await closed.close();
  return times;
}
