import type { SermonContentParams } from '../../services/content-address';
import type { LoggerService } from '../../services/logger';
import type { ModulesAndEntriesMeta } from '../category-service';
import type { ModuleRecord } from '../module-record';
import {
  InstalledSource,
  OnlineSource,
  type HistoryEntry,
  type ModuleShelf,
  type ModuleSource,
} from '../module-source';
import type { ReaderApi } from '../reader-api';
import { SermonFile } from './sermon-file';
import type { SermonKind } from './sermon-kinds';
import { sermonPlace, type Sermon, type SermonModuleDatabase, type SermonVerseTranslation } from './sermon-module';
import { SermonOnline } from './sermon-online';

export interface SermonMeta extends ModulesAndEntriesMeta {
  /** Each sermon in each of its translations, by `sermonPlace`. */
  sermons: Map<string, Sermon>;
}

export interface SermonHistoryEntry extends HistoryEntry {
  sermonDatetime: string;
  sermonTranslationId: number;
  verseNumber?: string;
  contentParams?: SermonContentParams;
}

/** The collections of sermons that can be read, and what spans several of them. */
export interface SermonSource extends ModuleSource<SermonModuleDatabase, SermonMeta> {
  /** One paragraph in every module that has it. */
  getVerseTranslations(
    moduleId: number,
    datetime: string,
    translation: number,
    paragraph: string,
  ): Promise<SermonVerseTranslation[]>;
}

export class InstalledSermons extends InstalledSource<SermonFile, SermonMeta> implements SermonSource {
  constructor(
    readonly kind: SermonKind,
    shelf: ModuleShelf,
    logger: LoggerService,
  ) {
    super(shelf, logger);
  }

  protected async open(id: number): Promise<SermonFile> {
    return new SermonFile(this.kind, id, await this.shelf.openFiles(id), this.logger);
  }

  async readMeta(modules: ModuleRecord[]): Promise<Map<number, SermonMeta>> {
    const meta = new Map<number, SermonMeta>();
    for (const { id, title } of modules) meta.set(id, { title, sermons: await this.readSermons(id) });
    return meta;
  }

  protected async addReferences({ id }: SermonFile, entries: SermonHistoryEntry[]): Promise<void> {
    const sermons = await this.readSermons(id);
    for (const entry of entries) {
      const sermon = sermons.get(sermonPlace(entry));
      if (!sermon) continue;
      const verseNumber = entry.verseNumber ?? undefined;
      const title = `${sermon.sermonDatetime} ${sermon.sermonTitle}`;
      entry.reference = verseNumber === undefined ? title : `${title} #${verseNumber}`;
      entry.contentParams = { ...sermon, verseNumber };
    }
  }

  async getVerseTranslations(
    _moduleId: number,
    datetime: string,
    _translation: number,
    paragraph: string,
  ): Promise<SermonVerseTranslation[]> {
    const translations: SermonVerseTranslation[] = [];
    for (const moduleInfo of await this.getModules()) {
      const found = await (await this.getModule(moduleInfo.id)).getVerseTranslation(datetime, paragraph);
      if (found) translations.push({ moduleInfo, ...found, verseNumber: paragraph });
    }
    return translations;
  }

  private async readSermons(id: number): Promise<SermonMeta['sermons']> {
    const sermons = await (await this.getModule(id)).getAll();
    return new Map(sermons.map((sermon) => [sermonPlace(sermon), sermon]));
  }
}

/** A module's titles in the reader API: by date code and translation. */
export interface WireMeta {
  title: string;
  sermons: Record<string, Record<string, object>>;
}

export class OnlineSermons extends OnlineSource<SermonOnline, SermonMeta> implements SermonSource {
  constructor(
    private readonly kind: SermonKind,
    api: ReaderApi,
  ) {
    super(api);
  }

  protected async open(id: number): Promise<SermonOnline> {
    return new SermonOnline(this.kind, id, this.api);
  }

  async readMeta(modules: ModuleRecord[]): Promise<Map<number, SermonMeta>> {
    const ids = modules.map(({ id }) => id).join(',');
    const answer = await this.api.ask<Record<string, WireMeta>>([], `meta=${ids}`);
    return new Map(
      Object.entries(answer).map(([id, { title, sermons }]) => [Number(id), { title, sermons: this.sermons(sermons) }]),
    );
  }

  async getVerseTranslations(...place: [number, string, number, string]): Promise<SermonVerseTranslation[]> {
    return (await this.api.ask<object[]>(place, 'translations')).map((one) => this.kind.names.fromWire(one));
  }

  private sermons(dates: WireMeta['sermons']): SermonMeta['sermons'] {
    const sermons = new Map<string, Sermon>();
    for (const [sermonDatetime, translations] of Object.entries(dates)) {
      for (const [id, titles] of Object.entries(translations)) {
        const place = { sermonDatetime, sermonTranslationId: Number(id) };
        sermons.set(sermonPlace(place), { ...this.kind.names.fromWire<Sermon>(titles), ...place });
      }
    }
    return sermons;
  }
}
