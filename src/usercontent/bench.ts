import { localDateString } from '../services/time';
import { categoryKeys } from '../services/content-address';
import type { HighlightsService } from './highlights';

export interface BenchRow {
  name: string;
  /** The same with 100 records. */
  floor: number;
  value: number;
  unit: 'ms';
}

const markup = `<hl-0>${'In the beginning was the Word, and the Word was with God. '.repeat(4)}</hl-0>`;
const chapterSize = 20;

/** Highlight number n: twenty in a chapter, one every quarter of an hour up to now. */
function highlight(n: number) {
  const chapter = Math.floor(n / chapterSize);
  const timestamp = Date.now() / 1000 - n * 900;
  return {
    moduleId: 1 + Math.floor(chapter / 1000),
    bookNumber: 1 + Math.floor((chapter % 1000) / 50),
    chapterNumber: 1 + (chapter % 50),
    verseNumber: 1 + (n % chapterSize),
    text: markup,
    indexes: [0],
    deleted: 0,
    timestamp,
    date: localDateString(timestamp),
  };
}

/** Writes into the store itself: a call of the service for each would take minutes. */
async function fill(service: HighlightsService, from: number, to: number): Promise<void> {
  const records = Array.from({ length: to - from }, (_, i) => highlight(from + i));
  const columns = 'module, book, chapter, verse, text, indexes, deleted, timestamp, date';
  await service.platformCheck<unknown>(
    (db) =>
      db.transaction((step) =>
        step.batch(
          records.map(({ indexes, ...record }) => {
            const [module, book, chapter, verse, text, ...times] = Object.values(record);
            return [
              `INSERT INTO highlights_bible (${columns}) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
              [module, book, chapter, verse, text, JSON.stringify(indexes), ...times],
            ];
          }),
        ),
      ),
    async (db) => {
      const transaction = db.transaction('bible', 'readwrite');
      await Promise.all([...records.map((record) => transaction.store.put(record)), transaction.done]);
    },
  );
}

/** The middle of several runs, in milliseconds. */
async function measured(runs: number, work: (run: number) => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    const start = performance.now();
    await work(run);
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[Math.floor(runs / 2)];
}

async function figures(service: HighlightsService): Promise<Record<string, number>> {
  const all = new Set(categoryKeys);
  await service.platformCheck();
  // Nobody gets to a list sooner.
  await new Promise((later) => setTimeout(later, 2000));
  return {
    'first page of the highlights list': await measured(1, async () => {
      await service.getCategories();
      const [[last, first]] = await service.getDates(all, -1);
      await service.getListing(all, first, last);
    }),
    'save a highlight': await measured(25, (run) =>
      service.addHighlight('bible', 1, { bookNumber: 66, chapterNumber: 1, verseNumber: run }, markup, [0]),
    ),
    "a chapter's highlights": await measured(25, () => service.getBibleHighlights(1, 1, 2)),
  };
}

/** What a reader of many years waits for after a start of the app. The store must be empty; it is full afterwards. */
export async function benchHighlights(start: () => HighlightsService): Promise<BenchRow[]> {
  await fill(start(), 0, 100);
  const few = await figures(start());
  for (let n = 100; n < 100_000; n += 4995) await fill(start(), n, n + 4995);
  const many = await figures(start());
  return Object.entries(many).map(([name, value]) => ({ name, floor: few[name], value, unit: 'ms' }));
}
