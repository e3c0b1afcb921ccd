/*
 * Ends the app at many different moments and checks what a new start finds in the same folder.
 * Confirmed changes must be there, a change of many records must be there whole or not at all, and
 * an upgrade cut short must lose nothing. Two tests kill a separate process that runs a script;
 * the other stops the app after a growing number of calls.
 */
import Sqlite from 'better-sqlite3';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { FolderFiles } from '../../tests/stand-ins/folder-files';
import { killedApp } from '../../tests/stand-ins/killed-app';
import { killedProcess } from '../../tests/stand-ins/killed-process';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent } from '../../tests/stand-ins/user-content';
import { categoryKeys } from '../services/content-address';
import { localDateString } from '../services/time';
import { UserContentService } from '../services/user-content';
import { HighlightsService } from './highlights';

const folder = temporaryFolder();
const all = new Set(categoryKeys);
const poem = { poemNumber: 4, poemLanguageCode: 'de', verseNumber: 1 };

/**
 * Opening lines of a child's script. `JSON.stringify` turns the folder into a valid string
 * literal, even if its path has backslashes or quotes.
 */
const start = (user: string) => `
  import { startUserContent } from './tests/stand-ins/user-content.ts';
  const { highlights, history, readingList, readMarks } = startUserContent('user.db', ${JSON.stringify(user)});`;

it('has every confirmed change after a kill', async () => {
  const user = nothingStored(folder);
  const confirmed = new Map<number, string>();
  // All rounds share one folder, so each starts on what the last kill left. The first argument
  // below grows from 20 to 115 to vary the moment of the kill, and chapters start at 1000 times
  // the round to keep the rounds apart. Even chapters are added and removed again, odd ones stay.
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
    // A later word replaces an earlier one: after `added` and `removed`, chapter 1004 counts as
    // removed.
    for (const [n, word] of said) confirmed.set(n, word);
    // The kill may have come between the next change and its confirmation.
    confirmed.delete(said.at(-1)[0]);
  }

  const { highlights, history, readingList } = startUserContent('user.db', user);
  const rows = async (sql: string) => (await history.platformCheck((db) => db.all(sql)))!;
  // The scripts never remove visits, so every confirmed chapter must occur here, whatever its
  // word.
  const visited = (await rows('SELECT chapter FROM history_bible')).map(({ chapter }) => chapter);
  for (const [n, word] of confirmed) {
    expect(visited).toContain(n);
    const highlight = (await highlights.getBibleHighlights(1, 1, n)).get(1)?.text;
    const inList = await readingList.checkIfInRead('bible', 1, { bookNumber: 1, chapterNumber: n });
    expect([highlight, inList]).toEqual(word === 'added' ? [`text ${n}`, true] : [undefined, false]);
  }
  // Without this, the loop above would also pass if no child had confirmed anything.
  expect(confirmed.size).toBeGreaterThan(0);
  // No entry has only one of its two rows.
  expect(await rows('SELECT id FROM history WHERE deleted = 0')).toHaveLength(visited.length);
});

it('has a change of many records whole or not at all', async () => {
  const psalm = { bookNumber: 19, chapterNumber: 119 };
  const verses = Array.from({ length: 176 }, (_, i) => i + 1);
  // The 176 verses are changed by one call, and so must be stored by one transaction.
  const yellow = new Map(verses.map((verse) => [verse, { text: 'yellow', indexes: [1] }]));
  const seen = new Set<string>();
  // Allows one call more each time until three different states have been seen. A half-stored
  // psalm would count as a state and fail the comparison at the end.
  for (let calls = 0; seen.size < 3; calls++) {
    const user = nothingStored(folder);
    // The tables are there already.
    await startUserContent('user.db', user).highlights.addHighlight('poems', 1, poem, 'old', [0]);
    const app = killedApp(new FolderFiles(user), new FolderDatabases(user), calls);
    const highlights = new HighlightsService(new UserContentService(app.databases), new MemoryValues());
    // Calls that fail are expected here and would fill the test output.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // The deletion starts only once the colouring has succeeded. It covers the old poem as well,
    // as both were marked today.
    await highlights
      .changeVerses('bible', 1, psalm, yellow)
      .then(() => highlights.deleteDate(all, localDateString(Date.now() / 1000)))
      .catch(() => {});
    await app.end();
    vi.restoreAllMocks();
    // Read through a fresh start, so only what reached the folder counts.
    const after = startUserContent('user.db', user).highlights;
    const [psalms, poems] = [await after.getBibleHighlights(1, 19, 119), await after.getPoemsHighlights(1, 4, 'de')];
    seen.add(`${psalms.size} ${poems.size}`);
  }
  // Before the colour, with it, and after the deletion of the day.
  expect([...seen]).toEqual(['0 1', '176 1', '0 0']);
});

it('has every old record after a kill during an upgrade', async () => {
  const count = 4000;
  // Counts from 1 to 4000 within SQL, so the old tables are filled without a loop here.
  const numbers = `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`;
  const place = 'module INTEGER, book INTEGER, chapter INTEGER, verse INTEGER';
  for (let round = 0; round < 10; round++) {
    const user = nothingStored(folder);
    const db = new Sqlite(join(user, 'user.db'));
    // Builds tables in an older form. Integer division makes each place unique: record 1234
    // becomes chapter 123, verse 4. The times lie in September 2001, and `type` splits `read` into
    // two halves of 2000.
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

    // This start has to finish whatever the killed one left undone.
    const { highlights, history, readingList } = startUserContent('user.db', user);
    expect(await highlights.getListing(all, '2001-01-01', '2002-01-01')).toHaveLength(count);
    // One half of the old `read` table is now the reading list, 2000 entries or 10 pages of 200;
    // the other half is the history.
    expect(await readingList.getPageCount(all)).toBe(count / 2 / 200);
    expect(await history.getListing(all, '2001-01-01', '2002-01-01')).toHaveLength(count / 2);
  }
});
