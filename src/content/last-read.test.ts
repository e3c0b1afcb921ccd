import 'fake-indexeddb/auto';
import { deleteDB, openDB } from 'idb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { categoryKeys, type CategoryKey, type ContentParams } from '../services/content-address';
import { SqliteDatabase } from '../services/storage/sqlite';
import { UserContentService } from '../services/user-content';
import { LastRead } from './last-read';

const databases = new FolderDatabases(temporaryFolder());
const now = Date.now() / 1000;

const forms: Record<string, () => UserContentService> = {
  'user.db': () => new UserContentService(databases),
  'the browser': () => ({ usesDatabase: false }) as UserContentService,
};

async function timeIn(lastRead: LastRead): Promise<number> {
  const [{ timestamp }] = (await lastRead.platformCheck<{ timestamp: number }[]>(
    (db) => db.all('SELECT timestamp FROM lastread_bible'),
    (db) => db.getAll('bible'),
  ))!;
  return timestamp;
}

beforeEach(async () => {
  await deleteDB('lastread');
  await databases.delete('user.db').catch(() => {});
});

describe.each(Object.keys(forms))('in %s', (form) => {
  it.each<[CategoryKey, ContentParams, object, ContentParams | undefined]>([
    [
      'bible',
      { bookNumber: 43, chapterNumber: 3, verseNumber: 7 },
      { chapter: 3, verse: 7, offset: 12.5 },
      { bookNumber: 43, chapterNumber: 4, verseNumber: 1 },
    ],
    [
      'kor',
      { sermonDatetime: '1985-12', sermonTranslationId: 2, verseNumber: '12' },
      { verse: '12', offset: 12.5 },
      { sermonDatetime: '1985-12', sermonTranslationId: 2, verseNumber: '13' },
    ],
    [
      'songs',
      { songNumber: 4, songLanguageCode: 'en', verseNumber: 'en-3' },
      { verse: 'en-3', offset: 12.5 },
      { songNumber: 4, songLanguageCode: 'en', verseNumber: 'de-1' },
    ],
  ])('keeps the newest place of %s', async (category, params, position, later) => {
    const lastRead = new LastRead(category, forms[form]());
    expect(await lastRead.get(2, params)).toBe(0);
    await lastRead.save(2, later!, 0);
    await lastRead.save(2, params, 12.5);
    expect(await lastRead.get(2, params)).toEqual(position);
    expect(await lastRead.get(3, params)).toBe(0);
  });

  it('gives each place a later time than the one before, also when the clock was set back', async () => {
    const lastRead = new LastRead('bible', forms[form]());
    const john = { bookNumber: 43, chapterNumber: 3 };
    vi.setSystemTime(Date.now() + 3_600_000);
    await lastRead.save(1, { ...john, verseNumber: 1 }, 0);
    const ahead = await timeIn(lastRead);
    vi.useRealTimers();
    await lastRead.save(1, { ...john, verseNumber: 16 }, 0);
    expect(await timeIn(lastRead)).toBeGreaterThan(ahead);
    expect(await lastRead.get(1, john)).toMatchObject({ verse: 16 });
  });
});

it('has its tables ready for others who use the same file', async () => {
  const userContent = new UserContentService(databases);
  await new LastRead('bible', userContent).platformCheck();
  const others = await SqliteDatabase.create(databases, 'user.db');
  const tables = await others.all("SELECT name FROM sqlite_master WHERE name LIKE 'lastread_%' AND type = 'table'");
  expect(tables).toHaveLength(categoryKeys.length);
  await others.close();
});

it('gives the positions of older versions a time', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const old = await SqliteDatabase.create(databases, 'user.db');
  await old.batch([
    'CREATE TABLE lastread_bible (module INTEGER, book INTEGER, chapter INTEGER, verse INTEGER, offset INTEGER, PRIMARY KEY (module, book))',
    'INSERT INTO lastread_bible VALUES (1, 43, 3, 16, 0)',
  ]);
  await old.close();
  const stores = await openDB('lastread', 1, {
    upgrade: (db) => {
      for (const category of categoryKeys) {
        db.createObjectStore(category, { keyPath: category === 'bible' ? ['moduleId', 'bookNumber'] : ['moduleId'] });
      }
    },
  });
  await stores.put('bible', { moduleId: 1, bookNumber: 43, chapterNumber: 3, verseNumber: 16, offset: 0 });
  stores.close();

  for (const form of Object.keys(forms)) {
    const lastRead = new LastRead('bible', forms[form]());
    expect(await lastRead.get(1, { bookNumber: 43 })).toEqual({ chapter: 3, verse: 16, offset: 0 });
    expect(await timeIn(lastRead)).toBeGreaterThan(now - 1);
  }
});
