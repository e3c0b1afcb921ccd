/** Characters that a preview keeps on each side of the first hit. */
const kept = 50;
const mark = '<hl-s>';
const endMark = '</hl-s>';
const lineBreak = /[\n\r\u2028\u2029]/;

/** Tags other than hit marks, and character references: each stays whole. */
const whole = /<(?!\/?hl-s>)\/?[a-z][^>]*>|&#?\w+;|[\ue000-\uf8ff]/gi;
/** Stand for them while the text is cut, and for the text's own characters of this area, such as the bullets of some programs. */
const firstStandIn = 0xe000;
const standIns = /[\ue000-\uf8ff]/g;

/** A long text of which only the surroundings of its first hit are left. No cut reaches over a line break. */
export function ellipseText(html: string, before = kept): string {
  const wholes: string[] = [];
  const text = html.replace(whole, (part) => String.fromCharCode(firstStandIn + wholes.push(part) - 1));
  return shortEnd(shortStart(text, before)).replace(standIns, (one) => wholes[one.charCodeAt(0) - firstStandIn]);
}

function shortStart(text: string, before: number): string {
  const first = text.indexOf(mark);
  const at = text.indexOf(mark, before);
  if (at < 0 || at - before > first || lineBreak.test(text.slice(0, at))) return text;
  return `...${text.slice(at - before)}`;
}

function shortEnd(text: string): string {
  for (let at = text.indexOf(endMark); at >= 0; at = text.indexOf(endMark, at + 1)) {
    const end = at + endMark.length;
    if (lineBreak.test(text.slice(end))) continue;
    if (text.length - end < kept) return text;
    return `${text.slice(0, end)}${closed(text.slice(end, end + kept))}...`;
  }
  return text;
}

/** A mark that the cut has broken is left out, or closed. */
function closed(piece: string): string {
  const text = piece.replace(/<(?:h(?:l(?:-s?)?)?)?$/, '');
  if (text.lastIndexOf(mark) <= text.lastIndexOf(endMark)) return text;
  return text.replace(/<(?:\/(?:h(?:l(?:-s?)?)?)?)?$/, '') + endMark;
}
