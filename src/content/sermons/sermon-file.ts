/*
 * Reads one installed collection of sermons from its SQLite files: the sermons and translations,
 * the paragraphs for reading in `content`, and the table for searching in `search`. The list of
 * all sermons is kept after the first read and shared by the lists, the recordings and the search,
 * until `forget` drops it; paragraphs and single sermons are read anew each time. A search has two
 * steps: first the places of all hits, joined to the kept sermons, and then, through `readHits`,
 * the texts of those that are to be shown.
 */
import type { LoggerService } from '../../services/logger';
import { fulltextQuery, type SearchFlags } from '../../services/search-text';
import { unchangedSince } from '../entry-changes';
import { answerOfLines, parseLongAnswer } from '../long-answers';
import { hitsOf, InstalledModule, NotThere, type FoundText } from '../module-database';
import { once } from '../../services/once';
import type { ModuleFiles } from '../open-files';
import type { Recording } from '../recorded-category-service';
import type { SermonKind } from './sermon-kinds';
import {
  type Sermon,
  type SermonListEntry,
  type SermonModuleDatabase,
  type SermonPlace,
  type SermonSearchOutput,
  type SermonSearchResult,
  type SermonTranslationEntry,
} from './sermon-module';
import { compareParagraphs, inReadingOrder } from './sermon-order';
import { hitReader, inSeries, searchTable, yearsOf } from './sermon-search';

/**
 * Without the cast, a translation stored as the text "1" would not equal the number 1. The date
 * and the translation are bound first, and the values of any added condition after them.
 */
const paragraphsOfSermon = 'FROM paragraphs WHERE datetime = ? AND CAST(id_translation AS INTEGER) = ?';

/** A collection of sermons whose files lie on this device. */
export class SermonFile extends InstalledModule implements SermonModuleDatabase {
  /**
   * Nothing is read until the first question for the sermons. `forget` replaces the whole object,
   * and with it both the sermons and the list made from them.
   */
  private kept = this.nothingKept();

  constructor(
    private readonly kind: SermonKind,
    id: number,
    files: ModuleFiles,
    logger: LoggerService,
  ) {
    super(id, files, logger);
  }

  /** All sermons in all their translations, by date and translation. */
  getAll(): Promise<Sermon[]> {
    return this.kept.sermons();
  }

  forget(): void {
    this.kept = this.nothingKept();
  }

  async getSermons(newDates: string[] = []): Promise<SermonListEntry[]> {
    // Held on to before the wait: if `forget` is called meanwhile, the old list goes into the old
    // object and not into the new one.
    const { kept } = this;
    const sermons = await kept.sermons();
    // Later calls get this same array, including its marks for new dates, so callers must not
    // change it.
    return (kept.list ??= listSermons(sermons, new Set(newDates)));
  }

  async getSermonTranslations(datetime: string, newTranslations: number[] = []): Promise<SermonTranslationEntry[]> {
    // A date that is not there gives an empty list, unlike `getReadContentParams`, which throws.
    const sermons = await this.readSermons('WHERE s.datetime = ?', [datetime]);
    return sermons.map((sermon) =>
      newTranslations.includes(sermon.sermonTranslationId) ? { ...sermon, new: true } : sermon,
    );
  }

  async getSermonSeries(): Promise<string[]> {
    const series = new Set((await this.getAll()).map(({ sermonSeries }) => sermonSeries));
    // Sermons without a series do not add a blank name. The order matters to `seriesOf` in
    // sermon-answers.ts, which needs a name to come before the longer ones that begin with it.
    return [...series].filter((name) => name.trim()).sort();
  }

  async getVersesNumbers(datetime: string, translation: number): Promise<string[]> {
    const rows = await this.rows(`SELECT number ${paragraphsOfSermon}`, [datetime, translation], this.files['content']);
    // Paragraph numbers can be stored as numbers or as text, so they are made strings first and
    // then put in order here, not by the database.
    return rows.map(({ number }) => String(number)).sort(compareParagraphs);
  }

  getVerses(place: SermonPlace): Promise<Map<string, string>> {
    return this.texts(place, 'content');
  }

  async getReadContentParams<Params extends SermonPlace>(params: Params): Promise<Params & Sermon> {
    const place = [params.sermonDatetime, params.sermonTranslationId];
    const [sermon] = await this.readSermons('WHERE s.datetime = ? AND s.id_translation = ?', place);
    if (!sermon) throw new NotThere(`The module ${this.id} has no sermon ${place.join(' in translation ')}`);
    // Other fields of the params are kept; where both have a field, the sermon's value counts.
    return { ...params, ...sermon };
  }

  /** A paragraph in the first translation that has it. */
  async getVerseTranslation(
    datetime: string,
    paragraph: string,
  ): Promise<(Sermon & { verseText: string }) | undefined> {
    // The paragraph is given as text while the table may hold a number, so the column is cast
    // before they are compared.
    const [found] = await this.rows<{ id_translation: number; text: string }>(
      `SELECT id_translation, text FROM paragraphs WHERE datetime = ? AND CAST(number AS TEXT) = ?
      ORDER BY id_translation LIMIT 1`,
      [datetime, paragraph],
      this.files['content'],
    );
    if (!found) return undefined;
    const place = { sermonDatetime: datetime, sermonTranslationId: found.id_translation };
    return { ...(await this.getReadContentParams(place)), verseText: found.text };
  }

  async getRecordings(): Promise<Recording[]> {
    // An empty address means no recording. The filter keeps the order by date and translation,
    // which `RecordedModule` asks for.
    const recorded = (await this.getAll()).filter(({ sermonAudioUrl }) => sermonAudioUrl);
    return recorded.map((sermon) => ({
      entry: sermon.sermonDatetime,
      translation: sermon.sermonTranslationId,
      title: sermon.sermonTitle,
      translationTitle: sermon.sermonTranslationTitle,
    }));
  }

  async searchFulltext(flags: SearchFlags, text: string, series: string[] = []): Promise<SermonSearchOutput> {
    const places = await this.writePlaces(flags, text, series);
    // The places carry only date, translation and paragraph; the reader gets the kept sermons to
    // go with them. The texts are still absent until `readHits`.
    const found = await parseLongAnswer<SermonSearchOutput>(places, hitReader(await this.getAll()));
    return { ...found, years: yearsOf(found.results) };
  }

  /** The answer with the places of all hits as JSON. The database writes them in half the time that we would need. */
  async writePlaces(flags: SearchFlags, text: string, series: string[]): Promise<string> {
    const hits = hitsOf(searchTable, flags, text, inSeries(series));
    // Where the text gives nothing to search for, the answer is empty and the database is not
    // asked.
    if (!hits) return answerOfLines('');
    // The inner query finds the hits, and the outer one writes each as a small array on a line of
    // its own. Paragraph 12 of "47-0412" in translation 1 starts as "47-0412", 1, "12", followed
    // by relevance and row. The casts give each place the same types, however the table stores
    // them.
    const [{ places }] = await this.rows(
      `SELECT group_concat(
          json_array(datetime, CAST(id_translation AS INTEGER), CAST(number AS TEXT), relevance, row), ',' || char(10)
        ) AS places
      FROM (SELECT ${searchTable.place}, rank AS relevance, rowid AS row ${hits.sql})`,
      hits.params,
      this.files['search'],
    );
    return answerOfLines(places, { accentsCount: await this.accentsCount(searchTable) });
  }

  readHits(results: SermonSearchResult[], flags: SearchFlags, text: string): Promise<void> {
    return this.readHitTexts(this.kind.category, searchTable, results, flags, text);
  }

  readHitRows(rows: number[], flags: SearchFlags, text: string): Promise<FoundText[]> {
    return this.readRows(searchTable, rows, flags, text);
  }

  /** The names of the translations. */
  getTranslations(): Promise<{ id: number; title: string }[]> {
    return this.rows<{ id: number; title: string }>('SELECT id, title FROM translations ORDER BY id');
  }

  /** The sermons, by `sermonPlace`, that are known to be the same as they were then. */
  getUnchanged(lastmodified: string): Promise<Set<string>> {
    return unchangedSince(this.files['module'], lastmodified);
  }

  /** The texts in which a search looks, by paragraph. */
  async getSearchedVerses(place: SermonPlace): Promise<Map<string, string>> {
    // Where the table's dates are searched too, they spare reading all of it.
    const date = fulltextQuery(place.sermonDatetime, new Set(['E']));
    const texts = await this.texts(place, 'search', 'AND datetime MATCH ?', [date]);
    // Finding nothing can mean that this file's dates are not searched, or that the sermon has no
    // text. The second, slower read without the date condition decides it.
    return texts.size ? texts : this.texts(place, 'search');
  }

  private nothingKept(): { sermons: () => Promise<Sermon[]>; list?: SermonListEntry[] } {
    return { sermons: once(() => this.readSermons()) };
  }

  private async readSermons(condition = '', values: unknown[] = []): Promise<Sermon[]> {
    // `columns` gives for each name the SQL text that replaces NULL. Both go into the statement as
    // they stand, so they must come from the program and never from a module.
    const columns = Object.entries(this.kind.columns).map(([name, empty]) => `IFNULL(s.${name}, ${empty}) AS ${name}`);
    // The left join keeps a sermon whose translation has no row in `translations`; its translation
    // title is then null. A condition has to bring its own WHERE.
    const rows = await this.rows(
      `SELECT s.datetime, s.id_translation, t.title AS translation_title, ${columns.join(', ')}
      FROM sermons s LEFT JOIN translations t ON t.id = s.id_translation ${condition}
      ORDER BY s.datetime, s.id_translation`,
      values,
    );
    return rows.map((row) => this.kind.names.fromWire<Sermon>(row));
  }

  /** In reading order. */
  private async texts(place: SermonPlace, file: string, condition = '', values: unknown[] = []) {
    // `values` fill the question marks of `condition`, which come after the two for the place.
    const rows = await this.rows<{ number: number | string; text: string }>(
      `SELECT number, text ${paragraphsOfSermon} ${condition}`,
      [place.sermonDatetime, place.sermonTranslationId, ...values],
      this.files[file],
    );
    return inReadingOrder(rows);
  }
}

function listSermons(sermons: Sermon[], newDates: Set<string>): SermonListEntry[] {
  // The sermons come sorted by date and translation, and the map keeps that order for the dates.
  const dates = new Map<string, Sermon[]>();
  for (const sermon of sermons) {
    const translations = dates.get(sermon.sermonDatetime);
    if (translations) translations.push(sermon);
    else dates.set(sermon.sermonDatetime, [sermon]);
  }
  // The translation with the highest number lends its fields to the entry. With translations 1, 2
  // and 5, of which only 2 has a recording, the entry shows the title of 5, a count of 3, and
  // audio. A group starts with one sermon, so there is always a last one.
  return [...dates].map(([datetime, translations]) => ({
    ...translations.at(-1)!,
    translations: translations.length,
    audio: translations.some(({ sermonAudioUrl }) => sermonAudioUrl !== ''),
    ...(newDates.has(datetime) ? { new: true } : {}),
  }));
}
