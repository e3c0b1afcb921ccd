/*
 * Checks the listing by date that highlights, annotations, bookmarks and history have in common,
 * in each form of storage. Every test starts with empty storage, a faked clock and Berlin time,
 * and puts changes at chosen local times with `at`. Most then ask for the pages of dates and for
 * the entries between two dates, which is the path a list on screen takes. Others cover time
 * zones, records written behind the service's back, the newest entries, and the paged history.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent, userContentForms } from '../../tests/stand-ins/user-content';
import { categoryKeys, type CategoryKey, type ContentParams } from '../services/content-address';
import type { UserContentUpdate } from '../services/user-content';
import type { UserContentListing } from './listing';

const folder = temporaryFolder();
const all = new Set(categoryKeys);
const set = (...categories: CategoryKey[]) => new Set(categories);

const psalm = (verseNumber: number) => ({ bookNumber: 19, chapterNumber: 1, verseNumber });
const sermon = { sermonDatetime: '65-1127B', sermonTranslationId: 2, verseNumber: '2-3' };
/**
 * The verse names its language, which marks and visits store differently; see `verse` in the first
 * test.
 */
const song = { songNumber: 8, songLanguageCode: 'en', verseNumber: 'en-3' };

/** Does it at this local time. */
async function at(time: string, change: () => Promise<unknown>): Promise<void> {
  // A time without a zone is read as local, so the same text means another moment once `TZ` has
  // changed.
  vi.setSystemTime(new Date(time));
  await change();
}

describe.each(userContentForms)('lists by date in %s', (form) => {
  // Replaced before every test, so it must be read inside a test and not while the tests are being
  // collected.
  let stores: ReturnType<typeof startUserContent>;

  beforeEach(() => {
    process.env['TZ'] = 'Europe/Berlin';
    // Only `Date` is faked; real timers keep the storage and the polling below going.
    vi.useFakeTimers({ toFake: ['Date'] });
    stores = startUserContent(form, nothingStored(folder));
  });

  afterEach(() => {
    // The zone is a setting of the whole process and would otherwise reach the tests that follow.
    delete process.env['TZ'];
    vi.useRealTimers();
  });

  // Each kind is a function because `stores` is still unset when this table is built. `add` evens
  // out the different signatures, always with module 1.
  const kinds: [string, () => { list: UserContentListing; add(c: CategoryKey, p: ContentParams): Promise<void> }][] = [
    [
      'highlights',
      () => ({
        list: stores.highlights,
        add: (c, p) => stores.highlights.addHighlight(c, 1, p, '<hl-0>x</hl-0>', [0]),
      }),
    ],
    [
      'annotations',
      () => ({ list: stores.annotations, add: (c, p) => stores.annotations.addAnnotation(c, 1, p, 'x') }),
    ],
    ['bookmarks', () => ({ list: stores.bookmarks, add: (c, p) => stores.bookmarks.addBookmark(c, 1, p) })],
    ['history', () => ({ list: stores.history, add: (c, p) => stores.history.addToHistory(c, 1, p) })],
  ];

  it.each(kinds)('lists %s by their local date, and follows every change', async (_name, kind) => {
    const { list, add } = kind();
    const notices: UserContentUpdate[] = [];
    // Goes the way of the app: the first page of dates, then all entries between its ends. No page
    // means an empty list. Entries are sorted here, so the test does not depend on the order in
    // which categories are read.
    const listed = async (categories = all) => {
      const [page] = await list.getDates(categories, 1);
      const entries = page ? await list.getListing(categories, ...page) : [];
      return entries
        .sort((a, b) => a.timestamp - b.timestamp)
        .map(({ date, category, contentParams }) => `${date} ${category} ${contentParams.verseNumber}`);
    };
    expect(await listed()).toEqual([]);
    await at('2024-03-01T23:30:00', () => add('bible', psalm(1)));
    // Forty minutes after the psalm, but past midnight, so it has a date of its own. In UTC both
    // still fall on 1 March.
    await at('2024-03-02T00:10:00', () => add('message', sermon));
    await at('2024-03-05T12:00:00', () => add('bible', psalm(2)));
    // A visit keeps the verse as it was given; a mark stores the number alone.
    const verse = list === stores.history ? 'en-3' : 3;
    await at('2024-03-05T13:00:00', () => add('songs', song));
    const lines = ['2024-03-01 bible 1', '2024-03-02 message 2-3', '2024-03-05 bible 2', `2024-03-05 songs ${verse}`];
    expect(await listed()).toEqual(lines);
    // A category without entries, here `kor`, adds nothing and does no harm.
    expect(await listed(set('songs', 'kor'))).toEqual(lines.slice(3));
    expect(await list.getCategories()).toEqual(set('bible', 'message', 'songs'));
    // Descending, the page runs from the newest date to the oldest.
    expect(await list.getDates(all, -1)).toEqual([['2024-03-05', '2024-03-01']]);
    // Both ends count, and neither needs entries of its own: of the three days only 2 March has
    // one.
    expect(await list.getListing(all, '2024-03-02', '2024-03-04')).toHaveLength(1);
    expect(await list.getListing(all, '', '')).toEqual([]);

    // Subscribed only now, so the four additions above are not among the notices.
    list.userContentUpdated$.subscribe((notice) => notices.push(notice));
    // The song of the same day must stay, as its category was not asked for.
    await list.deleteDate(set('bible', 'kor'), '2024-03-05');
    expect(await listed()).toEqual([lines[0], lines[1], lines[3]]);
    // Takes a single id or a list of modules. Module 2 has no entries, so the list stays as it
    // was, yet the notice below still names it.
    await list.deleteByCategoryModule('message', [{ id: 2 }]);
    expect(await listed()).toHaveLength(3);
    await list.deleteByCategoryModule('message', 1);
    expect(await listed()).toEqual([lines[0], lines[3]]);
    // A deletion by date announces the categories that were asked for, even `kor`, where nothing
    // was found, and names no module.
    expect(notices).toEqual([
      { category: ['bible', 'kor'] },
      { category: ['message'], moduleId: [2] },
      { category: ['message'], moduleId: [1] },
    ]);
  });

  it.each(kinds)('moves %s to the dates of another time zone', async (_name, kind) => {
    const { list, add } = kind();
    await at('2024-03-01T23:30:00', () => add('bible', psalm(1)));
    expect(await list.getDates(all, 1)).toEqual([['2024-03-01', '2024-03-01']]);
    // A journey on which nobody looked at the list.
    process.env['TZ'] = 'Europe/Helsinki';
    // Half past midnight in Helsinki is 23:30 of the day before in Berlin, so this entry belongs
    // to 5 March there and to 4 March here.
    await at('2024-03-05T00:30:00', () => add('bible', psalm(2)));
    process.env['TZ'] = 'Europe/Berlin';
    // Back in Berlin, both entries must have Berlin dates, though the second was stored under
    // another zone.
    expect(await list.getDates(all, 1)).toEqual([['2024-03-01', '2024-03-04']]);
    // Deletes by the dates of the present zone, and so takes the second psalm.
    await list.deleteDate(all, '2024-03-04');
    process.env['TZ'] = 'Europe/Helsinki';
    // The first psalm, 23:30 on 1 March in Berlin, is 00:30 on 2 March in Helsinki.
    expect(await list.getDates(all, 1)).toEqual([['2024-03-02', '2024-03-02']]);
    expect(await list.getListing(all, '2024-03-02', '2024-03-02')).toMatchObject([{ date: '2024-03-02' }]);
  });

  it('lists what a restore or another tab stored', async () => {
    const { bookmarks, userContent } = stores;
    await at('2024-03-01T10:00:00', () => bookmarks.addBookmark('bible', 1, psalm(1)));
    expect(await bookmarks.getDates(all, 1)).toHaveLength(1);
    // Restored records come without dates.
    const timestamp = new Date('2015-07-01T23:30:00').getTime() / 1000;
    // Writes straight to the storage, past the service, in the statement or record that fits the
    // form.
    await bookmarks.platformCheck<unknown>(
      (db) =>
        db.query(
          'INSERT INTO bookmarks_bible (module, book, chapter, verse, deleted, timestamp) VALUES (1, 19, 2, 1, 0, ?)',
          [timestamp],
        ),
      (db) => db.put('bible', { moduleId: 1, bookNumber: 19, chapterNumber: 2, verseNumber: 1, deleted: 0, timestamp }),
    );
    // A notice without category or module says that anything may have changed. The service cannot
    // know of the write above by itself.
    userContent.userContentUpdated.next({});
    expect(await bookmarks.getDates(all, 1)).toEqual([['2015-07-01', '2024-03-01']]);

    // A second set of services on the same folder stands for the other tab.
    const tab = startUserContent(form, stores.folder).bookmarks;
    await at('2024-03-05T10:00:00', () => tab.addBookmark('songs', 1, song));
    // News from the other tab arrives some time later, so the list is asked until it has the new
    // date.
    await expect.poll(() => bookmarks.getDates(all, 1)).toEqual([['2015-07-01', '2024-03-05']]);
  });

  // A removed record has the timestamp 0, which is also a moment of the first day of 1970. A
  // living record of that day must be listed without the removed one turning up beside it.
  it('lists what was stored while the clock stood at its beginning, and removes it', async () => {
    const { bookmarks } = stores;
    const first = '1970-01-01';
    await bookmarks.addBookmark('bible', 1, psalm(1));
    await bookmarks.deleteBookmark('bible', 1, psalm(1));
    // Berlin was an hour ahead of UTC then, so this is five seconds after the start of the count.
    await at(`${first}T01:00:05`, () => bookmarks.addBookmark('bible', 1, psalm(2)));
    expect(await bookmarks.getDates(all, 1)).toEqual([[first, first]]);
    expect(await bookmarks.getListing(all, first, first)).toMatchObject([{ contentParams: psalm(2) }]);
    await bookmarks.deleteDate(all, first);
    expect(await bookmarks.getDates(all, 1)).toEqual([]);
  });

  it('gives the three newest of all categories', async () => {
    const { highlights } = stores;
    await at('2024-03-01T10:00:00', () => highlights.addHighlight('songs', 7, song, 'x', []));
    expect(await highlights.getLatestHighlights()).toEqual([
      {
        category: 'songs',
        moduleId: 7,
        contentParams: { ...song, verseNumber: 3 },
        timestamp: new Date('2024-03-01T10:00:00').getTime() / 1000,
      },
    ]);
    // The seconds 1 to 4 make a higher verse a newer one.
    for (const verse of [1, 2, 3, 4]) {
      await at(`2024-03-02T10:00:0${verse}`, () => highlights.addHighlight('bible', 1, psalm(verse), 'x', []));
    }
    // Verse 3 makes room for verse 1, the next newest; the song of the day before stays out.
    await highlights.removeHighlight('bible', 1, psalm(3));
    const latest = await highlights.getLatestHighlights();
    expect(latest.map(({ contentParams }) => contentParams.verseNumber)).toEqual([4, 2, 1]);
  });

  it('empties a whole list, once', async () => {
    const { history, highlights } = stores;
    let notices = 0;
    history.userContentUpdated$.subscribe(() => notices++);
    await highlights.addHighlight('bible', 1, psalm(1), 'x', []);
    await history.addToHistory('bible', 1, psalm(1));
    await history.addToHistory('songs', 1, { songNumber: 8, songLanguageCode: 'en' });
    await history.deleteAllHistoryEntries();
    // Emptying a list that is already empty must work as well.
    await history.deleteAllHistoryEntries();
    expect([await history.getDates(all, 1), await history.getLatestHistory()]).toEqual([[], []]);
    expect(notices).toBe(4);
    // The other lists keep their entries.
    expect(await highlights.getDates(all, 1)).toHaveLength(1);
  });

  it('loads the visits of the present modules, fifty at a time', async () => {
    const { history } = stores;
    // Sixty visits, one a minute: even songs have a verse, odd ones none, and song 58 belongs to
    // module 2.
    for (let minute = 0; minute < 60; minute++) {
      const contentParams = {
        songNumber: minute,
        songLanguageCode: 'en',
        ...(minute % 2 ? {} : { verseNumber: 'en-3' }),
      };
      await at(`2024-03-01T10:${String(minute).padStart(2, '0')}:00`, () =>
        history.addToHistory('songs', minute === 58 ? 2 : 1, contentParams),
      );
    }
    const modules = [{ id: 1, language: 'en' }];
    // Only module 1 is passed, so 59 visits count: fifty now and nine from offset 50. Song 58 is
    // skipped, which puts 57 right after 59, and a visit without a verse has no `verseNumber`
    // field at all.
    const first = await history.loadHistoryEntries('songs', modules, 0);
    expect(first).toHaveLength(50);
    expect(first.slice(0, 3)).toEqual([
      { moduleId: 1, moduleTitle: 'EN', songNumber: 59, songLanguageCode: 'en' },
      { moduleId: 1, moduleTitle: 'EN', songNumber: 57, songLanguageCode: 'en' },
      { moduleId: 1, moduleTitle: 'EN', songNumber: 56, songLanguageCode: 'en', verseNumber: 'en-3' },
    ]);
    expect((await history.loadHistoryEntries('songs', modules, 50)).map((item) => 'songNumber' in item)).toHaveLength(
      9,
    );
    // Without modules there is nothing to show, not everything.
    expect(await history.loadHistoryEntries('songs', [], 0)).toEqual([]);
    expect(await history.loadHistoryEntries('poems', modules, 0)).toEqual([]);
  });

  it('remembers the order of a list', () => {
    const { history, values } = stores;
    const seen: string[] = [];
    history.sortingMode$.subscribe((mode) => seen.push(mode));
    history.sortingMode = 'dateDesc';
    history.sortingMode = 'dateAsc';
    // A subscriber gets the present mode at once, and setting the same mode again is announced
    // too, hence `dateDesc` twice.
    expect(seen).toEqual(['dateDesc', 'dateDesc', 'dateAsc']);
    // The new start is given the same `values` but another folder, so the order must come from the
    // values.
    expect(startUserContent(form, folder, values).history.sortingMode).toBe('dateAsc');
  });
});
