import Sqlite from 'better-sqlite3';
import { spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../../host/folder-databases';
import { MemoryValues } from '../../../tests/stand-ins/memory-values';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { UserContentService } from '../../services/user-content';
import { NotesService } from './notes';

vi.setConfig({ testTimeout: 60_000 });

const folder = temporaryFolder();
const file = join(folder, 'user.db');

beforeEach(() => rmSync(file, { force: true }));

/** Runs the code in a process of its own, kills it so many milliseconds after its first word, and gives what it said. */
async function killed(milliseconds: number, code: string): Promise<any[]> {
  const start = `
    import { writeSync } from 'node:fs';
    import { FolderDatabases } from './host/folder-databases.ts';
    import { UserContentService } from './src/services/user-content.ts';
    import { NotesService } from './src/usercontent/notes/notes.ts';
    const say = (word) => writeSync(1, JSON.stringify(word) + '\\n');
    const userContent = new UserContentService(new FolderDatabases(${JSON.stringify(folder)}));
    const notes = new NotesService(userContent, { get: () => null });`;
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', start + code], {
    cwd: join(import.meta.dirname, '../../..'),
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let said = '';
  child.stdout.on('data', (text) => {
    if (!said) setTimeout(() => child.kill('SIGKILL'), milliseconds);
    said += text;
  });
  await new Promise((ended) => child.on('close', ended));
  return said
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line));
}

const opened = () => new NotesService(new UserContentService(new FolderDatabases(folder)), new MemoryValues());

it('has every confirmed change after a kill', async () => {
  const confirmed = new Map<string, string | undefined>();
  for (let round = 0; round < 6; round++) {
    const said = await killed(
      20 + round * 7,
      `for (let n = 1; ; n++) {
        const note = { category: 0, title: 'Note', text: 'word', html: 'added ' + n, scroll: 0 };
        const { id } = await notes.addNote(note);
        say({ id, html: note.html });
        await notes.editNote({ ...note, id, html: 'edited ' + n });
        say({ id, html: 'edited ' + n });
        await notes.deleteNote({ id });
        say({ id });
        const kept = await notes.addNote(note);
        say({ id: kept.id, html: note.html });
      }`,
    );
    for (const { id, html } of said) confirmed.set(id, html);

    const notes = opened();
    const last = said.at(-1).id;
    for (const [id, html] of confirmed) {
      const stored = (await notes.getNote(id))?.html;
      // The kill may have come between the next change of this note and its confirmation.
      if (id === last) confirmed.set(id, stored);
      else expect(stored).toBe(html);
    }
    const live = await notes.getNoteIds();
    expect(live.length).toBeGreaterThanOrEqual(Array.from(confirmed.values()).filter(Boolean).length);
    expect((await notes.searchFulltext(new Set(), 'word')).results.map(({ id }) => id)).toEqual(live);
  }
});

it('has all notes after a kill during an upgrade', async () => {
  const made = new Sqlite(file);
  made.exec(`
    CREATE TABLE categories (title TEXT);
    CREATE TABLE notes (category INTEGER, title TEXT, date DATETIME, text TEXT, html TEXT);
    WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 2000)
    INSERT INTO notes SELECT 0, 'T' || i, 1500000000 + i, 'word', hex(randomblob(1000)) FROM n`);
  made.close();
  const html = () => {
    const db = new Sqlite(file);
    const all = db.prepare('SELECT html FROM notes ORDER BY html').pluck().all();
    db.close();
    return all;
  };
  const before = html();
  for (const milliseconds of [5, 15, 30, 50]) {
    await killed(milliseconds, `say('upgrading'); await notes.getNoteIds(); say('done'); setInterval(() => {}, 1000);`);
    expect(html()).toEqual(before);
  }
  expect(await opened().getNoteIds()).toHaveLength(2000);
  expect(html()).toEqual(before);
});
