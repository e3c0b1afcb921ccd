import { fileURLToPath } from 'node:url';
import { readLines } from '../source-text';

export const tunesSource = fileURLToPath(new URL('tunes.txt', import.meta.url));

export interface Note {
  /** Step of the scale, counted from the keynote as 0; below it from -1. */
  step: number;
  beats: number;
}

/** One for each line of a verse; a bar line stands between the notes. */
export type TuneLine = (Note | '|')[];

const lengths: Record<string, number> = { '': 1, h: 2, d: 3, w: 4 };

/**
 * A tune is written in steps of its scale from 1 to 7, with "," for the octave below and "'" for the one above. A letter
 * makes a note longer: "h" for two beats, "d" for three, "w" for four.
 */
export function readTune(name: string): TuneLine[] {
  const line = readLines(tunesSource, 1).find((line) => line.startsWith(`${name} `));
  if (!line) throw new Error(`There is no tune "${name}"`);
  return line
    .slice(name.length + 1)
    .split(' / ')
    .map((part) => part.trim().split(' ').map(readNote));
}

function readNote(text: string): Note | '|' {
  if (text === '|') return text;
  const [, number, octave, length] = /^([1-7])([,']?)([hdw]?)$/.exec(text)!;
  return { step: Number(number) - 1 + (octave === "'" ? 7 : octave ? -7 : 0), beats: lengths[length] };
}
