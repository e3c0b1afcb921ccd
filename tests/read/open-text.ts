/*
 * Helpers for tests that read a text in the web edition. One starts the app at an address fragment
 * and hands back ways to find its verses and title, one reaches the text settings through the
 * menu, and one plays a swipe as raw touch events.
 */
import type { Page } from 'playwright-core';
import { Reader, type ReaderOptions } from '../stand-ins/reader';

/** The web edition, opened at a text. */
export async function openText(fragment: string, options: ReaderOptions = {}) {
  const reader = await Reader.start('web', { ...options, fragment });
  const { page } = reader;
  const verse = (number: number) => page.locator(`[data-verse="${number}"]`);
  const title = () => page.locator('page-bible-read h1').textContent();
  return { reader, page, verse, title };
}

export async function openTextSettings(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'More' }).click();
  await page.locator('ion-popover').getByText('Text settings').click();
}

/** A quick stroke of a finger, however slow the machine is. */
export async function drag(page: Page, from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
  const touches = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', part: number) => {
    const point = { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part };
    // The list names the fingers still on the screen, so it has to be empty when the touch ends.
    const touchPoints = type === 'touchEnd' ? [] : [point];
    // Eight moves share 0.2 seconds by their stamps: step 4 has part 0.5 and counts as 0.1 s,
    // however long the sending takes.
    return touches.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: start + part / 5 });
  };
  await send('touchStart', 0);
  for (let step = 1; step <= 8; step++) await send('touchMove', step / 8);
  await send('touchEnd', 1);
}
