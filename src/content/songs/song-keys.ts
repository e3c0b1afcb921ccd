import { compareCodes } from '../entries/entry-service';

/** A letter, flat, sharp or natural, major or minor, and whatever tells it from another way to sing in that key. */
const keyForm = /^([A-H])([b#]?)(m?)(?:-.*)?$/;
const accidentals = ['b', '', '#'];

/** From Ab up to H, each minor behind its major. */
export function compareKeys(a: string, b: string): number {
  const [, letterA, accidentalA, minorA] = keyForm.exec(a) ?? [];
  const [, letterB, accidentalB, minorB] = keyForm.exec(b) ?? [];
  if (letterA === undefined || letterA !== letterB) return compareCodes(a, b);
  return (
    accidentals.indexOf(accidentalA) - accidentals.indexOf(accidentalB) ||
    minorA.length - minorB.length ||
    compareCodes(a, b)
  );
}
