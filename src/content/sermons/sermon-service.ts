/*
 * Joins the shared handling of entry modules to sermons, for two categories that differ in the
 * name they pass up. On construction a service settles on one source, installed files or the
 * reader API, and reading goes through that. An update runs in two steps: fetchUpdate gathers
 * every text over the network, and writeUpdate then gets the finished bundle with a database to
 * write to. A request that fails therefore ends the update before any sermon is written.
 */
import type { SermonContentParams } from '../../services/content-address';
import type { GlobalPlayerService } from '../../services/player/global-player';
import type { SqliteUpgrade } from '../../services/storage/sqlite';
import type { ContentNeeds } from '../category-service';
import { EntryCategoryService, type ChangedEntries } from '../entry-category-service';
import type { ModuleRecord } from '../module-record';
import { pathOf } from '../paths';
import { wholePercent, type Progress } from '../progress';
import { requestJson } from '../reader-api';
import { verseRanges } from '../verse-ranges';
import { type SermonCategory, sermonKinds } from './sermon-kinds';
import { sermonPlace, type SermonModuleDatabase, type SermonVerseTranslation } from './sermon-module';
import { comparePlaces } from './sermon-order';
import { InstalledSermons, OnlineSermons, type SermonSource } from './sermon-sources';
import type { SermonMeta } from './sermon-titles';
import { writeSermons, type Paragraphs, type SermonChanges, type SermonUpdate } from './sermon-update';

const kindOf = ({ category }: { category: SermonCategory }) => sermonKinds[category];

/** A collection of dated sermons. */
export abstract class SermonService extends EntryCategoryService<SermonModuleDatabase, SermonMeta, SermonUpdate> {
  /**
   * `declare` adds a type and emits no field. A real field could be reset to undefined after the
   * base constructor has set it, and kindOf on the next line would find no kind.
   */
  declare readonly category: SermonCategory;
  private readonly kind = kindOf(this);
  /**
   * Field initialisers run in the order written, so `kind` has to stay above this one.
   */
  protected readonly source: SermonSource = this.catalogue
    ? new InstalledSermons(this.kind, this.catalogue, this.needs.loggerService)
    : new OnlineSermons(this.kind, this.api);

  /**
   * Gives undefined for a sermon that the titles do not contain. Otherwise the titles are laid
   * over the params, so they win where both have a field.
   */
  protected withTitles(params: SermonContentParams, meta: SermonMeta): SermonContentParams | undefined {
    const sermon = meta.sermons.get(sermonPlace(params));
    return sermon && { ...params, ...sermon };
  }

  getReference({ sermonDatetime, sermonTitle }: SermonContentParams, paragraphs?: string[]): string {
    return `${sermonDatetime} - ${sermonTitle}${paragraphs ? ` #${verseRanges(paragraphs)}` : ''}`;
  }

  /** One paragraph in every module that has it. */
  getVerseTranslations(
    moduleId: number,
    datetime: string,
    translation: number,
    paragraph: string,
  ): Promise<SermonVerseTranslation[]> {
    return this.source.getVerseTranslations(moduleId, datetime, translation, paragraph);
  }

  /** The date codes of sermons that an update has changed within the last day. */
  getSermonsUpdates(moduleId: number): Promise<string[]> {
    return this.getNewEntries(moduleId) as Promise<string[]>;
  }

  /** The translations of one sermon that an update has changed within the last day. */
  getSermonTranslationsUpdates(moduleId: number, datetime: string): Promise<number[]> {
    return this.getNewEntries(moduleId, datetime) as Promise<number[]>;
  }

  /**
   * Has to be set before comparePlaces below, which takes the function at construction.
   */
  readonly compareDates = this.kind.compareDates;
  protected comparePlaces = comparePlaces(this.compareDates);

  protected override mediaTitle(module: ModuleRecord): string {
    return `<strong>${module.language.toUpperCase()}</strong> ${super.mediaTitle(module)}`;
  }

  protected async fetchUpdate(
    module: ModuleRecord,
    changes: SermonChanges,
    progress?: Progress,
  ): Promise<SermonUpdate> {
    const { full, translations, sermons } = changes;
    // An error can arrive as ordinary JSON, such as { error: 'Try later' }. Without this check it
    // would fail later and less clearly.
    if (![full, translations, sermons].every(Array.isArray)) throw new Error('The answer is no update');
    const texts: SermonUpdate['texts'] = [];
    // Sermons are fetched one after another, the two texts of each together. `texts` must keep the
    // order of `sermons`, because writeSermons pairs them by index. With three sermons progress
    // tells 33, 67 and 100; with none it is not called.
    for (const { datetime, id_translation } of sermons) {
      const request = (kind: string) => {
        const path = pathOf(this.category, kind, module.id, datetime, id_translation);
        return requestJson<Paragraphs>(this.needs.backendService.cloudReaderMobileURL() + path);
      };
      const [content, search] = await Promise.all([request('sermon'), request('search')]);
      texts.push({ content, search });
      progress?.(wholePercent(texts.length, sermons.length));
    }
    return { full, translations, sermons, texts };
  }

  protected writeUpdate(db: SqliteUpgrade, update: SermonUpdate): Promise<ChangedEntries> {
    return writeSermons(db, this.kind, update);
  }
}

export class MessageService extends SermonService {
  constructor(needs: ContentNeeds, player: GlobalPlayerService) {
    super('message', needs, player);
  }
}

export class KorService extends SermonService {
  constructor(needs: ContentNeeds, player: GlobalPlayerService) {
    super('kor', needs, player);
  }
}
