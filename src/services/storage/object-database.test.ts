/*
 * These tests run `ObjectDatabase` on an IndexedDB in memory, which the first import installs as a
 * global. A plain `openDB` connection plays the other tab. Each test uses a database name of its
 * own, since nothing deletes the databases in between.
 */
import 'fake-indexeddb/auto';
import { comeBack, leavePage } from '../../../tests/stand-ins/left-page';
import { openDB } from 'idb';
import { expect, it, vi } from 'vitest';
import { ObjectDatabase } from './object-database';
import { RecordStorage } from './record-storage';

it('lets the app start where the browser keeps nothing, tells every call, and tries again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The call throws at once instead of failing its request; the async `openAt` turns that into a
  // rejection. A failed attempt is not remembered, so the same storage succeeds once the mock is
  // gone.
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('The operation is insecure', 'SecurityError');
  });
  const storage = new RecordStorage(undefined, new ObjectDatabase('refused', 1, () => {}));
  await storage.check();
  const name = () => storage.check(undefined, async (db) => db.name);
  await expect(name()).rejects.toThrow('Error opening DB');
  vi.restoreAllMocks();
  expect(await name()).toBe('refused');
});

it('makes way for a newer version of the app in another tab', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const objects = new ObjectDatabase('shared', 1, (db) => void db.createObjectStore('records'));
  await objects.write('records', (transaction) => transaction.objectStore('records').put('kept', 1));
  // This resolves only after the older connection has closed, which its `blocking` handler does.
  const newer = await openDB('shared', 2);
  expect(await newer.get('records', 1)).toBe('kept');
  // The database is now at version 2. No `later` version was given, so opening at 1 fails without
  // a second attempt.
  await expect(objects.open()).rejects.toThrow('Error opening DB');
});

it('opens again when the browser has dropped the connection', async () => {
  const objects = new ObjectDatabase('dropped', 1, (db) => void db.createObjectStore('records'));
  // Closing this way raises no event, so the object still holds the dead connection and notices
  // only when a transaction can't begin.
  (await objects.open()).close();
  const put = (key: number) =>
    objects.write('records', (transaction) => transaction.objectStore('records').put('kept', key));
  // Both writes fail on the same dead connection. The first replaces it, and the second must join
  // the new one, not discard it.
  await Promise.all([put(1), put(2)]);
  expect(await objects.read('records', (transaction) => transaction.objectStore('records').count())).toBe(2);
  // Reading places and open screens use the connection itself.
  (await objects.open()).close();
  expect(await new RecordStorage(undefined, objects).check(undefined, (db) => db.count('records'))).toBe(2);
});

it('keeps nobody out while its page is left, and has everything done once that is back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const objects = new ObjectDatabase('left', 1, (db) => void db.createObjectStore('records'));
  // `read` runs between the get and the put, so the page can be left with a transaction half done.
  const add = (word: string, read = () => {}) =>
    objects.write('records', async (transaction) => {
      const records = transaction.objectStore('records');
      const before = (await records.get(1)) ?? '';
      read();
      await records.put(before + word, 1);
    });
  // Only the first attempt leaves the page; the repeated step would otherwise leave it again.
  const leave = vi.fn().mockImplementationOnce(leavePage);
  const running = add('a', leave);
  await vi.waitFor(() => expect(leave).toHaveBeenCalled());
  const waiting = add('b');
  const other = await openDB('left');
  // This would wait forever if the left page's transaction still held the store.
  await other.put('records', '-', 1);
  comeBack();
  await Promise.all([running, waiting]);
  // The dash survives only if the interrupted step reads again when repeated: putting its earlier
  // empty value plus `a` would erase it. Sorting leaves the order of the two writes open.
  expect([...(await other.get('records', 1))].sort()).toEqual(['-', 'a', 'b']);
});
