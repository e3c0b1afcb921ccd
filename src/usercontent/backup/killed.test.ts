import { cpSync, mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { beforeAll, expect, it } from 'vitest';
import { DataFolder } from '../../../host/data-folder';
import { killedProcess } from '../../../tests/stand-ins/killed-process';
import { perKindDatabases } from '../../../tests/stand-ins/older-tables';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored } from '../../../tests/stand-ins/user-content';
import { carryOut, operations, startUserData } from '../../../tests/stand-ins/user-data';
import { emptyBackup, type UserDataBackup } from './user-data-backup';

const parent = temporaryFolder();
const kills = 30;
const atOnce = 6;

/** A thousand bookmarks and a hundred notes, of which some are the same on all devices. */
function material(device: number): UserDataBackup {
  const backup = emptyBackup();
  const timestamp = 1_500_000_000 + device;
  for (let n = 500 * device; n < 500 * device + 1000; n++) {
    const place = { bookNumber: 1 + (n % 66), chapterNumber: 1 + Math.floor(n / 66), verseNumber: 1 };
    backup.bookmarks.bible.push({ moduleId: 1, ...place, deleted: 0, timestamp });
    const id = `1500000000000-${100_000 + n}`;
    backup.history.push({ id, category: 'bible', moduleId: 1, contentParams: [1, n], timestamp, deleted: 0 });
  }
  backup.notes.categories.push({ id: 1, title: 'Psalms', deleted: 0 });
  for (let n = 50 * device; n < 50 * device + 100; n++) {
    const text = `Text of device ${device} `.repeat(50);
    const note = { id: `1-${n}`, category: 1, title: `Note ${n}`, text, html: text, scroll: 0, deleted: 0, timestamp };
    backup.notes.notes.push(note);
  }
  return backup;
}

const file = join(parent, 'backup.json');
let origin: string;

beforeAll(async () => {
  origin = nothingStored(parent);
  await startUserData('user.db', origin).userData.restoreJson(material(0), 'overwrite');
  writeFileSync(file, JSON.stringify(material(1)));
  for (const [name, statements] of Object.entries(perKindDatabases)) {
    const db = new Sqlite(join(origin, `${name}.db`));
    db.pragma('foreign_keys = OFF');
    db.exec(statements.join(';'));
    db.close();
  }
});

const work = `
  import { readFileSync } from 'node:fs';
  import { carryOut, startUserData } from './tests/stand-ins/user-data.ts';
  const [operation, folder, file] = given;
  const backup = JSON.parse(readFileSync(file, 'utf8'));
  await startUserData('user.db', folder).userData.ready();
  const start = performance.now();
  say('begins');
  await carryOut(operation, folder, backup);
  say(performance.now() - start);`;

/** Without the times that a migration gives by itself. */
async function content(folder: string): Promise<unknown> {
  const { lastread, notes, ...rest } = await startUserData('user.db', folder).userData.read();
  const timeless = (list: object[]) => list.map((record) => ({ ...record, timestamp: 0 }));
  return { ...rest, notes: timeless(notes.notes), categories: notes.categories, lastread: timeless(lastread.bible) };
}

it.each(operations)(
  `leaves all or nothing of it done by a kill: %s`,
  async (operation) => {
    const run = async (milliseconds: number) => {
      const folder = mkdtempSync(join(parent, 'killed-'));
      cpSync(origin, folder, { recursive: true });
      return { folder, said: await killedProcess(milliseconds, work, operation, folder, file) };
    };
    const before = await content(origin);
    const whole = await run(10_000);
    const after = await content(whole.folder);
    const duration: number = whole.said[1];

    let untouched = 0;
    for (let kill = 0; kill < kills; kill += atOnce) {
      await Promise.all(
        Array.from({ length: atOnce }, async (_, i) => {
          const { folder, said } = await run((duration * 3 * (kill + i)) / kills);
          new DataFolder('desktop', folder).removeParts();
          const found = await content(folder);
          const done = JSON.stringify(found) === JSON.stringify(after);
          if (!done) {
            expect(found).toEqual(before);
            untouched++;
          }
          if (said.length > 1) expect(done).toBe(true);
          // Whatever was left can be done again.
          await carryOut(operation, folder, material(1));
          expect(await content(folder)).toEqual(after);
          expect(readdirSync(folder).filter((name) => /journal|restore/.test(name))).toEqual([]);
        }),
      );
    }
    if (operation !== 'backup') expect(untouched).toBeGreaterThan(0);
  },
  120_000,
);
