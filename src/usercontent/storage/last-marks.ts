import type { IDBPDatabase } from 'idb';
import type { StoredValues } from '../../platform/values';
import type { CategoryKey } from '../../services/content-address';
import { pageLeft, pageShown } from '../../services/storage/page-left';
import { putEarlier } from '../../services/storage/put-changes';
import { isSame, UnsavedList } from '../unsaved-list';

interface ChangedMarks {
  database: string;
  category: CategoryKey;
  records: object[];
}

/** Marks that were changed in the moment in which their page was left: Safari stores none of them any more. */
export class LastMarks {
  private readonly list: UnsavedList<ChangedMarks>;

  constructor(
    values: StoredValues,
    private readonly database: string,
    /** Hears of those that are stored, with their times. */
    private readonly changed: (category: CategoryKey, times: number[]) => void,
  ) {
    this.list = new UnsavedList(values, 'unsavedMarks');
  }

  keep(category: CategoryKey, records: object[]): void {
    this.list.replace(() => false, { database: this.database, category, records });
  }

  /** Whoever uses the database next stores them. */
  async bringIn(db: IDBPDatabase): Promise<void> {
    await pageShown();
    // A page that is closed has no time for it.
    if (pageLeft()) return;
    try {
      for (const unsaved of this.list.read()) {
        if (unsaved.database !== this.database) continue;
        this.changed(unsaved.category, await putEarlier(db, unsaved.category, unsaved.records));
        this.list.replace(isSame(unsaved));
      }
    } catch (e) {
      console.error(e);
    }
  }
}
