import { readFileSync } from 'node:fs';

/** Samples are published in one of two editions, so that an update can be tried again and again. */
export type Edition = 1 | 2;

/** The lines of a source file. Those that begin with "1> " or "2> " belong to that edition only. */
export function readLines(file: string, edition: Edition): string[] {
  return readFileSync(file, 'utf8')
    .split('\n')
    .flatMap((line) => {
      const [mark, own] = /^([12])>/.exec(line) ?? [''];
      return own && Number(own) !== edition ? [] : line.slice(mark.length).trim();
    });
}

/** A sermon, song or poem in a source file. */
export interface SourceEntry {
  /** Behind "== ". */
  heading: string;
  /** Lines such as "place: Millbrook", up to the first empty one. */
  fields: Record<string, string>;
  /** All others that aren't empty. */
  lines: string[];
}

export function readEntries(file: string, edition: Edition): SourceEntry[] {
  const entries: SourceEntry[] = [];
  let inFields = false;
  for (const line of readLines(file, edition)) {
    const entry = entries.at(-1)!;
    if (line.startsWith('== ')) {
      entries.push({ heading: line.slice(3), fields: {}, lines: [] });
      inFields = true;
    } else if (!line) {
      inFields = false;
    } else if (inFields) {
      const [, name, value] = /^(\w+): (.+)$/.exec(line)!;
      entry.fields[name] = value;
    } else {
      entry.lines.push(line);
    }
  }
  return entries;
}
