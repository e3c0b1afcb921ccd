import { inject, Injectable } from '@angular/core';
import { filter, merge } from 'rxjs';
import { Network } from '../../platform/network';
import { BrowserService } from '../../services/browser';
import type { CategoryKey, ContentParams } from '../../services/content-address';
import { LoggerService } from '../../services/logger';
import { asMarkup } from '../../services/mark-text';
import { Texts } from '../text.pipe';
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
  private readonly texts = inject(Texts);
  private readonly web = inject(BrowserService).browser;
  private readonly services = injectCategoryServices();
  /** Some may be others now, or can be read again. */
  readonly changes$ = merge(injectContentUpdates(), inject(Network).online$.pipe(filter((online) => online)));

  /**
   * In the order given. Records whose content isn't there are left out; those of a damaged module stand there without its
   * titles. Fails when the online side gives no titles at all: that is not to look as if there were no records.
   */
  async titled<R extends RecordPlace>(records: readonly R[]): Promise<(R & TitledRecord)[]> {
    const titled: (R & TitledRecord)[] = [];
    const failures: unknown[] = [];
    /** What their records show in the place of the module's title. */
    const unreadable = new Map<string, string | undefined>();
    for (const record of records) {
      const module = `${record.category} ${record.moduleId}`;
      if (!unreadable.has(module)) {
        try {
          const found = await this.title(record);
          if (found) titled.push(found);
          continue;
        } catch (e) {
          this.logger.error(e);
          failures.push(e);
          unreadable.set(module, await this.unreadableTitle(record));
        }
      }
      const moduleTitle = unreadable.get(module);
      if (moduleTitle) titled.push({ ...record, moduleTitle, metaInfo: entryLine(record.contentParams) });
    }
    if (!titled.length && failures.length) throw failures[0];
    return titled;
  }

  /** Nothing in the web edition: there the next attempt can do better. */
  private async unreadableTitle({ category, moduleId }: RecordPlace): Promise<string | undefined> {
    if (this.web) return undefined;
    const modules = await this.services[category].getModules().catch(() => []);
    const module = modules.find(({ id }) => id === moduleId);
    return module && `${this.texts.get('READ_MODULES_UNREADABLE')} ${module.title}`;
  }

  private async title<R extends RecordPlace>(record: R): Promise<(R & TitledRecord) | undefined> {
    const { category, moduleId } = record;
    const service = this.services[category];
    const contentParams = await service.getReadContentParamsMeta(moduleId, record.contentParams);
    const module = contentParams && (await service.getModuleMeta(moduleId));
    return module && { ...record, contentParams, moduleTitle: module.title, metaInfo: entryLine(contentParams) };
  }
}

/** With the numbers alone where titles are missing. */
function entryLine(params: ContentParams): string {
  const verse = params.verseNumber === undefined ? '' : asMarkup(String(params.verseNumber));
  if ('bookNumber' in params) {
    const book = params.bookTitle ?? asMarkup(String(params.bookNumber));
    return `${book} ${asMarkup(String(params.chapterNumber))}${verse && `:${verse}`}`;
  }
  const [place, title] =
    'sermonDatetime' in params
      ? [params.sermonDatetime, params.sermonTitle]
      : 'songNumber' in params
        ? [params.songNumber, params.songTitle]
        : [params.poemNumber, params.poemTitle];
  return `${asMarkup(String(place))} ${title ?? ''}${verse && ` <em>${verse}</em>`}`;
}
