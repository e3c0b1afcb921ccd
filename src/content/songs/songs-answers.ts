import { namedModule, partsOf } from '../answers';
import { answerEntries } from '../entries/entry-answers';
import type { InstalledSongs } from './songs-sources';

/** What the reader API answers for a path below "songs/"; a song is read in all its languages at once. */
export async function answerSongs(songs: InstalledSongs, path: string, query: URLSearchParams): Promise<unknown> {
  if (!query.has('verses') && !query.has('musicsheets')) return answerEntries(songs, path, query);
  const [id, number, ...rest] = partsOf(path);
  const module = await namedModule(songs, id);
  if (!module || !/^\d+$/.test(number) || rest.length) return undefined;
  if (query.has('verses')) return Object.fromEntries(await module.getVerses({ songNumber: Number(number) }));
  return module.musicsheetsAvailable ? module.musicsheets.read(Number(number)) : undefined;
}

/** A music sheet as text, for a path below "musicsheet/"; the "#" of a key is an "S" there. */
export async function answerMusicsheet(songs: InstalledSongs, path: string): Promise<string | undefined> {
  const [id, number, , key] = partsOf(path);
  const module = await namedModule(songs, id);
  if (!module?.musicsheetsAvailable) return undefined;
  const sheets = await module.musicsheets.read(Number(number));
  return sheets.find((sheet) => sheet.key.replaceAll('#', 'S') === key)?.musicsheet;
}
