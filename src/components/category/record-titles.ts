import { inject, Injectable } from '@angular/core';
import { filter, merge } from 'rxjs';
import { Network } from '../../platform/network';
import type { CategoryKey, ContentParams } from '../../services/content-address';
import { LoggerService } from '../../services/logger';
import { asMarkup } from '../../services/mark-text';
import { injectCategoryServices, injectContentUpdates } from './category-services';

/** What a record of the user's is about. */
export interface RecordPlace {
  category: CategoryKey;
  moduleId: number;
  contentParams: ContentParams;
}

/** What a list shows of a record. */
export interface TitledRecord extends RecordPlace {
  moduleTitle: string;
  /** Markup: book and chapter, or a sermon's date, a song's or a poem's number with its title; then the verse. */
  metaInfo: string;
}

/** Gives the user's records the titles of what they are about. */
@Injectable({ providedIn: 'root' })
export class RecordTitles {
  private readonly logger = inject(LoggerService);
  private readonly services = injectCategoryServices();
  /** Some may be others now, or can be read again. */
  readonly changes$ = merge(injectContentUpdates(), inject(Network).online$.pipe(filter((online) => online)));

  /**
   * In the order given. Records whose content isn't there are left out; a damaged module costs only its own. Fails when
   * no title is left because some couldn't be read: that is not to look as if there were no records.
   */
  async titled<R extends RecordPlace>(records: readonly R[]): Promise<(R & TitledRecord)[]> {
    const titled: (R & TitledRecord)[] = [];
    const unreadable = new Map<string, unknown>();
    for (const record of records) {
      const module = `${record.category} ${record.moduleId}`;
      if (unreadable.has(module)) continue;
      try {
        const found = await this.title(record);
        if (found) titled.push(found);
      } catch (e) {
        unreadable.set(module, e);
        this.logger.error(e);
      }
    }
    if (!titled.length) for (const failure of unreadable.values()) throw failure;
    return titled;
  }

  private async title<R extends RecordPlace>(record: R): Promise<(R & TitledRecord) | undefined> {
    const { category, moduleId } = record;
    const service = this.services[category];
    const contentParams = await service.getReadContentParamsMeta(moduleId, record.contentParams);
    const module = contentParams && (await service.getModuleMeta(moduleId));
    return module && { ...record, contentParams, moduleTitle: module.title, metaInfo: entryLine(contentParams) };
  }
}

function entryLine(params: ContentParams): string {
  const verse = params.verseNumber === undefined ? '' : asMarkup(String(params.verseNumber));
  if ('bookNumber' in params) {
    return `${params.bookTitle} ${asMarkup(String(params.chapterNumber))}${verse && `:${verse}`}`;
  }
  const [place, title] =
    'sermonDatetime' in params
      ? [params.sermonDatetime, params.sermonTitle]
      : 'songNumber' in params
        ? [params.songNumber, params.songTitle]
        : [params.poemNumber, params.poemTitle];
  return `${asMarkup(String(place))} ${title}${verse && ` <em>${verse}</em>`}`;
}
