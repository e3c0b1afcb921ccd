import { existsSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, it, vi } from 'vitest';
import { NodeSqlite } from '../../host/node-sqlite';
import { contentNeeds } from '../../tests/stand-ins/content-needs';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { Catalogue } from './catalogue';

const root = temporaryFolder();

/** The catalogue of a folder in which files stand already. */
function catalogue(
  category: ConstructorParameters<typeof Catalogue>[0],
  files: Record<string, string>,
  folder = mkdtempSync(join(root, 'app-')),
): Catalogue {
  for (const [name, sql] of Object.entries(files)) {
    const db = new Sqlite(join(folder, name));
    db.exec(sql);
    db.close();
  }
  return new Catalogue(category, contentNeeds(folder, ''));
}

it.each([
  ['id INTEGER PRIMARY KEY, title TEXT, lastmodified DATETIME, entries NUMBER', "7, 'Psalter', '2020-01-01', 12", 'en'],
  [
    'id INTEGER PRIMARY KEY, title TEXT, language TEXT, lastmodified DATETIME, entries NUMBER',
    "7, 'Psalter', 'de', '2020-01-01', 12",
    'de',
  ],
])('keeps the modules of a catalogue with (%s)', async (columns, values, language) => {
  const songs = catalogue('songs', {
    'songbooks.db': `CREATE TABLE modules (${columns}); INSERT INTO modules VALUES (${values})`,
  });
  expect(await songs.list()).toMatchObject([
    { id: 7, title: 'Psalter', language, languages: [language], lastmodified: '2020-01-01', entries: 12 },
  ]);
});

it('lets a module be read while a long update of it is written', async () => {
  const kor = catalogue('kor', {
    'kor.db': `CREATE TABLE modules (id INTEGER PRIMARY KEY, title TEXT, language CHAR(2), lastmodified DATETIME,
      entries INTEGER); INSERT INTO modules VALUES (1, 'Sermons', 'en', '2020', 1)`,
    'kor1.db': 'CREATE TABLE sermons (title TEXT)',
    'kor1c.db': "CREATE TABLE paragraphs (text TEXT); INSERT INTO paragraphs VALUES ('old')",
    'kor1s.db': 'CREATE TABLE paragraphs (text TEXT)',
  });
  const { content } = await kor.openFiles(1);
  const texts = async () => (await content.all('SELECT DISTINCT substr(text, 1, 3) AS text FROM paragraphs')).length;
  await kor.writeModule(1, async (db) => {
    // Ten times what SQLite holds in memory before it writes to the file.
    const text = 'new'.padEnd(10_000, '.');
    await db.batch(Array.from({ length: 2000 }, () => ['INSERT INTO content.paragraphs VALUES (?)', [text]]));
    expect(await texts()).toBe(1);
  });
  expect(await texts()).toBe(2);
});

const songbook = {
  'songbooks.db': `CREATE TABLE modules_musicsheets (id INTEGER PRIMARY KEY);
    INSERT INTO modules_musicsheets VALUES (1);
    CREATE TABLE modules (id INTEGER PRIMARY KEY, title TEXT, language TEXT, languages TEXT, lastmodified DATETIME,
      entries NUMBER); INSERT INTO modules VALUES (1, 'Songs', 'en', 'en', '2020', 1)`,
  'songbooks1.db': 'CREATE TABLE songs (number INTEGER)',
  'songbooks1m.db': 'CREATE TABLE musicsheets (number INTEGER)',
};

it.each<[string, (songs: Catalogue) => Promise<void>, string[]]>([
  ['a module', (songs) => songs.remove(1), ['songbooks.db']],
  ['its music sheets', (songs) => songs.removeExtraFile(1), ['songbooks.db', 'songbooks1.db']],
])('removes %s from a full disk', async (_what, remove, left) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = mkdtempSync(join(root, 'app-'));
  const songs = catalogue('songs', songbook, folder);
  await songs.getDatabase();
  const { run } = NodeSqlite.prototype;
  const write = vi.spyOn(NodeSqlite.prototype, 'run').mockImplementation(function (this: NodeSqlite, statements) {
    const isFull = existsSync(join(folder, 'songbooks1m.db'));
    if (isFull && !/^(BEGIN|ROLLBACK)/.test(statements[0][0])) throw new Error('The disk is full');
    return run.call(this, statements);
  });
  await remove(songs);
  write.mockRestore();
  expect(readdirSync(folder)).toEqual(left);
  expect((await songs.list()).map(({ musicsheets }) => musicsheets)).toEqual(left.slice(1).map(() => false));
});

it.each<[string, (file: Buffer) => Buffer]>([
  ['lost', (file) => Buffer.alloc(file.length)],
  ['cut off', (file) => file.subarray(0, 4096)],
])('begins anew when the list of installed modules is %s', async (_what, damaged) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = mkdtempSync(join(root, 'app-'));
  const file = join(folder, 'songbooks.db');
  const songs = catalogue('songs', songbook, folder);
  expect(await songs.list()).toHaveLength(1);
  await (await songs.getDatabase()).close();
  writeFileSync(file, damaged(readFileSync(file)));
  expect(await catalogue('songs', {}, folder).list()).toEqual([]);
});

it('makes no files of a module that is not installed', async () => {
  const folder = mkdtempSync(join(root, 'app-'));
  const songs = catalogue('songs', songbook, folder);
  await expect(songs.writeModule(2, async () => {})).rejects.toThrow('not installed');
  await expect(songs.openFiles(2)).rejects.toThrow('not installed');
  expect(readdirSync(folder)).toEqual(Object.keys(songbook));
});
