import { decoded } from '../../services/character-references';
import type { NewNote } from './note';
import { tag } from './plain-text';
import { inTodaysForm, type NoteHtml } from './quotations';

const tags = new RegExp(`(${tag.source})`, 'gi');
/** Stands where a format ends and no other one begins. */
const plain = String.fromCodePoint(0xf0000);
const quotation = /^q-[bmksp]$/;
const block = /^(?:div|p|h1|qr|li|td|tr|table|tbody|ul|ol|blockquote|q-[bmksp])$/;

interface Tag {
  name: string;
  closing: boolean;
  /** What it says of the text in it, in characters that no text has; nothing when it only divides it. */
  format: string;
}

function tagOf(markup: string): Tag {
  const [, slash, name] = /^<(\/?)([\w-]*)/.exec(markup.toLowerCase())!;
  const format = /^<(?:div|p)>$/.test(markup) ? '' : decoded(markup);
  return {
    name,
    closing: slash !== '',
    format: format.replace(/[^]/g, (character) => String.fromCodePoint(0xf0000 + character.charCodeAt(0))),
  };
}

/**
 * What the user has written and formatted, line by line, in whichever markup an editor has put it. Where he was in it is
 * no part of that, nor are the blank lines that editors put beside quotations.
 */
function linesOf(html: NoteHtml): string[] {
  const lines: string[] = [];
  const open: Tag[] = [];
  let formats: string | undefined = '';
  let [line, before, quoted] = ['', '', true];
  const end = () => {
    if (line || !quoted) lines.push(line);
    if (line) quoted = open.some(({ name }) => quotation.test(name));
    [line, before] = ['', ''];
  };
  for (const [i, piece] of inTodaysForm(html).split(tags).entries()) {
    if (i % 2) {
      const found = tagOf(piece);
      const { name, closing } = found;
      if (name === 'br' || (line && block.test(name))) end();
      if (name === 'br') continue;
      if (quotation.test(name)) while (lines.at(-1) === '') lines.pop();
      const last = closing ? open.findLastIndex((tag) => tag.name === name) : -1;
      if (last >= 0) open.splice(last, 1);
      else if (!closing && name) open.push(found);
      formats = undefined;
    } else if (piece) {
      formats ??= [...new Set(open.map(({ format }) => format))].sort().join('');
      line += (formats === before ? '' : formats || plain) + decoded(piece);
      before = formats;
    }
  }
  end();
  return lines;
}

type Written = Omit<NewNote, 'scroll'>;

/** Odd ones have no markup, and some not even a text. */
const written = ({ html, text }: Partial<Written>): string[] => linesOf(html || text || '');

/** Who only looks into a note leaves it the same. */
export const isSameNote = (one: Written, other: Written): boolean =>
  one.category === other.category &&
  one.title === other.title &&
  written(one).join('\n').trim() === written(other).join('\n').trim();

/** Of several notes with one title all but one have numbers behind it, which can be others on each device. */
const isNumbered = (title: string, plain: string): boolean =>
  title.startsWith(plain) && /^( \d+)*$/.test(title.slice(plain.length));

/** Between letters there is no end of a word. */
const isInWord = (text: string, place: number): boolean =>
  /^[\p{L}\p{M}\p{N}]{2}$/u.test(text.slice(Math.max(place - 1, 0), place + 1));

/**
 * Whether nothing of the other note is lost when only this one is left: all its lines stand here, in their order. Some of
 * them may go on.
 */
export function holdsNote(note: Written, other: Written): boolean {
  if (!isNumbered(note.title, other.title) && !isNumbered(other.title, note.title)) return false;
  const text = written(note).join('\n');
  let end = 0;
  return written(other).every((line) => {
    const sought = line.trim();
    let start = text.indexOf(sought, end);
    while (start >= 0 && (isInWord(text, start) || isInWord(text, start + sought.length))) {
      start = text.indexOf(sought, start + 1);
    }
    end = start + sought.length;
    return start >= 0;
  });
}
