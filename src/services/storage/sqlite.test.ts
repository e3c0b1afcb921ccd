/*
 * Runs the statement queue against real SQLite files, first directly on a folder, then through a
 * page connected to a host, as in the apps. The tests send several statements without waiting in
 * between and then read the log table by rowid, so the rows they find show the order in which the
 * inserts ran and which of them were undone. The helpers read the shared `db` when they are called
 * and so follow whatever database a hook or a test has put there last.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, vi, beforeEach, afterEach } from 'vitest';
import { DataFolder } from '../../../host/data-folder';
import { FolderDatabases } from '../../../host/folder-databases';
import { startHost, type Host } from '../../../host/host';
import { connectPage } from '../../../tests/stand-ins/host-page';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { SqliteDatabase } from './sqlite';

const databases = new FolderDatabases(temporaryFolder());
let count = 0;
let db: SqliteDatabase;

const insert = (text: string): [string, unknown[]] => ['INSERT INTO log VALUES (?)', [text]];
const logged = async () => (await db.all('SELECT text FROM log ORDER BY rowid')).map((row) => row['text']);

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The counter gives each test a new file, since creating the table would fail where an earlier
  // test had made it.
  db = await SqliteDatabase.create(databases, `queue${++count}.db`);
  await db.query('CREATE TABLE log (text TEXT NOT NULL)');
});

describe('the statement queue', () => {
  it('runs a batch as a whole, behind the statements called before its turn', async () => {
    const a = db.query(...insert('A'));
    // The batch waits for the queue to be idle before it joins, so Z, called in the same tick,
    // gets ahead of X and Y. The 42 is neither text nor array and is dropped before anything is
    // sent.
    const batch = db.batch([insert('X'), 42 as never, insert('Y')]);
    const z = db.query(...insert('Z'));
    await Promise.all([a, batch, z]);
    expect(await logged()).toEqual(['A', 'Z', 'X', 'Y']);
  });

  it('lets a failure end only its own call or batch', async () => {
    const failed = db.query(...insert(null as never));
    // X stays although the batch fails, because a batch is no transaction; Z is never reached.
    const batch = db.batch([insert('X'), insert(null as never), insert('Z')]);
    const after = db.query(...insert('after'));
    await expect(failed).rejects.toSatisfy((e: Error) => {
      const { query, params, message } = JSON.parse(e.message);
      return query === 'INSERT INTO log VALUES (?)' && params[0] === null && message.includes('NOT NULL');
    });
    await expect(batch).rejects.toThrow('NOT NULL');
    await after;
    expect(await logged()).toEqual(['after', 'X']);
  });

  it('holds everyone else back during a transaction, and undoes all of it when a step fails', async () => {
    const failing = db.transaction(async (upgrade) => {
      await upgrade.query(...insert('undone'));
      await upgrade.query(...insert(null as never));
    });
    const other = db.query(...insert('kept'));
    await expect(failing).rejects.toThrow('NOT NULL');
    await other;
    expect(await logged()).toEqual(['kept']);
    // A second transaction could not begin if the failed one were still open. The 1 is the step's
    // own result, handed through after the commit.
    expect(await db.transaction(async (upgrade) => (await upgrade.query(...insert('B'))).changes)).toBe(1);
  });

  it('refuses statements once it is closed', async () => {
    const waiting = db.all('SELECT 1');
    await waiting;
    await db.close();
    expect(db.isOpened()).toBe(false);
    await expect(db.all('SELECT 1')).rejects.toThrow('closed');
  });
});

describe('in the apps', () => {
  let host: Host;
  let page: Awaited<ReturnType<typeof connectPage>>;

  beforeEach(async () => {
    const root = temporaryFolder();
    const folder = new DataFolder('desktop', join(root, 'data'));
    folder.make();
    writeFileSync(join(root, 'index.html'), '');
    host = await startHost({ setting: 'desktop', folder, pages: root });
    page = await connectPage(host.address);
    // The outer hook has run before this one, so its database is replaced here.
    db = await SqliteDatabase.create(page.databases, 'user.db');
    await db.query('CREATE TABLE log (text)');
  });
  afterEach(() => host.close());

  it('has every whole change whose window closes at once, while much is still read', async () => {
    const reads = Array.from({ length: 25 }, logged);
    // The middle change inserts a row and then fails on invalid SQL. The rollback sent behind it
    // removes "half" and lets the third change begin.
    const changes = [[insert('colour')], [insert('half'), 'FAILS'], [insert('bookmark')]].map((items) =>
      db.change(items),
    );
    // Reads may fail when the page closes, so this waits for the end of each without asking for
    // success.
    const ended = Promise.allSettled([...reads, ...changes]);
    await page.close();
    await ended;
    db = await SqliteDatabase.create((await connectPage(host.address)).databases, 'user.db');
    await expect.poll(logged).toEqual(['colour', 'bookmark']);
  });

  it('goes on when the way to the file was lost, without half of what was under way', async () => {
    const broken = db.transaction(async (step) => {
      await step.query(...insert('half'));
      page.loseSocket();
      await vi.waitFor(() => page.databases.open('user.db'), { timeout: 20_000 });
      // The step keeps the connection it began with. On the new one this insert would stand alone,
      // outside the transaction.
      await step.query(...insert('other half'));
    });
    await expect(broken).rejects.toThrow('lost');
    await db.query(...insert('later'));
    expect(await logged()).toEqual(['later']);
  });
});

it('gives values back as they were stored', async () => {
  const values = [12, 0.5, 2 ** 52, 'en-3', "it's 😀 שלום", null];
  await db.query('CREATE TABLE typed (a INTEGER, b INTEGER, c INTEGER, d INTEGER, e TEXT, f TEXT, g TEXT)');
  // INTEGER columns keep 0.5 and "en-3" as they are, while the TEXT column g turns the last 12
  // into "12".
  await db.query('INSERT INTO typed VALUES (?, ?, ?, ?, ?, ?, ?)', [...values, 12]);
  expect(Object.values((await db.all('SELECT * FROM typed'))[0])).toEqual([...values, '12']);
});
