import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makeSamples } from '../library/samples/make';
import { songbook } from '../library/samples/songs/song-samples';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

const modules = temporaryFolder();

test('a song is found, sung in any key and language, heard, and there without a network, on a phone', async () => {
  const reader = await Reader.start('android');
  // Taken again after the restart below, hence `let`; `home`, `song` and `button` ask the reader
  // at each call instead.
  let { page } = reader;
  const home = () => reader.page.locator('page-songs');
  const song = () => reader.page.locator('page-songs-read');
  const button = (name: string) => reader.page.getByRole('button', { name, exact: true });
  // Needs a single song page in the document, because Playwright refuses to click when a locator
  // matches several elements.
  const choose = async (item: string) => {
    await song().getByRole('button', { name: 'More', exact: true }).click();
    await reader.page.locator('page-popover-more ion-item', { hasText: item }).click();
  };

  await reader.openTab('Songs');
  // Without `exact` the name would also match longer ones that contain it, such as Download
  // musicsheets.
  await home().getByRole('button', { name: 'Download', exact: true }).click();
  await page.getByText('Sample Songbook').click();
  // A Delete button tells that the book has arrived. The loading overlay is waited out as well,
  // since it could still be in the way of the next click.
  await button('Delete Sample Songbook').waitFor();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await button('Download musicsheets').click();
  await button('Delete musicsheets').waitFor();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await home().locator('ion-segment-button', { hasText: 'Songs' }).click();

  const filter = home().getByPlaceholder('Song number, title or writer');
  // The number, a part of the title and a third phrase must lead to the same song, the title in
  // lower case although it is not written so. `fill` replaces the text of the round before.
  for (const typed of ['8', 'stone was', 'tomas rell']) {
    await filter.fill(typed);
    await home().locator('.entry', { hasText: 'The Stone Was Moved' }).locator('hl-s').first().waitFor();
  }
  // The Enter key leads to the words of that very number at once, a tap to the languages.
  await home().getByRole('button', { name: 'Sort by' }).click();
  await page.getByRole('radio', { name: '321' }).click();
  await button('OK').click();
  await filter.fill('8');
  await filter.press('Enter');
  await song().locator('h1', { hasText: 'The Stone Was Moved' }).waitFor();
  await song().getByRole('button', { name: 'Back', exact: true }).click();
  await home().locator('.entry', { hasText: 'The Stone Was Moved' }).click();
  await page.locator('page-songs-translations').getByText('Display all').click();
  await song().locator('.chorus', { hasText: 'Risen, risen' }).waitFor();
  // `allInnerTexts` reads at once without waiting, so the chorus has to be on the screen first.
  // Trimmed, the expected headings are DE and EN, in this order and with no third.
  expect(await song().locator('.verses h2').allInnerTexts()).toEqual([' DE', ' EN'].map((code) => code.trim()));

  // One verse in all languages, and back in the other one
  await song().locator('[data-verse="de-3"] .text').click();
  // The tap above picks verse 3 in German. The English hit below then opens a further song page,
  // which is why `last()` is used until the way back.
  await button('Translations').click();
  await page.locator('page-songs-read-translations .hit', { hasText: 'All the night I pushed' }).click();
  // A song in one language shows no language headings. An empty page would have none either, so
  // the wait for verse en-3 follows.
  await expect.poll(() => song().last().locator('.verses h2:visible').count()).toBe(0);
  await song().last().locator('[data-verse="en-3"]').waitFor();

  await song().last().getByRole('button', { name: 'Recording' }).click();
  await song().last().locator('read-audio-controls').getByRole('button', { name: 'Download' }).click();
  await song().last().locator('read-audio-controls').getByRole('button', { name: 'Delete' }).waitFor();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  // Two steps back, over the page of translations, leave one song page again, which `choose`
  // relies on.
  await song().last().getByRole('button', { name: 'Back', exact: true }).click();
  await page.locator('page-songs-read-translations').getByRole('button', { name: 'Back', exact: true }).click();

  await choose('Musicsheet');
  await song().locator('.chip.key', { hasText: 'G' }).click();
  const sheet = () => song().locator('song-sheet img');
  await expect.poll(() => sheet().getAttribute('alt')).toBe('8 - The Stone Was Moved, G');
  // The kill comes next, and what is looked for after it, the song, its sheet and the chosen key,
  // must be stored by then.
  await page.waitForTimeout(500);

  await reader.restart({ killed: true });
  // The network goes before the tab is opened, so the sheet and the recording have to come from
  // the device.
  await reader.endNetwork();
  ({ page } = reader);
  await reader.openTab('Songs');
  await expect.poll(() => sheet().getAttribute('alt')).toBe('8 - The Stone Was Moved, G');
  // Full screen shows all of it, however the phone is held.
  const box = () => sheet().boundingBox();
  // Measured once the poll has seen the sheet, for `boundingBox` gives null while an element is
  // not visible. The box serves for the point of both double clicks and as the size to return to.
  const before = (await box())!;
  await page.mouse.dblclick(before.x + 60, before.y + 200);
  await expect.poll(box).toEqual({ x: 0, y: 0, width: 390, height: 844 });
  await page.setViewportSize({ width: 844, height: 390 });
  await expect.poll(box).toEqual({ x: 0, y: 0, width: 844, height: 390 });
  // Turned back first, because `before` was measured in the upright window and has to match
  // exactly.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.mouse.dblclick(before.x + 60, before.y + 200);
  await expect.poll(box).toEqual(before);
  await choose('Lyrics');
  await song().locator('.text').first().waitFor();
  await button('Recording').click();
  await button('Play').click();
  // 0:00 does not match, while 0:01 to 0:09 do.
  await expect.poll(() => song().locator('read-audio-controls').textContent()).toMatch(/0:0[1-9]/);

  // All songs are searched
  await song().getByRole('button', { name: 'Back', exact: true }).click();
  // Back from the song leads to the page of languages after the restart too, so the list is two
  // steps away.
  await page.locator('page-songs-translations').getByRole('button', { name: 'Back', exact: true }).click();
  await home().locator('ion-segment-button', { hasText: 'Search' }).click();
  const words = home().getByPlaceholder('Enter content phrase');
  await words.fill('the lamp is burning');
  await words.press('Enter');
  const results = page.locator('page-songs-fulltext');
  await results.locator('.hit', { hasText: 'The Lamp Is Burning Still' }).first().waitFor();
  await results.locator('.hit').first().click();
  await song().locator('hl-s').first().waitFor();
});

test('the words of a song are there, whatever else is missing', async () => {
  // The files have to be made before one can be moved away. `songbooks1m.db` holds the sheets of
  // book 1, apart from the file with its words.
  await makeSamples(modules, [songbook]);
  const sheets = join(modules, 'songbooks1m.db');
  await rename(sheets, `${sheets}.away`);
  const reader = await Reader.start('desktop', { modules });
  const { page } = reader;
  const home = page.locator('page-songs');
  const song = () => reader.page.locator('page-songs-read');
  const download = () => page.getByRole('button', { name: 'Download musicsheets' }).click();

  await reader.openTab('Songs');
  await home.getByRole('button', { name: 'Download', exact: true }).click();
  await page.getByText('Sample Songbook').click();
  await page.getByRole('button', { name: 'Delete Sample Songbook' }).waitFor();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  reader.expectTrouble();
  await download();
  await page.getByText('Content download failed').waitFor();
  // Put back after the failure has been shown; any earlier, and the first download could still
  // have found the file.
  await rename(`${sheets}.away`, sheets);
  await download();
  await page.getByRole('button', { name: 'Delete musicsheets' }).waitFor();

  // The next song has no sheet, and the one after it has one again.
  await reader.restart({ fragment: '#/tabs/songs/songs-read/1/6/en' });
  // Song 6 of book 1 is open now, in English. Sheets are chosen once here: song 7 must fall back
  // to its words, and song 8 must show a sheet again without another choice.
  await song().getByRole('button', { name: 'More', exact: true }).click();
  await reader.page.locator('page-popover-more ion-item', { hasText: 'Musicsheet' }).click();
  await song().locator('song-sheet img').waitFor();
  await song().getByRole('button', { name: 'Next text' }).click();
  await song().getByText('7 - Carpenter of Nazareth').waitFor();
  await song().locator('.text').first().waitFor();
  await song().getByRole('button', { name: 'Next text' }).click();
  // Key A, where the first test reads G, as no key has been chosen here.
  const sheet = song().getByAltText('8 - The Stone Was Moved, A');
  const { x, y, width } = (await sheet.boundingBox())!;
  // A wheel event goes to what lies under the pointer, so the pointer is put on the sheet first.
  // The negative distance has to enlarge it to over one and a half times its width.
  await reader.page.mouse.move(x + 200, y + 200);
  await reader.page.mouse.wheel(0, -400);
  await expect.poll(async () => (await sheet.boundingBox())!.width).toBeGreaterThan(1.5 * width);
  // Full screen begins with all of it, and a pedal leads on.
  await song().getByRole('button', { name: 'Enable fullscreen mode' }).click();
  await expect.poll(() => sheet.boundingBox()).toEqual({ x: 0, y: 0, width: 1200, height: 800 });
  await reader.page.keyboard.press('PageDown');
  // Title and key are left open; the caret keeps a text with `19 - ` in it from matching.
  await song().getByAltText(/^9 - /).waitFor();

  // No such language
  await reader.restart({ fragment: '#/tabs/songs/songs-read/1/7/fr' });
  // Song 7 is asked for in fr, yet its title and its verses in English must appear.
  await song().locator('h1', { hasText: 'Carpenter of Nazareth' }).waitFor();
  await song().locator('[data-verse="en-1"] .text').waitFor();
});
