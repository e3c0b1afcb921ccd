import { categoryKeys, type CategoryKey, type ContentParams } from '../services/content-address';
import { categoryStorage } from '../services/storage/categories';
import { now, undeletedTimeSql } from '../services/storage/change-time';
import { ObjectDatabase } from '../services/storage/object-database';
import { putChanges } from '../services/storage/put-changes';
import { RecordStorage } from '../services/storage/record-storage';
import type { Layout, SqliteUpgrade } from '../services/storage/sqlite';
import type { UserContentService } from '../services/user-content';

/** The verse at the top of the screen, and its distance from there in pixels. */
export interface LastReadPosition {
  /** Bibles only, which have one position per book. */
  chapter?: number;
  verse: number | string;
  offset: number;
}

const nothing = async (): Promise<any> => undefined;

/** Where the user last was in each Bible book and each translation of a sermon, song or poem. */
export class LastRead {
  private readonly objects = new ObjectDatabase('lastread', 2, async (db, oldVersion, transaction) => {
    for (const category of categoryKeys) {
      if (oldVersion < 1) db.createObjectStore(category, { keyPath: ['moduleId', ...keyFields(category)] });
      for await (const cursor of transaction.objectStore(category)) {
        await cursor.update({ ...cursor.value, timestamp: now() });
      }
    }
  });
  private readonly storage: RecordStorage;
  /** Makes sure that the storage is there, and calls the step that fits this machine. */
  readonly platformCheck: RecordStorage['check'] = (sqliteStep = nothing, objectStep = nothing) =>
    this.storage.check(sqliteStep, objectStep);

  constructor(
    private readonly category: CategoryKey,
    userContentService: UserContentService,
  ) {
    this.storage = new RecordStorage(
      userContentService.usesDatabase ? { open: () => userContentService.getDatabase(), isSetUp, setUp } : undefined,
      this.objects,
    );
  }

  async get(moduleId: number, params: Partial<ContentParams>): Promise<LastReadPosition | 0> {
    const { columns, fields, lastRead } = categoryStorage[this.category];
    const names = columns.map(([name]) => name);
    const key = [moduleId, ...keyFields(this.category).map((field) => (params as any)[field])];
    const found = await this.platformCheck(
      async (db) => {
        const places = names.slice(0, lastRead).map((name) => ` AND ${name} = ?`);
        const [row] = await db.all(
          `SELECT ${names.join(', ')}, offset FROM lastread_${this.category} WHERE module = ?${places.join('')}`,
          key,
        );
        return row && { place: names.map((name) => row[name]), offset: row['offset'] };
      },
      async () => {
        const record = await this.objects.read(this.category, (transaction) =>
          transaction.objectStore(this.category).get(key),
        );
        return record && { place: fields.map((field) => record[field]), offset: record.offset };
      },
    );
    if (!found) return 0;
    const [, chapter, verse] = found.place;
    const isText = columns[2][1] === 'TEXT';
    return { ...(lastRead === 1 ? { chapter } : {}), verse: isText ? String(verse) : verse, offset: found.offset };
  }

  async save(moduleId: number, params: ContentParams, offset: number): Promise<void> {
    const { columns, fields } = categoryStorage[this.category];
    const place = fields.map((field) => (params as any)[field]);
    await this.platformCheck(
      async (db) => {
        const values = [...columns.map(([name]) => name), 'offset'].map((name) => `${name} = excluded.${name}, `);
        await db.query(
          `INSERT INTO lastread_${this.category} VALUES (?, ?, ?, ?, ?, ?)
           ON CONFLICT DO UPDATE SET ${values.join('')} timestamp = ${undeletedTimeSql}`,
          [moduleId, ...place, offset, now(), now()],
        );
      },
      async () => {
        const address = Object.fromEntries(fields.map((field, index) => [field, place[index]]));
        await putChanges(this.objects, this.category, [{ moduleId, ...address, offset, timestamp: now() }]);
      },
    );
  }
}

const keyFields = (category: CategoryKey) =>
  categoryStorage[category].fields.slice(0, categoryStorage[category].lastRead);

const isSetUp = (layout: Layout): boolean =>
  categoryKeys.every((category) => layout.get(`lastread_${category}`)?.includes('timestamp'));

/** Makes the tables of all categories, and gives those of older versions their column of times. */
async function setUp(db: SqliteUpgrade): Promise<void> {
  const before = await db.layout();
  for (const category of categoryKeys) {
    const { columns, lastRead } = categoryStorage[category];
    const key = columns.slice(0, lastRead).map(([name]) => name);
    const table = `lastread_${category}`;
    await db.query(`CREATE TABLE IF NOT EXISTS ${table} (module INTEGER,
      ${columns.map(([name, type]) => `${name} ${type}`).join(', ')},
      offset INTEGER, timestamp DATETIME, PRIMARY KEY (module, ${key.join(', ')}))`);
    if (before.get(table)?.includes('timestamp') ?? true) continue;
    await db.query(`ALTER TABLE ${table} ADD COLUMN timestamp DATETIME`);
    await db.query(`UPDATE ${table} SET timestamp = ?`, [now()]);
  }
}
