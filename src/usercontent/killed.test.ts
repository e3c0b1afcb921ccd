import Sqlite from 'better-sqlite3';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { killedProcess } from '../../tests/stand-ins/killed-process';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent } from '../../tests/stand-ins/user-content';
import { categoryKeys } from '../services/content-address';

const folder = temporaryFolder();
const all = new Set(categoryKeys);

const start = (user: string) => `
  import { startUserContent } from './tests/stand-ins/user-content.ts';
  const { highlights, history, readingList, readMarks } = startUserContent('user.db', ${JSON.stringify(user)});`;

it('has every confirmed change after a kill', async () => {
  const user = nothingStored(folder);
  const confirmed = new Map<number, string>();
  for (let round = 0; round < 20; round++) {
    const said = await killedProcess(
      20 + round * 5,
      `${start(user)}
      for (let n = ${1000 * round}; ; n++) {
        const chapter = { bookNumber: 1, chapterNumber: n };
        await highlights.addHighlight('bible', 1, { ...chapter, verseNumber: 1 }, 'text ' + n, [0]);
        await history.addToHistory('bible', 1, chapter);
        await readingList.addToRead('bible', 1, chapter);
        say([n, 'added']);
        if (n % 2) continue;
        await readingList.removeFromRead('bible', 1, chapter);
        await highlights.removeHighlight('bible', 1, { ...chapter, verseNumber: 1 });
        say([n, 'removed']);
      }`,
    );
    for (const [n, word] of said) confirmed.set(n, word);
    // The kill may have come between the next change and its confirmation.
    confirmed.delete(said.at(-1)[0]);
  }

  const { highlights, history, readingList } = startUserContent('user.db', user);
  const rows = async (sql: string) => (await history.platformCheck((db) => db.all(sql)))!;
  const visited = (await rows('SELECT chapter FROM history_bible')).map(({ chapter }) => chapter);
  for (const [n, word] of confirmed) {
    expect(visited).toContain(n);
    const highlight = (await highlights.getBibleHighlights(1, 1, n)).get(1)?.text;
    const inList = await readingList.checkIfInRead('bible', 1, { bookNumber: 1, chapterNumber: n });
    expect([highlight, inList]).toEqual(word === 'added' ? [`text ${n}`, true] : [undefined, false]);
  }
  expect(confirmed.size).toBeGreaterThan(0);
  // No entry has only one of its two rows.
  expect(await rows('SELECT id FROM history WHERE deleted = 0')).toHaveLength(visited.length);
}, 60_000);

it('has every old record after a kill during an upgrade', async () => {
  const count = 4000;
  const numbers = `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`;
  const place = 'module INTEGER, book INTEGER, chapter INTEGER, verse INTEGER';
  for (let round = 0; round < 10; round++) {
    const user = nothingStored(folder);
    const db = new Sqlite(join(user, 'user.db'));
    db.exec(`
      CREATE TABLE highlights_bible (${place}, indexes TEXT, text TEXT, date DATETIME, PRIMARY KEY (module, book, chapter, verse));
      ${numbers} INSERT INTO highlights_bible SELECT 1, 1, n / 10, n % 10, '[0]', 'text ' || n, 1e9 + n FROM numbers;
      CREATE TABLE read (id INTEGER PRIMARY KEY, type INTEGER, timestamp INTEGER);
      CREATE TABLE read_bible (id TEXT, ${place}, FOREIGN KEY (id) REFERENCES read (id));
      ${numbers} INSERT INTO read SELECT n, n % 2, 1e9 + n FROM numbers;
      ${numbers} INSERT INTO read_bible SELECT n, 1, 1, n, NULL FROM numbers;`);
    db.close();
    await killedProcess(
      round * 3,
      `${start(user)} say('opening'); await highlights.getCategories(); await readingList.getCategories();`,
    );

    const { highlights, history, readingList } = startUserContent('user.db', user);
    expect(await highlights.getListing(all, '2001-01-01', '2002-01-01')).toHaveLength(count);
    expect(await readingList.getPageCount(all)).toBe(count / 2 / 200);
    expect(await history.getListing(all, '2001-01-01', '2002-01-01')).toHaveLength(count / 2);
  }
}, 60_000);
