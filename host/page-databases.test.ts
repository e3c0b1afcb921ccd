/*
 * Runs pages against a real host with its data in a temporary folder, to check what happens to
 * databases and stored values when several windows share them or a socket is lost. The tests share
 * one host and therefore each uses database files of its own names; the one that has to close its
 * host starts another. Many of them leave a transaction open or a promise unawaited on purpose, so
 * the order of the statements is what is being tested.
 */
import { existsSync, mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { SqliteConnection, Statement } from '../src/platform/databases';
import { connectPage } from '../tests/stand-ins/host-page';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { DataFolder } from './data-folder';
import { startHost, type Host } from './host';
import { NodeSqlite } from './node-sqlite';

const root = temporaryFolder();
/**
 * Leads through "link", which beforeAll has to create before the folder is made.
 */
const folder = new DataFolder('desktop', join(root, 'link/data'));
let host: Host;
beforeAll(async () => {
  // Some users keep their data on another disk.
  mkdirSync(join(root, 'disk'));
  // The type matters on Windows only, where a junction needs no special rights, unlike a symbolic
  // link.
  symlinkSync(join(root, 'disk'), join(root, 'link'), 'junction');
  folder.make();
  writeFileSync(join(root, 'index.html'), '<head></head>');
  host = await startHost({ setting: 'desktop', folder, pages: root });
});
afterAll(() => host.close());

/**
 * Puts everything into a single call, with bare strings as statements without parameters.
 */
const run = (db: SqliteConnection, ...statements: (string | Statement)[]) =>
  db.run(statements.map((statement) => (typeof statement === 'string' ? [statement, []] : statement)));

test('a lost socket rolls back and its connections fail clearly; the page comes back with what it had to save', async () => {
  const { databases, values, loseSocket } = await connectPage(host.address);
  const db = await databases.open('lost.db');
  // The transaction stays open, so the 2 must vanish with the socket while the 1, committed before
  // it, remains.
  await run(db, 'CREATE TABLE t (n)', 'INSERT INTO t VALUES (1)', 'BEGIN IMMEDIATE', 'INSERT INTO t VALUES (2)');
  loseSocket();
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Set while there is no connection: the page has to hold on to it and hand it over once it is
  // connected again.
  values.set('meanwhile', 'kept');
  // The old connection must not quietly go on after the loss, because its transaction is gone.
  await expect(db.all('SELECT n FROM t', [])).rejects.toThrow('connection to the process behind the window is lost');

  // Opening fails until the page has connected again, so it is repeated until it succeeds.
  await vi.waitFor(() => databases.open('lost.db'), { timeout: 20_000 });
  const again = await databases.open('lost.db');
  expect(await again.all('SELECT n FROM t', [])).toEqual([{ n: 1 }]);
  await values.saved();
  // The host writes the stored values into the start page, so fetching that shows what has been
  // stored.
  expect(await (await fetch(host.address)).text()).toContain('"meanwhile":"kept"');
});

test('a value stored in one window is there in the others, also in one that was cut off meanwhile', async () => {
  const first = await connectPage(host.address);
  const second = await connectPage(host.address);
  first.values.set('settings', 'dark');
  await first.values.saved();
  await expect.poll(() => second.values.get('settings')).toBe('dark');
  second.values.remove('settings');
  await expect.poll(() => first.values.get('settings')).toBeNull();

  first.values.set('savedTab', '1');
  await expect.poll(() => second.values.get('savedTab')).toBe('1');
  second.loseSocket();
  first.values.set('settings', 'light');
  // A removal during the gap must arrive too; sending only the values that still exist would leave
  // "1" in the second window.
  first.values.remove('savedTab');
  await expect.poll(() => second.values.get('settings')).toBe('light');
  expect(second.values.get('savedTab')).toBeNull();
});

test('a long answer arrives whole and in order, at once or in pieces', async () => {
  const { databases } = await connectPage(host.address);
  const db = await databases.open('long.db');
  const query =
    'WITH RECURSIVE t(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM t WHERE n < ?) SELECT n, n / 2.0 AS half, NULL AS none FROM t';
  const rows = await db.all(query, [2500]);
  expect(rows).toHaveLength(2500);
  // Checks order and types together: the row at index 4 must be 5, with 2.5 as its half and a real
  // null.
  expect(rows.every(({ n, half, none }, i) => n === i + 1 && half === n / 2 && none === null)).toBe(true);

  const pieces: number[] = [];
  // With a callback the rows go there, so the returned list is empty. The 2500 rows come as two
  // full pieces of 1000 and a rest of 500.
  expect(await db.all(query, [2500], (piece) => pieces.push(piece.length))).toEqual([]);
  expect(pieces).toEqual([1000, 1000, 500]);
  const failing = db.all(query, [2500], () => {
    throw new Error('The reader of the rows failed');
  });
  await expect(failing).rejects.toThrow('The reader of the rows failed');
});

test('who asks for much at once holds up nobody else, and what he changed is stored before the host ends', async () => {
  const own = new DataFolder('desktop', join(root, 'own'));
  own.make();
  // A host of its own, because this test closes it and the shared one must go on for the others.
  const ending = await startHost({ setting: 'desktop', folder: own, pages: root });
  const [first, second] = await Promise.all([connectPage(ending.address), connectPage(ending.address)]);
  const [db, other] = [await first.databases.open('much.db'), await second.databases.open('much.db')];
  await run(db, 'CREATE TABLE t (n)');
  const long = 'WITH RECURSIVE t(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM t WHERE n < 500000) SELECT max(n) FROM t';
  let answers = 0;
  // Twenty slow queries are sent at once without waiting, and the insert queues up behind them.
  const much = Array.from({ length: 20 }, () => db.all(long, []).then(() => answers++));
  // Closing the host may cut off some of the answers, so rejections are accepted here; what counts
  // is the file.
  const ended = Promise.allSettled([...much, run(db, 'INSERT INTO t VALUES (1)')]);
  await other.all('SELECT n FROM t', []);
  // The other window asked last. Had its query waited for the whole queue, all 20 answers would be
  // counted by now.
  expect(answers).toBeLessThan(10);

  await ending.close();
  // Reads the file directly, without a host, to prove that the insert was stored by the time close
  // had returned.
  const file = new NodeSqlite(own.database('much.db'));
  expect(await file.all('SELECT n FROM t', [])).toEqual([{ n: 1 }]);
  await file.close();
  await ended;
});

test('a failed statement tells which one it was', async () => {
  const { databases } = await connectPage(host.address);
  const db = await databases.open('failed.db');
  const failed = run(
    db,
    'CREATE TABLE t (n UNIQUE)',
    'INSERT INTO t VALUES (1)',
    'INSERT INTO t VALUES (1)',
    'DROP TABLE t',
  );
  // The position counts from zero: the table is 0, the first insert 1, and the repeated value 2.
  await expect(failed).rejects.toMatchObject({ message: 'UNIQUE constraint failed: t.n', failedAt: 2 });
});

test("a second window waits for the first one's transaction, which can go on meanwhile, and keeps its order", async () => {
  const [first, second] = await Promise.all([connectPage(host.address), connectPage(host.address)]);
  const db = await first.databases.open('shared.db');
  await run(db, 'CREATE TABLE t (n)', 'BEGIN IMMEDIATE');
  const other = await second.databases.open('shared.db');
  // Can't write while the first window's transaction is open. The query behind it must wait as
  // well, or it would miss the 2 and the 3.
  const waiting = run(other, 'INSERT INTO t VALUES (2)', 'INSERT INTO t VALUES (3)');
  const behind = other.all('SELECT n FROM t', []);
  // Must get through although the other window is waiting; if that wait blocked the host, the
  // commit it waits for could never come.
  await run(db, 'INSERT INTO t VALUES (1)', 'COMMIT');
  await waiting;
  expect(await behind).toEqual([{ n: 1 }, { n: 2 }, { n: 3 }]);

  await run(db, 'BEGIN IMMEDIATE');
  // The window closes before its statement gets its turn. The answer may be lost, hence the empty
  // catch, but the deletion must still be carried out after the commit.
  const last = run(other, 'DELETE FROM t').catch(() => {});
  await second.close();
  await run(db, 'COMMIT');
  await last;
  await expect.poll(() => db.all('SELECT n FROM t', [])).toEqual([]);
});

test('a second window goes on with the new file when the first one has moved the old one, which waits for its transaction', async () => {
  const [first, second] = await Promise.all([connectPage(host.address), connectPage(host.address)]);
  const other = await second.databases.open('moved.db');
  await run(other, 'CREATE TABLE t (n)', 'BEGIN IMMEDIATE', 'INSERT INTO t VALUES (1)');
  // Not awaited, since the move can only finish after the transaction that is committed on the
  // next line.
  const moved = first.files.move('databases/moved.db', 'databases/aside.db');
  await run(other, 'INSERT INTO t VALUES (2)', 'COMMIT');
  await moved;
  const aside = await first.databases.open('aside.db');
  expect(await aside.all('SELECT n FROM t', [])).toEqual([{ n: 1 }, { n: 2 }]);
  const db = await first.databases.open('moved.db');
  await run(db, 'CREATE TABLE t (n)');
  // Uses the connection opened before the move. It must now reach the new moved.db and find the
  // table made there, not write into aside.db.
  await run(other, 'INSERT INTO t VALUES (3)');
  expect(await db.all('SELECT n FROM t', [])).toEqual([{ n: 3 }]);
});

test('statements reach no file outside the folder', async () => {
  const { databases } = await connectPage(host.address);
  const db = await databases.open('main.db');
  await (await databases.open('beside.db')).run([['CREATE TABLE t (n)', []]]);
  // SQLite reports the full path of the open file, from which the path of its neighbour is made.
  // Attaching inside the folder has to keep working.
  const [{ file }] = await db.all('SELECT file FROM pragma_database_list', []);
  await run(
    db,
    ['ATTACH ? AS beside', [file.replace('main.db', 'beside.db')]],
    'INSERT INTO beside.t VALUES (1)',
    'DETACH beside',
  );

  const outside = join(root, 'outside.db');
  // The path comes as a parameter, as a relative path, within the text after a lower-case keyword,
  // and through VACUUM INTO, which writes a file without attaching one.
  const cases: Statement[] = [
    ['ATTACH ? AS other', [outside]],
    ['ATTACH ? AS other', ['../outside.db']],
    [`attach '${outside}' AS other`, []],
    [`VACUUM INTO '${outside}'`, []],
  ];
  // Both ways to send a statement are tried, as a guard on only one of them would leave the other
  // open.
  for (const [sql, params] of cases) {
    await expect(db.run([[sql, params]])).rejects.toThrow();
    await expect(db.all(sql, params)).rejects.toThrow();
  }
  // ".host/lock" and "a/b.db" lie inside the folder and are refused all the same: a database is
  // given by a bare file name.
  for (const name of ['../outside.db', outside, '.host/lock', 'a/b.db', '', '..']) {
    await expect(databases.open(name), name).rejects.toThrow('Not a file name');
  }
  expect(existsSync(outside)).toBe(false);
});

test('a file that came with a write-ahead log is one file from then on', async () => {
  const phone = new NodeSqlite(folder.database('phone.db'));
  // This mode is recorded in the file itself, so it would still apply when the host opens it.
  await phone.all('PRAGMA journal_mode = WAL', []);
  await run(phone, 'CREATE TABLE t (n)');
  await phone.close();
  const { databases } = await connectPage(host.address);
  const db = await databases.open('phone.db');
  await run(db, 'INSERT INTO t VALUES (1)');
  // The connection is still open here, when a write-ahead log would show up as further files
  // beside the database.
  expect(readdirSync(folder.root).filter((name) => name.startsWith('phone'))).toEqual(['phone.db']);
});
