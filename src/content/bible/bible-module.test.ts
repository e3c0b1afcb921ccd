import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../../host/folder-databases';
import { madeBibles, writeBible } from '../../../tests/stand-ins/bible-files';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { BackendService } from '../../services/backend';
import { LoggerService } from '../../services/logger';
import type { SearchFlag } from '../../services/search-text';
import { SqliteDatabase } from '../../services/storage/sqlite';
import { writeAnswer } from '../long-answers';
import { ReaderApi } from '../reader-api';
import { answerBible } from './bible-answers';
import { noBook, type BibleModuleDatabase, type TSKBase } from './bible-module';
import { InstalledBibles, OnlineBibles, type BibleSource } from './bible-sources';

/** From John 3:16: Psalm 23:1-2, a verse that nobody has, Genesis 1:1. */
const references: TSKBase = { 43: { 3: { 16: [[18, 23, 1, 2], [39, 1, 1, 1], [0, 1, 1, 1]] } } }; // prettier-ignore

const folder = temporaryFolder();
for (const [id, bible] of Object.entries(madeBibles)) writeBible(folder, `bible${id}.db`, bible);
const databases = new FolderDatabases(folder, { readonly: true });
const records = [
  { id: 1, title: 'English Bible', shortname: 'EB', language: 'en', lastmodified: '2026-01-01' },
  { id: 2, title: 'Bibbia italiana', shortname: 'BI', language: 'it', lastmodified: '2026-01-01' },
];
const installed = new InstalledBibles(
  {
    list: async () => records,
    openFiles: async (id) => ({ module: await SqliteDatabase.create(databases, `bible${id}.db`) }),
  },
  new LoggerService({ error: () => {} }),
);

const server = createServer((request, response) => {
  const { pathname, searchParams } = new URL(request.url!, 'http://localhost');
  const path = pathname.replace(/^\/ext\/readeronline\/bible\/?/, '');
  answerBible(installed, async () => references, path, searchParams).then(
    (answer) => response.writeHead(answer === undefined ? 404 : 200).end(writeAnswer(answer ?? null)),
    () => response.writeHead(500).end('{"error":"failed"}'),
  );
});
let online: OnlineBibles;
beforeAll(async () => {
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  const { port } = server.address() as AddressInfo;
  const runtime = {
    setting: 'web' as const,
    online: `127.0.0.1:${port}`,
    systemVersion: '',
    pageHost: '',
    secure: false,
  };
  online = new OnlineBibles(new ReaderApi(new BackendService(runtime), 'bible'));
});
afterAll(() => server.close());

const flags = (letters: string) => new Set(letters as Iterable<SearchFlag>);
const john = { bookNumber: 43, chapterNumber: 3 };

describe.each([
  ['installed', () => installed],
  ['online', () => online],
] as [string, () => BibleSource][])('a Bible that is %s', (_form, source) => {
  const ask = async <T>(id: number, question: (bible: BibleModuleDatabase) => Promise<T>) =>
    question(await source().getModule(id));

  it.each<[string, number, (bible: BibleModuleDatabase) => Promise<unknown>, unknown]>([
    [
      'the last chapter before a gap in the books',
      1,
      (bible) => bible.getNextChapter({ bookNumber: 1, chapterNumber: 12 }),
      { bookNumber: 19, bookTitle: 'Psalms', chapterNumber: 23 },
    ],
    [
      'the chapter before a book',
      1,
      (bible) => bible.getPreviousChapter({ bookNumber: 19, chapterNumber: 23 }),
      { bookNumber: 1, bookTitle: 'Genesis', chapterNumber: 12 },
    ],
    [
      'nothing before the beginning',
      1,
      (bible) => bible.getPreviousChapter({ bookNumber: 1, chapterNumber: 1 }),
      false,
    ],
    ['nothing after the end', 1, (bible) => bible.getNextChapter(john), false],
    ['chapters by number', 1, (bible) => bible.getChapters(1), Array.from({ length: 12 }, (_, index) => index + 1)],
    ['the numbers of the verses', 1, (bible) => bible.getVersesNumbers(43, 3), [16, 17, 18]],
    ['texts in reading order', 1, async (bible) => [...(await bible.getVerses(john)).keys()], [16, 17, 18]],
    ['no headings', 1, (bible) => bible.getVersesSuperscripts({ bookNumber: 19, chapterNumber: 23 }), new Map()],
    [
      'its headings',
      2,
      (bible) => bible.getVersesSuperscripts({ bookNumber: 22, chapterNumber: 23 }),
      new Map([[1, 'Salmo di Davide']]),
    ],
    [
      'the verse after a chapter',
      1,
      (bible) => bible.getNextVerse(19, 23, 3),
      { bookNumber: 43, bookTitle: 'John', chapterNumber: 3, verseNumber: 16 },
    ],
    ['no verse before the first', 1, (bible) => bible.getPreviousVerse(1, 1, 1), false],
    ['the universal number of a book', 2, (bible) => bible.getUniversalBookNumber(22), 19],
    ['the universal number where they agree', 2, (bible) => bible.getUniversalBookNumber(1), 1],
    ['no universal number that another book has', 2, (bible) => bible.getUniversalBookNumber(19), noBook],
    ['its own numbers of universal books', 2, (bible) => bible.getBookRange([43, 1, 19]), [50, 1, 22]],
    [
      'no other book for one that it lacks',
      2,
      (bible) => bible.getBookRange([22, 50, noBook]),
      [noBook, noBook, noBook],
    ],
    [
      'its own place of a universal chapter',
      2,
      (bible) => bible.getChapterTranslation(john),
      { bookNumber: 50, bookTitle: 'Giovanni', chapterNumber: 3 },
    ],
    [
      'its own name of a universal book',
      2,
      (bible) => bible.getReadContentParams({ bookNumber: 19 }),
      { bookNumber: 22, bookTitle: 'Salmi' },
    ],
    [
      'the parallels that it has',
      2,
      (bible) => bible.getVerseParallels(references, 50, 3, 16),
      [
        {
          bookNumber: 22,
          bookTitle: 'Salmi',
          chapterNumber: 23,
          verseNumber: '1-2',
          verseText: 'Il Signore è il mio pastore.<br>Mi fa giacere.',
        },
        { bookNumber: 1, bookTitle: 'Genesi', chapterNumber: 1, verseNumber: 1, verseText: 'Nel principio.' },
      ],
    ],
    ['no parallels of a verse without any', 1, (bible) => bible.getVerseParallels(references, 1, 1, 1), []],
  ])('gives %s', async (_what, id, question, answer) => {
    expect(await ask(id, question)).toEqual(answer);
  });

  it('lists its books in their stored order with their chapters', async () => {
    const books = await ask(1, (bible) => bible.getBooks());
    expect(books.map(({ title, chapters }) => [title, chapters])).toEqual([
      ['Genesis', 12],
      ['Psalms', 1],
      ['John', 1],
      ['Revelation', null],
    ]);
  });

  it.each<[string, string, number[], [place: string, text: string][], string[]]>([
    [
      "God's?",
      '',
      [],
      [
        ['John 3:17', 'For <hl-s>God</hl-s> sent not his Son to condemn the world; <hl-s>God</hl-s>, I say.'],
        ['John 3:16', 'For <hl-s>God</hl-s> so loved the world.'],
        ['John 3:18', "He that believeth in <hl-s>God</hl-s>'s love."],
      ],
      ['John'],
    ],
    ['his "so', 'E', [], [], []],
    ['the lord is', 'E', [1, 19], [['Psalms 23:1', '<hl-s>The LORD is</hl-s> my shepherd.']], ['Psalms']],
    ['the lord is', 'E', [43], [], []],
    [
      'ove god',
      'P',
      [],
      [
        ['John 3:16', 'For <hl-s>God</hl-s> so l<hl-s>ove</hl-s>d the world.'],
        ['John 3:18', "He that believeth in <hl-s>God</hl-s>'s l<hl-s>ove</hl-s>."],
      ],
      ['John'],
    ],
    [
      'chapter 1',
      'EP',
      [1],
      expect.arrayContaining([['Genesis 1:1', '<hl-s>Chapter 1</hl-s> of the beginning.']]),
      ['Genesis'],
    ],
    ['AND NOT', '', [], [], []],
    ['???', 'P', [], [], []],
  ])('finds %j with "%s" in %j', async (text, letters, books, hits, titles) => {
    const bible = await source().getModule(1);
    const output = await bible.searchFulltext(flags(letters), text, books);
    await bible.readHits(output.results, flags(letters), text);
    expect(output.results.map((hit) => [hit.metaInfo, hit.verseText])).toEqual(hits);
    expect(output.books).toEqual(titles.map((book) => ({ book, show: false })));
    const ranked = !letters.includes('P');
    expect(output.results.every((hit) => 'relevance' in hit === ranked)).toBe(true);
  });

  it('marks a word that was found without its accent', async () => {
    const bible = await source().getModule(2);
    const { results } = await bible.searchFulltext(new Set(), 'e');
    await bible.readHits(results, new Set(), 'e');
    expect(results.map(({ verseText }) => verseText)).toEqual(['Il Signore <hl-s>è</hl-s> il mio pastore.']);
  });

  it('finds one verse in every translation that has it, with the numbers of each', async () => {
    const found = await source().getVerseTranslations(2, 22, 23, 2);
    expect(found.map(({ moduleInfo, verseText, ...place }) => [moduleInfo.shortname, place, verseText])).toEqual([
      [
        'EB',
        { bookNumber: 19, bookTitle: 'Psalms', chapterNumber: 23, verseNumber: 2 },
        'He maketh me to <i>lie</i> down.',
      ],
      ['BI', { bookNumber: 22, bookTitle: 'Salmi', chapterNumber: 23, verseNumber: 2 }, 'Mi fa giacere.'],
    ]);
    expect(await source().getVerseTranslations(1, 19, 23, 3)).toHaveLength(1);
  });

  it('names the places of the history that are still there', async () => {
    const entry = (moduleId: number, bookNumber: number | null, verseNumber?: number) => ({
      moduleId,
      moduleTitle: 'Ж'.repeat(60),
      bookNumber,
      chapterNumber: 3,
      verseNumber,
    });
    const entries = [entry(2, 50, 16), entry(1, 43), entry(1, 44), entry(7, 1), entry(1, null)];
    const many = Array.from({ length: 45 }, () => entry(1, 43, 1));
    const named = await source().getHistoryEntriesReferences([...entries, ...many]);
    expect(named.filter((one) => one.contentParams).map((one) => one.reference)).toEqual([
      'Gv 3:16',
      'Jn 3',
      ...many.map(() => 'Jn 3:1'),
    ]);
    expect(named[0].contentParams).toEqual({
      bookNumber: 50,
      bookTitle: 'Giovanni',
      chapterNumber: 3,
      verseNumber: 16,
    });
  });

  it('refuses a module that is not there', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    await expect(ask(9, (bible) => bible.getBooks())).rejects.toThrow();
  });
});

it('gives hits their texts again after a query has failed once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const module = await SqliteDatabase.create(databases, 'bible1.db');
  const shelf = { list: async () => records, openFiles: async () => ({ module }) };
  const bible = await new InstalledBibles(shelf, new LoggerService({ error: () => {} })).getModule(1);
  const all = module.all.bind(module);
  const failing = vi.spyOn(module, 'all').mockImplementation(async (sql, params) => {
    if (!sql.startsWith('SELECT sql FROM sqlite_master')) return all(sql, params);
    failing.mockRestore();
    throw new Error('The connection is lost');
  });
  const readHits = async () => {
    const { results } = await bible.searchFulltext(flags('E'), 'God');
    await bible.readHits(results, flags('E'), 'God');
    return results;
  };
  await expect(readHits()).rejects.toThrow('lost');
  expect((await readHits())[0].verseText).toContain('<hl-s>God</hl-s>');
});
