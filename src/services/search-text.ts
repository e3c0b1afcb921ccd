import { isTag, markupParts, withMarks } from './mark-text';

/** "E": the exact phrase. "P": parts of words too. */
export type SearchFlag = 'E' | 'P';
export type SearchFlags = ReadonlySet<SearchFlag>;

const wordCharacter = '\\p{L}\\p{M}\\p{N}';
const apostrophes = "'\u201b\u2018\u2019\u2032\u2035";
const quotationMarks = '"\u201c\u201d\u201f\u2033\u2036';
const dashes = '\\-\u2010\u2011\u2012\u2013\u2014\u2015';

/** What the user typed, as it is shown and stored. */
export const searchText = (typed: string): string =>
  typed
    .trim()
    .replace(new RegExp(`[${apostrophes}]`, 'g'), "'")
    .replace(new RegExp(`[${quotationMarks}]`, 'g'), '"');

export const searchWords = (text: string): string[] => text.match(new RegExp(`[${wordCharacter}]+`, 'gu')) ?? [];

/** Three characters are enough; a sign such as the one of "a?" counts twice. */
export function isSearchable(text: string): boolean {
  const signs = text.match(/[-[\]/{}()*+?.\\^$|]/g) ?? [];
  return text.length + signs.length > 2 && searchWords(text).length > 0;
}

/** The words that a search without the exact phrase looks for: of "God's love" the "s" is none. */
export function soughtWords(text: string): string[] {
  const words = searchWords(text);
  const s = words.indexOf('s');
  return s >= 0 && words.length > 1 ? words.toSpliced(s, 1) : words;
}

/** The query for a full-text table, to be bound; nothing when the text holds no word. */
export function fulltextQuery(text: string, flags: SearchFlags): string | undefined {
  const quoted = (words: string) => `"${words}"`;
  const words = flags.has('E') ? [searchWords(text).join(' ')] : soughtWords(text);
  return words.some(Boolean) ? words.map(quoted).join(' ') : undefined;
}

/** What a search for parts of words looks for in a lower-case text, each to be found; to be bound to LIKE. */
export function partPatterns(text: string, flags: SearchFlags): string[] {
  // Texts have their apostrophes, quotation marks and dashes in many forms.
  const phrase = text.trim().replace(new RegExp(`[${apostrophes}${quotationMarks}${dashes}]`, 'g'), '_');
  const parts = flags.has('E') ? [phrase.replace(/\s+/g, ' ')] : soughtWords(text);
  return searchWords(text).length ? parts.map((part) => `%${part.toLowerCase()}%`) : [];
}

/** Matches whole hits in plain text; nothing when there is no word to mark. */
export function hitPattern(text: string, flags: SearchFlags): RegExp | undefined {
  const words = flags.has('E') ? searchWords(text) : soughtWords(text);
  if (!words.length) return undefined;
  const hit = flags.has('E')
    ? words.join(`[^${wordCharacter}]+`)
    : [...new Set(words)].sort((a, b) => b.length - a.length).join('|');
  return new RegExp(flags.has('P') ? hit : `(?<![${wordCharacter}])(?:${hit})(?![${wordCharacter}])`, 'giu');
}

/**
 * Matches what was typed literally, in titles and lists, blanks at its ends included. Every kind of dash, apostrophe or
 * quotation mark matches its like.
 */
export function filterPattern(text: string): RegExp {
  const likes = [apostrophes, quotationMarks, dashes].map((kind) => `[${kind}]`);
  const source = Array.from(text, (character) => {
    const like = likes.find((kind) => new RegExp(kind, 'u').test(character));
    return like ?? character.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&');
  });
  return new RegExp(source.join(''), 'giu');
}

/** Elements whose text isn't shown: verse numbers inside a text, and footnotes. */
const hiddenTag = /^<(\/?)[sf][\s>]/i;
const lineTag = /^<\/?(p|br|div)[\s/>]/i;
const references: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>', '&quot;': '"', '&nbsp;': ' ' };

/** Marks the hits in the text as it is shown, in one pass. A mark closes before a tag and opens again behind it. */
export function markHits(html: string, hit: RegExp | undefined): string {
  if (!hit) return html;
  if (!/[<&]/.test(html)) return html.replace(hit, '<hl-s>$&</hl-s>');
  const parts = markupParts(html);
  const { text, positions } = shownText(parts);
  const marks = Array.from(text.matchAll(hit), ({ 0: found, index }) => ({
    start: positions[index],
    end: positions[index + found.length - 1] + 1,
    tag: 'hl-s',
  }));
  return marks.length ? withMarks(parts, marks) : html;
}

/** The text that the reader sees, and where each of its characters stands among those of the markup. */
function shownText(parts: string[]): { text: string; positions: number[] } {
  const text: string[] = [];
  const positions: number[] = [];
  let position = 0;
  let hidden = 0;
  const show = (character: string) => {
    text.push(character);
    positions.push(position);
  };
  for (const part of parts) {
    if (isTag(part)) {
      const [, closing] = hiddenTag.exec(part) ?? [];
      if (closing !== undefined) hidden += closing ? -1 : 1;
      // No word goes on in the next line.
      else if (lineTag.test(part)) show('\n');
      continue;
    }
    if (!hidden) show(part.length > 1 ? (references[part] ?? '\ufffc') : part);
    position++;
  }
  return { text: text.join(''), positions };
}
