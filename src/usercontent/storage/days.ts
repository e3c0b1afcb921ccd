/** The second at which a date begins in the present time zone, or some days later. NaN for a text that is no date. */
export function midnight(date: string, daysLater = 0): number {
  const [year, month, day] = date.split('-').map(Number);
  return new Date(year, month - 1, day + daysLater).getTime() / 1000;
}

/** Past the last second that a date can name. Restored files can hold anything. */
export const endOfTime = 8.64e12;

/** Removed records have the time 0. */
export const hasDate = (seconds: number): boolean => seconds > 0 && seconds < endOfTime;
