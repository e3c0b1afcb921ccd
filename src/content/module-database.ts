import { contentParamsKey, type CategoryKey, type ContentParams } from '../services/content-address';
import { once } from '../services/once';
import type { LoggerService } from '../services/logger';
import { type Condition, searchConditions } from '../services/search-conditions';
import { hitPattern, markHits, type SearchFlags } from '../services/search-text';
import type { Row } from '../platform/databases';
import { closeFiles, type ModuleFiles } from './open-files';
import { placeholders } from '../services/storage/sqlite';

/** A hit. Each category adds the fields of its content address. */
export interface SearchResult {
  verseNumber: number | string;
  /** The line above the hit's text that says where it stands. */
  metaInfo: string;
  /** With the sought words marked by `hl-s`. There after `readHits`; empty when the text is no longer where it was. */
  verseText?: string;
  /** Lower is better; absent in a search for parts of words. */
  relevance?: number;
  /** Where `readHits` looks for the text. */
  row?: number;
}

/** Best match first, or in reading order in a search for parts of words. */
export interface SearchOutput<Result extends SearchResult = SearchResult> {
  results: Result[];
  /** Otherwise "schon" finds "schön" as well. */
  accentsCount?: boolean;
}

/** What the screens ask of any module, wherever its texts lie: in files of this device, or online. */
export interface ModuleDatabase {
  readonly id: number;
  /** The filter names books or series; an empty one filters nothing. */
  searchFulltext(flags: SearchFlags, text: string, filter?: (number | string)[]): Promise<SearchOutput>;
  /** Gives the hits that are about to be shown their texts. A word can have 200,000 hits, of which a page shows 50. */
  readHits(results: SearchResult[], flags: SearchFlags, text: string): Promise<void>;
  /** The address with its titles. */
  getReadContentParams(params: Partial<ContentParams>): Promise<Partial<ContentParams>>;
  close(): Promise<void>;
}

/** What was asked for isn't there: a module, or a place in it. */
export class NotThere extends Error {}

/** A full-text table: `text` holds the words without tags, `lower` the same in lower case. */
export interface SearchTable {
  name: string;
  /** Which of the module's files holds it. */
  file: string;
  /** The columns that name the place of a hit, in the order of its address. */
  place: string;
  /** The reading order. */
  order: string;
}

/**
 * The rows of all hits, best match first, or in reading order when parts of words are sought. The condition narrows the
 * search. A text without any word finds nothing.
 */
export function hitsOf(table: SearchTable, flags: SearchFlags, text: string, condition?: Condition) {
  const sought = searchConditions(text, flags);
  if (!sought.length) return undefined;
  const conditions = condition ? [...sought, condition] : sought;
  return {
    // The plus keeps FTS5 from sorting by itself, for which it reads every hit a second time.
    sql: `FROM ${table.name} WHERE ${conditions.map(([sql]) => sql).join(' AND ')}
      AND ${table.place.replaceAll(',', ' ||')} IS NOT NULL
      ORDER BY ${flags.has('P') ? table.order : '+rank'}`,
    params: conditions.flatMap(([, params]) => params),
  };
}

/** What a row holds now: its place as the values of its address, and its text with the hits marked. */
export type FoundText = [place: string, text: string];

/** Nothing when an update has put something else into the row since the search. */
export const textOf = (category: CategoryKey, hit: SearchResult, [place, text]: FoundText): string =>
  place === contentParamsKey(category, hit as unknown as ContentParams)!.join(' ') ? text : '';

/** The columns of module files that say where something stands. */
const placeColumns = ['number', 'language_code', 'index', 'datetime', 'id_translation', 'book', 'chapter', 'verse'];

/** Who fills tables by hand leaves cells empty (NULL). An empty text is the same, and a row without a place is none. */
function filled<T extends Row>(rows: T[]): T[] {
  const placed = rows.filter((row) => placeColumns.every((column) => row[column] !== null));
  for (const row of placed as Row[]) for (const column in row) row[column] ??= '';
  return placed;
}

/** A module whose files lie on this device. */
export abstract class InstalledModule {
  /** How the module's one full-text table was made. */
  private searchTableSql?: () => Promise<Row[]>;

  constructor(
    readonly id: number,
    protected readonly files: ModuleFiles,
    private readonly logger: LoggerService,
  ) {}

  /** The rows of a statement on the module's main file, or on another. */
  protected async rows<T extends Row = Row>(
    sql: string,
    params: unknown[] = [],
    db = this.files['module'],
  ): Promise<T[]> {
    return filled(await this.logged(db.all<T>(sql, params)));
  }

  /** As `rows`, handed over in pieces while they arrive. */
  protected eachRow(sql: string, params: unknown[], part: (rows: Row[]) => void, db = this.files['module']) {
    return this.logged(db.each(sql, params, part));
  }

  /** Hands over the places of all hits, in the order of `hitsOf`. */
  protected async eachHit(
    table: SearchTable,
    flags: SearchFlags,
    text: string,
    part: (rows: Row[]) => void,
    condition?: Condition,
  ): Promise<void> {
    const hits = hitsOf(table, flags, text, condition);
    if (!hits) return;
    const columns = `rowid AS row, ${table.place}${flags.has('P') ? '' : ', rank AS relevance'}`;
    await this.eachRow(`SELECT ${columns} ${hits.sql}`, hits.params, part, this.files[table.file]);
  }

  protected async readHitTexts(
    category: CategoryKey,
    table: SearchTable,
    results: SearchResult[],
    flags: SearchFlags,
    text: string,
  ): Promise<void> {
    const unread = results.filter(({ verseText }) => verseText === undefined);
    const rows = unread.map(({ row }) => row!);
    const texts = await this.readRows(table, rows, flags, text);
    for (const [index, hit] of unread.entries()) hit.verseText = textOf(category, hit, texts[index]);
  }

  /** What stands in rows of a full-text table, in their order. */
  protected async readRows(table: SearchTable, rows: number[], flags: SearchFlags, text: string): Promise<FoundText[]> {
    const hit = hitPattern(text, (await this.accentsCount(table)) ? flags : new Set(flags).add('A'));
    const found = new Map<number, FoundText>();
    // SQLite on older phones binds 999 values.
    for (let at = 0; at < rows.length; at += 900) {
      const part = rows.slice(at, at + 900);
      const sql = `SELECT rowid AS row, text, ${table.place} FROM ${table.name}
        WHERE rowid IN (${placeholders(part)})`;
      for (const { row, text, ...place } of await this.rows(sql, part, this.files[table.file])) {
        found.set(row, [Object.values(place).join(' '), markHits(text, hit)]);
      }
    }
    return rows.map((row) => found.get(row) ?? ['', '']);
  }

  /** Full-text tables ignore accents unless they were made otherwise. */
  protected async accentsCount({ name, file }: SearchTable): Promise<boolean> {
    this.searchTableSql ??= once(() =>
      this.rows('SELECT sql FROM sqlite_master WHERE name = ?', [name], this.files[file]),
    );
    const [{ sql }] = await this.searchTableSql();
    return /remove_diacritics\W+0|tokenize\W+(porter\W+)?(ascii|trigram)/i.test(sql);
  }

  /** Most callers only say that something failed; the maintainers need to know what. */
  private async logged<T>(statement: Promise<T>): Promise<T> {
    try {
      return await statement;
    } catch (e) {
      this.logger.error(e);
      throw e;
    }
  }

  close(): Promise<void> {
    return closeFiles(this.files);
  }
}
