/*
 * Tells the dated list how a stored mark becomes an entry and what is left of it after removal;
 * everything else comes from TimedRecords. The module and time are taken from the record as they
 * are, while the place has to be put together from its fields.
 */
import type { CategoryKey } from '../../services/content-address';
import type { ObjectDatabase } from '../../services/storage/object-database';
import { markFields, type MarkKind } from './marks';
import { emptiedMark } from './marks-objects';
import { placeParams } from './place';
import type { DatedRecords, LatestUserContentEntry } from './records';
import { TimedRecords } from './timed-records';

/** Marks of verses, listed by date. */
export class ObjectMarkList extends TimedRecords implements DatedRecords {
  constructor(
    private readonly kind: MarkKind<any>,
    objects: ObjectDatabase,
  ) {
    super(objects, false);
  }

  protected entry(category: CategoryKey, record: any): LatestUserContentEntry {
    // The order of markFields decides which value stands where in the place.
    const place = markFields(this.kind, category).map((field) => record[field]);
    const { moduleId, timestamp } = record;
    return { category, moduleId, contentParams: placeParams(category, place), timestamp };
  }

  protected removed(record: object): object {
    return emptiedMark(this.kind, record);
  }
}
