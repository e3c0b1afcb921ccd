/*
 * Answers questions about one book's entries and verses with SQL on its module file. The list of
 * entries is read when first asked for and kept until `forget` is called; verses are queried anew
 * each time. A search joins its hits with that list, so that each carries the title and fields of
 * its entry, and `readHits` adds the texts afterwards to the hits that need them.
 */
import type { Row } from '../../platform/databases';
import type { LoggerService } from '../../services/logger';
import type { SearchFlags } from '../../services/search-text';
import { unchangedSince } from '../entry-changes';
import { InstalledModule, type SearchOutput, type SearchResult, type SearchTable } from '../module-database';
import { once } from '../../services/once';
import type { ModuleFiles } from '../open-files';
import type { EntryKind, EntryRow, EntryTexts, HitRow, LanguageRow, VerseRow } from './entry-texts';

/**
 * Searching and reading hits use the same description, so both name a place by the same columns.
 * "index" is quoted because it is an SQL keyword. As text, "10" would sort before "2"; the casts
 * put 2 first.
 */
const searchTable: SearchTable = {
  name: 'verses_search',
  file: 'module',
  place: 'number, language_code, "index"',
  // A full-text table keeps whatever type its maker put in.
  order: 'CAST(number AS INTEGER), language_code, CAST("index" AS INTEGER)',
};

/** The texts of a songbook or poem book whose file lies on this device. */
export class EntryFile extends InstalledModule implements EntryTexts {
  /**
   * Only wraps the reading; the query runs when `getEntries` first asks.
   */
  private entries = once(() => this.readEntries());

  constructor(
    private readonly kind: EntryKind,
    id: number,
    files: ModuleFiles,
    logger: LoggerService,
  ) {
    super(id, files, logger);
  }

  getEntries(): Promise<EntryRow[]> {
    return this.entries();
  }

  /**
   * A reading already under way still reaches those who wait for it, but the next call of
   * `getEntries` reads the file again.
   */
  forget(): void {
    this.entries = once(() => this.readEntries());
  }

  /**
   * Without a language the verses of all languages come, one language after the other.
   */
  getVerses(number: number, language?: string): Promise<VerseRow[]> {
    const [condition, values] = language === undefined ? ['', []] : ['AND language_code = ?', [language]];
    return this.rows<VerseRow & Record<string, unknown>>(
      `SELECT language_code, "index", text FROM verses WHERE number = ? ${condition} ORDER BY language_code, "index"`,
      [number, ...values],
    );
  }

  /**
   * A language appears only when it has both a title for the entry and this verse; a verse in an
   * untitled language is left out.
   */
  getVerseTranslations(number: number, index: number): Promise<(LanguageRow & { text: string })[]> {
    return this.rows<LanguageRow & { text: string }>(
      `SELECT t.language_code, t.title, t.audiourl, v.text
      FROM titles t JOIN verses v ON v.number = t.number AND v.language_code = t.language_code
      WHERE t.number = ? AND v."index" = ? ORDER BY t.language_code`,
      [number, index],
    );
  }

  /**
   * Gaps are stepped over: with verses 1, 2 and 4, the one before 4 is 2 and the one after 2 is 4.
   * Verses of all languages count.
   */
  getPreviousVerse = (number: number, index: number) => this.nearestVerse('MAX', '<', number, index);
  getNextVerse = (number: number, index: number) => this.nearestVerse('MIN', '>', number, index);

  async search<Result extends SearchResult>(
    flags: SearchFlags,
    text: string,
    read: (hit: HitRow) => Result,
  ): Promise<SearchOutput<Result>> {
    type Found = Partial<EntryRow> & Pick<EntryRow, 'number'>;
    const entries = new Map<string, Found>();
    for (const entry of await this.getEntries()) {
      // Each row is kept under two keys: "5 en" for the exact match and "5" for hits in a language
      // without a title. For "5" the last row wins, which is enough, as `untitled` clears what
      // belongs to a language.
      entries.set(`${entry.number} ${entry.language_code}`, entry);
      entries.set(String(entry.number), entry);
    }
    // A verse can stand in a language in which its song has no title.
    const untitled = (number: number, language_code: string): Found => ({
      ...entries.get(String(number)),
      number: Number(number),
      language_code,
      title: undefined,
      audiourl: undefined,
    });
    const results: Result[] = [];
    await this.eachHit(searchTable, flags, text, (rows) => {
      for (const { row, number, language_code, index, relevance } of rows) {
        const entry: Found = entries.get(`${number} ${language_code}`) ?? untitled(number, language_code);
        // Gives, for example, "2 Hope - #1"; without a title the place between number and dash
        // stays empty.
        const metaInfo = `${number} ${entry.title ?? ''} - #${index}`;
        // Without a relevance the property is left out, not set to undefined.
        const rank = relevance === undefined ? {} : { relevance };
        // Taking over the fields of another object is several times slower when others follow them.
        results.push(read({ verse: Number(index), metaInfo, row, ...rank, ...entry }));
      }
    });
    return { results, accentsCount: await this.accentsCount(searchTable) };
  }

  /**
   * The texts are put on the given hits themselves; nothing is returned.
   */
  readHits(results: SearchResult[], flags: SearchFlags, text: string): Promise<void> {
    return this.readHitTexts(this.kind.category, searchTable, results, flags, text);
  }

  /** By number, all that the file's table of songs or poems holds of each, whether or not anybody reads it. */
  async getColumns(): Promise<Map<number, Row>> {
    const rows = await this.files['module'].all(`SELECT * FROM ${this.kind.category}`);
    // Keys are made numbers, so that a lookup works even where the file holds the number as text.
    return new Map(rows.map((row) => [Number(row['number']), row]));
  }

  /** The numbers of the entries that have not changed since. */
  getUnchanged(lastmodified: string): Promise<Set<string>> {
    // The numbers come as text, so callers must convert theirs before looking them up.
    return unchangedSince(this.files['module'], lastmodified);
  }

  private async readEntries(): Promise<EntryRow[]> {
    const { category, columns } = this.kind;
    // The left join keeps titles whose number has no row in the category's table. Within a number,
    // the language with the most titles in the book comes first, since the comparison gives 0 for
    // it and 1 for the others; the rest follow by code. With 300 titles in "en" and 120 in "de",
    // entry 5 lists "en" before "de". `columns` must not be empty, or the list of selected columns
    // would end in a comma.
    const rows = await this.rows<EntryRow & { key?: unknown }>(
      `SELECT t.number, t.language_code, t.title, t.audiourl, ${columns.map((column) => `e."${column}"`).join(', ')}
      FROM titles t LEFT JOIN ${category} e ON e.number = t.number
      ORDER BY t.number, t.language_code <> (
        SELECT language_code FROM titles GROUP BY language_code ORDER BY COUNT(*) DESC, language_code LIMIT 1
      ), t.language_code`,
    );
    return columns.includes('key') ? rows.map((row) => ({ ...row, key: keyNames(row.key) })) : rows;
  }

  private async nearestVerse(nearest: string, beyond: string, number: number, index: number): Promise<number> {
    // An aggregate without grouping gives one row even when no verse matches, so taking the first
    // row works; its NULL becomes -1. `nearest` and `beyond` become part of the SQL and can't be
    // bound as values, so they must stay fixed words from this class.
    const [{ found }] = await this.rows<{ found: number }>(
      `SELECT IFNULL(${nearest}("index"), -1) AS found FROM verses WHERE number = ? AND "index" ${beyond} ?`,
      [number, index],
    );
    return found;
  }
}

/** Module files hold them as JSON; whatever else stands there is no key. */
export function keyNames(text: unknown): string[] {
  // '["a","b","a"]' gives a and b. A NULL column becomes the text "null", which parses but is no
  // list, so it gives none; text that isn't JSON ends in the catch with the same result.
  try {
    const names: unknown = JSON.parse(String(text));
    return Array.isArray(names) ? [...new Set(names.map(String))] : [];
  } catch {
    return [];
  }
}
