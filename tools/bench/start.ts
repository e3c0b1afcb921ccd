import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { atMost, compared, times, type Figure } from './figure';
import { openBrowser, visit } from './pages';
import { serve, settings, type Served, type ServedSetting } from './serving';

const app = 'dist/app/browser';
const barePage = 'dist/bare-page/browser';
/** What the page has to show: its first tab, or a text. */
type Sight = 'usable' | 'readable';
const chapter = '#/tabs/bible/bible-read/1/43/3';

/** From the address to a text that can be read, for those who come for the first time and for those who come back. */
export async function measureStart(): Promise<Figure[]> {
  await writeChapter();
  const [bare, ours] = [await serve('web', barePage), await serve('web', app)];
  const size = async (sight: Sight) => ({ floor: await sizeUntil(sight, bare), ours: await sizeUntil(sight, ours) });
  const time = await compared(
    9,
    () => timeFirstVisit(bare),
    () => timeFirstVisit(ours),
  );
  const figures: Figure[] = [
    { what: 'Web edition until the first tab can be used', unit: 'kB', ...(await size('usable')), aim: atMost(300) },
    { what: 'Web edition until a chapter can be read', unit: 'kB', ...(await size('readable')), aim: atMost(300) },
    { what: 'First visit to a chapter, web', ...time, aim: times(1.5) },
  ];
  await bare.close();
  await ours.close();
  for (const setting of settings) {
    figures.push({
      what: `Start to the last chapter, ${setting}`,
      ...(await compareReturns(setting)),
      aim: times(1.5),
    });
  }
  return figures;
}

/** The bare page shows the chapter with which the app is opened. */
async function writeChapter(): Promise<void> {
  const served = await serve('web', barePage);
  const answer = await fetch(`${served.address}ext/readeronline/bible/1/43/3`);
  const plain = (await answer.text()).replace(/<[^>]*>/g, '');
  await writeFile(join(barePage, 'chapter.json'), plain);
  await served.close();
}

/** In ms, in a browser that has never been anywhere. */
async function timeFirstVisit({ address }: Served): Promise<number> {
  const { context, close } = await openBrowser();
  const time = await visit(context, address + chapter, (page) => page.evaluate(() => window.times.readable));
  await close();
  return time;
}

/** In kB, what such a browser has asked for by the time when the page shows it. */
async function sizeUntil(sight: Sight, { address }: Served): Promise<number> {
  // What a worker fetches for the page would not be counted.
  const { context, close } = await openBrowser({ serviceWorkers: 'block' });
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  const asked = new Map<string, number>();
  const sizes = new Map<string, number>();
  session.on('Network.requestWillBeSent', ({ requestId, timestamp }) => asked.set(requestId, timestamp));
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => sizes.set(requestId, encodedDataLength));
  await session.send('Network.enable');
  await page.goto(sight === 'usable' ? address : address + chapter);
  const time = await page.evaluate((sight) => window.times[sight], sight);
  await page.waitForTimeout(300);
  await close();
  const [start] = asked.values();
  const inTime = [...sizes].filter(([request]) => asked.get(request)! - start < time / 1000);
  return inTime.reduce((sum, [, size]) => sum + size, 0) / 1000;
}

/** The browser knows the pages, and the app what was open. */
async function compareReturns(setting: ServedSetting): Promise<{ floor: number; ours: number }> {
  const [bare, ours] = [await returning(setting, barePage), await returning(setting, app)];
  const times = await compared(9, bare.start, ours.start);
  await bare.close();
  await ours.close();
  return times;
}

async function returning(setting: ServedSetting, pages: string) {
  const served = await serve(setting, pages);
  const browser = await openBrowser();
  const start = () =>
    visit(browser.context, served.address + chapter, async (page) => {
      const time = await page.evaluate(() => window.times.readable);
      // For what the app and the browser keep for the next time.
      await page.waitForTimeout(1000);
      return time;
    });
  await start();
  await start();
  const close = async () => {
    await browser.close();
    await served.close();
  };
  return { start, close };
}
