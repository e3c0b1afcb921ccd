import Database from 'better-sqlite3';
import { describe, expect, it } from 'vitest';
import { searchConditions } from './search-conditions';
import { hitPattern, type SearchFlag } from './search-text';

const texts = [
  'And God said, Let there be light.',
  "That is God's love; God so loved the world,",
  'For God—so loved!—gave “the Son” …',
  'said, ‘so loved he them’',
  'Gods so  loved; beloved',
  'in the day the beginning was',
  'Schöner Götterfunken, schoner',
  '« L’Éternel dit »',
  'Ибо так возлюбил Бог мир',
  'בְּרֵאשִׁ֖ית בָּרָ֣א אֱלֹהִ֑ים',
  'إِنَّ مَعَ الْعُسْرِ يُسْرًا',
  'परमेश्वर ने जगत से ऐसा प्रेम रखा',
  'If the door is crowded,$Do not turn',
];

describe('in a full-text table', () => {
  const db = new Database(':memory:');
  db.exec('CREATE VIRTUAL TABLE texts USING fts5 (text, lower UNINDEXED)');
  for (const text of texts) db.prepare('INSERT INTO texts VALUES (?, ?)').run(text, text.toLowerCase());

  it.each([
    ['love?', 'P', 4],
    ['love?', 'EP', 4],
    ["God's", 'EP', 1],
    ['God s', 'EP', 3],
    ['so, loved', 'EP', 4],
    ['d so lo', 'EP', 3],
    ['God’s love', 'EP', 1],
    ['in the beginning', 'EP', 0],
    ["l'Éternel – di", 'EP', 1],
    ['ibo так', 'EP', 0],
    ['ибо ТАК', 'EP', 1],
    ['schoner', '', 1],
    ['SCHÖNER', '', 1],
    ['so loved', 'E', 4],
    ['בְּרֵאשִׁית', '', 1],
    ['בָּרָא אֱלֹהִים', 'E', 1],
    ['בָּרָא אֱלֹהִים', 'EP', 0],
    ['العُسرِ', '', 0],
    ['مَعَ الْعُسْرَ', 'E', 1],
    ['जगत परमेश्वर', '', 1],
    ['crowded do', 'EP', 1],
    ['100% _', 'P', 0],
    ['?!', 'EP', 0],
  ])('%j with "%s" finds what is marked: %i', (typed, letters, count) => {
    const flags = new Set([...letters, 'A'] as SearchFlag[]);
    const conditions = searchConditions(typed, flags);
    const found = conditions.length
      ? db
          .prepare(`SELECT text FROM texts WHERE ${conditions.map(([sql]) => sql).join(' AND ')}`)
          .pluck()
          .all(...conditions.flatMap(([, params]) => params))
      : [];
    const pattern = hitPattern(typed, flags);
    expect(found).toEqual(pattern ? texts.filter((text) => text.search(pattern) >= 0) : []);
    expect(found.length).toBe(count);
  });
});
