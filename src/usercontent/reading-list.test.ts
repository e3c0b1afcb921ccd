/*
 * Runs the same tests of the reading list against each form of storage in userContentForms, so
 * that the forms can't drift apart in behaviour. Each test gets a new list with nothing stored and
 * works through the public methods alone: it adds entries, removes them and asks what is left.
 * Besides the contents, the tests fix the notices to subscribers, the borders of pages and the
 * shape of an entry.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent, userContentForms } from '../../tests/stand-ins/user-content';
import { categoryKeys } from '../services/content-address';
import type { UserContentUpdate } from '../services/user-content';
import type { ReadService } from './reading-list';

const folder = temporaryFolder();
const all = new Set(categoryKeys);
const genesis = { bookNumber: 1, chapterNumber: 1 };
const song = { songNumber: 8, songLanguageCode: 'en' };

describe.each(userContentForms)('the reading list in %s', (form) => {
  let list: ReadService;

  beforeEach(() => {
    list = startUserContent(form, nothingStored(folder)).readingList;
  });

  it('holds what was put aside until it is taken out, one entry at a time', async () => {
    const notices: UserContentUpdate[] = [];
    list.userContentUpdated$.subscribe((notice) => notices.push(notice));
    await list.addToRead('bible', 1, genesis);
    // The verse doesn't count when places are compared, so this is a second entry for the same
    // chapter. That is why one removal below leaves the chapter in the list and two are needed.
    await list.addToRead('bible', 1, { ...genesis, verseNumber: 5 });
    await list.addToRead('songs', 1, song);
    expect(await list.checkIfInRead('bible', 2, genesis)).toBe(false);
    await list.removeFromRead('bible', 1, genesis);
    expect(await list.checkIfInRead('bible', 1, genesis)).toBe(true);
    await list.removeFromRead('bible', 1, genesis);
    expect(await list.checkIfInRead('bible', 1, genesis)).toBe(false);
    await expect(list.removeFromRead('bible', 1, genesis)).rejects.toThrow();
    // Three additions and two removals. The removal that failed has sent nothing.
    expect(notices).toHaveLength(5);
    expect(notices[4]).toEqual({ category: ['bible'], moduleId: [1], contentParams: genesis });
    expect(await list.getCategories()).toEqual(new Set(['songs']));

    const [{ id }] = await list.getListing(all, 1, 0);
    await list.removeFromReadById('songs', id);
    expect(await list.getPageCount(all)).toBe(0);
  });

  it('tells the chapters of a book apart', async () => {
    // Both chapters are in one book and one module, so only the chapter number can keep the second
    // entry from being taken for the first.
    const exodus = { bookNumber: 2, chapterNumber: 3 };
    for (const chapterNumber of [3, 4]) await list.addToRead('bible', 1, { ...exodus, chapterNumber });
    await list.removeFromRead('bible', 1, exodus);
    expect(await list.checkIfInRead('bible', 1, exodus)).toBe(false);
    expect(await list.checkIfInRead('bible', 1, { ...exodus, chapterNumber: 4 })).toBe(true);
  });

  it('is shown in pages of 200, from either end', async () => {
    // Only Date is replaced; real timers go on, so storage that waits for them isn't stopped.
    vi.useFakeTimers({ toFake: ['Date'] });
    for (let number = 1; number <= 201; number++) {
      // Each entry is one millisecond younger than the last, so its number can be read back from
      // its timestamp. Numbers 50, 100, 150 and 200 are Bible chapters, the rest poems.
      vi.setSystemTime(1.7e12 + number);
      if (number % 50) await list.addToRead('poems', 1, { poemNumber: number, poemLanguageCode: 'de' });
      else await list.addToRead('bible', 1, { bookNumber: 1, chapterNumber: number, verseNumber: 7 });
    }
    vi.useRealTimers();
    // 201 entries fill one page and start a second; the four Bible chapters need one.
    expect([await list.getPageCount(all), await list.getPageCount(new Set(['bible']))]).toEqual([2, 1]);
    // Turns seconds back into the entry's number: 1700000000.05 becomes 50. Rounding removes the
    // error of the fraction.
    const page = async (direction: number, index: number) =>
      (await list.getListing(all, direction, index)).map(({ timestamp }) => Math.round(timestamp * 1000 - 1.7e12));
    // From the newest end the first page holds 201 down to 2, which leaves 1 for the second. From
    // the oldest end, 201 is left over.
    expect((await page(-1, 0)).sort((a, b) => a - b)).toEqual(Array.from({ length: 200 }, (_, i) => i + 2));
    expect([await page(-1, 1), await page(1, 1)]).toEqual([[1], [201]]);
    const [first] = await list.getListing(new Set(['bible']), 1, 0);
    expect(first).toEqual({
      id: expect.stringMatching(/^1700000000050-\d{6}$/),
      category: 'bible',
      moduleId: 1,
      contentParams: { bookNumber: 1, chapterNumber: 50 },
      timestamp: 1700000000.05,
    });
    expect(await list.getLatestRead()).toMatchObject([
      { category: 'poems', contentParams: { poemNumber: 201, poemLanguageCode: 'de' } },
      { category: 'bible', contentParams: { bookNumber: 1, chapterNumber: 200 } },
      { category: 'poems', contentParams: { poemNumber: 199, poemLanguageCode: 'de' } },
    ]);
  });

  it('loses the entries of a deleted module, or all', async () => {
    await list.addToRead('songs', 1, song);
    await list.addToRead('songs', 2, song);
    await list.addToRead('bible', 1, genesis);
    // The cast gets a wrong name past the compiler, to reach the check at run time.
    await expect(list.deleteByCategoryModule('books' as never, 1)).rejects.toThrow('Wrong category');
    await list.deleteByCategoryModule('songs', 1);
    expect([await list.checkIfInRead('songs', 1, song), await list.checkIfInRead('songs', 2, song)]).toEqual([
      false,
      true,
    ]);
    await list.deleteAllReadEntries();
    expect(await list.getCategories()).toEqual(new Set());
  });
});
