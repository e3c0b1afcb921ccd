/*
 * Starts a library on a temporary folder and checks its answers over HTTP. `beforeAll` makes the
 * German sample as Bible 3 and a small web edition, and most tests then add, change or remove
 * files while that server runs. They share the folder, so their order matters: the song and poem
 * books written by an early test are read by later ones, and whoever replaces Bible 3 must make it
 * again. Modules planted to cause trouble are removed by the test that planted them.
 */
import {
  copyFileSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import Sqlite from 'better-sqlite3';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import interfaceLanguages from '../src/assets/i18n/languages.json';
import type { ModuleRecord } from '../src/content/module-record';
import { madePoems, madeSongs, writeBook, writeMusicsheets } from '../tests/stand-ins/entry-files';
import { writeSermons } from '../tests/stand-ins/sermon-files';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { germanExcerpt } from './samples/bibles/german-excerpt';
import { makeSamples } from './samples/make';
import { SearchProcesses } from './search-processes';
import { startLibrary, type Library } from './server';

const folder = temporaryFolder();
const [data, pages] = ['modules', 'pages'].map((name) => join(folder, name));
const inData = (name: string) => join(data, name);
let library: Library;

/**
 * `library` is read at the time of the call, since it has no value before `beforeAll` has run.
 */
const get = (path: string, headers: Record<string, string> = {}) => fetch(library.url + path, { headers });
const getJson = async <T>(path: string) => (await get(path)).json() as Promise<T>;
const list = (category: string) => getJson<ModuleRecord[]>(`/ext/readermobile/${category}/list`);

beforeAll(async () => {
  await makeSamples(data, [germanExcerpt]);
  mkdirSync(pages);
  writeFileSync(join(pages, 'index.html'), '<p>Reader</p>');
  // One name carries a hash and the other doesn't, which decides how long each may be cached. Both
  // have a compressed twin beside them.
  for (const script of ['main-X3K7Q2ZB.js', 'start.js']) {
    writeFileSync(join(pages, script), 'start()');
    writeFileSync(join(pages, `${script}.gz`), gzipSync('start()'));
  }
  mkdirSync(join(pages, 'assets/content/bibles'), { recursive: true });
  // The keys count books from 1, but the references in the list count them from 0: 43 is John,
  // while 44 is Romans and 0 is Genesis. A later test asks for these as parallels of John 3:16.
  writeFileSync(join(pages, 'assets/content/bibles/tsk.json'), '{"43":{"3":{"16":[[44,8,31,32],[0,1,1,1]]}}}');
  // Port 0 lets the system choose a free one, so `library.url` is the only way to know the
  // address.
  library = await startLibrary({ port: 0, data, pages });
});
afterAll(() => library.close());

describe('the web edition', () => {
  // A name with a hash changes with its content, so it may be kept for a year, 31,536,000 seconds.
  // The other names stay the same from build to build and have to be asked for again.
  it.each([
    ['/', '<p>Reader</p>', 'no-cache, no-transform'],
    ['/start.js', 'start()', 'no-cache, no-transform'],
    ['/main-X3K7Q2ZB.js', 'start()', 'public, max-age=31536000, immutable, no-transform'],
  ])('keeps %s as long as its name allows', async (path, text, caching) => {
    const answer = await get(path);
    expect(answer.headers.get('cache-control')).toBe(caching);
    expect(await answer.text()).toBe(text);
    // By the Fetch standard, a request with `if-none-match` gets `cache-control: no-cache` unless
    // it brings a header of its own. A server may take that as a demand for the full answer, so
    // `max-age=0` is sent instead.
    const again = await get(path, { 'if-none-match': answer.headers.get('etag')!, 'cache-control': 'max-age=0' });
    expect(again.status).toBe(304);
  });

  it('sends the compressed form to whoever understands it', async () => {
    // `fetch` unpacks the body by itself, so only the header tells which form was sent.
    const encoding = async (accepted: string) =>
      (await get('/start.js', { 'accept-encoding': accepted })).headers.get('content-encoding');
    expect(await encoding('gzip')).toBe('gzip');
    expect(await encoding('identity')).toBeNull();
  });
});

it('pages of earlier builds still find their parts, and nothing else of theirs', async () => {
  const builds = join(folder, 'builds');
  const build = (name: string, files: Record<string, string>) => {
    mkdirSync(join(builds, name, 'browser'), { recursive: true });
    for (const [file, text] of Object.entries(files)) writeFileSync(join(builds, name, 'browser', file), text);
  };
  // Each build has a part with a name of its own, so the text of an answer tells which build it
  // came from.
  build('app-0000000000000001', { 'chunk-00000001.js': 'first', 'index.html': 'first', 'old.js': 'first' });
  build('app-0000000000000002', { 'chunk-00000002.js': 'second', 'index.html': 'second' });
  build('other', { 'chunk-00000004.js': 'secret' });
  // The link marks the current build, the second one. The server gets its pages through this link,
  // and the other builds are neighbours of the link's target.
  symlinkSync('app-0000000000000002', join(builds, 'app'), 'junction');
  const served = await startLibrary({ port: 0, data, pages: join(builds, 'app/browser') });
  // It is there, and taken away, while the service runs.
  build('app-0000000000000003', { 'chunk-00000003.js': 'third' });
  const text = async (path: string) => {
    const answer = await fetch(`${served.url}/${path}`);
    // A refusal gives its status instead of a text, so one expectation can cover found and lacking
    // parts alike.
    return answer.ok ? answer.text() : answer.status;
  };
  const parts = () => Promise.all([1, 2, 3, 4].map((part) => text(`chunk-0000000${part}.js`)));
  // The third build was added after the start and is found too. The fourth part lies in a folder
  // whose name isn't that of a build, so it stays hidden.
  expect(await parts()).toEqual(['first', 'second', 'third', 404]);
  rmSync(join(builds, 'app-0000000000000001'), { recursive: true });
  expect(await parts()).toEqual([404, 'second', 'third', 404]);
  expect([await text(''), await text('old.js')]).toEqual(['second', 404]);
  await served.close();
});

describe('a folder of module files', () => {
  it('is a whole collection, also without what only the lists need', async () => {
    // This copy loses its table of descriptions below and must then be listed under its file name.
    // Number 13 is no database at all, like a login page saved by mistake, and must not appear in
    // the list.
    copyFileSync(inData('bible3.db'), inData('bible12.db'));
    const db = new Sqlite(inData('bible12.db'));
    db.exec('DROP TABLE library_module');
    db.close();
    writeFileSync(inData('bible13.db'), '<html>Please log in</html>');

    const [named, plain, ...others] = await list('bible');
    expect(others).toEqual([]);
    rmSync(inData('bible13.db'));
    expect(named).toMatchObject({ id: 3, title: 'Beispielbibel (Auszug)', shortname: 'BSP', language: 'de' });
    expect(plain).toMatchObject({ id: 12, title: 'bible12.db', shortname: 'bible12.db' });
    expect(plain.lastmodified).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/);
    // Joined and sorted, the defaults of both modules must equal the interface languages. A
    // language given to both would appear twice, and one given to neither would be missing.
    const openedFirst = [...named.default!, ...plain.default!].sort();
    expect(openedFirst).toEqual(Object.keys(interfaceLanguages).sort());
  });

  it('tells what a module holds', async () => {
    // Three rows stand on two dates, and the list below counts 2 entries: translations of one
    // sermon count once.
    writeSermons(data, 'message', 1, {
      translations: { 1: 'First', 2: 'Second' },
      sermons: ['65-0218', '65-0218', '65-0219'].map((datetime, index) => ({
        datetime,
        id_translation: index + 1,
        title: 'Seeds',
        paragraphs: { 1: 'A sower went out.' },
      })),
    });
    writeBook(data, 'songbooks5.db', 'songs', madeSongs);
    writeMusicsheets(data, 'songbooks5m.db', [[2, 'G', '/9j/']]);
    writeBook(data, 'poembooks5.db', 'poems', madePoems);

    expect(await list('message')).toMatchObject([{ id: 1, entries: 2 }]);
    expect(await list('songs')).toMatchObject([
      { id: 5, entries: 4, languages: ['en', 'de', 'fr'], musicsheets: true },
    ]);
    expect(await list('poems')).toMatchObject([{ id: 5, entries: 4, languages: ['en', 'de', 'fr'] }]);
    // Without its content file the sermon module is incomplete, so it leaves the list altogether.
    rmSync(inData('message1c.db'));
    expect(await list('message')).toEqual([]);
  });

  it('gives its files whole, and nothing else', async () => {
    const { size } = (await list('bible')).find(({ id }) => id === 3)!;
    const answer = await get('/export/bible/3.db');
    expect(Number(answer.headers.get('content-length'))).toBe(size);
    expect(answer.headers.get('access-control-allow-origin')).toBe('*');
    expect(Buffer.from(await answer.arrayBuffer()).equals(readFileSync(inData('bible3.db')))).toBe(true);

    // It lies beside the data folder, where the encoded "../" of the third path would lead.
    writeFileSync(join(folder, 'secret3.db'), 'secret');
    // In turn: a module that doesn't exist, a companion file's name, a way out of the folder, a
    // category that isn't exported, and a name with something behind ".db".
    for (const path of ['bible/4.db', 'bible/3s.db', 'bible/..%2F..%2Fsecret3.db', 'user/3.db', 'bible/3.db.made']) {
      // The path stands in the compared pair so that a failure shows which one was answered.
      expect([path, (await get(`/export/${path}`)).status]).toEqual([path, 404]);
    }
  });

  it('can be changed while it is read', async () => {
    const verse = async () => (await getJson<Record<string, string>>('/ext/readeronline/bible/3/27/117'))[1];
    expect(await verse()).toMatch(/^Lobt den HERRN/);
    // The change is made in a copy within the same folder and then renamed over the module. A
    // rename replaces the file in one step, so no reader meets a half-written database.
    copyFileSync(inData('bible3.db'), inData('next'));
    const db = new Sqlite(inData('next'));
    db.exec(`
      UPDATE scriptures SET text = 'Neu' WHERE book = 27 AND chapter = 117;
      UPDATE library_module SET lastmodified = '2099-01-01 00:00:00'`);
    db.close();
    renameSync(inData('next'), inData('bible3.db'));
    // The same server gives the new text, so it can't have kept the old file open or its answer in
    // memory.
    expect(await verse()).toBe('Neu');
    expect((await list('bible')).find(({ id }) => id === 3)!.lastmodified).toBe('2099-01-01 00:00:00');

    rmSync(inData('bible3.db'));
    expect((await get('/ext/readeronline/bible/3/27/117')).status).toBe(404);
    // Later tests read Bible 3 again, so it is made anew.
    await makeSamples(data, [germanExcerpt]);
  });
});

// The answers are matched in part: fields that aren't named here may hold anything. In the first
// case, Romans is book 52 and Genesis book 1 in the module's own numbering.
it.each([
  [
    'bible/3/43/3/16?parallels',
    [{ book: 52, title: 'Römer', chapter: 8, verse_start: 31, verse_end: 32 }, { book: 1 }],
  ],
  ['bible/3?search=Hirte&flags=', { results: [{ book: 27, chapter: 23, verse: 1 }], books: [{ book: 'Psalmen' }] }],
  ['songs/5/2/en', { 1: "I know God's love" }],
  ['poems/5/7', [{ language_code: 'de' }, { language_code: 'fr' }]],
])('the reader API answers %s', async (path, answer) => {
  expect(await getJson(`/ext/readeronline/${path}`)).toMatchObject(answer);
});

it('more searches than run at once all get their answers', async () => {
  const search = () => getJson<{ results: unknown[] }>('/ext/readeronline/bible/3?search=Hirte&flags=');
  // `SearchProcesses` runs four searches at most, so at least eight of these twelve have to wait
  // for their turn.
  const answers = await Promise.all(Array.from({ length: 12 }, search));
  expect(answers.map(({ results }) => results.length)).toEqual(answers.map(() => 1));
});

it('apps that update a module get its changes', async () => {
  const { full, songs } = await getJson<{ full: number[]; songs: unknown[] }>(
    '/ext/readermobile/songs/updates/5/2020-01-01%2000%3A00%3A00',
  );
  expect([full, songs.length]).toEqual([[2, 7, 10, 11], 4]);
  // This is the text that an earlier test stored as the sheet of song 2 in G.
  expect(await (await get('/ext/readermobile/songs/musicsheet/5/2/2020/G')).text()).toBe('/9j/');
});

// A quality of 0 refuses a coding by name, so the second case falls back to gzip. The last one
// goes out uncompressed although the client accepts more. Each form must hold the 36 verses of
// John 3.
it.each([
  ['bible/3/43/3', 'gzip, deflate, br', 'br'],
  ['bible/3/43/3', 'gzip, br;q=0', 'gzip'],
  ['bible/3/43/3', 'identity', null],
  ['bible/3/43/3?numbers', 'gzip, deflate, br', null],
])('%s goes to whoever accepts "%s" in the form %s', async (path, accepted, encoding) => {
  const answer = await get(`/ext/readeronline/${path}`, { 'accept-encoding': accepted });
  expect(answer.headers.get('content-encoding')).toBe(encoding);
  expect(Object.keys((await answer.json()) as object)).toHaveLength(36);
});

it('a recording can be played from any place', async () => {
  mkdirSync(inData('media/songs/5/2'), { recursive: true });
  writeFileSync(inData('media/songs/5/2/en.mp3'), '0123456789');
  writeFileSync(inData('media/secret.mp3'), 'secret');
  // Both ends of a byte range are included: 4 to 6 are three bytes, "456".
  const part = await get('/ext/readermobile/songs/audio/5/2/en', { range: 'bytes=4-6' });
  expect([part.status, part.headers.get('content-type'), await part.text()]).toEqual([206, 'audio/mpeg', '456']);
  // A language without a recording, half a language code, a way up to `secret.mp3`, and a book
  // that has no recordings.
  for (const path of ['5/2/de', '5/2/e', '5/..%2F../secret', '7/1/en']) {
    expect([path, (await get(`/ext/readermobile/songs/audio/${path}`)).status]).toEqual([path, 404]);
  }
});

it.each(['bible/3/99?read', 'songs/5/99/en?read', 'message/99', 'kor/1/x/y/z?translations'])(
  'the reader API has nothing at %s, and that is no failure',
  async (path) => {
    // The spy only counts and still prints. It shows that an ordinary "not found" isn't logged as
    // an error.
    const failures = vi.spyOn(console, 'error');
    expect((await get(`/ext/readeronline/${path}`)).status).toBe(404);
    expect(failures).not.toHaveBeenCalled();
  },
);

/** A copy of a module that was changed by hand. */
function plant(id: number, sql: string): void {
  // Bible 3 must exist at this point. The caller removes the copy, or it would appear in the lists
  // of later tests.
  copyFileSync(inData('bible3.db'), inData(`bible${id}.db`));
  const db = new Sqlite(inData(`bible${id}.db`));
  db.exec(sql);
  db.close();
}

describe('a module that never comes to an end', () => {
  // The recursion has no end condition, so a query that needs all its rows doesn't finish. It
  // stops after SELECT, and the caller adds the columns.
  const endless = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT';

  it("isn't listed when its tables are views", async () => {
    // The view bears the name of the table and has its columns, so only its kind gives it away
    // before it is queried.
    plant(21, `DROP TABLE scriptures; CREATE VIEW scriptures AS ${endless} i AS book, 1 AS chapter, 1 AS verse FROM n`);
    expect((await list('bible')).map(({ id }) => id)).not.toContain(21);
    expect((await get('/ext/readeronline/bible/21/1/1')).status).toBe(404);
    rmSync(inData('bible21.db'));
  });

  it('holds up no reader who searches elsewhere, and its searches end with their clients', async () => {
    // `lower` is a generated column, worked out whenever it is read: for verse 1, `zeroblob` gives
    // 200,000,001 bytes and `hex` makes 400,000,002 characters of them. The search index takes its
    // content from this table, so reading that column makes a search very slow.
    plant(
      22,
      `DROP TABLE scriptures_search;
       CREATE TABLE searched AS SELECT book, chapter, verse, text FROM scriptures;
       ALTER TABLE searched ADD COLUMN lower AS (hex(zeroblob(200000000 + verse)));
       CREATE VIRTUAL TABLE scriptures_search USING fts5(book, chapter, verse, text, lower, content = 'searched')`,
    );
    const clients = new AbortController();
    // Five are one more than `SearchProcesses` runs at once, so at least one is still waiting when
    // the clients leave.
    const searches = Array.from({ length: 5 }, () =>
      fetch(`${library.url}/ext/readeronline/bible/22?search=a&flags=P`, { signal: clients.signal }),
    );
    // The searches get a moment to start, so that the chapter is asked for while they are running.
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect((await get('/ext/readeronline/bible/3/43/3')).status).toBe(200);
    clients.abort();
    // An aborted `fetch` rejects. `allSettled` waits for all five without throwing at the first.
    for (const { status } of await Promise.allSettled(searches)) expect(status).toBe('rejected');
    // This search needs a free process, so it shows that the abandoned ones gave theirs back.
    expect(await getJson('/ext/readeronline/bible/3?search=Hirte&flags=')).toMatchObject({ results: [{ book: 27 }] });

    // It has a limit of 3 seconds instead of the usual 30, which keeps the test short.
    const limited = new SearchProcesses(data, undefined, 3000);
    const question = { category: 'bible', kind: 'reader', path: '/22', query: '?search=a&flags=P' } as const;
    // The signal is never aborted, so only the limit can end the search. The process is killed
    // with it and doesn't return to the idle ones, so nothing is left to close.
    await expect(limited.answer(question, new AbortController().signal)).rejects.toThrow('took too long');
    rmSync(inData('bible22.db'));
  });
});

it('an answer is kept by its readers until a module changes', async () => {
  const path = '/ext/readeronline/bible/3/43/3';
  const tag = (await get(path)).headers.get('etag')!;
  expect((await get(path, { 'if-none-match': tag })).status).toBe(304);
  // The new module has nothing to do with the chapter asked for, yet the old tag no longer holds:
  // it depends on the whole collection.
  plant(23, 'DROP TABLE library_module');
  expect((await get(path, { 'if-none-match': tag })).status).toBe(200);
  rmSync(inData('bible23.db'));
});

// Broken JSON, JSON that isn't a list, and a list whose item is no object: each is the client's
// mistake, hence 400.
it.each(['[', '{}', '[null]'])('%s is refused as a history', async (history) => {
  expect((await get(`/ext/readeronline/songs?history=${encodeURIComponent(history)}`)).status).toBe(400);
});

it('gives the packages of the apps that it has, and none that is still being uploaded', async () => {
  mkdirSync(inData('apps'));
  const put = (name: string, time: Date) => {
    writeFileSync(inData(`apps/${name}`), 'the app');
    utimesSync(inData(`apps/${name}`), time, time);
  };
  const yesterday = new Date(Date.now() - 86_400_000);
  // Only this package counts as complete. The next one still has the ending of a partial upload,
  // and the one for Android was changed just now, so it may still be growing. There is none for
  // Windows.
  put('reader-linux-x64.AppImage', yesterday);
  put('reader-macos.dmg.part', yesterday);
  put('reader-android.apk', new Date());
  const answer = await get('/reader-linux-x64');
  expect([answer.status, await answer.text()]).toEqual([200, 'the app']);
  expect(answer.headers.get('content-disposition')).toContain('reader-linux-x64.AppImage');
  for (const lacking of ['windows', 'macos', 'android']) expect((await get(`/reader-${lacking}`)).status).toBe(404);
});

it('keeps what users write to the maker, also behind a line that was cut off', async () => {
  const post = (form: string, body: string) =>
    fetch(`${library.url}/ext/readeronline/${form}`, {
      method: 'POST',
      headers: { 'content-type': 'application/x-www-form-urlencoded' },
      body,
    });
  // The last line has no line break, as after a write that was interrupted. The next message must
  // begin on a new line, or neither could be parsed.
  writeFileSync(inData('help.jsonl'), '{"name":"To');
  expect((await post('help', 'name=&email=a%40b.de&message=1%20%2B%201%0A%22two%22&platform=web')).status).toBe(200);
  expect((await post('beta', 'email=c%40d.de')).status).toBe(200);
  expect((await post('help', 'name=Nobody')).status).toBe(400);
  expect((await post('help', `email=a%40b.de&message=${'x'.repeat(200_000)}`)).status).toBe(413);
  // The first line is the one cut off and is skipped. That no others follow shows that the two
  // refused posts left nothing in the file.
  const [, line, ...others] = readFileSync(inData('help.jsonl'), 'utf8').trim().split('\n');
  expect(others).toEqual([]);
  // The line break in the message is escaped in JSON, so the entry still takes one line of the
  // file.
  expect(JSON.parse(line)).toMatchObject({ name: '', email: 'a@b.de', message: '1 + 1\n"two"', platform: 'web' });
});

it.each([
  ['ext/readeronline/help', 'help.jsonl'],
  ['ext/readeronline/beta', 'beta.jsonl'],
  ['lists/', 'subscribers.txt'],
])('what is sent to %s never fills the disk of the modules', async (form, file) => {
  writeFileSync(inData(file), '');
  // Here `truncateSync` lengthens the file to 100,000,000 bytes without the test having to write
  // them.
  truncateSync(inData(file), 100_000_000);
  // The refusal is expected to be logged, so one call is silenced; further errors would still be
  // printed.
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  const body = new URLSearchParams({ email: 'a@b.de' });
  expect((await fetch(`${library.url}/${form}`, { method: 'POST', body })).status).toBe(507);
  // The size is unchanged, so nothing was appended before the refusal.
  expect(statSync(inData(file)).size).toBe(100_000_000);
  rmSync(inData(file));
});
