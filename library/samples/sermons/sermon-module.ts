import type Sqlite from 'better-sqlite3';
import { sermonKinds, type SermonCategory } from '../../../src/content/sermons/sermon-kinds';
import { searchableText } from '../../../src/content/searchable-text';
import type { ByContent } from '../../module-files';

/** By the columns of the module files. */
export interface SermonText {
  datetime: string;
  id_translation: number;
  title: string;
  subtitle: string;
  series: string;
  location: string;
  /** Any text when there is a recording. */
  audiourl: string;
  /** `kor` only, as is the next one. */
  videourl?: string;
  /** Seconds. */
  skip_time?: number;
  /** A number, or a range such as "12-13", and what it says. */
  paragraphs: Iterable<[number: string, text: string]>;
}

export function writeSermons(
  { module, content, search }: ByContent<Sqlite.Database>,
  category: SermonCategory,
  translations: Record<number, string>,
  sermons: Iterable<SermonText>,
): void {
  const columns = ['datetime', 'id_translation', ...Object.keys(sermonKinds[category].columns)] as const;
  const addSermon = [module, search].map((db) => {
    db.exec(`
      CREATE TABLE translations (id INTEGER PRIMARY KEY, title TEXT);
      CREATE TABLE sermons (datetime TEXT, id_translation INTEGER, ${columns.slice(2).join(', ')},
        PRIMARY KEY (datetime, id_translation))`);
    const addTranslation = db.prepare('INSERT INTO translations VALUES (?, ?)');
    for (const translation of Object.entries(translations)) addTranslation.run(translation);
    return db.prepare(`INSERT INTO sermons VALUES (${columns.map((column) => `@${column}`).join(', ')})`);
  });
  content.exec('CREATE TABLE paragraphs (datetime TEXT, id_translation INTEGER, number TEXT, text TEXT)');
  search.exec(`CREATE VIRTUAL TABLE paragraphs USING fts5(
    datetime UNINDEXED, id_translation UNINDEXED, number UNINDEXED, text, lower UNINDEXED,
    tokenize = 'unicode61 remove_diacritics 0'
  )`);
  const addContent = content.prepare('INSERT INTO paragraphs VALUES (?, ?, ?, ?)');
  const addSearch = search.prepare('INSERT INTO paragraphs VALUES (?, ?, ?, ?, ?)');

  for (const { paragraphs, ...sermon } of sermons) {
    for (const add of addSermon) add.run(sermon);
    const place = [sermon.datetime, BigInt(sermon.id_translation)];
    for (const [number, text] of paragraphs) {
      const searched = searchableText(text);
      addContent.run(...place, number, `<p><pn>${number}</pn> ${text}</p>`);
      addSearch.run(...place, number, searched.text, searched.lower);
    }
  }
  content.exec('CREATE INDEX paragraphs_sermon ON paragraphs (datetime, id_translation)');
  search.exec("INSERT INTO paragraphs (paragraphs) VALUES ('optimize')");
}
