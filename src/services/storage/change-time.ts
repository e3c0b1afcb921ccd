/** Seconds by which two changes of one record differ at least. */
const step = 0.001;

/** Seconds since the epoch. */
export const now = (): number => Date.now() / 1000;

/**
 * The time of a change to a record that was last changed or deleted at those times. It is later than they are, also when
 * the clock was set back meanwhile: merges keep the later change, and editors tell changes apart by their times.
 */
export const changeTime = (...before: (number | undefined)[]): number =>
  Math.max(now(), ...before.map((time) => (time || 0) + step));

/** The same in a statement that changes rows. It takes the present time as its parameter. */
export const changeTimeSql = `MAX(?, COALESCE(timestamp, 0) + ${step}, COALESCE(deleted, 0) + ${step})`;
