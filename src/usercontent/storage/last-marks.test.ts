/*
 * Plays through a page that is left while marks are written and shown again after others have
 * changed the same database. What was kept at leaving must replace older records but give way to
 * newer ones, be they changes or removals.
 */
import { comeBack, leavePage } from '../../../tests/stand-ins/left-page';
import { openDB } from 'idb';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent } from '../../../tests/stand-ins/user-content';

const folder = temporaryFolder();

it('has what was written when the page was left, but for what others have changed since', async () => {
  const { annotations } = startUserContent('object databases', nothingStored(folder));
  const write = async (text: string) => {
    for (const verseNumber of [1, 2, 3]) {
      await annotations.addAnnotation('bible', 1, { bookNumber: 43, chapterNumber: 3, verseNumber }, text);
    }
  };
  await write('first');
  leavePage();
  await write('first and last');
  const others = await openDB('annotations');
  const [, second, third] = await others.getAll('bible');
  // One second ahead, so that both changes by others count as later than the last write here.
  const later = Date.now() / 1000 + 1;
  await others.put('bible', { ...second, text: 'first and theirs', timestamp: later });
  await others.put('bible', { ...third, text: '', timestamp: 0, deleted: later });
  comeBack();
  const found = await annotations.getBibleAnnotations(1, 43, 3);
  // The third verse is absent because its removal is newer than the text written at leaving.
  expect(Array.from(found, ([verse, { text }]) => [verse, text])).toEqual([
    [1, 'first and last'],
    [2, 'first and theirs'],
  ]);
});
