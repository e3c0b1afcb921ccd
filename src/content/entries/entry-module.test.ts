/*
 * Holds installed books and books asked from a reader API host to the same answers. The files are
 * written to a temporary folder first; then both forms are set up from that folder and the same
 * records. The described tests run once for each form, so a changed expectation has to hold for
 * both ways of reading. The last test fetches from the host directly, past the classes that the
 * others go through.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { describe, expect, it, vi } from 'vitest';
import { madePoems, madeSongs, writeBook, writeMusicsheets } from '../../../tests/stand-ins/entry-files';
import { entryLibrary, installedEntries } from '../../../tests/stand-ins/entry-library';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { BackendService } from '../../services/backend';
import type { SearchFlag } from '../../services/search-text';
import { OnlinePoems } from '../poems/poems-sources';
import { ReaderApi } from '../reader-api';
import type { SongsModuleDatabase } from '../songs/songs-module';
import { OnlineSongs } from '../songs/songs-sources';

const folder = temporaryFolder();
writeBook(folder, 'songbooks1.db', 'songs', madeSongs);
writeBook(folder, 'poembooks1.db', 'poems', madePoems);
const songbook = new Sqlite(join(folder, 'songbooks1.db'));
// Song 2 gets a French search text, but no French title and no French row in verses. The search
// for "lueur" needs this, while the song's lists of languages and verses must stay German and
// English.
songbook.exec("INSERT INTO verses_search VALUES (2, 'fr', 1, 'Une lueur', 'une lueur')");
songbook.close();
writeMusicsheets(folder, 'songbooks1m.db', [[2, 'G', 'c2hlZXQ='], [2, 'D#', 'c2hhcnA=']]); // prettier-ignore
const records = [
  {
    id: 1,
    title: 'Book',
    language: 'en',
    languages: ['de', 'en', 'fr'],
    lastmodified: '2026-01-01',
    musicsheets: true,
  },
];
const installed = installedEntries(folder, records);
const { host } = await entryLibrary(folder, records);
const backend = new BackendService({ setting: 'web', online: host, systemVersion: '', pageHost: '', secure: false });
const online = {
  songs: new OnlineSongs(new ReaderApi(backend, 'songs')),
  poems: new OnlinePoems(new ReaderApi(backend, 'poems')),
};
const flags = (letters: string) => new Set(letters as Iterable<SearchFlag>);

describe.each([
  ['installed', installed],
  ['online', online],
])('books that are %s', (_form, { songs, poems }) => {
  const hope = { songNumber: 2, songLanguageCode: 'en' };

  it("lists numbers in order, each first in the book's main language", async () => {
    const list = await (await songs.getModule(1)).getSongs();
    // Numbers sort as numbers, 10 after 7. English leads because three songs have it, against two
    // for German and one for French; song 7 lacks English, so its languages follow the order of
    // their codes.
    expect(list.map((song) => `${song.songNumber} ${song.songLanguageCode}`)).toEqual(
      ['2 en', '2 de', '7 de', '7 fr', '10 en', '11 en'], // prettier-ignore
    );
    expect(list[0]).toEqual({
      ...hope,
      songTitle: 'Hope',
      songWriterText: 'Anna',
      songWriterMusic: 'Bert',
      songKeys: ['G', 'D#'],
      songAudioUrl: 'x',
    });
    expect(list[2].songKeys).toEqual([]);
    expect((await (await poems.getModule(1)).getPoems())[0]).toEqual({
      poemNumber: 2,
      poemLanguageCode: 'en',
      poemTitle: 'Hope',
      poemWriter: 'Anna',
      poemAudioUrl: 'x',
    });
  });

  // Marks go by number, so both languages of song 7 count. A call without numbers keeps the
  // earlier ones; an empty list replaces them, because it is truthy in getRows.
  it('marks new entries until it is given others', async () => {
    const book = await songs.getModule(1);
    const marked = async (numbers?: number[]) =>
      (await book.getSongs(numbers)).filter((song) => song.new).map((song) => song.songNumber);
    expect(await marked([7])).toEqual([7, 7]);
    expect(await marked()).toEqual([7, 7]);
    expect(await marked([])).toEqual([]);
  });

  // A neighbour is the nearest number present: 2 leads to 7. Song 3 gives false although 7 follows
  // it, since the starting number must exist. Verses skip gaps too, from 4 to 6 in song 10, but
  // their end is -1 where songs have false.
  it.each<[string, (book: SongsModuleDatabase) => Promise<unknown>, unknown]>([
    [
      'the next song in its own first language',
      (book) => book.getNextSong(2),
      { songNumber: 7, songLanguageCode: 'de' },
    ],
    ['the song before', (book) => book.getPreviousSong(10), { songNumber: 7, songLanguageCode: 'de' }],
    ['nothing before the first', (book) => book.getPreviousSong(2), false],
    ['nothing after the last', (book) => book.getNextSong(11), false],
    ['nothing beside a number that is not there', (book) => book.getNextSong(3), false],
    ['the next verse that any language has', (book) => book.getNextVerse(10, 4), 6],
    ['the verse before', (book) => book.getPreviousVerse(2, 3), 2],
    ['no verse after the last', (book) => book.getNextVerse(2, 3), -1],
    [
      'a verse in the languages that have it',
      (book) => book.getVerseTranslations(2, 3),
      [{ songLanguageCode: 'de', songTitle: 'Hoffnung', songAudioUrl: 'x', verseText: 'Dritte' }],
    ],
    [
      'its languages',
      (book) => book.getSongTranslations(7),
      [{ songLanguageCode: 'de', songTitle: 'Sommer' }, { songLanguageCode: 'fr', songTitle: 'Été' }], // prettier-ignore
    ],
    [
      'titles and first key of an address',
      (book) => book.getReadContentParams({ ...hope, verseNumber: 'en-2' }),
      { ...hope, verseNumber: 'en-2', songTitle: 'Hope', songKey: 'G', songKeys: ['G', 'D#'] },
    ],
    [
      'no title in a language that a song lacks',
      (book) => book.getReadContentParams({ songNumber: 10, songLanguageCode: 'fr' }),
      { songNumber: 10, songLanguageCode: 'fr', songTitle: undefined, songKey: '' },
    ],
  ])('gives %s', async (_what, question, answer) => {
    const found = await question(await songs.getModule(1));
    if (answer && typeof answer === 'object') expect(found).toMatchObject(answer);
    else expect(found).toEqual(answer);
  });

  it('reads a song in all languages and a poem in one', async () => {
    const verses = await (await songs.getModule(1)).getVerses(hope);
    // Sorted by language code, so German precedes English here although the book lists English
    // first. The language is part of the key because verse 1 exists in both.
    expect([...verses.keys()]).toEqual(['de-1', 'de-2', 'de-3', 'en-1', 'en-2']);
    expect(verses.get('de-2')).toEqual({ language: 'de', text: 'Zweite' });
    const poem = await (await poems.getModule(1)).getVerses({ poemNumber: 10, poemLanguageCode: 'en' });
    // A poem is read in one language, so the verse number alone is key enough; it must be a
    // number, not the string that a JSON object has as a field name.
    expect([...poem]).toEqual([[4, 'Four'], [6, 'God is love']]); // prettier-ignore
    const missing = await (await poems.getModule(1)).getVerses({ poemNumber: 3, poemLanguageCode: 'en' });
    expect(missing.size).toBe(0);
  });

  it('shows the music sheets of a song by key', async () => {
    const book = await songs.getModule(1);
    expect([...(await book.getMusicsheets(hope))]).toEqual([
      ['G', 'data:image/jpeg;base64,c2hlZXQ='],
      ['D#', 'data:image/jpeg;base64,c2hhcnA='],
    ]);
    expect((await book.getMusicsheets({ songNumber: 7 })).size).toBe(0);
  });

  // Without flags the words may stand apart and the 's is not required, so "God is love" is found
  // too. With E they must follow each other, which leaves only entry 2. P also matches inside
  // words: "ove yo" starts within "Love" and ends within "you".
  it.each<[string, string, [place: string, text: string][]]>([
    [
      "God's love?",
      '',
      [
        ['2 Hope - #1', "I know <hl-s>God</hl-s>'s <hl-s>love</hl-s>"],
        ['10 Dawn - #6', '<hl-s>God</hl-s> is <hl-s>love</hl-s>'],
      ],
    ],
    ['god s love', 'E', [['2 Hope - #1', "I know <hl-s>God's love</hl-s>"]]],
    ['ove yo', 'EP', [['2 Hope - #2', 'L<hl-s>ove yo</hl-s>u, love it is']]],
    ['som', 'P', [['7 Sommer - #1', 'Schöner <hl-s>Som</hl-s>mer']]],
    ['???', 'P', []],
  ])('finds %j with "%s"', async (text, letters, hits) => {
    for (const book of [await songs.getModule(1), await poems.getModule(1)]) {
      const { results } = await book.searchFulltext(flags(letters), text);
      // Must follow the search: an installed hit knows its verse only by row until readHits gets
      // the text, while an online hit has it already.
      await book.readHits(results as never[], flags(letters), text);
      const found = results.map((hit) => [hit.metaInfo, hit.verseText]);
      // The order of hits is not compared. The expected rows are copied first, as sort works in
      // place and the loop uses them for both books.
      expect(found.sort()).toEqual([...hits].sort());
      expect(results.every((hit) => 'relevance' in hit === !letters.includes('P'))).toBe(true);
    }
  });

  it('finds a verse in a language for which its song has no title', async () => {
    const { results } = await (await songs.getModule(1)).searchFulltext(flags(''), 'lueur');
    expect(results).toHaveLength(1);
    // Writers and keys belong to the song, so they come even with a language that has no title;
    // title and recording belong to a language.
    expect(results[0]).toMatchObject({ songNumber: 2, songLanguageCode: 'fr', songWriterText: 'Anna', songKeys: ['G', 'D#'] }); // prettier-ignore
    expect([results[0].songTitle, results[0].songAudioUrl]).toEqual([undefined, undefined]);
  });

  it('names the places of the history that are still there', async () => {
    const item = (songNumber: number, verseNumber?: string) => ({ moduleId: 1, ...hope, songNumber, verseNumber });
    // Number 3 is not in the book and module 5 is not in the records. Both keep their places in
    // the result, without a reference.
    const items = [item(2, 'en-2'), item(10), item(3), { ...item(2), moduleId: 5 }];
    const named = await songs.getHistoryEntriesReferences(items);
    expect(named.map((one) => one.reference)).toEqual(['2 Hope #en-2', '10 Dawn', undefined, undefined]);
    expect(named[0].contentParams).toMatchObject({ ...hope, verseNumber: 'en-2', songTitle: 'Hope', songKey: 'G' });
  });

  it('refuses a module that is not there', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // The inner async function turns a throw into a rejection, whether getModule or getSongs is
    // the one to fail.
    await expect((async () => (await songs.getModule(9)).getSongs())()).rejects.toThrow();
  });
});

it('answers what the apps do not ask', async () => {
  const ask = async (path: string) =>
    (await fetch(`http://${host}/ext/readeronline/${path}`)).json() as Promise<unknown>;
  expect(await ask('poems/1/2')).toEqual([
    { language_code: 'en', title: 'Hope', audiourl: 'x' },
    { language_code: 'de', title: 'Hoffnung', audiourl: 'x' },
  ]);
  expect(await ask('songs/1/2/de?read')).toMatchObject({ songNumber: 2, songTitle: 'Hoffnung', songKey: 'G' });
  // Only the listed fields are compared, so this does not tell what id 4, which no record has,
  // adds to the answer.
  expect(await ask('songs?meta=1,4')).toMatchObject({
    1: {
      title: 'Book',
      songs: { 2: { writer_text: 'Anna', key: ['G', 'D#'], translations: { de: { title: 'Hoffnung' } } } },
    },
  });
});
