import { decoded } from './character-references';
import { isTag, markupParts, type Stretch, withMarks } from './mark-text';

/**
 * "E": the exact phrase. "P": parts of words too. "A": accents don't count; nobody chooses that, some full-text tables are
 * made so, and then hits are marked the same way.
 */
export type SearchFlag = 'E' | 'P' | 'A';
export type SearchFlags = ReadonlySet<SearchFlag>;

const wordCharacter = '\\p{L}\\p{M}\\p{N}';
const typographicApostrophes = '\u201b\u2018\u2019\u2032\u2035\u02bc\u00b4';
export const apostrophes = `'\`${typographicApostrophes}`;
const quotationMarks = '"\u201c\u201d\u201f\u2033\u2036';
const dashes = '\\-\u2010\u2011\u2012\u2013\u2014\u2015';

/** What the user typed, as it is shown and stored. */
export const searchText = (typed: string): string =>
  typed
    .trim()
    .replace(new RegExp(`[${typographicApostrophes}]`, 'g'), "'")
    .replace(new RegExp(`[${quotationMarks}]`, 'g'), '"');

/** Signs of their own behind a letter: accents, the vowels and endings of Korean syllables, the voicing of Japanese ones. */
const signsBehind = '\\u0300-\\u036f\\u1160-\\u11ff\\u3099\\u309a';

/** Some programs copy a letter in such pieces, where texts have one character. */
export const composed = (text: string): string =>
  text.replace(new RegExp(`\\p{L}[${signsBehind}]+`, 'gu'), (letter) => letter.normalize('NFC'));

export const searchWords = (text: string): string[] =>
  composed(text).match(new RegExp(`[${wordCharacter}]+`, 'gu')) ?? [];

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

const phrasePart = new RegExp(
  `[${wordCharacter}]+|(?<=[${wordCharacter}])[${apostrophes}](?=[${wordCharacter}])`,
  'gu',
);

/** The words of a phrase, and as items of their own the apostrophes that join two of them, as in "God's". */
export const phraseParts = (text: string): string[] =>
  (composed(text).match(phrasePart) ?? []).map((part) => (apostrophes.includes(part) ? "'" : part));

/** Matches whole hits in plain text; nothing when there is no word to mark. */
export function hitPattern(text: string, flags: SearchFlags): RegExp | undefined {
  const letter = flags.has('A') ? inAnyAccent : inPiecesToo;
  const source = flags.has('P') ? partPattern : (phrase: string) => indexedPattern(phrase, letter);
  const phrases = flags.has('E') ? [text] : soughtWords(text).sort((a, b) => b.length - a.length);
  const hits = new Set(phrases.map(source).filter(Boolean));
  return hits.size ? new RegExp([...hits].join('|'), 'giu') : undefined;
}

/** In parts of words "God's" must not be found in "God said". */
function partPattern(phrase: string): string {
  const parts = phraseParts(phrase);
  return parts
    .map((part, at) => {
      if (part === "'") return `[${apostrophes}]`;
      return (at && parts[at - 1] !== "'" ? `[^${wordCharacter}]+` : '') + inPiecesToo(part);
    })
    .join('');
}

/**
 * What a full-text table keeps of a text. The signs that Hebrew, Arabic and Hindi have for vowels only part words for it, so
 * it finds a word with other ones too.
 */
const indexed = '\\p{L}\\p{N}\\u0300-\\u036f';

function indexedPattern(phrase: string, source: (word: string) => string): string {
  const words = composed(phrase).match(new RegExp(`[${indexed}]+`, 'gu')) ?? [];
  const pattern = words.map(source).join(`[^${indexed}]+`);
  return pattern && `(?<![${indexed}])${pattern}(?![${indexed}])\\p{M}*`;
}

/** Also as some programs write it, see `composed`. */
function inPiecesToo(word: string): string {
  const forms = Array.from(word, (letter) => {
    const pieces = letter.normalize('NFD');
    return pieces !== letter && composed(pieces) === letter ? `(?:${letter}|${pieces})` : letter;
  });
  return forms.join('');
}

/** Each letter's forms with accents, as full-text tables know them. */
let accented: Map<string, string> | undefined;

function accentedForms(): Map<string, string> {
  const forms = new Map<string, string>();
  const codes = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, at) => first + at);
  for (const code of [...codes(0xc0, 0x24f), ...codes(0x1e00, 0x1eff)]) {
    const character = String.fromCharCode(code);
    const letter = character.normalize('NFD')[0].toLowerCase();
    if (letter !== character.toLowerCase()) forms.set(letter, (forms.get(letter) ?? '') + character);
  }
  return forms;
}

/** Accents are ignored on Latin letters only, and wherever they are signs of their own. */
function inAnyAccent(word: string): string {
  accented ??= accentedForms();
  const sources = Array.from(word.replace(/[\u0300-\u036f]/g, ''), (letter) => {
    const plain = letter.normalize('NFD')[0];
    const forms = accented!.get(plain.toLowerCase());
    return `${forms ? `[${plain}${forms}]` : inPiecesToo(letter)}[\\u0300-\\u036f]*`;
  });
  return sources.join('');
}

/**
 * Matches what was typed literally, in titles and lists, blanks at its ends included. Every kind of dash, apostrophe or
 * quotation mark matches its like.
 */
export function filterPattern(text: string): RegExp {
  const likes = [apostrophes, quotationMarks, dashes].map((kind) => `[${kind}]`);
  const source = Array.from(composed(text), (character) => {
    const like = likes.find((kind) => new RegExp(kind, 'u').test(character));
    return like ?? character.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&');
  });
  return new RegExp(source.join(''), 'giu');
}

/** Elements whose text belongs to no sentence: numbers of verses and paragraphs, and footnotes. */
const hiddenTag = /^<(\/?)(?:pn|[sf])[\s>]/i;
const lineTag = /^<\/?(p|br|div)[\s/>]/i;

/** Marks the hits in the text as it is shown, in one pass. A mark closes before a tag and opens again behind it. */
export function markHits(html: string, hit: RegExp | undefined): string {
  if (!hit) return html;
  if (!/[<&]/.test(html)) return html.replace(hit, '<hl-s>$&</hl-s>');
  const parts = markupParts(html);
  const marks = hitsAmong(parts, hit).map((stretch) => ({ ...stretch, tag: 'hl-s' }));
  return marks.length ? withMarks(parts, marks) : html;
}

/** The flags with which a text is marked as the search has found it. */
export const flagsOfMarks = (flags: SearchFlags, accentsCount?: boolean): SearchFlag[] =>
  accentsCount ? [...flags] : [...flags, 'A'];

/** Where the hits stand in the text between the tags. */
export const findHits = (html: string, hit: RegExp): Stretch[] => hitsAmong(markupParts(html), hit);

function hitsAmong(parts: string[], hit: RegExp): Stretch[] {
  const { text, positions } = shownText(parts);
  return Array.from(text.matchAll(hit), ({ 0: found, index }) => ({
    start: positions[index],
    end: positions[index + found.length - 1] + 1,
  }));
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
    if (!hidden) show(part.length > 1 ? decoded(part)[0] : part);
    position++;
  }
  return { text: text.join(''), positions };
}
