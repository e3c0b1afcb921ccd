/** An instant (seconds since the epoch) as date and time of day here: YYYY-MM-DD HH:MM. */
export function localTime(seconds: number): string {
  const date = new Date(seconds * 1000);
  const shifted = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return shifted.toISOString().slice(0, 16).replace('T', ' ');
}

/** The calendar date of an instant (seconds since the epoch) in the local time zone, as YYYY-MM-DD. */
export function localDateString(seconds = Date.now() / 1000): string {
  return localTime(seconds).slice(0, 10);
}

/** An audio position or length as H:MM:SS. */
export function formatDuration(seconds: number): string {
  const total = Math.round(seconds);
  const two = (n: number) => String(n).padStart(2, '0');
  return `${Math.floor(total / 3600)}:${two(Math.floor((total % 3600) / 60))}:${two(total % 60)}`;
}
