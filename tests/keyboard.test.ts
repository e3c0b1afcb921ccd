/*
 * Uses the app with the keyboard alone and checks after each step which element has the focus,
 * since that is what a screen reader would read out. It opens songs and returns to their rows,
 * then opens a chapter, goes to the tools of a verse and on to the next chapter.
 */
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('with the keys alone one hears where one is, reaches the tools of a verse, and comes back to the row', async () => {
  const { page } = await Reader.start('web');
  const press = (key: string) => page.keyboard.press(key);
  // Runs of white space become one space, so the expected texts don't depend on how the markup is
  // laid out.
  const focused = () => page.evaluate(() => document.activeElement!.textContent.replace(/\s+/g, ' ').trim());
  const choose = async (section: string) => {
    await page.locator('left-menu').getByRole('button', { name: section, exact: true }).focus();
    await press('Enter');
    // `attached` is enough here, because a heading can have the focus without being visible on the
    // screen.
    await page.locator('h1:focus', { hasText: section }).waitFor({ state: 'attached' });
    await expect.poll(() => page.title()).toBe(`${section} - Solvane Reader`);
  };

  await choose('Songs');
  for (const title of ['Bread and Water', 'Sow and Sleep']) {
    await page.locator('page-songs .entry', { hasText: title }).focus();
    await press('Enter');
    // The heading of the song puts a dash between number and title; the row in the list, checked
    // below, has the two directly after each other. The pattern thus also tells which of the two
    // has the focus.
    await expect.poll(focused).toMatch(new RegExp(`^\\d+ - ${title}$`));
    await page.getByRole('button', { name: 'Back', exact: true }).focus();
    await press('Enter');
    await expect.poll(focused).toMatch(new RegExp(`^\\d+${title}`));
  }

  await choose('Bible');
  await page.locator('page-bible').getByRole('button', { name: 'John', exact: true }).focus();
  await press('Enter');
  await page.locator('page-chapters').getByRole('button', { name: '3', exact: true }).focus();
  await press('Enter');
  await expect.poll(focused).toContain('There was a man of the Pharisees');
  await press('ArrowDown');
  await press('Enter');
  const colour = page.getByRole('button', { name: 'Green' });
  await colour.waitFor();
  await press('Tab');
  expect(await colour.evaluate((it) => it === document.activeElement)).toBe(true);
  await press('Shift+Tab');
  expect(await focused()).toMatch(/^1 There was a man/);
  await press('Escape');
  // In the new chapter the focused element must hold verse 2 as well as verse 1, so the focus is
  // on the text as a whole and not on a single verse.
  await press('ArrowRight');
  await expect.poll(focused).toMatch(/^1 When therefore the Lord knew.*2 /);
});
