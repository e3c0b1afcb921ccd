import type { SqliteConnection } from '../../../src/platform/databases';

/** In ms, of several rounds. */
export async function middleTime(work: (round: number) => Promise<unknown>, rounds = 7): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    await work(round);
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[Math.floor(rounds / 2)];
}

/** What the bare statement takes in Node, and a page with all that lies between. */
export async function timePerRow(db: SqliteConnection): Promise<number> {
  const queries = 50;
  const time = await middleTime(async () => {
    for (let query = 0; query < queries; query++) await db.all('SELECT id, text FROM verses WHERE id = ?', [1]);
  }, 40);
  return time / queries;
}

/** The longest time in ms for which the work keeps the screen from moving; browsers tell of those over 50. */
export async function longestTask(work: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  const observer = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
  });
  observer.observe({ type: 'longtask' });
  await work();
  // The browser tells of a task after its end.
  await new Promise((resolve) => setTimeout(resolve, 100));
  observer.disconnect();
  return longest;
}
