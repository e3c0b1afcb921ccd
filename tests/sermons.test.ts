/*
 * Follows the sermons through the whole app. One long test does the same for two collections in
 * two settings, from finding a sermon to opening a shared link. The others cover a module file
 * that is damaged, an update that takes away the open text, and the place where a long sermon was
 * left. They restart the app in the middle, so what was done before has to come back from storage.
 * A restart brings a new page, and anything used after it has to be looked up from the reader
 * again.
 */
import { closeSync, copyFileSync, openSync, readdirSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { findSample, publishOtherEdition } from '../library/samples/make';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

/**
 * All that differs between the two runs of the long test; the steps are the same for both, so each
 * field has to suit the sample sermon it names.
 */
interface Collection {
  setting: Setting;
  category: 'message' | 'kor';
  tab: string;
  /** Found by a part of its title; it has a recording, and translations. */
  filter: string;
  /**
   * The full title as the reader shows it. The part behind " - ", here "The Lamp in the Window",
   * is what finds the sermon among the search results, so the separator has to be there.
   */
  title: string;
  /** Of its third paragraph. */
  words: string;
  /**
   * The whole title of the German translation, since it is compared exactly.
   */
  german: string;
}

const message: Collection = {
  setting: 'android',
  category: 'message',
  tab: 'Message',
  filter: 'lamp',
  title: '51-0408S - The Lamp in the Window',
  words: 'Most of us light our lamps',
  german: 'Die Lampe im Fenster',
};
const kor: Collection = {
  setting: 'web',
  category: 'kor',
  tab: 'K.O.R.',
  filter: '1974',
  title: '1974-05-19 - A Guest at the Table',
  words: 'travelling salesman',
  german: 'Ein Gast am Tisch',
};

test.each([message, kor])(
  'a sermon of $category is found, read, heard, compared, searched, marked, quoted and shared ($setting)',
  async ({ setting, category, tab, filter, title, words, german }) => {
    const reader = await Reader.start(setting);
    let { page } = reader;
    // Bound to the first page, so this serves only until the app is restarted; the two helpers
    // below ask the reader for its page each time and go on working.
    const home = page.locator(`page-${category}`);
    // Several texts can be open on top of each other, and the last one is the one in front.
    const paragraph = (number: number) => reader.page.locator(`page-${category}-read [data-verse="${number}"]`).last();
    const button = (name: string) => reader.page.getByRole('button', { name, exact: true });

    await reader.getModules(tab, 'Beispielpredigten', 'Sample Sermons');
    // The titles looked for are English, so the German module is changed for the English one if it
    // is the one shown.
    if ((await home.locator('.module').textContent())?.includes('DE')) {
      await home.locator('.module').click();
      await page.locator('module-picker').getByText('EN', { exact: true }).click();
    }
    await home.getByPlaceholder('Sermon date or title').fill(filter);
    // Before the filter has worked no entry has a marked part, so the click waits for the
    // shortened list instead of hitting any sermon.
    await home.locator('.entry', { has: page.locator('hl-s') }).click();
    await paragraph(3).waitFor();
    expect(await page.locator('read-frame .title').textContent()).toContain(title);

    await button('Recording').click();
    await button('Play').click();
    // The clock has to leave 0:00, which the pattern doesn't match; 0:01 to 0:09 will do as proof
    // that it plays.
    await expect.poll(() => page.locator('read-audio-controls').textContent()).toMatch(/0:0[1-9]/);
    await page.locator('read-audio-controls').getByRole('button', { name: 'Pause' }).click();

    await paragraph(3).locator('.text').click();
    await button('Translations').click();
    await page.locator('verse-translations-frame .hit', { hasText: german }).click();
    // The English sermon stays open beneath, so there are two headings and the last one is the
    // translation's.
    await expect.poll(() => page.locator('read-frame h1').last().textContent()).toBe(german);
    // Two steps lead back: the first closes the translation, the second the list of translations.
    await page.locator('read-frame').last().getByRole('button', { name: 'Back' }).click();
    await page.locator('verse-translations-frame').getByRole('button', { name: 'Back' }).click();

    // No paragraph is tapped again here: the one chosen before the translations has to be still
    // chosen after them.
    await button('Add to note').click();
    await button('Proceed').click();
    const wizard = page.locator('page-notes-modal');
    await wizard.getByText('Uncategorized').click();
    await wizard.getByPlaceholder('New note title').fill('Evening');
    await wizard.getByPlaceholder('New note title').press('Enter');
    await wizard.getByText('Append to the note').click();
    await page.getByText('Added to note').waitFor();

    await paragraph(3).locator('.text').click();
    await button('Yellow').click();
    await paragraph(3).locator('hl-1').first().waitFor();
    await paragraph(3).locator('.text').click();
    await button('Link').click();
    await page.getByText('Link copied').waitFor();
    // Kept until the end of the test, where the app is started with it.
    const link = await page.evaluate(() => navigator.clipboard.readText());
    // While one reads on, the header may be away.
    await page.goBack();

    await home.locator('ion-segment-button', { hasText: 'Search' }).click();
    await home.getByPlaceholder('Enter content phrase').fill(words);
    await home.getByPlaceholder('Enter content phrase').press('Enter');
    await page
      .locator('results-frame .hit', { hasText: title.split(' - ')[1] })
      .first()
      .click();
    // The sermon opened from a hit has to come up with the phrase marked in the paragraph it was
    // taken from.
    await paragraph(3).locator('hl-s').first().waitFor();

    // The open screens are stored behind what the user does.
    await page.waitForTimeout(500);
    await reader.restart({ killed: true });
    // The old page is gone after the restart, and its locators with it.
    ({ page } = reader);
    await reader.openTab(tab);
    // Nobody opens the sermon here: the tab has to show it again by itself, with the colour given
    // before.
    await paragraph(3).locator('hl-1').first().waitFor();
    await reader.openTab('Notes');
    // The panes of the other tabs stay in the document, so the search is limited to the one
    // selected.
    const notes = page.locator('tab-pane:not(.unselected)');
    await notes.getByText('Uncategorized').click();
    await notes.getByText('Evening').waitFor();

    // Only the part from "#" on is used, so the link opens in the app under test whatever address
    // stands before it.
    await reader.restart({ fragment: link.slice(link.indexOf('#')) });
    await expect.poll(() => paragraph(3).locator('.text').getAttribute('aria-current')).toBe('true');
  },
  120_000,
);

const modules = temporaryFolder();

/** Spoils what stands behind the first pages. */
function damage(file: string): void {
  // Opened for change without being emptied: bytes 0 to 99 stay as they are, and the 16,000 behind
  // them become sevens.
  const opened = openSync(file, 'r+');
  writeSync(opened, Buffer.alloc(16_000, 7), 0, 16_000, 100);
  closeSync(opened);
}

test('a damaged module, and an update that removes the open sermon, leave everything else to be read', async () => {
  const samples = join(import.meta.dirname, '../.data/library');
  // The \D keeps out longer numbers: "message1.db" is taken, "message10.db" is not.
  for (const file of readdirSync(samples).filter((name) => /^message[12]\D/.test(name))) {
    copyFileSync(join(samples, file), join(modules, file));
  }
  // This edition has one sermon more.
  await publishOtherEdition(modules, findSample('message', 1)!);
  const reader = await Reader.start('desktop', { modules });
  const home = reader.page.locator('page-message');
  await reader.getModules('Message', 'Beispielpredigten', 'Sample Sermons');
  await home.locator('.entry').first().click();
  await reader.page.locator('page-message-read .text').first().waitFor();
  await reader.page.getByRole('button', { name: 'More' }).click();
  // The sermon comes from the module to be damaged, so that the reading list later has an entry
  // whose text can't be had.
  await reader.page.getByText('Add to reading list').click();
  await reader.page.locator('ion-popover').waitFor({ state: 'detached' });
  await reader.page.goBack();
  await home.locator('.module').click();
  await reader.page.locator('module-picker').getByText('EN', { exact: true }).click();
  await home.locator('ion-segment-button', { hasText: 'Sermons' }).click();
  // This sermon, from the other module, is left open on purpose: it is the one the update will
  // take away.
  await home.getByText('The Door That Opens Inward').click();
  await reader.page.locator('page-message-read .text').first().waitFor();
  await reader.page.waitForTimeout(500);

  // The app's own copy is spoiled, not the one in the folder it gets its modules from. The restart
  // then makes the app open the damaged file.
  damage(join(reader.data, 'message2.db'));
  await publishOtherEdition(modules, findSample('message', 1)!);
  await reader.restart();
  await reader.openTab('Message');
  // The sermon from the sound module is still open after the restart, and its title leads to the
  // list where the damaged one is named.
  await reader.page.locator('page-message-read .title').click();
  await reader.page.locator('p', { hasText: "Can't be read: Beispielpredigten" }).waitFor();
  await reader.page.locator('dialog-header').getByRole('button', { name: 'Close' }).click();
  await reader.openTab('Reading list');
  await reader.page.locator('page-read .entry', { hasText: "Can't be read: Beispielpredigten" }).waitFor();
  await reader.openTab('Message');

  await reader.restart();
  // The sermon gets ready behind the first section.
  await reader.page.locator('page-message-read .text').first().waitFor({ state: 'attached' });
  await reader.page.getByRole('button', { name: 'Update all' }).click();
  // The open text can't simply vanish: the reader is told which one it was, by date and title.
  await reader.page.getByText('An update has removed this text: 65-1128 - The Door That Opens Inward').waitFor();
  await reader.openTab('Message');
  // Another sermon of the same module has to open afterwards, so the update has left the rest in
  // working order.
  await reader.page.locator('page-message').getByText('Counting Ninety-Nine').click();
  await reader.page.locator('page-message-read .text').first().waitFor();
});

test('a long sermon offers the place where it was left, and a quick Back leaves only the sermon', async () => {
  const reader = await Reader.start('web');
  const paragraph = (number: number) => reader.page.locator(`page-message-read [data-verse="${number}"]`);
  // The distance of paragraph 200 from the top of the window, in whole pixels, so that two
  // measurements can be compared exactly.
  const top = async () => Math.round((await paragraph(200).boundingBox())!.y);
  await reader.openTab('Message');
  const entry = (title: string) => reader.page.locator('page-message .entry', { hasText: title });
  const sermon = entry('Questions by the Fire');
  await sermon.click();
  await paragraph(200).evaluate((element) => element.scrollIntoView({ block: 'center' }));
  // Gives the place time to be kept before the sermon closes.
  await reader.page.waitForTimeout(500);
  await reader.page.goBack();
  await paragraph(200).waitFor({ state: 'detached' });

  await entry('Bread for the Road').click();
  // Back comes at once, without waiting for the text. If it left the list as well, the next tap on
  // an entry would find nothing.
  await reader.page.goBack();
  await reader.page.locator('page-message-read').waitFor({ state: 'detached' });

  // It stays known until the reader scrolls elsewhere.
  await sermon.click();
  await reader.page.getByText('Do you want to scroll to last read location?').waitFor();
  await reader.page.getByRole('button', { name: 'No', exact: true }).click();
  await reader.page.locator('ion-alert').waitFor({ state: 'detached' });
  await reader.page.waitForTimeout(500);
  await reader.page.goBack();
  await reader.page.locator('page-message-read').waitFor({ state: 'detached' });

  // "No" has not made the app forget: opened again, the sermon offers the same place once more.
  await sermon.click();
  await reader.page.getByText('Do you want to scroll to last read location?').waitFor();
  await reader.page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect.poll(top).toBeLessThan(800);
  const before = await top();
  // Between 100 and 800 means that the paragraph is in view; without scrolling it would be far
  // below, and scrolled past it would be above.
  expect(before).toBeGreaterThan(100);
  await reader.page.waitForTimeout(500);
  await reader.restart({ killed: true });
  await reader.openTab('Message');
  // After the restart the paragraph has to stand at the same pixel, not just somewhere on the
  // screen.
  await expect.poll(top).toBe(before);
});
