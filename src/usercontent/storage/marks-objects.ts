/*
 * Stores the marks of a kind in an object database with one store for each category, keyed by
 * module and place. A new mark therefore replaces the one in its place, and a removed one stays as
 * an emptied record, which reading has to leave out. Writes report the times of the marks
 * concerned through changed. While the page is being left, they also go to lastMarks, or only
 * there.
 */
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import { changeTime, now } from '../../services/storage/change-time';
import { last, ObjectDatabase, type ObjectUpgrade } from '../../services/storage/object-database';
import { pageLeft } from '../../services/storage/page-left';
import { putChanges } from '../../services/storage/put-changes';
import { localDateString } from '../../services/time';
import type { LastMarks } from './last-marks';
import { markFields, type Mark, type MarkChange, type MarkKind, type Marks } from './marks';
import { eachRecord, keysBelow, shapeStore } from './object-stores';
import type { Place } from './place';

/** The object database of a kind of mark: one store for each category. */
export function markDatabase(kind: MarkKind<any>, lastMarks?: LastMarks): ObjectDatabase {
  const verses = kind.marks === 'verse';
  const upgrade: ObjectUpgrade = async (db, oldVersion, transaction) => {
    for (const category of categoryKeys) {
      const keyPath = ['moduleId', ...markFields(kind, category)];
      // The index covers the module and the leading fields of the place: with a unit of 2, the
      // module and two fields. Marks that are not of verses get the module and one field.
      const unit = keyPath.slice(0, 1 + (verses ? categoryStorage[category].unit : 1)).join(', ');
      const times = verses ? ['deleted', 'timestamp', 'deleted, date'] : ['deleted'];
      shapeStore(db, transaction, category, keyPath, [...times, 'moduleId', unit]);
    }
    // Version 0 is a new database with nothing to convert, and after version 2 the records have
    // their timestamp. In between, a live record with the date 1700 gets the timestamp 1700 and
    // loses its old date, while a removed one gets 0.
    if (oldVersion === 0 || oldVersion > 2) return;
    for (const category of categoryKeys) {
      const store = transaction.objectStore(category);
      // Before there was a field for it, the time stood in "date". The lists know removed records by the time 0.
      await eachRecord(store, ({ date = 0, deleted = 0, ...record }) =>
        store.put({ ...record, deleted, timestamp: deleted ? 0 : date }),
      );
    }
  };
  // Hands the database to lastMarks, so that marks left unsaved are brought in before the lists go
  // on without them.
  return new ObjectDatabase(kind.name, kind.version, upgrade, kind.version, (db) => lastMarks?.bringIn(db));
}

interface Times {
  timestamp?: number;
  deleted?: number;
}

/** What stays of a mark that is removed. */
export function emptiedMark(kind: MarkKind<any>, record: Times): object {
  // The order of the spreads matters: the empty content covers the old one, while the key and
  // other fields stay.
  return { ...record, ...kind.empty, deleted: changeTime(record.timestamp, record.deleted), timestamp: 0 };
}

export class ObjectMarks<Content> implements Marks<Content> {
  constructor(
    private readonly kind: MarkKind<Content>,
    private readonly objects: ObjectDatabase,
    /** Hears of every write, with the times of the marks that came or went. */
    private readonly changed?: (category: CategoryKey, times: number[]) => void,
    private readonly lastMarks?: LastMarks,
  ) {}

  /** A removed mark leaves its trace also where nothing was. */
  async change(category: CategoryKey, moduleId: number, changes: MarkChange<Content>[]): Promise<void> {
    if (!changes.length) return;
    const fields = markFields(this.kind, category);
    const records = changes.map(({ place, content }) => {
      // Fields and place are matched by position; the result holds exactly the fields of the key
      // path, without which the store would refuse the record.
      const key = Object.fromEntries([['moduleId', moduleId], ...fields.map((field, n) => [field, place[n]])]);
      // A change without content is a removal. It starts from the bare key, so the earlier times
      // of the mark are not known here.
      return content ? { ...key, ...content, deleted: 0, ...this.changedAt(now()) } : emptiedMark(this.kind, key);
    });
    // Kept before the write is tried, since a page that is being left may not live to see it
    // finished.
    if (pageLeft()) this.lastMarks?.keep(category, records);
    // Others may go on with them before it is back.
    if (pageLeft() === 'kept' && this.lastMarks) return;
    // The function lets putChanges settle on another time and still get a date that agrees with
    // it.
    const times = await putChanges(this.objects, category, records, (timestamp) => this.changedAt(timestamp));
    this.changed?.(category, times);
  }

  async below(category: CategoryKey, moduleId: number, start: Place): Promise<Mark<Content>[]> {
    // The start can be shorter than a whole place; the key range then takes in everything that
    // begins with it.
    const records: any[] = await this.objects.read(category, (transaction) =>
      transaction.objectStore(category).getAll(keysBelow([moduleId, ...start])),
    );
    // Traces are dropped, and the content is cut down to the columns of the kind, without key and
    // times.
    return records
      .filter((record) => record.deleted === 0)
      .map((record) => ({
        place: markFields(this.kind, category).map((field) => record[field]),
        content: Object.fromEntries(this.kind.columns.map((name) => [name, record[name]])) as Content,
        timestamp: record.timestamp,
      }));
  }

  removeBelow(category: CategoryKey, moduleId: number, start: Place): Promise<void> {
    return this.empty(category, [keysBelow([moduleId, ...start])]);
  }

  removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    // A key range with nothing but the module spans all its places.
    return this.empty(
      category,
      moduleIds.map((id) => keysBelow([id])),
    );
  }

  private changedAt(timestamp: number): object {
    // Date and timestamp are made together so that they can't disagree; only marks of verses are
    // listed by date.
    return { timestamp, ...(this.kind.marks === 'verse' ? { date: localDateString(timestamp) } : {}) };
  }

  private async empty(category: CategoryKey, ranges: IDBKeyRange[]): Promise<void> {
    // Reading and emptying share one transaction, so no other write can change a mark between the
    // two.
    const live: any[] = await this.objects.write(category, async (transaction) => {
      const store = transaction.objectStore(category);
      const found = (await Promise.all(ranges.map((range) => store.getAll(range)))).flat();
      // Traces are not written again, which would change the time of their removal.
      const live = found.filter((record) => record.deleted === 0);
      await last(
        transaction,
        live.map((record) => store.put(emptiedMark(this.kind, record))),
      );
      return live;
    });
    // These are the times from before the removal, under which the marks were counted: emptiedMark
    // makes new objects and leaves the records read here unchanged.
    this.changed?.(
      category,
      live.map((record) => record.timestamp),
    );
  }
}
