/*
 * Runs the notes service through its public methods in two rounds, one storing in a `user.db` file
 * and one in object databases, so that one set of cases binds both. `beforeEach` gives each case
 * empty storage and a new service; where the two are meant to differ, `apps` picks the expected
 * value. Cases write through the service and read back through lists and searches, or look at the
 * bare record with `platformCheck`. A second service over the same `userContent` plays a rival
 * writer, one with its own plays another window. The last case needs no notes and stands outside
 * the rounds.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../../host/folder-databases';
import { MemoryValues } from '../../../tests/stand-ins/memory-values';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { NoDatabases } from '../../platform/web/absent';
import type { SearchFlag } from '../../services/search-text';
import { UserContentService } from '../../services/user-content';
import { allNotes, uncategorized, type NewNote } from './note';
import { NotesService } from './notes';
import { noteQuotation } from './quotations';

/**
 * Shared by all cases, so a `user.db` left by one would still be there for the next if
 * `beforeEach` didn't delete it.
 */
const folder = temporaryFolder();
let userContent: UserContentService;
let notes: NotesService;

/**
 * `more` is spread last, so it wins over the defaults. `text` and `html` are set separately here:
 * a case that searches has to give `text` itself.
 */
const note = (title: string, more: Partial<NewNote> = {}): NewNote => ({
  category: 0,
  title,
  text: '',
  html: '',
  scroll: 0,
  ...more,
});
/**
 * The list has no defined order, so cases that expect several titles compare them as a set, by
 * count or by content.
 */
const titles = async (selection = allNotes) => (await notes.getCategoryNotes(selection)).map(({ title }) => title);
/**
 * Each character of `flags` becomes one flag, so 'EP' sets both E and P. Without `categories` all
 * notes are searched.
 */
const search = async (text: string, flags = '', categories?: number[]) =>
  (await notes.searchFulltext(new Set(flags as Iterable<SearchFlag>), text, categories)).results;

describe.each(['user.db', 'object databases'])('notes in %s', (form) => {
  const apps = form === 'user.db';

  beforeEach(async () => {
    // A new factory starts with no databases, so nothing that an earlier case stored in IndexedDB
    // can be seen.
    globalThis.indexedDB = new IDBFactory();
    const databases = apps ? new FolderDatabases(folder) : new NoDatabases();
    userContent = new UserContentService(databases);
    // A delete that fails, as it may before there is a file, must not fail the case. It comes
    // before the service is made, so nothing in this case has opened the file yet.
    if (apps) await databases.delete('user.db').catch(() => {});
    notes = new NotesService(userContent, new MemoryValues());
  });

  it('gives back what was typed, to the letter', async () => {
    // Quotes, backslash, `%` and `_` would show a query pieced together from text, `&amp;` and the
    // tags any escaping, and the million letters any limit on length.
    const text = `it's "quoted" <b>&amp;</b> 😀 שָׁלוֹם \\ % _\r\n\t${'Ω'.repeat(1_000_000)}`;
    const written = { category: 0, title: `"T" 😀 <i>`, html: text, scroll: 0.123456789 };
    const { id } = await notes.addNote({ ...written, text });
    expect(await notes.getNote(id)).toMatchObject(written);
    // The excerpt is cut by code points, not UTF-16 units: the emoji counts as one of the 150 and
    // can't be split in half.
    expect(await notes.getCategoryNotes(allNotes)).toEqual([
      {
        id,
        category: 0,
        title: written.title,
        text: Array.from(text).slice(0, 150).join(''),
        timestamp: expect.any(Number),
      },
    ]);
  });

  it('keeps the titles of live notes and categories apart', async () => {
    const added = [];
    for (const title of ['Ideas', 'Ideas 2', 'Ideas', 'Ideas', 'ideas']) added.push(await notes.addNote(note(title)));
    // The third note asks for 'Ideas' and gets the first free number, 1. The fourth finds 1 and 2
    // taken and gets 3. Upper and lower case make different titles, so 'ideas' stays as it is.
    expect(added.map(({ title }) => title)).toEqual(['Ideas', 'Ideas 2', 'Ideas 1', 'Ideas 3', 'ideas']);
    // A note's own title doesn't count as taken, or each save would add a number.
    expect(await notes.editNote({ ...note('Ideas 1'), id: added[2].id })).toEqual({ title: 'Ideas 1' });
    // 'Ideas' still belongs to the first note, so the search for a free title ends at 'Ideas 1',
    // which this note holds itself. Once the first is deleted, 'Ideas' is free.
    expect(await notes.editNote({ ...note('Ideas'), id: added[2].id })).toEqual({ title: 'Ideas 1' });
    await notes.deleteNote(added[0]);
    expect(await notes.editNote({ ...note('Ideas'), id: added[2].id })).toEqual({ title: 'Ideas' });

    const psalms = await notes.addCategory({ title: 'Psalms' });
    expect((await notes.addCategory({ title: 'Psalms' })).title).toBe('Psalms 1');
    expect(await notes.editCategory(psalms)).toEqual({ title: 'Psalms' });
  });

  it('brings a deleted category back without its notes', async () => {
    const psalms = await notes.addCategory({ title: 'Psalms' });
    await notes.addNote(note('Lost', { category: psalms.id }));
    await notes.addNote(note('Kept'));
    await notes.deleteCategory(psalms);
    expect(await notes.getCategories()).toEqual([]);
    await notes.addCategory({ title: 'Proverbs' });
    // Equal to `psalms` including the id: the old record is revived, not a new one made. Its note
    // 'Lost' stays deleted all the same.
    expect(await notes.addCategory({ title: 'Psalms' })).toEqual(psalms);
    expect(await titles()).toEqual(['Kept']);
  });

  it('lets a category take over the title of a deleted one', async () => {
    const deleted = await notes.addCategory({ title: 'Psalms' });
    const other = await notes.addCategory({ title: 'Songs' });
    const { id } = await notes.addNote(note('Merged', { category: deleted.id, text: 'found' }));
    // Earlier versions could leave live notes in a deleted category.
    await notes.platformCheck(
      async (db) => void (await db.query('UPDATE categories SET deleted = 1 WHERE id = ?', [deleted.id])),
      async (db) => void (await db.put('categories', { ...deleted, deleted: 1 })),
    );
    // The title comes back without a number, as a deleted category doesn't hold its title against
    // others. Live notes still filed under the deleted one move to the category that takes the
    // title over.
    expect(await notes.editCategory({ id: other.id, title: 'Psalms' })).toEqual({ title: 'Psalms' });
    expect((await notes.getCategories()).map((category) => category.id)).toEqual([other.id]);
    expect(await notes.getNote(id)).toMatchObject({ category: other.id });
    // The search by category has to follow the move too, not only the note's record.
    expect(await search('found', '', [other.id])).toMatchObject([{ id, category: other.id }]);
  });

  it('lists by category, with the time of the last change', async () => {
    // Only `Date` is faked: the databases need real timers to answer. 1,000,500 ms is 1000.5 in
    // the seconds that notes are stamped with, so the four notes below get 1001.5, 1002.5, 1003.5
    // and 1004.5.
    vi.useFakeTimers({ toFake: ['Date'], now: 1_000_500 });
    // What stands for "no notes" differs: nothing in the apps, 0 in the web edition.
    const empty = apps ? undefined : 0;
    expect([await notes.getAllTimestamp(), await notes.getUncategorizedTimestamp()]).toEqual([empty, empty]);
    const [b, a, A] = [
      await notes.addCategory({ title: 'b' }),
      await notes.addCategory({ title: 'a' }),
      await notes.addCategory({ title: 'A' }),
    ];
    const ids: string[] = [];
    for (const [title, category] of [
      ['1', b.id],
      ['2', 0],
      ['3', a.id],
      ['4', b.id],
    ] as const) {
      vi.advanceTimersByTime(1000);
      ids.push((await notes.addNote(note(title, { category }))).id);
    }
    // This was the newest note, at 1004.5. Deleted notes don't count, so 'b' falls back to 1001.5
    // and the time of all notes to 1003.5.
    await notes.deleteNote({ id: ids[3] });
    vi.useRealTimers();

    const order = (await notes.getCategories()).map(({ title }) => title);
    expect(apps ? order : order.toReversed()).toEqual(['A', 'a', 'b']);
    // Sorted by id because the list has no order of its own. Ids rise in the order of adding,
    // though the clock stood still while the three were added.
    expect((await notes.getCategoriesList()).sort((x, y) => x.id - y.id)).toEqual([
      { ...b, timestamp: 1001.5 },
      { ...a, timestamp: 1003.5 },
      { ...A, timestamp: empty },
    ]);
    expect([await notes.getAllTimestamp(), await notes.getUncategorizedTimestamp()]).toEqual([1003.5, 1002.5]);
    expect([await titles(b.id), await titles(uncategorized)]).toEqual([['1'], ['2']]);
    const choices = (await notes.getCategoryNotesModal(allNotes)).map(({ title }) => title);
    expect(choices).toEqual(apps ? ['3', '2', '1'] : ['1', '2', '3']);
    expect(await notes.getLatestNotes()).toEqual([
      { category_id: a.id, category_title: 'a', id: ids[2], title: '3' },
      { category_id: 0, category_title: undefined, id: ids[1], title: '2' },
      { category_id: b.id, category_title: 'b', id: ids[0], title: '1' },
    ]);
  });

  it('deletes what was asked for, and nothing else', async () => {
    const { id: category } = await notes.addCategory({ title: 'Psalms' });
    // Adds one note inside the category and one outside, both with the same word, so that each
    // deletion has something to remove and something to spare.
    const fill = async () => {
      for (const title of ['in', 'out']) {
        await notes.addNote(note(title, { category: title === 'in' ? category : 0, text: 'word' }));
      }
    };
    await fill();
    await notes.deleteAllCategoryNotes(category);
    expect(await titles()).toEqual(['out']);
    await fill();
    // At this point there are two notes 'out', one from each filling, and one 'in'. Both 'out'
    // must go.
    await notes.deleteAllCategoryNotes(uncategorized);
    expect(await titles()).toEqual(['in']);
    expect((await search('word')).map(({ title }) => title)).toEqual(['in']);
    await fill();
    await notes.deleteAllCategories();
    expect([await titles(), await notes.getCategories()]).toEqual([['out'], []]);
    // Fetched while the note is alive, since deleted notes are no longer among the ids.
    const [id] = await notes.getNoteIds();
    await notes.deleteAllCategoryNotes(allNotes);
    expect([await notes.getNoteIds(), await notes.getNote(id), await search('word')]).toEqual([[], undefined, []]);
  });

  it('keeps a deleted note as an empty record with the time of its deletion', async () => {
    const { id } = await notes.addNote(note('Title', { text: 'text', html: 'html', scroll: 0.5 }));
    await notes.deleteNote({ id });
    const record = await notes.platformCheck<object>(
      async (db) => (await db.all('SELECT * FROM notes'))[0],
      (db) => db.get('notes', id),
    );
    const none = apps ? null : 0;
    // Compared as lists of entries because `toEqual` on plain objects ignores the order of keys,
    // which must hold here too. Deletion empties the contents and sets `timestamp` to 0, but
    // leaves `scroll`.
    expect(Object.entries(record!)).toEqual(
      Object.entries({
        id,
        category: none,
        title: '',
        text: '',
        html: '',
        scroll: 0.5,
        deleted: expect.any(Number),
        timestamp: 0,
      }),
    );
  });

  it('loses nothing when two write at once', async () => {
    const other = new NotesService(userContent, new MemoryValues());
    const { id } = await notes.addNote(note('Shared'));
    const many = Array.from({ length: 10 }, (_, index) => index);
    // Adding a quotation reads the html, changes it and writes it back. If two of these
    // overlapped, the later write would drop the other's quotation; five come from each service.
    // The ten notes named 'New' likewise compete for free titles.
    await Promise.all([
      ...many.map((index) =>
        (index % 2 ? notes : other).addToNote(id, -1, noteQuotation('bible', [1, 1, index], `Q${index}`, 'text')),
      ),
      ...many.map((index) => (index % 2 ? notes : other).addNote(note('New'))),
    ]);
    const { html } = (await notes.getNote(id))!;
    expect(
      notes
        .getNoteQuotations(html)
        .map(({ reference }) => reference)
        .sort(),
    ).toEqual(many.map((index) => `Q${index}:`));
    // 'Shared', 'New' and 'New 1' to 'New 9' make 11; a title given twice would shrink the set.
    expect(new Set(await titles())).toHaveLength(11);
  });

  it('adds no quotation to a note that is gone', async () => {
    const { id } = await notes.addNote(note('Title'));
    await notes.deleteNote({ id });
    const heard = vi.fn();
    notes.notesUpdated$.subscribe(heard);
    // The error has to name the id, for a deleted note as for one that never was. Listeners hear
    // nothing, since a change is told only after the store has succeeded.
    for (const gone of [id, 'never']) await expect(notes.addToNote(gone, -1, 'text')).rejects.toThrow(gone);
    expect(heard).not.toHaveBeenCalled();
  });

  it('keeps what is written into a category that is gone, in none', async () => {
    const other = await notes.addCategory({ title: 'Other' });
    const gone = await notes.addCategory({ title: 'Gone' });
    await notes.deleteCategory(gone);
    const add = (category: number) => notes.addNote(note('Typed on', { category, text: 'typed' }));
    const { id } = await add(gone.id);
    // Neither taking over the title of the deleted category nor adding a new one may bring its id
    // back into use, or the notes written with that id below would land in the wrong category.
    await notes.editCategory({ ...other, title: 'Gone' });
    await notes.addCategory({ title: 'Later' });
    await add(gone.id);
    await notes.editNote({ ...note('Typed on', { category: gone.id, text: 'typed more' }), id });
    expect(await search('typed', '', [uncategorized])).toHaveLength(2);
    // Spares only notes without a category, so both surviving shows that they were really stored
    // under 0 and not under the lost id.
    await notes.deleteAllCategories();
    expect(await titles(uncategorized)).toHaveLength(2);
  });

  it('brings an edited note back in the web edition only', async () => {
    const { id } = await notes.addNote(note('Title'));
    await notes.deleteNote({ id });
    await notes.editNote({ ...note('Edited', { text: 'word' }), id });
    // In the apps the record stays deleted and the edit isn't seen; in the web edition the edit
    // revives the note.
    expect(await titles()).toEqual(apps ? [] : ['Edited']);
    expect(await search('word')).toHaveLength(apps ? 0 : 1);
    const unknown = notes.editNote({ ...note('Unknown'), id: 'never' });
    if (apps) await expect(unknown).rejects.toThrow('never');
    else expect(await unknown).toEqual({ title: 'Unknown' });
  });

  // Hits come in the order of the text. Without P only whole words count, so 'ove' finds nothing,
  // while 'OVE' with P is found in loved, Love, love and beloved. E wants the words as one phrase;
  // with P too, the phrase may begin and end inside words, as 'd so l' does.
  it.each([
    // text, flags, the hits that are marked
    ['love', '', ['Love', 'love']],
    ["God's love", '', ['God', 'God', 'Love', 'love']],
    ['so loved', 'E', ['so loved']],
    ['ove', '', []],
    ['OVE', 'P', ['ove', 'ove', 'ove', 'ove']],
    ['ZÜRICH', 'P', ['Zürich']],
    ['zurich', '', ['Zürich']],
    ['d so l', 'EP', ['d so l']],
    ['love AND', '', []],
    ['???', 'P', []],
  ])('finds %j with "%s"', async (text, flags, hits) => {
    const { id } = await notes.addNote(note('Hits', { text: 'God so loved. God is Love; <i>love</i> him, beloved.' }));
    await notes.addNote(note('Town', { text: 'Zürich' }));
    const results = await search(text, flags);
    expect(results.map((result) => /<hl-s>(.*)<\/hl-s>/.exec(result.text)?.[1])).toEqual(hits);
    expect(results.map((result) => result.verse)).toEqual(hits.map((_, index) => index));
    await notes.deleteNote({ id });
    // The search must forget a deleted note at once. Filtered by title, as the note 'Town' is
    // still there and may match.
    expect((await search(text, flags)).filter((result) => result.title === 'Hits')).toEqual([]);
  });

  it('finds letters that were pasted in pieces', async () => {
    // Here й and ö are stored as a letter plus a combining mark, while two of the words searched
    // for have them as single characters. Both spellings must match under each set of flags.
    await notes.addNote(note('Pasted', { text: 'мои\u0306 scho\u0308n' }));
    for (const word of ['мой', 'мои\u0306', 'schön'])
      for (const flags of ['', 'E', 'P']) expect(await search(word, flags)).toHaveLength(1);
  });

  it('searches what was edited and added, within a category', async () => {
    const { id: category } = await notes.addCategory({ title: 'Psalms' });
    const { id } = await notes.addNote(note('One', { text: 'old' }));
    await notes.editNote({ ...note('One', { category, text: 'new', html: 'new' }), id });
    await notes.addToNote(id, -1, noteQuotation('bible', [1, 43, 3], 'John 3', '<div><qv>16</qv>Beloved</div>'));
    await notes.addNote(note('Two', { text: 'new' }));
    expect(await search('old')).toEqual([]);
    // The quotation follows 'new' without a space, so 'Beloved' is only part of a word and needs
    // P. The verse number 16 isn't part of the searched text.
    expect(await search('beloved', 'P', [category])).toEqual([
      { id, category, title: 'One', text: 'new<hl-s>Beloved</hl-s>', verse: 0 },
    ]);
    expect((await search('new', 'P', [uncategorized])).map(({ title }) => title)).toEqual(['Two']);
  });

  it('tells what changed, once it is stored', async () => {
    const heard: unknown[] = [];
    notes.notesUpdated$.subscribe((id) => heard.push(id));
    notes.categoriesUpdated$.subscribe(() => heard.push('categories'));
    const category = await notes.addCategory({ title: 'Psalms' });
    const { id } = await notes.addNote(note('Title'));
    await notes.editNote({ ...note('Title'), id });
    await notes.addToNote(id, -1, 'text');
    await notes.deleteNote({ id });
    await notes.deleteCategory(category);
    await notes.deleteAllCategories();
    const all = apps ? [undefined, 'categories'] : ['categories'];
    // A single note is told by its id, `undefined` means that several may have changed.
    // `addToNote` tells `undefined` too, though it writes one note.
    expect(heard).toEqual(['categories', id, id, undefined, id, 'categories', ...all]);
  });

  it('keeps the time of the last change while somebody only looks into a note', async () => {
    const written = note('Sunday', { text: 'first', html: '<br>first<br>' });
    const { id } = await notes.addNote(written);
    const { timestamp } = (await notes.getNote(id))!;
    // Only a caret marker and the scroll position differ from what was written. Both are stored,
    // but they don't count as a change, so the time stays.
    const looked = { ...written, html: '<br>fir<span id="noteCaret"></span>st<br>', scroll: 0.5 };
    expect(await notes.rewriteNote({ ...looked, id }, timestamp, true)).toMatchObject({ timestamp });
    expect(await notes.getNote(id)).toMatchObject({ html: looked.html, scroll: 0.5, timestamp });
    const psalms = await notes.addCategory({ title: 'Psalms' });
    let last = timestamp;
    // Title, category and a new line break each count as a change, even with `looked` set.
    for (const change of [{ title: 'Easter' }, { category: psalms.id }, { html: '<br>fir<br>st<br>' }]) {
      const changed = (await notes.rewriteNote({ ...looked, ...change, id }, last))!;
      expect(changed.timestamp).toBeGreaterThan(last);
      // The next write must build on the newest time; with an older one `rewriteNote` would write
      // nothing and give `undefined`.
      last = changed.timestamp;
    }
  });

  it('knows when a note was changed or deleted that had the text of a date as its time', async () => {
    const { id } = await notes.addNote(note('Old'));
    const timestamp = '2015-07-01 10:00:00';
    // Writes the text past the service, straight into the record, as the service itself stamps
    // notes with numbers.
    const date = () =>
      notes.platformCheck(
        async (db) => void (await db.query('UPDATE notes SET timestamp = ? WHERE id = ?', [timestamp, id])),
        async (db) => void (await db.put('notes', { ...(await db.get('notes', id)), timestamp })),
      );
    const start = Date.now() / 1000;
    await date();
    expect((await notes.rewriteNote({ ...note('New'), id }))!.timestamp).toBeGreaterThanOrEqual(start);
    // Needed again, because the rewrite has just replaced the text by a number.
    await date();
    await notes.deleteNote({ id });
    const deleted = await notes.platformCheck(
      async (db) => (await db.all('SELECT deleted FROM notes'))[0],
      async (db) => db.get('notes', id),
    );
    expect(deleted!['deleted']).toBeGreaterThanOrEqual(start);
  });

  it('sees what another tab or a restore has written', async () => {
    const other = new NotesService(userContent, new MemoryValues());
    // Read once before the change, so that a service that kept its first answer would fail on the
    // next line.
    expect(await other.getCategories()).toEqual([]);
    const { id } = await notes.addCategory({ title: 'Psalms' });
    expect(await other.getCategories()).toMatchObject([{ id, title: 'Psalms' }]);
    if (!apps) return;
    // The file is deleted while the database is closed, as when a restore replaces it. The next
    // call has to open a new one and find it empty.
    await userContent.closeDatabase(() => new FolderDatabases(folder).delete('user.db'));
    expect([await notes.getCategories(), await titles()]).toEqual([[], []]);
  });

  it('lists and finds what another window has changed, whatever the clock said', async () => {
    const databases = apps ? new FolderDatabases(folder) : new NoDatabases();
    // With its own `UserContentService` it shares just the stored data and the messages between
    // windows with `notes`.
    const other = new NotesService(new UserContentService(databases), new MemoryValues());
    const heard = vi.fn();
    other.notesUpdated$.subscribe(heard);
    // 'Old' is stamped ten minutes ahead, so 'New', written by the true clock, looks older than a
    // note already listed. Looking only for later times than the last one seen would miss it.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
    const { id } = await notes.addNote(note('Old', { text: 'old' }));
    vi.useRealTimers();
    expect(await other.getCategoryNotes(allNotes)).toMatchObject([{ title: 'Old' }]);
    const ahead = await notes.addNote(note('New', { text: 'new' }));
    // Messages between windows arrive some time later, so this has to be polled.
    await expect.poll(() => heard).toHaveBeenCalledWith(ahead.id);
    expect((await other.searchFulltext(new Set(), 'new')).results).toHaveLength(1);
    await notes.editNote({ ...note('New', { text: 'changed' }), id: ahead.id });
    expect((await other.searchFulltext(new Set(), 'changed')).results).toHaveLength(1);

    // A restore puts the older state back.
    await notes.platformCheck(
      async (db) => void (await db.query("UPDATE notes SET title = 'Restored', timestamp = 5 WHERE id = ?", [id])),
      async (db) => void (await db.put('notes', { ...(await db.get('notes', id)), title: 'Restored', timestamp: 5 })),
    );
    // The restored note carries the time 5, older than anything seen, so `other` has to be told
    // that everything may have changed.
    userContent.allChanged();
    // Hides the outer `titles` on purpose of reading through `other` instead of `notes`.
    const titles = async () => (await other.getCategoryNotes(allNotes)).map(({ title }) => title);
    await expect.poll(titles).toContain('Restored');
  });
});

it('keeps the newest hundred searches, and reads those of earlier versions', () => {
  const made = (searchQuery: string) => ({ searchQuery, bookRange: 'All', exactPhrase: false, partOfWord: false });
  // The stored query holds two backslashes before the dot; it must be read back as plain 'a.b'.
  const values = new MemoryValues({ notesRecentSearches: JSON.stringify([made('a\\\\.b')]) });
  // Each call makes a new service over the same values, so what it returns was really stored and
  // not just remembered.
  const service = () => new NotesService(new UserContentService(new NoDatabases()), values);
  expect(service().getRecentSearches()).toEqual([made('a.b')]);
  const searched = service();
  // With 'a.b' these make 101, one more than is kept, so the oldest, 'a.b', drops out. Position 0
  // is then '100', and deleting it leaves '99' down to '1'.
  for (let number = 1; number <= 100; number++) searched.saveRecentSearch(made(`${number}`));
  searched.deleteRecentSearch(0);
  const queries = service()
    .getRecentSearches()
    .map(({ searchQuery }) => searchQuery);
  expect([queries.length, queries[0], queries.at(-1)]).toEqual([99, '99', '1']);
});
