import { localDateString } from '../../../src/services/time';
import { categoryKeys } from '../../../src/services/content-address';
import type { HighlightsService } from '../../../src/usercontent/highlights';
import { middleTime } from './work-times';

const markup = `<hl-0>${'In the beginning was the Word, and the Word was with God. '.repeat(4)}</hl-0>`;
const chapterSize = 20;

const quarter = 900; // seconds

/** Highlight number n: twenty in a chapter, one every quarter of an hour up to now. */
function highlight(n: number, timestamp = Date.now() / 1000 - n * quarter) {
  const chapter = Math.floor(n / chapterSize);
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
async function fill(service: HighlightsService, from: number, to: number, timestamp?: number): Promise<void> {
  const records = Array.from({ length: to - from }, (_, i) => highlight(from + i, timestamp));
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

export interface HighlightTimes {
  list: number;
  save: number;
  chapter: number;
  day: number;
}

async function times(service: HighlightsService): Promise<HighlightTimes> {
  const all = new Set(categoryKeys);
  await service.platformCheck();
  // Nobody gets to a list sooner.
  await new Promise((later) => setTimeout(later, 2000));
  const firstPage = async () => {
    await service.getCategories();
    const [[last, first]] = await service.getDates(all, -1);
    await service.getListing(all, first, last);
  };
  const save = (verseNumber: number) =>
    service.addHighlight('bible', 1, { bookNumber: 66, chapterNumber: 1, verseNumber }, markup, [0]);
  return {
    list: await middleTime(firstPage, 1),
    save: await middleTime(save, 25),
    chapter: await middleTime(() => service.getBibleHighlights(1, 1, 2), 25),
    day: await deleteDay(service, firstPage),
  };
}

const aDay = 96 * quarter;
/** Behind all others: removed highlights keep their places. */
let next = 200_000;
let noon = Date.UTC(1990, 5, 1, 12) / 1000;

/** A day of 2,000, and what the list shows then. */
async function deleteDay(service: HighlightsService, firstPage: () => Promise<void>): Promise<number> {
  const days = [1, 2, 3].map(() => (noon += aDay));
  for (const day of days) await fill(service, next, (next += 2000), day);
  return middleTime(async (round) => {
    await service.deleteDate(new Set(categoryKeys), localDateString(days[round]));
    await firstPage();
  }, days.length);
}

/** With 100 records and with 100,000, each after a start of the app. The store must be empty; it is full afterwards. */
export async function measureHighlights(start: () => HighlightsService) {
  await fill(start(), 0, 100);
  const few = await times(start());
  for (let n = 100; n < 100_000; n += 4995) await fill(start(), n, n + 4995);
  return { few, many: await times(start()) };
}
