import { apostrophes, fulltextQuery, phraseParts, type SearchFlags, searchWords, soughtWords } from './search-text';

/** An SQL condition with its parameters. */
export type Condition = [sql: string, params: unknown[]];

/**
 * What a search asks of the rows of a full-text table: `text` holds the words, `lower` the same in lower case. No condition
 * when the text holds no word.
 */
export function searchConditions(text: string, flags: SearchFlags): Condition[] {
  if (!flags.has('P')) {
    const query = fulltextQuery(text, flags);
    return query === undefined ? [] : [['text MATCH ?', [query]]];
  }
  const within = (words: string) => `%${words.toLowerCase()}%`;
  const words = searchWords(text);
  if (!flags.has('E') || words.length < 2) {
    return (flags.has('E') ? words : soughtWords(text)).map((word) => ['lower LIKE ?', [within(word)]]);
  }
  const phrase = phraseParts(text);
  const joined = phrase.includes("'");
  const written = phrase.join(' ').replaceAll(" ' ", "'");
  return [
    // The index finds the words behind the first one, which may begin inside a word.
    ['text MATCH ?', [`"${words.slice(1).join(' ')}"*`]],
    // Leaves less to the last condition, which takes ten times as long.
    ['lower LIKE ?', [within(words.join('%'))]],
    [`${withSingleBlanks(joined)} LIKE ?`, [within(written)]],
  ];
}

/** What stands between words. `$` ends the lines of songs. */
const signs = [
  ...'$&%+=¡¿§¶†,.;:!?"()[]{}/*-_\u2010\u2011\u2012\u2013\u2014\u2015\u2026\u201c\u201d\u201e\u201f\u2033\u2036«»‹›\u00a0\t\n\r',
];

/** The lower-case text with one blank for whatever stands between two words, save the apostrophes within a word. */
function withSingleBlanks(apostrophesKept: boolean): string {
  const replaced = (text: string, sign: string, by: string) => `replace(${text}, '${sign}', '${by}')`;
  let text = 'lower';
  for (const sign of apostrophes.replace("'", '')) text = replaced(text, sign, "''");
  for (const sign of apostrophesKept ? signs : [...signs, "''"]) text = replaced(text, sign, ' ');
  if (apostrophesKept) text = replaced(replaced(text, " ''", ' '), "'' ", ' ');
  // Of a run of blanks one is left.
  return replaced(replaced(replaced(text, ' ', '<>'), '><', ''), '<>', ' ');
}
