/*
 * Provides the two places sermons are read from, module files on the device and the reader API,
 * behind one interface. The installed source opens files through the shelf and answers questions
 * about several modules by going through them itself. The online source hands such questions to
 * the server in a single request and translates the answer from its wire names. Both key their
 * titles by sermonPlace, so callers can look up a sermon without knowing which source is in use.
 */
import type { SermonContentParams } from '../../services/content-address';
import type { LoggerService } from '../../services/logger';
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
import { sermonPlace, type SermonModuleDatabase, type SermonVerseTranslation } from './sermon-module';
import { SermonOnline, withParagraph } from './sermon-online';
import { readTitles, type SermonMeta } from './sermon-titles';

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
    // The title comes from the module record, the sermons from the module's own files, which are
    // opened for this one module after another.
    for (const { id, title } of modules) meta.set(id, { title, sermons: await this.readSermons(id) });
    return meta;
  }

  /**
   * Completes the entries in place. One whose sermon is no longer in the module is left as it was,
   * without a reference, and the rest go on.
   */
  protected async addReferences({ id }: SermonFile, entries: SermonHistoryEntry[]): Promise<void> {
    const sermons = await this.readSermons(id);
    for (const entry of entries) {
      const sermon = sermons.get(sermonPlace(entry));
      if (!sermon) continue;
      // Turns a null into undefined, so that the test below catches both and no title ends in
      // "#null". With paragraph 2-3 of 1961 the reference is the date, the title and " #2-3".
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
    // The module and translation asked from are not used: installed modules are searched by date
    // code and paragraph alone. A module without the paragraph yields a falsy value; a hit carries
    // the paragraph as it was asked for.
    return this.fromEach(async (module) => {
      const found = await module.getVerseTranslation(datetime, paragraph);
      return found && { ...found, verseNumber: paragraph };
    });
  }

  /**
   * Reads the full list on each call. The keys must come from sermonPlace, because that is how
   * addReferences and the service look sermons up.
   */
  private async readSermons(id: number): Promise<SermonMeta['sermons']> {
    const sermons = await (await this.getModule(id)).getAll();
    return new Map(sermons.map((sermon) => [sermonPlace(sermon), sermon]));
  }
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

  /**
   * One request covers all the modules, whose ids are joined with commas.
   */
  readMeta(modules: ModuleRecord[]): Promise<Map<number, SermonMeta>> {
    return readTitles(
      this.api,
      this.kind,
      modules.map(({ id }) => id),
    );
  }

  /**
   * The order of the tuple is the order in the request: module, date code, translation, paragraph.
   * Changing it would ask for another place.
   */
  async getVerseTranslations(...place: [number, string, number, string]): Promise<SermonVerseTranslation[]> {
    const found = await this.api.ask<object[]>(place, 'translations');
    return found.map((one) => withParagraph(this.kind.names.fromWire<SermonVerseTranslation>(one)));
  }
}
