/*
 * Turns a phone sideways, gives it a safe area on both sides, and looks for controls or text
 * inside these strips. The same probe is repeated on the reading screen, with the menu open, and
 * in the settings.
 */
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a phone that is held sideways has nothing to read or touch behind its notch', async () => {
  const reader = await Reader.start('web', { size: 'phone' });
  const { page } = reader;
  const [width, height, notch] = [844, 390, 50];
  await page.setViewportSize({ width, height });
  // The safe area can't be set through Playwright's own page methods, so the command goes to
  // Chromium through its debugging protocol.
  const device = await page.context().newCDPSession(page);
  await device.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: notch, right: notch } });
  /** What lies there, on either side, all the way down. */
  const hidden = () =>
    page.evaluate(
      ([width, height, notch]) => {
        const found = new Set<string>();
        // With a width of 844 and a notch of 50 the columns lie at 25, 48, 819 and 796: the middle
        // of each strip and two pixels within its inner edge.
        for (const x of [notch / 2, notch - 2, width - notch / 2, width - notch + 2]) {
          for (let y = 5; y < height; y += 10) {
            const thing = document.elementFromPoint(x, y)?.closest('button, ion-button, input, .card, .text, .editor');
            // The text, or else the class, goes into the result, so that a failure names what lies
            // in the strip.
            if (thing) found.add(thing.textContent.trim() || thing.className);
          }
        }
        return [...found];
      },
      [width, height, notch],
    );

  // Polling gives the layout time to follow the new insets and, further down, the menu and the
  // screens time to stop moving.
  await expect.poll(hidden).toEqual([]);
  await page.getByRole('button', { name: 'Menu' }).first().click();
  await page.locator('left-menu').getByRole('button', { name: 'Bible', exact: true }).waitFor();
  await expect.poll(hidden).toEqual([]);
  await page.locator('left-menu').getByRole('button', { name: 'Settings', exact: true }).click();
  await page.getByText('My Account & data').waitFor();
  await expect.poll(hidden).toEqual([]);
});
