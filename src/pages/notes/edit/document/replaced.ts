import type { Transaction } from 'prosemirror-state';

/** A part of a text that was replaced: where it stood before, and where stands now what took its place. */
export interface Replaced {
  from: number;
  to: number;
  start: number;
  end: number;
}

/** What a transaction has replaced, in the order of the text. What stands between two parts is as it was. */
export function replacedParts(tr: Transaction): Replaced[] {
  const all: Replaced[] = [];
  tr.steps.forEach((step, index) => {
    const back = tr.mapping.slice(0, index).invert();
    const on = tr.mapping.slice(index + 1);
    step.getMap().forEach((from, to, start, end) => {
      all.push({ from: back.map(from, -1), to: back.map(to, 1), start: on.map(start, -1), end: on.map(end, 1) });
    });
  });
  all.sort((one, other) => one.from - other.from || one.start - other.start);
  const parts: Replaced[] = [];
  for (const part of all) {
    const last = parts.at(-1);
    if (!last || part.from > last.to) parts.push(part);
    else Object.assign(last, { to: Math.max(last.to, part.to), end: Math.max(last.end, part.end) });
  }
  return parts;
}
