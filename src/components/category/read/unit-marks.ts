import { inject } from '@angular/core';
import { merge } from 'rxjs';
import type { CategoryKey, ContentParams } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { UserContentService } from '../../../services/user-content';
import { AnnotationsService } from '../../../usercontent/annotations';
import { BookmarksService } from '../../../usercontent/bookmarks';
import { HighlightsService } from '../../../usercontent/highlights';
import { StatisticsService } from '../../../usercontent/read-marks';
import { ReadService } from '../../../usercontent/reading-list';
import type { Highlight, VerseKey } from './read-view';

/** What the user has made of one unit. */
export interface UnitMarks {
  highlights: ReadonlyMap<VerseKey, Highlight>;
  /** The user's own markup; empty until something is written. */
  annotations: ReadonlyMap<VerseKey, string>;
  bookmarks: ReadonlySet<VerseKey>;
  markedAsRead: boolean;
  /** On the reading list. */
  inRead: boolean;
}

/** The marks that verses carry. */
export type MarkKind = 'highlights' | 'annotations' | 'bookmarks';

/** What the stores could tell: one that can't be read leaves its marks out. */
export type KnownMarks = Partial<UnitMarks>;

export const noMarks: UnitMarks = {
  highlights: new Map(),
  annotations: new Map(),
  bookmarks: new Set(),
  markedAsRead: false,
  inRead: false,
};

export const allKnown = (marks: KnownMarks): boolean =>
  Object.keys(noMarks).every((name) => marks[name as keyof UnitMarks] !== undefined);

/** The stores that hold the marks of a unit. */
export class MarkStores {
  readonly highlights = inject(HighlightsService);
  readonly annotations = inject(AnnotationsService);
  readonly bookmarks = inject(BookmarksService);
  readonly readMarks = inject(StatisticsService);
  readonly readingList = inject(ReadService);
  private readonly logger = inject(LoggerService);

  /** After a restore everything may have changed. */
  readonly changed$ = merge(
    inject(UserContentService).userContentUpdated$,
    ...[this.highlights, this.annotations, this.bookmarks, this.readMarks, this.readingList].map(
      (store) => store.userContentUpdated$,
    ),
  );

  /** Never fails: without its marks a text can still be read. */
  async read(category: CategoryKey, moduleId: number, params: ContentParams): Promise<KnownMarks> {
    const place = [category, moduleId, params] as const;
    const known: KnownMarks = {};
    const ask = async <Name extends keyof UnitMarks>(name: Name, answer: Promise<UnitMarks[Name]>) => {
      try {
        known[name] = await answer;
      } catch (e) {
        this.logger.error(e);
      }
    };
    const annotations = this.annotations.getCategoryAnnotations(...place);
    await Promise.all([
      ask('highlights', this.highlights.getCategoryHighlights(...place)),
      ask(
        'annotations',
        annotations.then((found) => new Map(Array.from(found, ([key, { text }]) => [key, text]))),
      ),
      ask('bookmarks', this.bookmarks.getCategoryBookmarks(...place)),
      ask('markedAsRead', this.readMarks.getCategoryEntryRead(...place)),
      ask('inRead', this.readingList.checkIfInRead(...place)),
    ]);
    return known;
  }
}
