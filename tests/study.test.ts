/*
 * Takes one reader through a whole session in each of the three settings, as a single chain of
 * steps in which later ones rest on what earlier ones left behind. The search results, the
 * annotation at Romans 3:22 and the note called Lamps are all made before the restart and looked
 * for after it. Helpers such as the one for the current chapter read the reader's page at each
 * call, so they can be used on both sides of the restart. Steps that the app answers with a delay
 * are polled or waited for, because a plain expectation looks only once.
 */
import { describe, expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';

describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a reader studies a text from a search to a note, and goes on with it on the next day', async () => {
    const reader = await Reader.start(setting);
    // Ionic keeps earlier pages in the document while newer ones lie over them, so several
    // chapters can match. The last is the one opened most recently.
    const text = () => reader.page.locator('page-bible-read').last();
    const verse = (number: number) => text().locator(`[data-verse="${number}"]`);
    const title = () => text().locator('h1').textContent();
    // A click fails when more than one button matches. The exact name keeps out longer names that
    // contain it, and the place narrows the search where several parts of the screen have a button
    // of the same name.
    const tap = (name: string, place = reader.page.locator('body')) =>
      place.getByRole('button', { name, exact: true }).click();
    const back = (screen: string) => reader.page.locator(`page-${screen} back-button ion-button`).click();

    await reader.getModules('Bible', 'King James Version', 'American Standard Version');

    // The whole translation is searched, and the hits narrowed.
    await reader.page.locator('page-bible ion-segment-button', { hasText: 'Search' }).click();
    await reader.page.locator('page-bible input[type=search]').fill('righteousness');
    await tap('Search', reader.page.locator('search-section'));
    const results = () => reader.page.locator('page-bible-fulltext');
    const place = () => results().locator('.place > *').allInnerTexts();
    // The expectation after this one does not retry, so the list has to be there first. The later
    // ones poll, because a tap on a chip replaces a list that is already showing.
    await results().locator('.hit hl-s').first().waitFor();
    expect(await place()).toEqual(['1-50', '289 results']);
    await tap('NT', results());
    await expect.poll(place).toEqual(['1-50', '91 results']);
    await tap('Romans', results());
    await expect.poll(place).toEqual(['1-33', '33 results']);
    const hit = () => results().locator('.hit', { hasText: 'Romans 3:22' });
    const line = async () => Math.round((await hit().boundingBox())!.y);
    // A click scrolls its target into view by itself. Scrolling beforehand makes sure that the
    // measured height is the one at which the hit is left, since it is compared after the way
    // back.
    await hit().scrollIntoViewIfNeeded();
    // Until the list has come to rest.
    await reader.page.waitForTimeout(400);
    const lineBefore = await line();
    await hit().click();
    await text().locator('.flash hl-s', { hasText: 'righteousness' }).waitFor();

    // Inside the chapter from hit to hit
    await tap('More', text());
    await reader.page.locator('ion-popover').getByText('Search', { exact: true }).click();
    // Matches only while the input has the focus, so filling it also proves that the app put the
    // focus there. The locator is looked up again at each use, so the field must still have the
    // focus after Enter for Escape to reach it.
    const field = text().locator('read-inline-search input:focus');
    await field.fill('the law');
    await expect.poll(() => text().locator('hl-s').allTextContents()).toHaveLength(10);
    await field.press('Enter');
    await field.press('Escape');
    // Counts only marks with these words, so marks left from the first search would not disturb
    // it.
    await expect.poll(() => text().locator('hl-s', { hasText: 'the law' }).count()).toBe(0);

    await verse(22).locator('.text').click();
    await tap('Annotate');
    // The keyboard types into whatever has the focus, so the words would go astray if typing began
    // before the annotation had it.
    await verse(22).locator('.annotation:focus').waitFor();
    await reader.page.keyboard.type('For whom?');
    await verse(22).locator('.text').click();

    await tap('Parallels');
    const parallels = reader.page.locator('page-bible-read-parallels .entry');
    await parallels.first().waitFor();
    // Counting does not wait, hence the wait for the first entry above. The number is the measure
    // for both checks below: fewer entries with the filter, and exactly as many again once it is
    // closed.
    const all = await parallels.count();
    await tap('More', reader.page.locator('page-bible-read-parallels'));
    await reader.page.getByText('Filter').click();
    await tap('Galatians');
    await expect.poll(() => parallels.count()).toBeLessThan(all);
    await tap('Close', reader.page.locator('page-bible-read-parallels ion-header'));
    await expect.poll(() => parallels.count()).toBe(all);
    await back('bible-read-parallels');

    await tap('Translations');
    const translations = reader.page.locator('page-bible-read-translations');
    await tap('Next verse');
    // Verse 22 was chosen, so one step forward must give 23. The click waits for that title, which
    // makes it a check as well.
    await translations.locator('ion-title', { hasText: 'Romans 3:23' }).click();
    await reader.page.locator('ion-segment-button', { hasText: 'Translations' }).click();
    await reader.page.locator('translation-choice').getByText('KJV').click();
    await tap('Close');
    // An empty list would pass this too. The wait for the other translation on the next line shows
    // that the list is still filled.
    await expect.poll(() => translations.locator('.entry b').allTextContents()).not.toContain('King James Version');
    await translations.locator('.entry', { hasText: 'American Standard Version' }).waitFor();
    await back('bible-read-translations');

    // Two verses go to the end of a new note; a third one is put between them.
    await tap('Add to note');
    await reader.page.getByText('Add reference').click();
    await tap('Proceed');
    await reader.page.getByPlaceholder('New category title').fill('Sunday “school”');
    await reader.page.keyboard.press('Enter');
    // The title was typed with curly quotation marks and is expected with straight ones, here and
    // again at the end.
    await reader.page.locator('page-notes-modal-category ion-title', { hasText: 'Sunday "school"' }).waitFor();
    await reader.page.getByPlaceholder('New note title').fill('Lamps');
    await reader.page.keyboard.press('Enter');
    await reader.page.getByText('Append to the note').click();
    const quoted = reader.page.locator('page-notes-modal-note .quotation');
    // Opens the note for another verse and stops where the place for it is chosen, which is left
    // to the caller. It first waits for the message about the verse before, so that two additions
    // do not overlap.
    const chooseNote = async (number: number) => {
      await reader.page.getByText('Added to note').waitFor();
      await verse(number).locator('.text').click();
      await tap('Add to note');
      await tap('Proceed');
      await reader.page.locator('page-notes-modal-categories').getByText('All notes').click();
      await reader.page.locator('page-notes-modal-category').getByText('Lamps').click();
      await quoted.first().waitFor();
    };
    await chooseNote(26);
    await reader.page.getByText('Append to the note').click();
    await chooseNote(24);
    // The note holds 22 and 26 by now. Choosing the first quotation puts 24 behind it, which gives
    // the order 22, 24, 26 that the last line checks.
    await quoted.first().click();
    await reader.page.getByText('Added to note').waitFor();

    await reader.restart({ killed: setting !== 'web' });
    await reader.openTab('Bible');
    await verse(22).locator('.annotation', { hasText: 'For whom?' }).waitFor();
    await tap('More', text());
    await reader.page.locator('ion-popover').getByText('Annotations').click();
    const menu = reader.page.locator('marks-menu');
    await menu.locator('.entry', { hasText: 'For whom?' }).waitFor();
    await tap('Close', menu);
    // The menu has to be gone from the document before the next tap, or it could still lie over
    // the button.
    await menu.waitFor({ state: 'detached' });

    await tap('Next text');
    await expect.poll(title).toBe('Romans 4');
    await text().locator('read-quick-access').getByRole('button', { name: 'History' }).click();
    await reader.page.locator('page-popover-history .entry', { hasText: 'Rom 3:22' }).click();
    await expect.poll(title).toBe('Romans 3');

    await tap('Back', text());
    await expect.poll(place).toEqual(['1-33', '33 results']);
    // Polled, because the list may need a moment to return to its old position. The height is
    // rounded to whole pixels, so fractions do not matter.
    await expect.poll(line).toBe(lineBefore);
    expect((await results().locator('.viewed b').innerText()).trim()).toBe('Romans 3:22');
    expect(await results().locator('.chip[aria-pressed=true]').innerText()).toBe('Romans');

    // A text with a recording is heard, and saved for times without a network.
    await tap('Back', results());
    await reader.getModules('Poems', 'Sample Poems');
    await reader.page.locator('page-poems .entry').first().click();
    await reader.page.locator('page-poems-translations').getByRole('button', { name: 'To Whoever Opens' }).click();
    await tap('Recording');
    const controls = reader.page.locator('read-audio-controls');
    await tap('Play', controls);
    await controls.locator('.times', { hasText: '0:00:02' }).waitFor();
    // The web setting skips the download. In the others, the button for deleting is the sign that
    // the recording has been saved.
    if (setting !== 'web') {
      await tap('Download', controls);
      await controls.getByRole('button', { name: 'Delete', exact: true }).waitFor();
    }

    await reader.openTab('Notes');
    await reader.page.locator('page-notes').getByText('Sunday "school"').click();
    await reader.page.locator('page-notes-category').getByText('Lamps').click();
    const verses = reader.page.locator('page-notes-edit q-b p');
    // Each paragraph starts with its verse number, and parseFloat reads just that: a text such as
    // "22 Even" gives 22. It can be passed to map directly because it ignores the index, which
    // parseInt would take for a radix.
    await expect.poll(async () => (await verses.allTextContents()).map(parseFloat)).toEqual([22, 24, 26]);
  });
});
