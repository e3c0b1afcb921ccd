/*
 * Checks that a poem already read is shown in its new wording once its module has been updated,
 * both when the poem itself was open last and when its neighbour was. The test and the app share
 * one folder of modules: publishing another edition changes what lies there, and the app shows it
 * only after its own update has run. Each update counts as finished when its button has left the
 * page.
 */
import { expect, test } from 'vitest';
import { findSample, makeSamples, publishOtherEdition } from '../library/samples/make';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

const modules = temporaryFolder();

test('a text that was read shows its newer words after an update', async () => {
  const poems = findSample('poems', 1)!;
  await makeSamples(modules, [poems]);
  const reader = await Reader.start('desktop', { modules });
  const { page } = reader;
  const section = (name: string) => page.locator('page-poems ion-segment-button', { hasText: name });
  const verse = page.locator('page-poems-read', { hasText: 'Then knead it' });
  // Goes the whole way from the list to the text each time and returns the words on the screen, so
  // the same steps serve before and after the update.
  const openPoem = async () => {
    await section('Poems').click();
    await page.locator('page-poems .entry', { hasText: "Grandmother's Recipe" }).click();
    await page.locator('page-poems-translations').getByText("Grandmother's Recipe", { exact: true }).click();
    await verse.waitFor();
    return verse.textContent();
  };

  await reader.getModules('Poems', 'Sample Poems');
  expect(await openPoem()).toContain('The oven should only be mild');

  await publishOtherEdition(modules, poems);
  await page.locator('page-poems-read').getByRole('button', { name: 'Poems', exact: true }).click();
  await section('Manage').click();
  await page.getByRole('button', { name: /(Refresh|Update) Sample Poems/ }).click();
  await page.getByRole('button', { name: /(Refresh|Update) Sample Poems/ }).waitFor({ state: 'detached' });
  expect(await openPoem()).toContain('not fierce, and not mild');

  // Also when only its neighbour was open meanwhile.
  await page.getByRole('button', { name: 'Previous text' }).click();
  // The poem has to be off the screen before the next edition comes, since this part is about
  // returning to it from its neighbour.
  await verse.waitFor({ state: 'detached' });
  await page.waitForTimeout(500);
  // Publishing a second time brings the first wording back, so the last check expects the mild
  // oven again.
  await publishOtherEdition(modules, poems);
  await reader.openTab('Home');
  await page.getByRole('button', { name: 'Update all' }).click();
  await page.getByRole('button', { name: 'Update all' }).waitFor({ state: 'detached' });
  await reader.openTab('Poems');
  await page.getByRole('button', { name: 'Next text' }).click();
  await verse.waitFor();
  expect(await verse.textContent()).toContain('The oven should only be mild');
});
