import { highlightColours } from '../../../services/highlight-colours';
import { asMarkup, type CleanMarkup } from '../../../services/mark-text';

const borders: Record<string, string> = { b: '#D07034', m: '#CEB710', k: '#5EBF8E', s: '#41A9DE', p: '#9E64C4' };

const colourOf = (code: number) => highlightColours.find((colour) => colour.code === code)?.exported;

/** Each line has the direction of its own language, and no word is wider than the page. */
const lines = '<style>body,h1,p,div,blockquote,li,td{unicode-bidi:plaintext;overflow-wrap:anywhere}</style>';

/** A page of its own, which any browser or word processor shows as the note looks here. */
export function exportedPage(title: string, note: CleanMarkup): string {
  const body = note
    .replace(/<span id="(?:noteCaret|selectionStart|selectionEnd)"><\/span>/g, '')
    .replace(/<q-([bmksp])(?:"[^"]*"|[^">])*>/g, (_all, letter: string) => {
      return `<blockquote style="margin-left:0;border-left:5px solid ${borders[letter]};padding-left:15px">`;
    })
    .replace(/<\/q-[bmksp]>/g, '</blockquote>')
    .replace(/<(\/?)qr>/g, '<$1i>')
    .replace(/<qv>[\s\S]+?<\/qv>/g, '')
    .replace(/<pn>([\s\S]+?)<\/pn>/g, '<b>$1</b>')
    .replace(/<c>([\s\S]+?)<\/c>/g, '($1)')
    .replace(/<hl-(\d+)>/g, (_all, code: string) => `<span style="background:${colourOf(Number(code))}">`)
    .replace(/<\/hl-\d+>/g, '</span>');
  return `<!DOCTYPE html><html><head><meta charset="utf-8"><title>${asMarkup(title)}</title>${lines}</head><body>${body}</body></html>`;
}

/** A title as the name of a file, on every system; nothing that leads into another folder is left. */
export function fileName(title: string, untitled: string): string {
  const name = title.replace(/[/\\:*?"<>|\u0000-\u001f\u007f]/g, '-').trim();
  // Systems take at most 255 bytes.
  return Array.from(name).slice(0, 60).join('') || untitled;
}
