/*
 * Puts highlights, annotations, bookmarks, history and read marks through the same checks in each
 * storage form. Every test starts its stores anew on a folder with nothing stored, so what they
 * share is the folder and the sample places. An entry is written with a category, a module and a
 * full address, and is read back by the unit around it, such as a chapter, keyed by verse. Later
 * tests disturb the writing with a clock that jumps, addresses without a proper verse and a
 * storage without room, and look at what is stored and announced afterwards.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent, userContentForms } from '../../tests/stand-ins/user-content';
import type { CategoryKey, ContentParams } from '../services/content-address';
import type { UserContentUpdate } from '../services/user-content';

const folder = temporaryFolder();

const john3 = { bookNumber: 43, chapterNumber: 3 };
const sermon = { sermonDatetime: '65-1127B', sermonTranslationId: 2 };
const song = { songNumber: 8, songLanguageCode: 'en' };
const poem = { poemNumber: 4, poemLanguageCode: 'de' };

/** Of each category: a unit, two verses in their order, and a place beside the unit. */
const places: [CategoryKey, ContentParams, (number | string)[], ContentParams][] = [
  ['bible', john3, [2, 16], { ...john3, chapterNumber: 4, verseNumber: 16 }],
  ['message', sermon, ['12', '2-3'], { ...sermon, sermonTranslationId: 3, verseNumber: '12' }],
  ['kor', sermon, ['12', '2-3'], { ...sermon, sermonDatetime: '65-1127', verseNumber: '12' }],
  ['songs', song, ['de-10', 'en-3'], { ...song, songNumber: 9, verseNumber: 'en-3' }],
  ['poems', poem, [1, 12], { ...poem, poemLanguageCode: 'en', verseNumber: 1 }],
];

describe.each(userContentForms)('marks in %s', (form) => {
  let stores: ReturnType<typeof startUserContent>;

  beforeEach(() => {
    stores = startUserContent(form, nothingStored(folder));
  });

  it.each(places)('keeps the marks of each verse in %s', async (category, unit, verses, beside) => {
    const { highlights, annotations, bookmarks } = stores;
    const [first, second] = verses.map((verseNumber) => ({ ...unit, verseNumber }) as ContentParams);
    // The second verse goes in before the first, so the reads below show that entries come in the
    // order of the verses and not of the writing. The place beside differs from the unit in one
    // part of its address, which a query that forgot this part would let in.
    for (const place of [second, first, beside]) {
      await highlights.addHighlight(category, 1, place, '<hl-0>old</hl-0>', [0]);
      await annotations.addAnnotation(category, 1, place, '');
      await bookmarks.addBookmark(category, 1, place);
    }
    // A second highlight on the same verse replaces text and indexes together. The one of module 2
    // on that verse must neither replace it nor appear among those of module 1.
    await highlights.addHighlight(category, 1, first, '<hl-2>new</hl-2>', [2, 0]);
    await highlights.addHighlight(category, 2, first, 'another module', [1]);

    // Timestamps are in seconds. With a precision of -1 they may differ by less than 5, half of
    // ten.
    const timestamp = expect.closeTo(Date.now() / 1000, -1);
    // Spread into an array because toEqual ignores the order of a Map's entries, and the order
    // matters here.
    expect([...(await highlights.getCategoryHighlights(category, 1, unit))]).toEqual([
      [verses[0], { text: '<hl-2>new</hl-2>', indexes: [2, 0], timestamp }],
      [verses[1], { text: '<hl-0>old</hl-0>', indexes: [0], timestamp }],
    ]);
    // An annotation with an empty text is still an entry and doesn't count as deleted.
    expect([...(await annotations.getCategoryAnnotations(category, 1, unit))]).toEqual(
      verses.map((verse) => [verse, { text: '', timestamp }]),
    );

    await bookmarks.deleteBookmark(category, 1, first);
    expect([...(await bookmarks.getCategoryBookmarks(category, 1, unit))]).toEqual([verses[1]]);
    // The first verse is now the bookmark stored last, and still has to come first.
    await bookmarks.addBookmark(category, 1, first);
    expect([...(await bookmarks.getCategoryBookmarks(category, 1, unit))]).toEqual(verses);

    await highlights.removeCategoryHighlights(category, 1, unit);
    expect((await highlights.getCategoryHighlights(category, 1, unit)).size).toBe(0);
    // Removing takes a category, a module and a unit together: the neighbouring unit in module 1
    // and the same unit in module 2 keep their highlight.
    expect((await highlights.getCategoryHighlights(category, 1, beside)).size).toBe(1);
    expect((await highlights.getCategoryHighlights(category, 2, unit)).size).toBe(1);
  });

  it('gives back whatever was typed', async () => {
    // Holds what escaping, patterns or line end conversion could change: quotes, a character
    // reference, a backslash, the wildcards of LIKE, a surrogate pair, combining marks and CRLF,
    // followed by a million letters beyond ASCII.
    const text = `it's "quoted" <b>&amp;</b> \\ % _ 😀 שָׁלוֹם\r\n\t${'Ω'.repeat(1_000_000)}`;
    await stores.annotations.addAnnotation('bible', 1, { ...john3, verseNumber: 16 }, text);
    expect((await stores.annotations.getBibleAnnotations(1, 43, 3)).get(16)!.text).toBe(text);
  });

  it('keeps the last of quick changes, also when the clock was set back before them', async () => {
    const { highlights } = stores;
    const write = (text: string) => highlights.addHighlight('bible', 1, { ...john3, verseNumber: 16 }, text, [0]);
    const stored = async () => (await highlights.getBibleHighlights(1, 43, 3)).get(16)!;
    // Without fake timers this changes only Date, so the storage's own waiting goes on as usual.
    // The entry 'old' gets a time one hour ahead.
    vi.setSystemTime(Date.now() + 3_600_000);
    await write('old');
    const { timestamp } = await stored();
    vi.useRealTimers();
    // Both writes start without waiting for each other, and the one that was called last has to
    // win.
    await Promise.all(['yellow', 'blue'].map(write));
    expect((await stored()).text).toBe('blue');
    // The real clock is an hour behind the stored time by now, so a timestamp taken from it alone
    // would be smaller. It has to move past the old one for the later change to count as later.
    expect((await stored()).timestamp).toBeGreaterThan(timestamp);
  });

  it('tells of a change once it is stored, and not of one that failed', async () => {
    const heard: [UserContentUpdate, number][] = [];
    const verse = { ...song, verseNumber: 'en-3', songTitle: 'Grace' };
    stores.bookmarks.userContentUpdated$.subscribe((notice) => {
      // Reads at the moment of the notice. A size of 1 means that the bookmark was stored before
      // anyone heard of it.
      void stores.bookmarks.getSongsBookmarks(1, 8).then((stored) => heard.push([notice, stored.size]));
    });
    await stores.bookmarks.addBookmark('songs', 1, verse);
    // Polls because the subscriber's read ends some time after addBookmark does. The notice
    // carries the address as it was given, with the title.
    await expect.poll(() => heard).toEqual([[{ category: ['songs'], moduleId: [1], contentParams: verse }, 1]]);
    // A song's verse needs a language in small letters, a hyphen and a number, as in 'en-3'. Each
    // of these lacks one part or all of it.
    for (const verseNumber of ['EN-3', 'en3', '3', undefined]) {
      await expect(stores.bookmarks.addBookmark('songs', 1, { ...song, verseNumber })).rejects.toThrow();
    }
    await expect(stores.bookmarks.addBookmark('bible', 1, john3)).rejects.toThrow();
    expect(heard).toHaveLength(1);
  });

  it('keeps what was there when the disk is full, and goes on when there is room', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { annotations, history } = stores;
    const verse = { ...john3, verseNumber: 16 };
    await annotations.addAnnotation('bible', 1, verse, 'kept');
    await history.addToHistory('bible', 1, john3);
    const notices: unknown[] = [];
    annotations.userContentUpdated$.subscribe((notice) => notices.push(notice));

    const pages = (count: number) => annotations.platformCheck((db) => db.query(`PRAGMA max_page_count = ${count}`));
    // SQLite doesn't take a limit below the present size of the file, so 1 means that no page can
    // be added.
    await pages(1);
    // The same for IndexedDB: aborting makes the transaction fail, and the returned request gives
    // the caller something to wait for that fails with it.
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore) {
      const request = this.getKey('nothing') as IDBRequest<IDBValidKey>;
      this.transaction.abort();
      return request;
    });
    await expect(annotations.addAnnotation('bible', 1, verse, 'x'.repeat(1e6))).rejects.toThrow();
    // Some visits may still fit into pages that are there already, so the test counts those that
    // succeeded instead of expecting none.
    const visits = Array.from({ length: 500 }, () => history.addToHistory('bible', 1, john3));
    const stored = (await Promise.allSettled(visits)).filter(({ status }) => status === 'fulfilled').length;
    expect(stored).toBeLessThan(500);
    expect(notices).toEqual([]);
    // Gives back the real put, without which the visit below would fail as well.
    vi.restoreAllMocks();
    await pages(1e6);

    expect((await annotations.getBibleAnnotations(1, 43, 3)).get(16)!.text).toBe('kept');
    await history.addToHistory('bible', 1, john3);
    const [[date]] = await history.getDates(new Set(['bible']), 1);
    // One visit from before the full disk and one from after it join those that were stored
    // meanwhile: with 3 of the 500 stored there are 5. Visits to the same chapter aren't merged.
    expect(await history.getListing(new Set(['bible']), date, date)).toHaveLength(stored + 2);
  });

  it('remembers whether marks are shown', () => {
    const { highlights, values } = stores;
    const seen: boolean[] = [];
    highlights.visible$.subscribe((visible) => seen.push(visible));
    expect(values.get('highlightsVisible')).toBe('1');
    highlights.visible = false;
    expect([seen, values.get('highlightsVisible')]).toEqual([[true, false], '0']);
    // A second start with the same values has to take up the choice, though no one sets it again.
    expect(startUserContent(form, folder, values).highlights.visible).toBe(false);
  });

  it('marks what has been read, and shows it on home pages and in pickers', async () => {
    const { readMarks } = stores;
    for (const chapterNumber of [1, 3, 2]) {
      await readMarks.markAsRead('bible', 1, { bookNumber: 19, chapterNumber, verseNumber: 5 });
    }
    await readMarks.markAsUnread('bible', 1, { bookNumber: 19, chapterNumber: 3 });
    // Unmarking a chapter that was not marked passes without an error and leaves no trace.
    await readMarks.markAsUnread('bible', 1, { bookNumber: 20, chapterNumber: 1 });
    // Chapters 1 and 2 are still read. The home page gets a single chapter for the book, the
    // picker gets both.
    expect(await readMarks.getCategoryHomeRead('bible', 1)).toEqual(new Set(['19-2']));
    expect(await readMarks.getBibleReadChapters(1, 19)).toEqual(new Set([1, 2]));

    for (const sermonTranslationId of [2, 5]) {
      await readMarks.markAsRead('message', 1, { ...sermon, sermonTranslationId });
    }
    expect(await readMarks.getCategoryHomeRead('message', 1)).toEqual(new Set(['65-1127B']));
    expect(await readMarks.getMessageReadTranslations(1, '65-1127B')).toEqual(new Set([2, 5]));
    expect(await readMarks.getCategoryEntryRead('message', 1, { ...sermon, sermonTranslationId: 5 })).toBe(true);
    expect(await readMarks.getCategoryEntryRead('kor', 1, sermon)).toBe(false);

    // Module 2 has no marks, which is no reason to fail. Marks of other categories in module 1
    // stay.
    await readMarks.deleteByCategoryModule('message', [{ id: 1 }, { id: 2 }]);
    expect(await readMarks.getCategoryHomeRead('message', 1)).toEqual(new Set());
    expect(await readMarks.getCategoryHomeRead('bible', 1)).toEqual(new Set(['19-2']));
  });
});
