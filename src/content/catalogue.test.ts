import { mkdtempSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, it, vi } from 'vitest';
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

it('removes a module from a full disk', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = mkdtempSync(join(root, 'app-'));
  const bibles = catalogue('bible', { 'bible1.db': 'CREATE TABLE books (title TEXT)' }, folder);
  const db = await bibles.getDatabase();
  await db.query("INSERT INTO modules VALUES (1, 'Bible', 'B', 'en', '2020')");
  // The database can't grow any more.
  await db.query('PRAGMA max_page_count = 1');
  await bibles.remove(1);
  expect(await bibles.list()).toEqual([]);
  expect(readdirSync(folder)).toEqual(['bible.db']);
});
