/*
 * Runs the chosen measurements one after another and prints each figure beside its aim. Words on
 * the command line choose the subjects; the figures of each become rows of text, and the columns
 * are laid out once the last subject has ended. Progress goes to the error stream, which leaves
 * the standard output to the table.
 */
import { measureBackups } from './backups';
import { measureBibles } from './bibles';
import type { Figure } from './figure';
import { measureHome } from './home';
import { measureHost } from './host-rows';
import { measureOwnRecords } from './own-records';
import { measurePresenting } from './presenting';
import { measureNotes } from './notes';
import { measureReadPage } from './read-page';
import { measureSearch } from './search';
import { measureSecondStart } from './second-start';
import { measureSermonScreens } from './sermon-screens';
import { measureSermons } from './sermons';
import { measureSongs } from './songs';
import { measureStart } from './start';

const subjects: Record<string, () => Promise<Figure[]>> = {
  start: measureStart,
  'read page': measureReadPage,
  search: measureSearch,
  home: measureHome,
  host: measureHost,
  bibles: measureBibles,
  sermons: measureSermons,
  'sermon screens': measureSermonScreens,
  songs: measureSongs,
  'own records': measureOwnRecords,
  backups: measureBackups,
  notes: measureNotes,
  presenting: measurePresenting,
  'second start': measureSecondStart,
};

const words = process.argv.slice(2);
/**
 * Without words everything is chosen. A word need only be part of a name: "start" chooses both
 * "start" and "second start".
 */
const chosen = Object.keys(subjects).filter((name) => !words.length || words.some((word) => name.includes(word)));
if (!chosen.length) {
  console.error(`There is nothing to measure by that name, only: ${Object.keys(subjects).join(', ')}.`);
  process.exit(1);
}

const rows = [['', 'floor', 'ours', 'aim', '']];
for (const name of chosen) {
  console.error(`Measuring: ${name} ...`);
  for (const figure of await subjects[name]()) rows.push(row(figure));
}
const widths = rows[0].map((_, column) => Math.max(...rows.map((cells) => cells[column].length)));
for (const cells of rows) {
  const [what, floor, ours, aim, met] = cells.map((cell, column) =>
    column === 1 || column === 2 ? cell.padStart(widths[column]) : cell.padEnd(widths[column]),
  );
  console.log(`${what}  ${floor}  ${ours}  ${aim}  ${met}`.trimEnd());
}
// Whatever still keeps the event loop busy, such as an open connection, would otherwise hold the
// program here.
process.exit();

function row({ what, unit = 'ms', floor, ours, aim }: Figure): string[] {
  // Only short times get a decimal: 9.87 ms is shown as 9.9 ms, 12.3 ms as 12 ms. A count stands
  // without its unit.
  const shown = (value: number) =>
    unit === 'count' ? String(value) : `${value.toFixed(unit === 'ms' && value < 10 ? 1 : 0)} ${unit}`;
  // A figure that equals its limit meets the aim; one without a floor hands 0 to the limit.
  const met = ours <= aim.limit(floor ?? 0);
  return [what, floor === undefined ? '' : shown(floor), shown(ours), aim.text, met ? 'met' : 'NOT MET'];
}
