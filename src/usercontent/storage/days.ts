/**
 * The second at which a date begins in the present time zone, or some days later; 0 for those that began before 1970,
 * as the first of January did in many places. NaN for a text that is no date.
 */
export function midnight(date: string, daysLater = 0): number {
  const [year, month, day] = date.split('-').map(Number);
  return Math.max(0, new Date(year, month - 1, day + daysLater).getTime() / 1000);
}

/** The end of the year 9999, the last one that a date can name. Restored files can hold anything. */
export const endOfTime = Date.UTC(9999, 11, 31) / 1000;

/** Removed records have the time 0. */
export const hasDate = (seconds: number): boolean => seconds > 0 && seconds < endOfTime;

/** By how many seconds the present time zone is ahead of universal time. */
const offsetAt = (seconds: number): number => -60 * new Date(seconds * 1000).getTimezoneOffset();

/** No clocks change twice in it. */
const week = 7 * 86_400;

/** The second of this week from which the time zone has another offset. */
function clockChange(start: number): number {
  let [before, after] = [start, start + week];
  while (after - before > 1) {
    const middle = Math.floor((before + after) / 2);
    if (offsetAt(middle) === offsetAt(start)) before = middle;
    else after = middle;
  }
  return after;
}

/**
 * SQL for the calendar date of a record's time in the present time zone. The database's own local time won't do: its
 * process can have started in another zone than the one that the user is in now.
 */
export function localDateSql(): string {
  let offset = `${offsetAt(0)}`;
  for (let start = 0; start < Date.now() / 1000; start += week) {
    if (offsetAt(start) === offsetAt(start + week)) continue;
    const from = clockChange(start);
    offset = `CASE WHEN timestamp >= ${from} THEN ${offsetAt(from)} ELSE ${offset} END`;
  }
  return `COALESCE(date(COALESCE(timestamp, 0) + ${offset}, 'unixepoch'), '1970-01-01')`;
}
