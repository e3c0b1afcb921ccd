import { decoded } from '../../services/character-references';
import { asMarkup } from '../../services/mark-text';
import type { NewNote } from './note';
import { tag } from './plain-text';
import { inTodaysForm, type NoteHtml } from './quotations';

const tags = new RegExp(`(${tag.source})`, 'gi');
const block = /^(?:br|div|p|h1|qr|li|td|tr|table|tbody|ul|ol|blockquote|q-[bmksp])$/;

/** In characters that no text has. */
const apart = (markup: string): string =>
  decoded(markup).replace(/[^]/g, (character) => String.fromCodePoint(0xf0000 + character.charCodeAt(0)));
/** Stands where a format ends and no other one begins. */
const plain = apart(' ');

/** What the user has written and formatted, in whichever markup an editor has put it: the lines that aren't blank. */
function linesOf(html: NoteHtml): string[] {
  const lines: string[] = [];
  const open: { name: string; format: string }[] = [];
  let [line, before] = ['', ''];
  const end = () => {
    if (line.trim()) lines.push(line.trim());
    [line, before] = ['', ''];
  };
  for (const [i, piece] of inTodaysForm(html).split(tags).entries()) {
    if (i % 2) {
      const [, closing, name] = /^<(\/?)([\w-]*)/.exec(piece.toLowerCase())!;
      if (block.test(name)) end();
      const last = open.findLastIndex((tag) => tag.name === name);
      if (closing && last >= 0) open.splice(last, 1);
      // Some only divide the text.
      const format = /^<(?:div|p)>$/.test(piece) ? '' : apart(piece);
      if (!closing && name && name !== 'br') open.push({ name, format });
    } else if (piece) {
      const formats = [...new Set(open.map(({ format }) => format))].sort().join('');
      line += (formats === before ? '' : formats || plain) + decoded(piece);
      before = formats;
    }
  }
  end();
  return lines;
}

type Written = Omit<NewNote, 'scroll'>;

/** Odd ones have no markup, and some not even a text. */
const written = ({ html, text }: Partial<Written>): string[] => linesOf(html || asMarkup(text ?? ''));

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
  return written(other).every((sought) => {
    let start = text.indexOf(sought, end);
    while (start >= 0 && (isInWord(text, start) || isInWord(text, start + sought.length))) {
      start = text.indexOf(sought, start + 1);
    }
    end = start + sought.length;
    return start >= 0;
  });
}
