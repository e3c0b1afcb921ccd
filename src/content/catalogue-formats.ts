import type { CategoryKey } from '../services/content-address';
import type { ModuleRecord } from './module-record';

export type ModuleColumn = 'id' | 'title' | 'shortname' | 'language' | 'languages' | 'lastmodified' | 'entries';

export interface CatalogueFormat {
  /** The catalogue's file name, with which the names of its modules' files begin, and the folder of the online export. */
  name: string;
  /** A module's files: what each holds, and what follows the module's id in its name. */
  files: Readonly<Record<string, string>>;
  /** A file that is fetched apart: what it holds, and the table that lists the modules that have it. */
  extraFile?: { content: string; suffix: string; table: string };
  /** Columns of `modules` with their declared types. */
  columns: Readonly<Partial<Record<ModuleColumn, string>>>;
  /** Columns that older catalogues lack, with what their rows get. */
  laterColumns?: readonly (readonly [ModuleColumn, string])[];
  /** How modules are listed, here and online. */
  order: readonly (keyof ModuleRecord & ModuleColumn)[];
  /** The columns of `updates` that name an entry: it lists those that an update changed, each with the time. */
  updated?: readonly string[];
  /** The columns of `media` that name a recording: it lists those that are saved. */
  recorded?: readonly [string, string];
  /** The catalogue's further tables. */
  tables: readonly string[];
}

const sermons = (name: string): CatalogueFormat => ({
  name,
  files: { module: '', content: 'c', search: 's' },
  columns: {
    id: 'INTEGER PRIMARY KEY',
    title: 'TEXT',
    language: 'CHAR(2)',
    lastmodified: 'DATETIME',
    entries: 'INTEGER',
  },
  order: ['language'],
  updated: ['datetime', 'translation'],
  recorded: ['datetime', 'translation'],
  tables: [
    `updates (module INTEGER, datetime TEXT, translation INTEGER, updated DATETIME,
      PRIMARY KEY (module, datetime, translation))`,
    'media (module INTEGER, datetime INTEGER, translation INTEGER, PRIMARY KEY (module, datetime, translation))',
  ],
});

const books = (name: string): CatalogueFormat => ({
  name,
  files: { module: '' },
  columns: {
    id: 'INTEGER PRIMARY KEY',
    title: 'TEXT',
    language: 'TEXT',
    languages: 'TEXT',
    lastmodified: 'DATETIME',
    entries: 'NUMBER',
  },
  laterColumns: [
    ['language', "'en'"],
    ['languages', 'language'],
  ],
  order: ['language', 'title'],
  updated: ['number'],
  recorded: ['number', 'language_code'],
  tables: [
    'updates (module INTEGER, number INTEGER, updated DATETIME, PRIMARY KEY (module, number))',
    'media (module INTEGER, number INTEGER, language_code INTEGER, PRIMARY KEY (module, number, language_code))',
  ],
});

const songbooks = books('songbooks');

/** Names and columns are file formats; the files come from the online export under the same names. */
export const catalogueFormats: Record<CategoryKey, CatalogueFormat> = {
  bible: {
    name: 'bible',
    files: { module: '' },
    columns: {
      id: 'INTEGER PRIMARY KEY',
      title: 'TEXT',
      shortname: 'TEXT',
      language: 'CHAR(2)',
      lastmodified: 'DATETIME',
    },
    order: ['shortname'],
    tables: [],
  },
  message: sermons('message'),
  kor: sermons('kor'),
  songs: {
    ...songbooks,
    extraFile: { content: 'musicsheets', suffix: 'm', table: 'modules_musicsheets' },
    tables: [...songbooks.tables, 'modules_musicsheets (id INTEGER PRIMARY KEY)'],
  },
  poems: books('poembooks'),
};

/** The name of one of a module's files; ids come from outside. */
export function moduleFileName(format: CatalogueFormat, id: number, suffix = ''): string {
  if (!Number.isSafeInteger(id) || id < 0) throw new Error(`Not a module's id: ${JSON.stringify(id)}`);
  return `${format.name}${id}${suffix}.db`;
}
