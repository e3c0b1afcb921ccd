/** Lets the screen draw and react amid a long work. A timer would wait 4 ms and more each time. */
export const pause = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });

/** Sorted or merged at a time: a few milliseconds. */
const step = 10_000;

/** A sorted copy, made with pauses. What is equal keeps its order; long stretches that are in order are only merged. */
export async function sortedInSteps<T>(items: readonly T[], compare: (a: T, b: T) => number): Promise<T[]> {
  let runs: T[][] = [];
  for (let at = 0; at < items.length; at += step) {
    if (at) await pause();
    runs.push(items.slice(at, at + step).sort(compare));
  }
  while (runs.length > 1) {
    const merged: T[][] = [];
    for (let at = 0; at < runs.length; at += 2) merged.push(await merge(runs[at], runs[at + 1] ?? [], compare));
    runs = merged;
  }
  return runs[0] ?? [];
}

async function merge<T>(one: T[], other: T[], compare: (a: T, b: T) => number): Promise<T[]> {
  if (!other.length || compare(one.at(-1)!, other[0]) <= 0) return one.concat(other);
  const merged: T[] = [];
  let next = 0;
  for (const item of one) {
    while (next < other.length && compare(item, other[next]) > 0) {
      merged.push(other[next++]);
      if (merged.length % step === 0) await pause();
    }
    merged.push(item);
    if (merged.length % step === 0) await pause();
  }
  return merged.concat(other.slice(next));
}
