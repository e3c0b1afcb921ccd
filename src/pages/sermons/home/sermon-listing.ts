/*
 * Turns sermons into list rows, sorts them and finds those that match a pattern. The functions
 * keep no state and leave the rows they are given unchanged; how dates compare is passed in,
 * because the collections differ in it.
 */
import type { ListedEntry } from '../../../components/category/home/entry-listing';
import type { SermonListEntry } from '../../../content/sermons/sermon-module';
import { compareTexts, type DateOrder } from '../../../content/sermons/sermon-order';
import { markHits } from '../../../services/search-text';

/** The sermon of one date, with all its translations. */
export type SermonRow = Omit<SermonListEntry, 'new'> & ListedEntry;

export const sermonRow = (sermon: SermonListEntry): SermonRow => ({
  ...sermon,
  key: sermon.sermonDatetime,
  titleVisible: sermon.sermonTitle,
  metaInfoVisible: `${sermon.sermonDatetime} ${sermon.sermonSeries}`,
});

/** Sermons without a series stand last, and those of one series always by date. */
export function sortedSermons(
  rows: readonly SermonRow[],
  mode: string,
  newFirst: boolean,
  compareDates: DateOrder,
): SermonRow[] {
  type Order = (a: SermonRow, b: SermonRow) => number;
  const byDate: Order = (a, b) => compareDates(a.sermonDatetime, b.sermonDatetime);
  const byTitle: Order = (a, b) => compareTexts(a.sermonTitle, b.sermonTitle);
  const bySeries: Order = (a, b) => compareTexts(a.sermonSeries, b.sermonSeries);
  // Gives 1 for a missing series and 0 for a present one. Both series orders use it unreversed,
  // which keeps those without a series at the end either way.
  const withSeries: Order = (a, b) => Number(!a.sermonSeries) - Number(!b.sermonSeries);
  const orders: Record<string, Order> = {
    dateAsc: byDate,
    dateDesc: (a, b) => byDate(b, a),
    titleAsc: byTitle,
    titleDesc: (a, b) => byTitle(b, a),
    // A result of 0 passes the decision on to the next comparison, so the date decides only within
    // one series.
    seriesAsc: (a, b) => withSeries(a, b) || bySeries(a, b) || byDate(a, b),
    seriesDesc: (a, b) => withSeries(a, b) || bySeries(b, a) || byDate(a, b),
  };
  // A new sermon counts 1 and an old one 0, so new minus old gives -1 for the new one and moves it
  // forward.
  const newOnes: Order = (a, b) => (newFirst ? Number(b.new ?? 0) - Number(a.new ?? 0) : 0);
  // `mode` must be one of the keys above, as there is no order to fall back on.
  return rows.toSorted((a, b) => newOnes(a, b) || orders[mode](a, b));
}

/** By date code, title or series. */
export const foundSermons = (rows: readonly SermonRow[], pattern: RegExp): SermonRow[] =>
  rows.flatMap((row) => {
    const shown = [row.sermonDatetime, row.sermonTitle, row.sermonSeries];
    const [date, title, series] = shown.map((text) => markHits(text, pattern));
    // Text that comes back unchanged from marking had no hit; a row without a hit in all three is
    // dropped.
    if (date === shown[0] && title === shown[1] && series === shown[2]) return [];
    return [{ ...row, new: undefined, titleVisible: title, metaInfoVisible: `${date} ${series}` }];
  });
