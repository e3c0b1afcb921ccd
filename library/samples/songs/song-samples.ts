/*
 * Builds the sample songbook from a text source and a folder of drawn sheets. `songbook.write`
 * reads the entries of an edition, writes them as songs, and then stores the pictures that exist
 * for their keys. A song's heading must be a number, since it becomes the song's number and also
 * begins the names of its pictures. The readers of songs, keys and sheets are exported because the
 * composed songbook and the drawing program work from the same entries.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type Sqlite from 'better-sqlite3';
import { readLanguages, writeEntries } from '../entry-module';
import { readRecordings } from '../recordings/recordings';
import type { SampleModule } from '../sample-module';
import { readEntries, type Edition, type SourceEntry } from '../source-text';

const songSource = fileURLToPath(new URL('songs.txt', import.meta.url));
const sheets = fileURLToPath(new URL('sheets', import.meta.url));

/**
 * The folder of sheets is listed on import, so it must exist even before `draw-sheets.ts` has
 * drawn anything.
 */
export const songbook: SampleModule = {
  category: 'songs',
  id: 1,
  about: { title: 'Sample Songbook', language: 'en', default_for: '' },
  inputs: [songSource, ...readdirSync(sheets).map((file) => join(sheets, file))],
  write: ({ module, musicsheets }, edition) => {
    const songs = readSongs(edition);
    writeEntries(module, 'songs', ['key', 'suffix', 'writer_text', 'writer_music'], songs.map(songText));
    writeMusicsheets(
      musicsheets,
      songs.flatMap((song) => sheetsOf(Number(song.heading), song)),
    );
  },
  recordings: () => readRecordings(songSource, 'en'),
};

export const readSongs = (edition: Edition): SourceEntry[] => readEntries(songSource, edition);
/**
 * "G, Em" gives two keys. The field is required: without it the split throws.
 */
export const keysOf = ({ fields }: SourceEntry): string[] => fields['keys'].split(', ');
/** A JPEG picture, drawn by `draw-sheets.ts`. Not every song has one. */
export const sheetFile = ({ heading }: SourceEntry, key: string): string => join(sheets, `${heading}-${key}.jpg`);

const songText = (song: SourceEntry) => ({
  columns: {
    number: Number(song.heading),
    key: JSON.stringify(keysOf(song)),
    suffix: '',
    writer_text: song.fields['text'],
    writer_music: song.fields['music'],
  },
  languages: readLanguages(song),
});

interface Sheet {
  number: number;
  key: string;
  /** Base64 */
  musicsheet: string;
}

/**
 * The number is a parameter of its own, so that a composed song can carry the sheets of a sample
 * under its own number. Keys without a picture are left out.
 */
export function sheetsOf(number: number, song: SourceEntry): Sheet[] {
  return keysOf(song)
    .map((key) => ({ number, key, file: sheetFile(song, key) }))
    .filter(({ file }) => existsSync(file))
    .map(({ file, ...sheet }) => ({ ...sheet, musicsheet: readFileSync(file, 'base64') }));
}

export function writeMusicsheets(db: Sqlite.Database, sheets: Sheet[]): void {
  // The table must not exist yet, or this throws.
  db.exec('CREATE TABLE musicsheets (number INTEGER, key TEXT, musicsheet TEXT)');
  const add = db.prepare('INSERT INTO musicsheets VALUES (@number, @key, @musicsheet)');
  for (const sheet of sheets) add.run(sheet);
  db.exec('CREATE INDEX musicsheets_song ON musicsheets (number)');
}
