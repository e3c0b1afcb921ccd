import { xhrGet } from '../../platform/requests';
import { type BatchItem, placeholders, type SqliteUpgrade } from '../../services/storage/sqlite';
import { keyNames } from '../entries/entry-file';
import type { WireChange } from '../entries/entry-update';
import type { ChangedEntries } from '../entry-category-service';
import { wholePercent, type Progress } from '../progress';

export interface ChangedMusicsheet {
  song: number;
  key: string;
  /** "keep" when the new one could not be had. */
  musicsheet: { text: string } | 'none' | 'keep';
}

/** Asks for a sheet for each key of the changed songs. The folder is the address of the songbook's sheets. */
export async function fetchMusicsheets(
  folder: string,
  changes: WireChange[],
  progress?: Progress,
): Promise<ChangedMusicsheet[]> {
  const wanted = changes.flatMap((change) => keyNames(change.key).map((key) => ({ change, key })));
  const sheets: ChangedMusicsheet[] = [];
  // The changes themselves were the first of the requests.
  const report = () => progress?.(wholePercent(sheets.length + 1, wanted.length + 1));
  report();
  for (const { change, key } of wanted) {
    const place = [change.number, change.lastmodified ?? '', key.replaceAll('#', 'S')].map(encodeURIComponent);
    sheets.push({ song: change.number, key, musicsheet: await fetchMusicsheet(folder + place.join('/')) });
    report();
  }
  return sheets;
}

async function fetchMusicsheet(address: string): Promise<ChangedMusicsheet['musicsheet']> {
  try {
    const { status, body } = await xhrGet(address);
    // Networks that ask for a login answer everything with it.
    if (status === 200 && /^[\w+/=\s]+$/.test(body)) return { text: body };
    if (status === 404) return 'none';
    throw new Error(`The answer has status ${status}`);
  } catch (e) {
    console.error(e);
    return 'keep';
  }
}

export async function writeMusicsheets(
  db: SqliteUpgrade,
  { removed, changed }: ChangedEntries,
  sheets: ChangedMusicsheet[],
): Promise<void> {
  const outdated = [...removed, ...changed].map(([song]): BatchItem => {
    const kept = sheets.filter((sheet) => sheet.song === song && sheet.musicsheet === 'keep').map(({ key }) => key);
    const places = placeholders(kept);
    return [`DELETE FROM musicsheets.musicsheets WHERE number = ? AND key NOT IN (${places})`, [song, ...kept]];
  });
  await db.batch(outdated);
  for (const { song, key, musicsheet } of sheets) {
    if (typeof musicsheet === 'string') continue;
    // One by one: together they can be longer than any message to the process that writes them.
    const values = [song, key, musicsheet.text];
    await db.query('INSERT INTO musicsheets.musicsheets (number, key, musicsheet) VALUES (?, ?, ?)', values);
  }
}
