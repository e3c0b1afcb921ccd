import { once } from 'node:events';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket } from 'ws';
import { findBrowser } from '../host/app-window';
import { OutputServer } from '../host/output-server';
import { findSample, makeSamples, publishOtherEdition } from '../library/samples/make';
import { startLibrary } from '../library/server';
import { relayToken } from '../src/services/presenter/relay';
import { startHub } from './hub/hub';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

const shown = (page: Page) => expect.poll(() => page.locator('#output').textContent());
const shows = (page: Page, text: string) => shown(page).toContain(text);

test('what is tapped stands on every wall, also after each connection was lost once', async () => {
  const reader = await Reader.start('desktop');
  let hub = await startHub();
  onTestFinished(() => hub.close());
  await reader.getModules('Bible', 'King James Version');
  await reader.getModules('Poems', 'Sample Poems');

  await reader.openTab('Presenter');
  const presenter = reader.page.locator('page-presenter');
  await presenter.locator('input.field').fill(hub.address);
  await presenter.locator('input.field').press('Enter');
  await presenter.getByRole('button', { name: 'Monitor' }).waitFor();
  expect(await reader.page.evaluate(() => document.activeElement!.textContent)).toContain('Disconnect');
  const link = async (button: number) => {
    await presenter.getByRole('button', { name: 'Copy link' }).nth(button).click();
    await reader.page.getByText('Link copied').last().waitFor();
    const copied = new URL(await reader.page.evaluate(() => navigator.clipboard.readText()));
    copied.hostname = 'localhost';
    return copied.href;
  };
  for (const started of [1, 2]) {
    await presenter.getByRole('button', { name: 'Start', exact: true }).first().press('Enter');
    await expect.poll(() => presenter.getByRole('button', { name: 'Stop', exact: true }).count()).toBe(started);
    expect(await reader.page.evaluate(() => document.activeElement!.textContent)).toContain('Stop');
  }
  const walls = await Promise.all(
    [await link(0), await link(0), await link(-1)].map(async (address) => {
      const wall = await reader.page.context().newPage();
      await wall.goto(address);
      return wall;
    }),
  );
  // A page in the background is slow.
  await reader.page.bringToFront();
  await presenter.getByText('Presenter mode').click();

  await reader.openTab('Bible');
  await reader.page.getByText('John', { exact: true }).click();
  await reader.page.getByRole('button', { name: '3', exact: true }).click();
  const verse = (number: number) => reader.page.locator(`page-bible-read [data-verse="${number}"]`);
  await verse(16).locator('.text').click();
  await Promise.all(walls.map((wall) => shows(wall, 'For God so loved the world')));
  await reader.page.locator('page-bible-read .presenting[data-verse="16"]').waitFor();
  await expect.poll(() => hub.messages.at(-1)).toContain('"book":"John","chapter":3,"verse":16');

  // Another program goes on; then the hub, the relay's and the walls' connections break.
  const poem = { module: 1, number: 1, language: 'en', verse: 2, segment: 0 };
  hub.say({ action: 'live-push', section: 'bible', data: { module: 1, book: 'John', chapter: 3, verse: 17 } });
  await reader.page.locator('page-bible-read .wall-behind .presenting[data-verse="17"]').waitFor();
  reader.expectTrouble();
  await hub.close();
  await reader.offline(true);
  await verse(18).locator('.text').click();
  await reader.page.locator('page-bible-read .wall-behind .presenting[data-verse="18"]').waitFor();
  await reader.offline(false);
  hub = await startHub(Number(hub.address.split(':')[1]));
  await Promise.all(walls.map((wall) => shows(wall, 'He that believeth on him')));
  await expect.poll(() => hub.messages.length).toBeGreaterThan(0);

  hub.say({ action: 'live-push', section: 'poems', data: { ...poem, module: 99 } });
  hub.say({ action: 'live-push', section: 'poems', data: { ...poem, number: '<img src=x>' } });
  hub.say({ action: 'live-push', section: 'poems', data: poem });
  await reader.openTab('Presenter');
  await presenter.getByRole('button', { name: 'Monitor' }).click();
  const monitor = reader.page.locator('page-presenter-monitor');
  await monitor.getByText('If one of them should stay with you').waitFor();
  await monitor.getByRole('button', { name: 'Open the whole text' }).click();
  await reader.page.locator('page-poems-read .presenting').waitFor();
  await reader.page.locator('page-poems-read .text').first().click();
  await Promise.all(walls.map((wall) => shows(wall, 'These poems are samples')));
  expect(await walls[0].locator('#output br').count()).toBe(3);
  await reader.page.locator('page-poems-read ion-content:not(.wall-behind) .presenting').waitFor();

  await reader.page.locator('ion-menu[side="end"]').evaluate((menu: HTMLIonMenuElement) => menu.open());
  const menu = reader.page.locator('presenter-monitor-menu');
  await menu.getByText('If one of them should stay with you').click();
  await Promise.all(walls.map((wall) => shows(wall, 'If one of them should stay with you')));
  await expect.poll(() => hub.messages.at(-1)).toContain('"number":1,"language":"en","verse":2');
  await menu.getByRole('button', { name: 'Stop', exact: true }).click();
  await Promise.all(walls.map((wall) => shown(wall).toBe('')));
  await expect.poll(() => hub.messages.at(-1)).toContain('live-stop');
  expect(await reader.page.locator('.presenting').count()).toBe(0);
});

test('a paragraph, a verse of a song and a quotation stand on the public page, each with its lines', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  await reader.openTab('Presenter');
  await page.getByRole('button', { name: 'Start', exact: true }).click();
  await page.getByRole('button', { name: 'Copy link' }).click();
  await page.getByText('Link copied').waitFor();
  const wall = await page.context().newPage();
  await wall.goto(await page.evaluate(() => navigator.clipboard.readText()));
  await page.bringToFront();

  await reader.openTab('Bible');
  await page.getByText('John', { exact: true }).click();
  await page.getByRole('button', { name: '3', exact: true }).click();
  await page.locator('page-bible-read [data-verse="16"] .text').click();
  await page.getByRole('button', { name: 'Add to note' }).click();
  await page.getByText('Add reference').click();
  await page.getByRole('button', { name: 'Proceed' }).click();
  await page.getByPlaceholder('New category title').fill('Sunday');
  await page.keyboard.press('Enter');
  await page.getByPlaceholder('New note title').fill('Light');
  await page.keyboard.press('Enter');
  await page.getByText('Append to the note').click();
  await page.getByText('Added to note').waitFor();

  /** Its list may lead to a choice of languages first. */
  const openFirst = async (category: string) => {
    await page.locator(`page-${category} .entry`).first().click();
    const verse = page.locator(`page-${category}-read .text`).first();
    const language = page.locator(`page-${category}-translations .entry`).first();
    await verse.or(language).first().waitFor();
    if (await language.isVisible()) await language.click();
    await verse.click();
    await page.getByRole('button', { name: 'Present', exact: true }).click();
    return verse.locator('p').last();
  };
  await reader.openTab('Message');
  const paragraph = await openFirst('message');
  await shows(wall, (await paragraph.textContent())!.slice(-40));
  await reader.openTab('Songs');
  const verse = await openFirst('songs');
  await shows(wall, (await verse.innerText()).split('\n')[1]);
  expect(await wall.locator('#output br').count()).toBeGreaterThan(0);

  await reader.openTab('Notes');
  await page.locator('page-notes').getByText('Sunday').click();
  await page.locator('page-notes-category').getByText('Light').click();
  await page.locator('page-notes-edit qp').click();
  await shows(wall, 'For God so loved the world');
  await shows(wall, 'John 3');

  await reader.openTab('Bible');
  for (const verse of [17, 18]) {
    await page.locator(`page-bible-read [data-verse="${verse}"] .text`).click();
    await page.getByRole('button', { name: 'Append to opened note' }).click();
  }
  await reader.openTab('Notes');
  const references = page.locator('page-notes-edit qp');
  await references.nth(2).waitFor();
  // Of two that are tapped at once the last one counts.
  await references.evaluateAll(([, ...both]) => (both as HTMLElement[]).forEach((present) => present.click()));
  await shows(wall, 'He that believeth on him');
  await shows(wall, 'John 3:18');
});

test('every text that is opened stands on the wall; one that an update changes leaves it alone', async () => {
  const modules = temporaryFolder();
  const poems = findSample('poems', 1)!;
  await makeSamples(modules, [poems, findSample('songs', 1)!]);
  const reader = await Reader.start('desktop', { modules });
  const { page } = reader;
  await reader.getModules('Songs', 'Sample Songbook');
  await reader.getModules('Poems', 'Sample Poems');
  const poem = page.locator('page-poems-read', { hasText: 'Then knead it' });
  await reader.openTab('Presenter');
  await page.getByText('Auto-push').click();
  await page.getByRole('button', { name: 'Start', exact: true }).first().click();
  await page.getByRole('button', { name: 'Copy link' }).click();
  await page.getByText('Link copied').waitFor();
  const wall = await page.context().newPage();
  await wall.goto(await page.evaluate(() => navigator.clipboard.readText()));
  await page.bringToFront();

  await reader.openTab('Poems');
  await page.locator('page-poems .entry', { hasText: "Grandmother's Recipe" }).click();
  await page.locator('page-poems-translations').getByText("Grandmother's Recipe", { exact: true }).click();
  await shows(wall, 'The oven should only be mild');
  await reader.openTab('Songs');
  await page.locator('page-songs .entry').first().click();
  await page.locator('page-songs-translations .entry').first().click();
  const song = (await page.locator('page-songs-read .text').first().innerText()).split('\n')[1];
  await shows(wall, song);

  await publishOtherEdition(modules, poems);
  await reader.openTab('Home');
  await page.getByRole('button', { name: 'Update all' }).click();
  await poem.getByText('not fierce, and not mild').waitFor({ state: 'attached' });
  await page.waitForTimeout(1000);
  await shows(wall, song);

  // A verse of the text that is open stays there too.
  await reader.openTab('Presenter');
  await page.getByText('Presenter mode').click();
  await reader.openTab('Poems');
  await poem.locator('.text', { hasText: 'Then knead it' }).click();
  await shows(wall, 'Then knead it');
  await publishOtherEdition(modules, poems);
  const other = await page.context().newPage();
  await other.goto(reader.address);
  await other.getByRole('button', { name: 'Update all' }).click();
  await page.bringToFront();
  await poem.getByText('The oven should only be mild').waitFor();
  await page.waitForTimeout(1000);
  expect(await wall.locator('#output p').count()).toBe(1);
});

test('a song on the wall changes its key when that is held down, and the monitor keeps its sheet from verse to verse', async () => {
  // It ends last, or the app would rightly complain.
  const hub = await startHub();
  onTestFinished(() => hub.close());
  const reader = await Reader.start('desktop');
  const { page } = reader;
  await reader.getModules('Songs', 'Sample Songbook');
  await page.locator('page-songs ion-segment-button', { hasText: 'Manage' }).click();
  await page.getByRole('button', { name: 'Download musicsheets' }).click();
  await page.getByRole('button', { name: 'Delete musicsheets' }).waitFor();
  await reader.openTab('Presenter');
  const presenter = page.locator('page-presenter');
  await presenter.locator('input.field').fill(hub.address);
  await presenter.getByRole('button', { name: 'Connect', exact: true }).click();
  await presenter.getByRole('button', { name: 'Monitor' }).waitFor();
  await presenter.getByText('Presenter mode').click();

  await reader.openTab('Songs');
  await page.locator('page-songs ion-segment-button', { hasText: 'Songs' }).click();
  await page.locator('page-songs input[type="search"]').fill('8');
  await page.locator('page-songs input[type="search"]').press('Enter');
  const song = page.locator('page-songs-read');
  await song.locator('[data-verse="en-2"] .text').click();
  await expect.poll(() => hub.messages.at(-1)).toContain('"language":"en","key":"A","verse":2');
  await song.getByRole('button', { name: 'G', exact: true }).click({ delay: 800 });
  await expect.poll(() => hub.messages.at(-1)).toContain('"language":"en","key":"G","verse":2');
  expect(await song.locator('header .key').textContent()).toBe('G');

  await reader.openTab('Presenter');
  await presenter.getByRole('button', { name: 'Monitor' }).click();
  const monitor = page.locator('page-presenter-monitor');
  await monitor.getByRole('button', { name: 'More' }).click();
  await page.getByText('Musicsheet', { exact: true }).click();
  const sheet = await monitor.locator('img').elementHandle();
  hub.say(JSON.parse(hub.messages.at(-1)!.replace('"verse":2', '"verse":1')));
  await page.waitForTimeout(1000);
  expect(await sheet.evaluate((image) => image.isConnected)).toBe(true);
});

const startRelay = (port = 0) =>
  startLibrary({
    port,
    data: join(import.meta.dirname, '../.data/library'),
    pages: join(import.meta.dirname, '../dist/app/browser'),
  });

/** Puts a text on the public page, and answers its id. */
async function present(host: string, html: string): Promise<string> {
  const key = 'test';
  const socket = new WebSocket(`ws://${host}/readerserver/host?time=${key}&access_token=${await relayToken(key)}`);
  socket.on('error', () => undefined);
  const [id] = (await once(socket, 'message')) as [Buffer];
  socket.send(html);
  return id.toString();
}

async function openWall(address: string): Promise<Page> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(() => browser.close());
  const wall = await browser.newPage();
  await wall.goto(address);
  return wall;
}

test('a browser that asks the restarted relay before the presenter is back shows the next verse all the same', async () => {
  let library = await startRelay();
  onTestFinished(() => library.close());
  const { host, port } = new URL(library.url);
  const id = await present(host, '<h1>Before</h1>');
  const wall = await openWall(`http://${host}/readerserver/${id}`);
  await shows(wall, 'Before');

  await library.close();
  library = await startRelay(Number(port));
  await wall.waitForResponse((answer) => answer.status() === 404);
  await present(host, '<h1>After</h1>');
  await shows(wall, 'After');
});

test('an answer that was held up brings no older verse back', async () => {
  const output = new OutputServer(join(import.meta.dirname, '../dist/app/browser'), 0);
  const presenter = {};
  onTestFinished(() => output.leave(presenter));
  const wall = await openWall(`http://localhost:${await output.start(presenter, '<h1>Before</h1>')}`);
  await shows(wall, 'Before');
  const arrives = new Promise<() => Promise<void>>((held) => {
    void wall.route(
      '**/check',
      async (route) => {
        const response = await route.fetch();
        held(() => route.fulfill({ response }));
      },
      { times: 1 },
    );
  });
  const arrive = await arrives;
  output.show(presenter, '<h1>After</h1>');
  await shows(wall, 'After');
  await wall.route('**/check', (route) => route.abort());
  await arrive();
  await wall.waitForTimeout(300);
  expect(await wall.locator('#output').textContent()).toBe('After');
});

test('the lines of a song stay whole in either direction', async () => {
  const library = await startRelay();
  onTestFinished(() => library.close());
  const { host } = new URL(library.url);
  const wall = await openWall(`http://${host}/readerserver/${await present(host, '')}`);
  for (const word of ['light ', 'אור ']) {
    await present(host, `<h1>${word}</h1><p>${word.repeat(20)}<br>${word.repeat(4)}</p>`);
    await shows(wall, word);
    for (const [width, height] of [
      [1280, 720],
      [390, 844],
    ]) {
      await wall.setViewportSize({ width, height });
      const { left, right } = await wall.locator('#output').evaluate((output) => {
        const lines = document.createRange();
        lines.selectNodeContents(output);
        return lines.getBoundingClientRect().toJSON();
      });
      expect(left, word).toBeGreaterThan(0);
      expect(right, word).toBeLessThan(width);
    }
  }
});

test('a long passage begins in the column where its language does', async () => {
  const library = await startRelay();
  onTestFinished(() => library.close());
  const { host } = new URL(library.url);
  const wall = await openWall(`http://${host}/readerserver/${await present(host, '')}`);
  for (const word of ['light ', 'אור ']) {
    await present(host, `<h1>John 3</h1>${`<p>${word.repeat(20)}</p>`.repeat(14)}`);
    await shows(wall, word);
    const [first, last] = await wall
      .locator('#output p')
      .evaluateAll((verses) => [verses[0], verses.at(-1)!].map((verse) => verse.getBoundingClientRect().left));
    expect(first < last, word).toBe(word === 'light ');
  }
});

test('a passage is seen as a whole, on every wall, or fades where it goes on', async () => {
  const library = await startRelay();
  onTestFinished(() => library.close());
  const { host } = new URL(library.url);
  const verses = (count: number) =>
    `<h1>Romans 8</h1>${'<p><pn>1</pn> And we know that all things work together for good to them that love God, to them who are the called according to his purpose.</p>'.repeat(count)}`;
  const wall = await openWall(`http://${host}/readerserver/${await present(host, '')}`);
  for (const [width, height] of [
    [1920, 1080],
    [1024, 768],
    [1080, 1920],
  ]) {
    await wall.setViewportSize({ width, height });
    let before = Infinity;
    for (const count of [1, 5, 9, 11, 40]) {
      await present(host, verses(count));
      await expect.poll(() => wall.locator('#output p').count()).toBe(count);
      const size = await wall.locator('#output').evaluate((output) => parseFloat(getComputedStyle(output).fontSize));
      expect(size).toBeLessThanOrEqual(before);
      before = size;
      const { y, height: lines } = (await wall.locator('#output p').last().boundingBox())!;
      expect(y + lines <= height, `${count} verses at ${width}`).toBe(count < 40);
      expect(await wall.locator('#output.more-below').count()).toBe(count < 40 ? 0 : 1);
    }
  }
});
