import { decoded } from '../services/character-references';

/** A line or a footnote begins or ends, and with it a word. */
const wordEnd = /<\/?(?:br|p|div|f|s)\b[^>]*>/gi;

/** What a full-text table holds of a text: the words without tags, and the same in lower case. */
export function searchableText(markup: string): { text: string; lower: string } {
  const words = markup.replace(wordEnd, ' ').replace(/<[^>]*>/g, '');
  // Hits are shown as markup, where these two would begin and end a tag.
  const text = words.replace(/&(?!lt;|gt;)#?\w+;/gi, decoded);
  return { text, lower: text.toLowerCase() };
}
