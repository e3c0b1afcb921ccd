/*
 * Keeps notes and their categories in SQLite, with a full-text table beside them that holds a row
 * for each live note. A deleted note or category stays as a marked row, which the lists leave out
 * and which still occupies its id. Adding and editing run in a transaction: they settle a live
 * category and a free title first, write the note, and then bring its full-text row up to date.
 * Deletions go through one shared method that clears both tables in a single change. Callers get
 * back the title, category and time that were really written, as these can differ from what they
 * asked for.
 */
import type { Row } from '../../platform/databases';
import { type Condition, searchConditions } from '../../services/search-conditions';
import type { SearchFlags } from '../../services/search-text';
import { changeTime, changeTimeSql, now } from '../../services/storage/change-time';
import type { BatchItem, SqliteDatabase, SqliteUpgrade } from '../../services/storage/sqlite';
import {
  allNotes,
  newCategoryIds,
  uncategorized,
  uniqueTitle,
  type FoundNote,
  type LatestNoteEntry,
  type ListedCategory,
  type ListedNote,
  type Note,
  type NoteCategory,
  type OpenedNote,
  type TitledNote,
  type WrittenNote,
} from './note';
import type { NoteStore } from './note-store';
import { searchedText } from './note-tables';

/** In these tables a note without category has none, not 0. */
const inSelection = (selection: number): Condition =>
  selection === allNotes ? ['TRUE', []] : ['category IS ?', [selection || null]];

/** The notes in `user.db`. */
export class SqliteNotes implements NoteStore {
  constructor(private readonly db: SqliteDatabase) {}

  getCategories(): Promise<NoteCategory[]> {
    return this.db.all<NoteCategory>('SELECT id, title FROM categories WHERE deleted = 0 ORDER BY title');
  }

  async getCategoriesList(): Promise<ListedCategory[]> {
    // The condition on deleted notes belongs to the join: in the WHERE clause it would drop the
    // categories that have no live note.
    const rows = await this.db.all(
      `SELECT categories.id, categories.title, MAX(timestamp) AS timestamp
       FROM categories LEFT JOIN notes ON category = categories.id AND notes.deleted = 0
       WHERE categories.deleted = 0 GROUP BY categories.id`,
    );
    return rows.map(({ id, title, timestamp }) => ({ id, title, timestamp: timestamp ?? undefined }));
  }

  async getTimestamp(selection: number): Promise<number | undefined> {
    const [condition, params] = inSelection(selection);
    // An aggregate without GROUP BY gives one row even when no note matches; its value is then
    // NULL, which becomes undefined.
    const [row] = await this.db.all(
      `SELECT MAX(timestamp) AS newest FROM notes WHERE deleted = 0 AND ${condition}`,
      params,
    );
    return row['newest'] ?? undefined;
  }

  addCategory(wanted: string): Promise<NoteCategory> {
    return this.db.transaction(async (db) => {
      const title = await freeTitle(db, 'categories', wanted);
      // Deleted categories are read too, since their rows still hold their ids.
      const newId = newCategoryIds(await db.all<NoteCategory>('SELECT id, title FROM categories'));
      // The title is free among live categories, so a conflict means a deleted one with this
      // title. It comes back under its old id, and the new id goes unused.
      await db.query(
        'INSERT INTO categories (id, title, deleted) VALUES (?, ?, 0) ON CONFLICT (title) DO UPDATE SET deleted = 0',
        [newId(), title],
      );
      // The last inserted id isn't that of a deleted category that came back.
      const [{ id }] = await db.all('SELECT id FROM categories WHERE title = ?', [title]);
      return { id, title };
    });
  }

  editCategory({ id, title: wanted }: NoteCategory): Promise<string> {
    return this.db.transaction(async (db) => {
      const title = await freeTitle(db, 'categories', wanted, id);
      // freeTitle has ruled out live categories, so a row found here is a deleted one that still
      // holds the title.
      const [deleted] = await db.all('SELECT id FROM categories WHERE title = ? AND id <> ?', [title, id]);
      const takeOver: BatchItem[] = deleted
        ? [
            ['UPDATE notes SET category = ? WHERE category = ?', [id, deleted['id']]],
            ['UPDATE notes_search SET category = ? WHERE category = ?', [id, deleted['id']]],
            ['DELETE FROM categories WHERE id = ?', [deleted['id']]],
          ]
        : [];
      // The deleted row has to go before the renaming, because titles are unique across live and
      // deleted categories. Notes that still point to it move to this id first, in both tables.
      await db.batch([...takeOver, ['UPDATE categories SET title = ? WHERE id = ?', [title, id]]]);
      return title;
    });
  }

  deleteCategory(id: number): Promise<void> {
    return this.delete(
      ['deleted = 0 AND category = ?', [id]],
      ['UPDATE categories SET deleted = ? WHERE id = ?', [now(), id]],
    );
  }

  /**
   * Notes without category stay, as NULL is in no list. The categories are marked last; before
   * that, the condition on the notes still needs to see them as live.
   */
  deleteAllCategories(): Promise<void> {
    return this.delete(
      ['deleted = 0 AND category IN (SELECT id FROM categories WHERE deleted = 0)', []],
      ['UPDATE categories SET deleted = ? WHERE deleted = 0', [now()]],
    );
  }

  /**
   * Gives only the first 150 characters of each text, and in no promised order, unlike
   * getCategoryNotesModal.
   */
  getCategoryNotes(selection: number): Promise<ListedNote[]> {
    return this.list<ListedNote>(
      'id, coalesce(category, 0) AS category, title, substr(text, 1, 150) AS text, timestamp',
      selection,
    );
  }

  getCategoryNotesModal(selection: number): Promise<TitledNote[]> {
    return this.list<TitledNote>('id, title, timestamp', selection, 'ORDER BY timestamp DESC');
  }

  async getNoteIds(): Promise<string[]> {
    return (await this.db.all('SELECT id FROM notes WHERE deleted = 0')).map((row) => row['id'] as string);
  }

  async getLatestNotes(): Promise<LatestNoteEntry[]> {
    // The left join keeps notes without category among the three; their category_title becomes
    // undefined.
    const rows = await this.db.all(
      `SELECT coalesce(category, 0) AS category_id, categories.title AS category_title, notes.id, notes.title
       FROM notes LEFT JOIN categories ON categories.id = category
       WHERE notes.deleted = 0 ORDER BY timestamp DESC LIMIT 3`,
    );
    return rows.map((row) => ({ ...row, category_title: row['category_title'] ?? undefined })) as LatestNoteEntry[];
  }

  async getNote(id: string): Promise<OpenedNote | undefined> {
    const [note] = await this.db.all(
      'SELECT coalesce(category, 0) AS category, title, html, scroll, timestamp FROM notes WHERE id = ? AND deleted = 0',
      [id],
    );
    return note as OpenedNote | undefined;
  }

  addNote(note: Note): Promise<WrittenNote | undefined> {
    return this.db.transaction(async (db) => {
      // A deleted note still counts as known, so its id can't be used again; the caller gets
      // undefined and nothing is written.
      const [known] = await db.all('SELECT id FROM notes WHERE id = ?', [note.id]);
      if (known) return undefined;
      const written = {
        category: await liveCategory(db, note.category),
        title: await freeTitle(db, 'notes', note.title),
        timestamp: now(),
      };
      const { category, title, timestamp } = written;
      // The values go by position and must follow the table's columns in order and number. The
      // fixed 0 is the deleted mark.
      await db.query('INSERT INTO notes VALUES (?, ?, ?, ?, ?, ?, 0, ?)', [
        note.id,
        category || null,
        title,
        note.text,
        note.html,
        note.scroll,
        timestamp,
      ]);
      // The written values come last in the spread, so that the search row gets the final title
      // and category, not the wanted ones.
      await makeFindable(db, { ...note, ...written });
      return written;
    });
  }

  /**
   * With lastChange the edit is refused, by undefined, when the note is gone, deleted or no longer
   * has that timestamp. Without it the note is overwritten whatever its state, and only a missing
   * row throws. With looked the timestamp stays, so that an edit which changes no words doesn't
   * count as a newer version.
   */
  editNote(note: Note, lastChange?: number, looked = false): Promise<WrittenNote | undefined> {
    return this.db.transaction(async (db) => {
      const [before] = await db.all('SELECT title, deleted, timestamp FROM notes WHERE id = ?', [note.id]);
      if (lastChange !== undefined && (!before || before['deleted'] || before['timestamp'] !== lastChange)) {
        return undefined;
      }
      if (!before) throw missing(note.id);
      const isLive = !before['deleted'];
      const category = await liveCategory(db, note.category);
      // A live note that keeps its title needs no search for a free one.
      const kept = isLive && before['title'] === note.title;
      const title = kept ? note.title : await freeTitle(db, 'notes', note.title, note.id);
      const timestamp = looked ? before['timestamp'] : changeTime(before['timestamp'], before['deleted']);
      await db.query(
        'UPDATE notes SET category = ?, title = ?, text = ?, html = ?, scroll = ?, timestamp = ? WHERE id = ?',
        [category || null, title, note.text, note.html, note.scroll, timestamp, note.id],
      );
      // The update leaves the deleted mark alone, and a note that carries it must not turn up in
      // findNotes, which doesn't check for it.
      if (isLive) await makeFindable(db, { ...note, category, title });
      return { category, title, timestamp };
    });
  }

  /**
   * Reading, rewriting and writing share one transaction, so rewrite works on the current markup.
   * Title and category stay as they are.
   */
  rewriteNote(id: string, rewrite: (html: string) => Pick<Note, 'html' | 'text'>): Promise<void> {
    return this.db.transaction(async (db) => {
      const [note] = await db.all('SELECT category, title, html, timestamp FROM notes WHERE id = ? AND deleted = 0', [
        id,
      ]);
      if (!note) throw missing(id);
      const { html, text } = rewrite(note['html'] ?? '');
      const timestamp = changeTime(note['timestamp']);
      await db.query('UPDATE notes SET html = ?, text = ?, timestamp = ? WHERE id = ?', [html, text, timestamp, id]);
      await makeFindable(db, { id, category: note['category'], title: note['title'], text });
    });
  }

  deleteNote(id: string): Promise<void> {
    return this.delete(['id = ?', [id]]);
  }

  deleteNotes(selection: number): Promise<void> {
    const [condition, params] = inSelection(selection);
    return this.delete([`deleted = 0 AND ${condition}`, params]);
  }

  findNotes(text: string, flags: SearchFlags, category?: number): Promise<FoundNote[]> {
    // A missing category searches all notes, while uncategorized searches those without one. The
    // parameters are later flattened in the order of the conditions, which has to match their
    // placeholders.
    const conditions = [...searchConditions(text, flags), ...(category === undefined ? [] : [inSelection(category)])];
    return this.db.all<FoundNote>(
      `SELECT id, coalesce(category, 0) AS category, title, text FROM notes_search
       WHERE ${conditions.map(([sql]) => sql).join(' AND ')} ORDER BY rowid`,
      conditions.flatMap(([, params]) => params),
    );
  }

  /**
   * Columns and order become part of the statement itself, so they must be fixed text from this
   * class; only the selection is bound.
   */
  private list<T extends Row>(columns: string, selection: number, order = ''): Promise<T[]> {
    const [condition, params] = inSelection(selection);
    return this.db.all<T>(`SELECT ${columns} FROM notes WHERE deleted = 0 AND ${condition} ${order}`, params);
  }

  private async delete([condition, params]: Condition, ...others: BatchItem[]): Promise<void> {
    // The search rows go first: they are found through the condition on notes, and once the update
    // has set the deleted mark, a condition with "deleted = 0" would match none. The time comes
    // before the condition's parameters because its placeholder stands earlier in the statement.
    await this.db.change([
      [`DELETE FROM notes_search WHERE id IN (SELECT id FROM notes WHERE ${condition})`, params],
      [
        `UPDATE notes SET title = '', text = '', html = '', deleted = ${changeTimeSql}, timestamp = 0 WHERE ${condition}`,
        [now(), ...params],
      ],
      ...others,
    ]);
  }
}

const missing = (id: string) => new Error(`There is no note ${id}`);

/** None in place of one that is gone: a note in it would be in no list. */
async function liveCategory(db: SqliteUpgrade, id: number): Promise<number> {
  const [category] = id ? await db.all('SELECT id FROM categories WHERE id = ? AND deleted = 0', [id]) : [];
  return category ? id : uncategorized;
}

async function freeTitle(
  db: SqliteUpgrade,
  table: 'notes' | 'categories',
  wanted: string,
  own?: string | number,
): Promise<string> {
  // Compares by substr and not LIKE, so that % and _ in a title stand for themselves. For "Psalm"
  // it compares the first 5 characters and loads "Psalm", "Psalm 2" and "Psalms", but not "My
  // Psalm". IS NOT holds for each id even when own is NULL, where <> would match nothing.
  const rows = await db.all(
    `SELECT title FROM ${table} WHERE deleted = 0 AND id IS NOT ? AND substr(title, 1, length(?)) = ?`,
    [own, wanted, wanted],
  );
  const taken = new Set(rows.map((row) => row['title']));
  return uniqueTitle(wanted, (title) => taken.has(title));
}

/** Brings the full-text row of a live note up to date. */
async function makeFindable(db: SqliteUpgrade, note: FoundNote): Promise<void> {
  // Category 0 becomes NULL, as inSelection expects. searchedText supplies the last two values,
  // text and lower. In the look-up below, the id is quoted as one phrase with its own quotation
  // marks doubled, and "id = ?" then makes sure of the exact note.
  const values = [note.category || null, note.title, ...searchedText(note.text)];
  // The id is looked up as full text first; by itself it would be sought through the texts of all notes.
  const { changes } = await db.query(
    'UPDATE notes_search SET category = ?, title = ?, text = ?, lower = ? WHERE id MATCH ? AND id = ?',
    [...values, `"${note.id.replaceAll('"', '""')}"`, note.id],
  );
  // No changed row means that the note has no search row yet, as after addNote.
  if (!changes) {
    await db.query('INSERT INTO notes_search (category, title, text, lower, id) VALUES (?, ?, ?, ?, ?)', [
      ...values,
      note.id,
    ]);
  }
}
