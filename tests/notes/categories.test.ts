/*
 * Checks that the titles and notes of categories survive what happens around an open screen. In
 * the first test a second window restores a backup that gives the same id to another category,
 * while the first window is still writing a note in the old one. In the second test the app
 * restarts while a new category is still open. Both end in the list of notes, where a reader would
 * look for the result.
 */
import { expect, test } from 'vitest';
import { emptyBackup } from '../../src/usercontent/backup/user-data-backup';
import { Reader } from '../stand-ins/reader';

test('a category that another window has replaced closes, and what is written goes into none', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  const category = page.locator('page-notes-category');
  await reader.openTab('Notes');
  await page.getByRole('button', { name: 'New category' }).click();
  await category.locator('.title-field').fill('Sermons');
  await category.getByRole('button', { name: 'New note' }).click();
  await page.locator('page-notes-edit .title-field').waitFor();

  const backup = emptyBackup();
  // The id is read straight from the database, because the backup has to use the very same one.
  // The reader is new and has made a single category, so the first entry is the right one.
  const [{ id }] = await page.evaluate(
    () =>
      new Promise<{ id: number }[]>((resolve) => {
        indexedDB.open('notes').onsuccess = ({ target }) => {
          const { result } = target as IDBOpenDBRequest;
          const all = result.transaction('categories').objectStore('categories').getAll();
          // The connection is closed before the result is handed on, as an open one could block a
          // later change or deletion of the database.
          all.onsuccess = () => (result.close(), resolve(all.result));
        };
      }),
  );
  const letter = { title: 'Letter', text: 'Dear', html: 'Dear', scroll: 0, deleted: 0, timestamp: 1 };
  // Only the id is the same as that of `Sermons`; title and content are different. A note saved by
  // its category id alone would therefore end up among the family letters.
  backup.notes = {
    categories: [{ id, title: 'Family letters', deleted: 0 }],
    notes: [{ id: '1-1', category: id, ...letter }],
  };
  // A page of the same context shares its storage with the first one, as a second window of the
  // same browser does.
  const other = await page.context().newPage();
  await other.goto(`${reader.address}#/tabs/settings/settings-home`);
  await other.getByText('My Account & data').click();
  const file = { name: 'backup.json', mimeType: '', buffer: Buffer.from(JSON.stringify(backup)) };
  await other.locator('input[type=file]').setInputFiles(file);
  await other.getByRole('button', { name: 'Restore', exact: true }).click();
  await other.getByRole('button', { name: 'Overwrite', exact: true }).click();
  await other.getByText('Backup restored').waitFor();

  // The first window still shows the editor that was opened from the old category, and the text is
  // typed only after the restore.
  await page.locator('page-notes-edit .editor').click();
  await page.keyboard.type('Written on');
  await page.locator('page-notes-edit').getByRole('button', { name: 'Back' }).click();
  await page.locator('page-notes').getByText('Family letters').click();
  await category.getByText('Letter', { exact: true }).waitFor();
  // The restored category must hold its own note and no other; the new text is looked for under
  // `Uncategorized` below.
  expect(await category.locator('.title > span').allTextContents()).toEqual(['Letter']);
  await category.getByRole('button', { name: 'Back' }).click();
  await page.locator('page-notes').getByText('Uncategorized').click();
  await category.getByText('Written on').waitFor();
});

test('the title of a new category is there when its window was closed at once', async () => {
  const reader = await Reader.start('desktop');
  await reader.openTab('Notes');
  await reader.page.getByRole('button', { name: 'New category' }).click();
  // The field has the focus by itself, while the screen still slides in.
  const field = reader.page.locator('page-notes-category .title-field:focus');
  // The title is filled in twice, so that a save of the first, shorter one can't pass for the
  // last.
  await field.fill('Ser');
  await field.click();
  await field.fill('Sermons');
  // The restart comes without leaving the screen first, so the title can't depend on Back to be
  // stored.
  await reader.restart();
  await reader.openTab('Notes');
  const title = reader.page.locator('page-notes-category .title-field');
  // The field is found again right after the tab is opened, so the category has stayed open across
  // the restart. The list is checked as well, once Back has led there.
  await expect.poll(() => title.inputValue()).toBe('Sermons');
  await reader.page.locator('page-notes-category').getByRole('button', { name: 'Back' }).click();
  await reader.page.locator('page-notes').getByText('Sermons', { exact: true }).waitFor();
});
