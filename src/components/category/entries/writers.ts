/** A writer field: names separated by commas, and perhaps a year behind them. */
const form = /^(.*?)(?:\s+(\d+))?$/s;

export function writerNames(field = ''): string[] {
  const names = form.exec(field)![1].split(',');
  return names.map((name) => name.trim()).filter(Boolean);
}

export function writerYears(field = ''): string[] {
  const year = form.exec(field)![2];
  return year ? [year] : [];
}
