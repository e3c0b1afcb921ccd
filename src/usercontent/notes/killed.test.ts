/*
 * Stops the app at many moments and checks what the database file still holds. The first two tests
 * kill a separate process that runs a script and reports with say, then open the same file from
 * here. The last one runs the app in this process on a simulated clock, with files and databases
 * that stop working at a chosen point. All of them use one file, which is removed before each
 * test.
 */
import Sqlite from 'better-sqlite3';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { FolderDatabases } from '../../../host/folder-databases';
import { FolderFiles } from '../../../tests/stand-ins/folder-files';
import { killedApp } from '../../../tests/stand-ins/killed-app';
import { killedProcess } from '../../../tests/stand-ins/killed-process';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { MemoryValues } from '../../../tests/stand-ins/memory-values';
import { startUserContent } from '../../../tests/stand-ins/user-content';
import { UserContentService } from '../../services/user-content';
import { NoteSaving } from './note-saving';
import { NotesService } from './notes';

const folder = temporaryFolder();
const file = join(folder, 'user.db');

beforeEach(() => rmSync(file, { force: true }));

const start = `
  import { MemoryValues } from '../../../tests/stand-ins/memory-values';
import { startUserContent } from './tests/stand-ins/user-content.ts';
  const { notes } = startUserContent('user.db', ${JSON.stringify(folder)});`;

/**
 * Starts new stores on the file as the kill left it, so nothing comes from the memory of an
 * earlier start.
 */
const opened = () => startUserContent('user.db', folder).notes;

it('has every confirmed change after a kill', async () => {
  // The last confirmed html of each note, or undefined once its deletion was confirmed. It grows
  // over all rounds, as the file is kept between them.
  const confirmed = new Map<string, string | undefined>();
  for (let round = 0; round < 6; round++) {
    // The kills come at 20, 27 and so on up to 55 milliseconds, to hit different steps of the
    // loop.
    const said = await killedProcess(
      20 + round * 7,
      `${start}
      for (let n = 1; ; n++) {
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
    // Messages are in order, so a later one overrides: 'added 1', then 'edited 1', then undefined.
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
    // There may be more notes than confirmed ones, since an addition can be stored when the kill
    // cuts off its message.
    expect(live.length).toBeGreaterThanOrEqual(Array.from(confirmed.values()).filter(Boolean).length);
    // Every note has the text 'word', so the search index must name the same notes as the table,
    // deleted ones left out.
    expect((await notes.searchFulltext(new Set(), 'word')).results.map(({ id }) => id)).toEqual(live);
  }
});

it('has all notes after a kill during an upgrade', async () => {
  const made = new Sqlite(file);
  // Tables in an older shape, filled by SQL alone. The random html makes each note recognisable
  // and the upgrade long enough to be interrupted.
  made.exec(`
    CREATE TABLE categories (title TEXT);
    CREATE TABLE notes (category INTEGER, title TEXT, date DATETIME, text TEXT, html TEXT);
    WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 2000)
    INSERT INTO notes SELECT 0, 'T' || i, 1500000000 + i, 'word', hex(randomblob(1000)) FROM n`);
  made.close();
  // Reads by plain SQL, because opening the notes service would start the upgrade itself. Sorting
  // by html makes the comparison independent of the order of rows.
  const html = () => {
    const db = new Sqlite(file);
    const all = db.prepare('SELECT html FROM notes ORDER BY html').pluck().all();
    db.close();
    return all;
  };
  const before = html();
  // The file isn't made anew, so each process begins with whatever the one before has left.
  for (const milliseconds of [5, 15, 30, 50]) {
    await killedProcess(
      milliseconds,
      `${start} say('upgrading'); await notes.getNoteIds(); setInterval(() => {}, 1000);`,
    );
    expect(html()).toEqual(before);
  }
  expect(await opened().getNoteIds()).toHaveLength(2000);
  expect(html()).toEqual(before);
});

it('misses at most the last two seconds of typing after a kill', async () => {
  // setImmediate stays real, as the loop below needs it to let real file work go on while the
  // simulated time stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => {
    vi.useRealTimers();
    complaints.mockRestore();
  });
  for (let kill = 0; kill < 30; kill++) {
    rmSync(file, { force: true });
    const app = killedApp(new FolderFiles(folder), new FolderDatabases(folder), 20 + 3 * kill);
    const notes = new NotesService(new UserContentService(app.databases), new MemoryValues());
    // When each letter was typed. The note is a row of x, so the length of the stored html tells
    // how many letters arrived.
    const typed: number[] = [];
    const content = () => ({ category: 0, title: 'Note', text: '', html: 'x'.repeat(typed.length), scroll: 0 });
    const nothing = () => {};
    const saving = new NoteSaving(notes, { content, written: nothing, gone: nothing, failed: nothing, merge: async () => {} }); // prettier-ignore
    while (!app.killed) {
      typed.push(Date.now());
      saving.changed(true);
      // One letter every 50 simulated milliseconds, which lets the timers of the saving come due
      // in between.
      await vi.advanceTimersByTimeAsync(50);
      await new Promise(setImmediate);
    }
    await app.end();

    const [id] = await opened().getNoteIds();
    const stored = id ? (await opened().getNote(id))!.html.length : 0;
    // The entry at the stored length is the first letter that is missing. With 60 typed and 30
    // stored it was typed at 1500 and the clock shows 3000, so 1500 are lost. If nothing is
    // missing, the difference is 0.
    expect(Date.now() - (typed[stored] ?? Date.now())).toBeLessThanOrEqual(2000);
  }
});
