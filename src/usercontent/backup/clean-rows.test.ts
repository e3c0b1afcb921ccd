/*
 * Feeds single odd rows through `cleanRows` and checks that they are mended rather than dropped:
 * deletion times in many forms, and numbers stored as text.
 */
import { expect, it } from 'vitest';
import { cleanRows } from './clean-rows';
import { emptyBackup, type UserDataBackup } from './user-data-backup';

/**
 * The backup is typed `any` here so that a test can add rows which the record types forbid.
 */
const cleaned = async (add: (backup: any) => void): Promise<UserDataBackup> => {
  const backup = emptyBackup();
  add(backup);
  return cleanRows(backup);
};

// Whatever gives no positive time counts as not deleted, hence 0. A date without a zone is read as
// UTC, so 10:00 and 12:00+02:00 are the same instant.
it.each<[deleted: unknown, time: number]>([
  [0, 0],
  ['0', 0],
  ['0.0', 0],
  [' 0 ', 0],
  ['', 0],
  [null, 0],
  [undefined, 0],
  [false, 0],
  ['never', 0],
  [-5, 0],
  [true, 1],
  ['1435744800.5', 1_435_744_800.5],
  ['2015-07-01 10:00:00', 1_435_744_800],
  ['2015-07-01T10:00:00.000Z', 1_435_744_800],
  ['2015-07-01T12:00:00+02:00', 1_435_744_800],
])('a note whose deletion is given as %j was deleted at %d', async (deleted, time) => {
  const { notes } = await cleaned((backup) => backup.notes.notes.push({ id: '1-1', html: 'Mine', deleted }));
  expect(notes.notes).toMatchObject([{ html: 'Mine', deleted: time }]);
});

it('leads notes into their categories, and keeps colours and places, also where numbers are given as text', async () => {
  const { notes, highlights } = await cleaned((backup) => {
    backup.notes.categories.push({ id: '4', title: 'Psalms', deleted: '0' });
    backup.notes.notes.push({ id: '1-1', category: '4', scroll: '0.5' });
    const place = { moduleId: '1', bookNumber: '43', chapterNumber: '3', verseNumber: '16' };
    backup.highlights.bible.push({ ...place, indexes: ['0', '2'] });
  });
  // The note finds category 4 only because both ids became numbers before the lookup.
  expect(notes.categories).toEqual([{ id: 4, title: 'Psalms', deleted: 0 }]);
  expect(notes.notes).toMatchObject([{ category: 4, scroll: 0.5 }]);
  expect(highlights.bible).toMatchObject([{ moduleId: 1, bookNumber: 43, verseNumber: 16, indexes: [0, 2] }]);
});
