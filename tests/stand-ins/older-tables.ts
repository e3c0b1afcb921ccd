/*
 * Builds lists of SQL statements that, run in order on an empty database, give files as earlier
 * versions left them, with rows in them. A kind of mark gets one table for each category; a list
 * gets a table of its own and one for each category that refers to it; notes come as whole
 * scripts. The records at the end put these together, by version or by kind of material. Columns
 * are written as name and type in one string and values as finished SQL, so both must be kept in
 * the same order.
 */
import { categoryKeys, type CategoryKey } from '../../src/services/content-address';

// SQL that makes the tables of `user.db` as earlier versions left them.

const columns: Record<CategoryKey, string[]> = {
  bible: ['book INTEGER', 'chapter INTEGER', 'verse INTEGER'],
  message: ['datetime TEXT', 'translation INTEGER', 'paragraph TEXT'],
  kor: ['datetime TEXT', 'translation INTEGER', 'paragraph TEXT'],
  songs: ['number INTEGER', 'language_code TEXT', 'verse INTEGER'],
  poems: ['number INTEGER', 'language_code TEXT', 'verse INTEGER'],
};
/**
 * SQL literals in the order of the columns above, which is why texts carry their own quotes. Both
 * lists are cut to the same length before use: a bookmark in the Bible begins with VALUES (1, 43,
 * 3, 16, where 1 is the module.
 */
const places: Record<CategoryKey, string[]> = {
  bible: ['43', '3', '16'],
  message: ["'65-1127B'", '2', "'12'"],
  kor: ["'65-1127B'", '2', "'12'"],
  songs: ['8', "'en'", '3'],
  poems: ['4', "'de'", '1'],
};
/** Half an hour before midnight. */
export const time = new Date('2015-07-01T23:30:00').getTime() / 1000 + 0.25;

/** One mark in each category; the columns behind its place with their values. */
export function marks(kind: string, rest: Record<string, string | number>, categories = categoryKeys): string[] {
  // Statistics belong to a whole chapter or text, other marks to a place within it. For the Bible
  // the key is thus (module, book, chapter) for statistics and (module, book, chapter, verse) for
  // the others.
  const keys = kind === 'statistics' ? 2 : 3;
  return categories.flatMap((category) => {
    const place = columns[category].slice(0, keys);
    // The primary key takes names without types: 'book INTEGER' becomes 'book'.
    const names = place.map((column) => column.split(' ')[0]);
    // The keys of `rest` are column definitions and its values SQL, put in as they stand:
    // "'it''s'" is stored as it's. Keys and values come out of the object in the same order, so
    // each value meets its column.
    return [
      `CREATE TABLE ${kind}_${category} (module INTEGER, ${[...place, ...Object.keys(rest)].join(', ')},
        PRIMARY KEY (module, ${names.join(', ')}))`,
      `INSERT INTO ${kind}_${category} VALUES (1, ${[...places[category].slice(0, keys), ...Object.values(rest)].join(', ')})`,
    ];
  });
}

/** Entries 1 to 5, one in each category, and what the first two were for. */
export function entries(
  list: string,
  id: (number: number) => string,
  header: string,
  values: (number: number) => string,
) {
  // The id is put in as SQL: String gives 1 for the first category, the other makers give a quoted
  // text such as '1-id'. A category's table has all three columns of a place, but an entry fills
  // only the first two and leaves the third NULL.
  const rows = categoryKeys.map((category, i) => [
    `CREATE TABLE ${list}_${category} (id TEXT, module INTEGER, ${columns[category].join(', ')},
      FOREIGN KEY (id) REFERENCES ${list} (id))`,
    `INSERT INTO ${list} VALUES (${id(i + 1)}, ${values(i + 1)})`,
    `INSERT INTO ${list}_${category} VALUES (${id(i + 1)}, 1, ${places[category].slice(0, 2).join(', ')}, NULL)`,
  ]);
  // The list's own table comes first, and within a category the entry comes before the row that
  // refers to it, so that each reference finds its target.
  return [`CREATE TABLE ${list} (${header})`, ...rows.flat()];
}

/** The even ones are visits. */
export const numbered = entries('read', String, 'id INTEGER PRIMARY KEY, type INTEGER, timestamp INTEGER', (number) =>
  [(number + 1) % 2, time].join(', '),
);
/**
 * Here the even entries have type 1 and the odd ones type 0, all with 0 as `deleted`. Entries 6
 * and 7, one of each type, are removed ones: they have a time in `deleted`, 0 as timestamp and no
 * row in any category's table.
 */
export const combined = [
  ...entries(
    'read',
    (number) => `'${number}-id'`,
    'id TEXT PRIMARY KEY, type INTEGER, timestamp INTEGER, deleted DATETIME',
    (number) => [(number + 1) % 2, time, 0].join(', '),
  ),
  `INSERT INTO read VALUES ('6-id', 1, 0, ${time}), ('7-id', 0, 0, ${time})`,
];

/**
 * Notes have no id of their own here and name their category by its rowid. The rows hold the
 * awkward cases: two categories with one title, two notes with one title, categories 99 and 0 that
 * do not exist, and NULL as content. Because of those categories the script needs a connection
 * that does not enforce foreign keys. Only the first note is in the search table.
 */
export const oldestNotes = `
  CREATE TABLE categories (title TEXT);
  CREATE TABLE notes (category INTEGER, title TEXT, date DATETIME, text TEXT, html TEXT,
    FOREIGN KEY (category) REFERENCES categories (rowid));
  CREATE VIRTUAL TABLE notes_search USING fts5 (id, category, title, text);
  INSERT INTO categories (rowid, title) VALUES (3, 'Psalms'), (5, 'Psalms');
  INSERT INTO notes VALUES (3, 'T', 1500000000.5, 'Größe', '<b>1</b>'), (5, 'T', 1500000000.5, 'two', '2'),
    (99, 'T 1', 1500000001, 'three', '3'), (0, 'U', 1500000002, NULL, NULL);
  INSERT INTO notes_search VALUES (1, 3, 'T', 'Größe');`;

/** The first note never got its timestamp: an earlier version was killed before. */
export const datedNotes = (scroll: string, timestamp: string) => `
  CREATE TABLE categories (id INTEGER PRIMARY KEY, title TEXT UNIQUE, deleted DATETIME);
  CREATE TABLE notes (id TEXT PRIMARY KEY, category INTEGER, title TEXT UNIQUE, date DATETIME, text TEXT, html TEXT,
    deleted DATETIME ${scroll} ${timestamp}, FOREIGN KEY (category) REFERENCES categories (id));
  CREATE VIRTUAL TABLE notes_search USING fts5 (id, category, title, text, lower, tokenize = 'unicode61');
  INSERT INTO categories VALUES (3, 'Psalms', 0), (5, 'Songs', 0);
  INSERT INTO notes (id, category, title, date, text, html, deleted) VALUES
    ('1500000000500-123456', 3, 'T', 1500000000.5, 'Größe', '<b>1</b>', 0), ('2-2', 5, 'T 1', 1500000000.5, 'two', '2', 0),
    ('3-3', 99, 'T 1 1', 1500000001, 'three', '3', 0), ('4-4', NULL, 'U', 1500000002, '', '', 0),
    ('5-5', NULL, '', 1400000000, '', '', 1500000003);
  ${timestamp && 'UPDATE notes SET timestamp = date, date = 0 WHERE category IS NOT 3;'}`;

/**
 * Spread before the times, so that these two columns stand between the place and the dates.
 */
const highlighted = { 'indexes TEXT': "'[0,2]'", 'text TEXT': "'<hl-0>x</hl-0>'" };

/** The marks of all kinds, with the columns behind their content. */
const allMarks = (times: Record<string, string | number>, unitTimes = times) => [
  ...marks('annotations', { 'text TEXT': "'it''s'", ...times }),
  ...marks('bookmarks', times),
  ...marks('highlights', { ...highlighted, ...times }),
  ...marks('statistics', unitTimes),
];
/**
 * In the last version the statistics have just these two columns behind their place, while the
 * other marks get a date as text besides.
 */
const changed = { 'deleted DATETIME': 0, 'timestamp INTEGER': time };

/** Whole files of earlier versions, each with one record in every list of every category. */
export const olderDatabases: Record<string, string[]> = {
  'the oldest version': [...allMarks({ 'date DATETIME': time }), ...numbered, oldestNotes],
  'a version that keeps what was removed': [
    ...allMarks({ 'date DATETIME': time, 'deleted DATETIME': 0 }),
    ...combined,
    datedNotes('', ''),
    ...marks('lastread', { 'offset INTEGER': 7 }),
  ],
  'a version with times': [
    ...allMarks(changed),
    ...combined,
    datedNotes(', scroll REAL', ''),
    ...marks('lastread', { 'offset INTEGER': 7, 'timestamp DATETIME': time }),
  ],
  'the last version before this one': [
    ...allMarks({ ...changed, 'date DATE': "'2015-07-01'" }, changed),
    ...entries(
      'read',
      (n) => `'${n}-r'`,
      'id TEXT PRIMARY KEY, timestamp INTEGER, deleted DATETIME',
      () => `${time}, 0`,
    ),
    ...entries(
      'history',
      (n) => `'${n}-h'`,
      'id TEXT PRIMARY KEY, timestamp INTEGER, deleted DATETIME',
      () => `${time}, 0`,
    ),
    datedNotes(', scroll REAL', ', timestamp INTEGER'),
    ...marks('lastread', { 'offset INTEGER': 7, 'timestamp DATETIME': time }),
  ],
};

/** The tables of a file for one kind of material alone are named after the categories. */
const ofOneKind = (statements: string[]) => statements.map((sql) => sql.replaceAll('one_', ''));
/**
 * Annotations, bookmarks and highlights share this column; statistics have a date instead, and the
 * last read places have no time at all.
 */
const timed = { 'timestamp DATETIME': time };

/** The files that versions before `user.db` kept, each with one record in every category. */
export const perKindDatabases: Record<string, string[]> = {
  annotations: ofOneKind(marks('one', { 'text TEXT': "'it''s'", ...timed })),
  bookmarks: ofOneKind(marks('one', timed)),
  highlights: ofOneKind(marks('one', { ...highlighted, ...timed })),
  statistics: ofOneKind(marks('one', { 'date DATETIME': time })),
  lastread: ofOneKind(marks('one', { 'offset INTEGER': 7 })),
  read: numbered.map((sql) => sql.replaceAll('read_', '')),
  notes: [oldestNotes],
};
