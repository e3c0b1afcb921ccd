/*
 * Writes sample modules into in-memory databases and queries what arrived there, so no module file
 * has to be made. `made` prepares the database for the tests of Bible modules; the last test needs
 * none, as it gives verse names straight to `references`. Each call of `made` starts from an empty
 * database, so the tests share no state.
 */
import Sqlite from 'better-sqlite3';
import { expect, it } from 'vitest';
import { references } from '../cross-references';
import { americanStandard } from './bibles/american-standard';
import { germanExcerpt } from './bibles/german-excerpt';
import type { SampleModule } from './sample-module';

function made(sample: SampleModule): Sqlite.Database {
  const db = new Sqlite(':memory:');
  // Only `module` is handed over, so a sample that also fills `content` or `search` can't be
  // tested this way.
  sample.write({ module: db }, 1);
  return db;
}

it('headings that the source keeps inside other verses stand at their own', () => {
  const db = made(americanStandard);
  const heading = db.prepare('SELECT text FROM superscripts WHERE book = 19 AND chapter = ? AND verse = ?').pluck();
  expect(heading.get(3, 1)).toBe('A Psalm of David, when he fled from Absalom his son.');
  // The stanzas of Psalm 119 have eight verses each, so the eleventh begins at 10 × 8 + 1 = 81.
  expect(['Kaph', 'Lamedh', 'Mem']).toEqual([81, 89, 97].map((verse) => heading.get(119, verse)));
  const marks = "text GLOB '*[`0-9]*' OR text LIKE '%LAMEDH%' OR text LIKE '%[]%'";
  expect(db.prepare(`SELECT * FROM scriptures WHERE ${marks}`).all()).toEqual([]);
});

it('no two books of the other numbering share a number, also of those that the excerpt lacks', () => {
  const own = new Map(made(germanExcerpt).prepare('SELECT "out", "in" FROM diff').raw().all() as [number, number][]);
  const all = Array.from({ length: 66 }, (_, index) => index + 1);
  const numbers = all.map((universal) => own.get(universal) ?? universal);
  expect(numbers.toSorted((a, b) => a - b)).toEqual(all);
  // The screens take the books below 40 for the Old Testament.
  expect(numbers.slice(0, 39).every((number) => number < 40)).toBe(true);
});

it('verses that follow each other in one chapter are one cross reference', () => {
  // Verses 3 and 4 join; 6 starts anew because 5 is missing. Books count from 0 here.
  expect(references(['psa 8:3', 'psa 8:4', 'psa 8:6', 'psa 9:7', 'rev 1:7'])).toEqual([
    [18, 8, 3, 4],
    [18, 8, 6, 6],
    [18, 9, 7, 7],
    [65, 1, 7, 7],
  ]);
});
