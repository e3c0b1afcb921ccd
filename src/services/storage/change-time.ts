/** Seconds since the epoch. */
export const now = (): number => Date.now() / 1000;

/**
 * The time of a change to a record that was last changed or deleted at those times. It is later than they are, also when
 * the clock was set back meanwhile: merges keep the later change, and editors tell changes apart by their times. How much
 * later is left to chance then, to the microsecond, lest two devices give different changes the same time. It is so little
 * that the clock catches up with whoever types.
 */
export function changeTime(...before: (number | undefined)[]): number {
  // Some databases have the text of a date.
  const last = Math.max(0, ...before.map((time) => Number(time) || 0));
  const time = now();
  return time > last ? time : last + (1000 + Math.floor(Math.random() * 1e5)) / 1e6;
}

const laterThan = (last: string) =>
  `(SELECT iif(present > ${last}, present, ${last} + (1000 + ABS(RANDOM() % 100000)) / 1e6) FROM (SELECT ? AS present))`;

/** The same in a statement that changes rows. It takes the present time as its parameter. */
export const changeTimeSql = laterThan('MAX(COALESCE(timestamp, 0) + 0, COALESCE(deleted, 0) + 0)');
/** For tables whose rows are never deleted. */
export const undeletedTimeSql = laterThan('(COALESCE(timestamp, 0) + 0)');
