import { placeholders, type SqliteUpgrade } from '../../services/storage/sqlite';
import type { ChangedEntries } from '../entry-category-service';
import { searchableText } from '../searchable-text';
import type { SermonKind } from './sermon-kinds';

/** By the columns of the module files. */
interface SermonKey {
  datetime: string;
  id_translation: number;
}

/** What the online side answers to the request for an update. */
export interface SermonChanges {
  /** Every sermon that the module holds now, in each translation; when empty, none is removed. */
  full: SermonKey[];
  translations: { id: number; title: string }[];
  /** The changed and new ones, with the other columns of their kind. */
  sermons: (SermonKey & Record<string, unknown>)[];
}

/** Texts by paragraph. */
export type Paragraphs = Record<string, string>;

export interface SermonUpdate extends SermonChanges {
  /** Of each of `sermons`: as it is read, and as it is searched. */
  texts: { content: Paragraphs; search: Paragraphs }[];
}

const place = "datetime || ' ' || id_translation";
const placeOf = (sermon: SermonKey) => `${sermon.datetime} ${sermon.id_translation}`;

export async function writeSermons(db: SqliteUpgrade, kind: SermonKind, update: SermonUpdate): Promise<ChangedEntries> {
  const { full, translations, sermons, texts } = update;
  const held = await db.all<SermonKey & Record<string, unknown>>('SELECT datetime, id_translation FROM module.sermons');
  const staying = new Set(full.map(placeOf));
  const removed = full.length ? held.filter((sermon) => !staying.has(placeOf(sermon))) : [];
  await removeSermons(db, [...removed, ...sermons].map(placeOf));

  for (const file of ['module', 'search']) {
    await db.batch(translations.map(({ id }) => [`DELETE FROM ${file}.translations WHERE id = ?`, [id]]));
    await insert(db, `${file}.translations`, ['id', 'title'], translations);
    await insert(db, `${file}.sermons`, ['datetime', 'id_translation', ...Object.keys(kind.columns)], sermons);
  }
  for (const [index, sermon] of sermons.entries()) {
    const content = Object.entries(texts[index].content).map(([number, text]) => ({ ...sermon, number, text }));
    const search = Object.entries(texts[index].search).map(([number, markup]) => ({
      ...sermon,
      number,
      ...searchableText(markup),
    }));
    const columns = ['datetime', 'id_translation', 'number', 'text'];
    await insert(db, 'content.paragraphs', columns, content);
    await insert(db, 'search.paragraphs', [...columns, 'lower'], search);
  }
  const address = ({ datetime, id_translation }: SermonKey) => [datetime, id_translation];
  return { removed: removed.map(address), changed: sermons.map(address) };
}

async function removeSermons(db: SqliteUpgrade, places: string[]): Promise<void> {
  // SQLite on older phones binds 999 values.
  for (let at = 0; at < places.length; at += 900) {
    const part = places.slice(at, at + 900);
    const condition = `${place} IN (${placeholders(part)})`;
    for (const table of ['content.paragraphs', 'search.paragraphs', 'module.sermons', 'search.sermons']) {
      await db.query(`DELETE FROM ${table} WHERE ${condition}`, part);
    }
  }
}

async function insert(db: SqliteUpgrade, table: string, columns: string[], rows: Record<string, unknown>[]) {
  const places = placeholders(columns);
  const sql = `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${places})`;
  await db.batch(rows.map((row) => [sql, columns.map((column) => row[column])]));
}
