import { addressFields, type CategoryKey } from '../content-address';

export interface CategoryStorage {
  /** Columns of `user.db` behind `module`, with their declared types: two for the unit and one for the verse. */
  columns: readonly (readonly [name: string, type: 'INTEGER' | 'TEXT'])[];
  /** The same places in the records of the web edition, behind `moduleId`. */
  fields: readonly [string, string, string];
  /** How many of them name what one read screen shows: a song stands there in all its languages. */
  unit: 1 | 2;
  /** How many of them have one last-read position: a Bible book has one, whatever the chapter. */
  lastRead: 1 | 2;
}

const sermonColumns = [
  ['datetime', 'TEXT'],
  ['translation', 'INTEGER'],
  ['paragraph', 'TEXT'],
] as const;

const entryColumns = [
  ['number', 'INTEGER'],
  ['language_code', 'TEXT'],
  ['verse', 'INTEGER'],
] as const;

/** How each category's places are stored. Names, types and order are file formats that backups rely on. */
export const categoryStorage: Record<CategoryKey, CategoryStorage> = {
  bible: {
    columns: [
      ['book', 'INTEGER'],
      ['chapter', 'INTEGER'],
      ['verse', 'INTEGER'],
    ],
    fields: addressFields.bible,
    unit: 2,
    lastRead: 1,
  },
  message: { columns: sermonColumns, fields: addressFields.message, unit: 2, lastRead: 2 },
  kor: { columns: sermonColumns, fields: addressFields.kor, unit: 2, lastRead: 2 },
  songs: { columns: entryColumns, fields: addressFields.songs, unit: 1, lastRead: 2 },
  poems: { columns: entryColumns, fields: addressFields.poems, unit: 2, lastRead: 2 },
};
