/** What a figure may come to. */
export interface Aim {
  text: string;
  limit(floor: number): number;
}

/** One row of the table. */
export interface Figure {
  what: string;
  /** Without one it is milliseconds. */
  unit?: 'ms' | 'kB' | 'count';
  /** The bare thing without the app, measured in the same run, so that the aim holds on any machine. */
  floor?: number;
  ours: number;
  aim: Aim;
}

export const atMost = (limit: number): Aim => ({ text: `at most ${limit}`, limit: () => limit });
export const times = (factor: number): Aim => ({ text: `${factor} times`, limit: (floor) => factor * floor });
export const more = (by: number): Aim => ({ text: `${by} more`, limit: (floor) => floor + by });
export const timesOrMore = (factor: number, by: number): Aim => ({
  text: `${factor} times or ${by} more`,
  limit: (floor) => Math.max(factor * floor, floor + by),
});

export const median = (values: number[]): number => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

export async function repeated(times: number, measure: (time: number) => Promise<number>): Promise<number> {
  const values: number[] = [];
  for (let time = 0; time < times; time++) values.push(await measure(time));
  return median(values);
}

/** Takes turns, so that whatever else the machine does slows down both. */
export async function compared(
  times: number,
  measureFloor: () => Promise<number>,
  measureOurs: () => Promise<number>,
): Promise<{ floor: number; ours: number }> {
  const floor: number[] = [];
  const ours: number[] = [];
  for (let time = 0; time < times; time++) {
    floor.push(await measureFloor());
    ours.push(await measureOurs());
  }
  return { floor: median(floor), ours: median(ours) };
}
