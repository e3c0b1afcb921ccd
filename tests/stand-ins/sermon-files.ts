/*
 * Writes a small module of sermons as SQLite files, from a plain description that a test gives.
 * The main file and the search file both hold the translations and the sermons; the paragraphs go
 * with their markup into the content file and without it into the search file. All three are
 * filled within one transaction each and closed at the end, so that they can be opened or copied
 * afterwards.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { writeAbout, type ModuleAbout } from '../../library/module-about';
import { entryChanges } from '../../src/content/entry-changes';

export interface MadeSermon {
  datetime: string;
  id_translation: number;
  title: string;
  subtitle?: string;
  series?: string | null;
  location?: string;
  audiourl?: string;
  /** `kor` only, as is the next one. */
  videourl?: string;
  skip_time?: number;
  /** When it last changed, if its publisher keeps that. */
  lastmodified?: string;
  /** Markup by paragraph, in any order. */
  paragraphs: Record<string, string>;
}

export interface MadeSermons {
  /** What the library's lists tell of the module. */
  about?: Partial<ModuleAbout>;
  translations: Record<number, string>;
  sermons: MadeSermon[];
}

const columns = ['datetime', 'id_translation', 'title', 'subtitle', 'series', 'location', 'audiourl'];

/** Writes the three files of a module as the makers of modules do. */
export function writeSermons(folder: string, category: 'message' | 'kor', id: number, made: MadeSermons): void {
  const own = category === 'kor' ? [...columns, 'videourl', 'skip_time'] : columns;
  // Module 1 of `message` becomes message1.db, message1c.db and message1s.db.
  const [main, content, search] = ['', 'c', 's'].map(
    (suffix) => new Sqlite(join(folder, `${category}${id}${suffix}.db`)),
  );
  // With one transaction for each file SQLite need not commit after every row.
  for (const db of [main, content, search]) db.exec('BEGIN');
  // better-sqlite3 binds a plain number as a float and a BigInt as an integer. These columns have
  // no type that would convert it, so the translation must be a BigInt. The paragraph's number
  // stays a text, as object keys are.
  const texts = made.sermons.flatMap(({ datetime, id_translation, paragraphs }) =>
    Object.entries(paragraphs).map(([number, text]) => [datetime, BigInt(id_translation), number, text] as const),
  );
  const insert = (db: Sqlite.Database, table: string, rows: (readonly unknown[])[]) => {
    // Without rows there is no first one to count the values of, and `library_changes` may not
    // even exist.
    if (!rows.length) return;
    // The first row decides the number of values; each row must have one for every column of the
    // table.
    const statement = db.prepare(`INSERT INTO ${table} VALUES (${rows[0].map(() => '?').join(', ')})`);
    for (const row of rows) statement.run(...row);
  };
  for (const db of [main, search]) {
    db.exec(`
      CREATE TABLE translations (id INTEGER PRIMARY KEY, title TEXT);
      CREATE TABLE sermons (${own.join(', ')}, PRIMARY KEY (datetime, id_translation));`);
    // The ids arrive as texts, and the INTEGER PRIMARY KEY turns '2' into 2.
    insert(db, 'translations', Object.entries(made.translations));
    insert(
      db,
      'sermons',
      made.sermons.map((sermon) => own.map((column) => valueOf((sermon as any)[column]))),
    );
  }
  writeAbout(main, made.about ?? {});
  const dated = made.sermons.filter(({ lastmodified }) => lastmodified);
  // The table of changes is made only when at least one sermon tells when it changed.
  if (dated.length) main.exec(`CREATE TABLE ${entryChanges}`);
  insert(
    main,
    'library_changes',
    dated.map(({ datetime, id_translation, lastmodified }) => [datetime, BigInt(id_translation), lastmodified]),
  );
  content.exec(`
    CREATE TABLE paragraphs (datetime, id_translation, number, text);
    CREATE INDEX sermon ON paragraphs (datetime, id_translation);`);
  insert(content, 'paragraphs', texts);
  search.exec('CREATE VIRTUAL TABLE paragraphs USING fts5(datetime, id_translation, number, text, lower UNINDEXED)');
  const plain = (text: string) => text.replace(/<[^>]*>/g, '');
  // `<i>Lamp</i>` is stored as Lamp, and in `lower` as lamp.
  const searched = texts.map(([datetime, id, number, text]) => [datetime, id, number, plain(text), plain(text).toLowerCase()]); // prettier-ignore
  insert(search, 'paragraphs', searched);
  for (const db of [main, content, search]) db.exec('COMMIT').close();
}

/**
 * What a sermon leaves out, or has as null, is stored as an empty text. Numbers must be whole,
 * since BigInt throws on a fraction.
 */
const valueOf = (value: unknown) => (typeof value === 'number' ? BigInt(value) : (value ?? ''));
