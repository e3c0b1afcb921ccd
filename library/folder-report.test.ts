import { copyFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, it } from 'vitest';
import { madePoems, writeBook } from '../tests/stand-ins/entry-files';
import { writeSermons } from '../tests/stand-ins/sermon-files';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { describeFolder } from './folder-report';
import { readNews } from './news-file';

const data = temporaryFolder();
const change = (name: string, sql: string) => new Sqlite(join(data, name)).exec(sql).close();

it('every file that lies in the folder is served, or there is a line that says why not', () => {
  for (const id of [1, 2, 3, 4]) writeBook(data, `poembooks${id}.db`, 'poems', madePoems);
  change('poembooks2.db', 'DROP TABLE verses_search');
  change('poembooks3.db', 'ALTER TABLE titles DROP COLUMN audiourl');
  change(
    'poembooks4.db',
    'DROP TABLE verses_search; CREATE TABLE verses_search AS SELECT *, text AS lower FROM verses',
  );
  copyFileSync(join(data, 'poembooks1.db'), join(data, 'poems9.db'));
  writeSermons(data, 'message', 1, { translations: {}, sermons: [] });
  rmSync(join(data, 'message1s.db'));
  writeFileSync(join(data, 'bible1.db'), '<html>Please log in</html>');
  writeFileSync(join(data, 'Psalms.db'), '');
  writeFileSync(join(data, 'help.jsonl'), '');

  const lines = describeFolder(data);
  const told = [
    /^Serving poems 1, /,
    /poems 2, .* no table "verses_search"/,
    /poems 3, .* no column "audiourl"/,
    /poems 4, .* no full-text table/,
    /poems9\.db, .* named as in "poembooks9\.db"/,
    /message1\.db, .* message1s\.db is missing/,
    /message1c\.db, .* message1s\.db is missing/,
    /bible 1, .* not a database/,
    /Psalms\.db, .* named as in/,
  ];
  for (const line of told) expect(lines).toContainEqual(expect.stringMatching(line));
  expect(lines).toHaveLength(told.length);
});

it('one odd entry hides none of the other news', () => {
  const alert = { id: 1, submitted: 1_798_761_600, text: { en: 'Hello' } };
  const read = (text: string) => {
    writeFileSync(join(data, 'alerts.json'), text);
    const { news, faults } = readNews(data);
    return [news.map(({ id }) => id), faults.length];
  };
  const odd = [null, { ...alert, text: 'Hello' }, { ...alert, submitted: '2027' }, { ...alert, platforms: 'web' }];
  expect(read(JSON.stringify([...odd, alert]))).toEqual([[1], odd.length]);
  expect(read('[{')).toEqual([[], 1]);
});
