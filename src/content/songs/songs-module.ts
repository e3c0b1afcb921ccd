import type { SongContentParams } from '../../services/content-address';
import { EntryModuleDatabase, type NewMark } from '../entries/entry-module';
import type { EntryKind, EntryRow, EntryTexts } from '../entries/entry-texts';
import type { SearchResult } from '../module-database';
import { WireNames } from '../wire';
import type { Musicsheets } from './musicsheets';

export interface SongEntry {
  songNumber: number;
  songLanguageCode: string;
  songTitle: string;
  songWriterText: string;
  songWriterMusic: string;
  /** Names such as "D#m", the usual key first. */
  songKeys: string[];
  /** Empty when there is no recording. */
  songAudioUrl: string;
}

export type SongListEntry = SongEntry & NewMark;
export type SongLanguage = Pick<SongEntry, 'songLanguageCode' | 'songTitle' | 'songAudioUrl'>;

export interface SongSearchResult extends SearchResult, Partial<SongEntry> {
  songNumber: number;
  songLanguageCode: string;
  /** Within its language. */
  verseNumber: number;
}

type Song = Pick<SongContentParams, 'songNumber'>;

export const songKind: EntryKind = { category: 'songs', columns: ['key', 'writer_text', 'writer_music'] };

const names = new WireNames({
  songNumber: 'number',
  songLanguageCode: 'language_code',
  songTitle: 'title',
  songWriterText: 'writer_text',
  songWriterMusic: 'writer_music',
  songKeys: 'key',
  songAudioUrl: 'audiourl',
  verseNumber: 'verse',
  verseText: 'text',
});

/** The key in which a song opens. */
export const firstKey = ({ songKeys }: Pick<SongEntry, 'songKeys'>): string => songKeys[0] ?? '';

/** One songbook, with its music sheets when it has any. */
export class SongsModuleDatabase extends EntryModuleDatabase<SongEntry, SongSearchResult> {
  constructor(
    id: number,
    texts: EntryTexts,
    readonly musicsheets: Musicsheets,
  ) {
    super(id, texts, names);
  }

  get musicsheetsAvailable(): boolean {
    return this.musicsheets.available;
  }

  /** All songs in all their languages; those with one of the new numbers are marked. */
  getSongs = (newNumbers?: number[]): Promise<SongListEntry[]> => this.getMarked(newNumbers);
  getSongTranslations = (number: number) => this.getLanguages<SongLanguage>(number);
  getPreviousSong = (number: number) => this.getNeighbour(number, -1);
  getNextSong = (number: number) => this.getNeighbour(number, 1);
  getVerseTranslations = (number: number, index: number) =>
    this.getVerseLanguages<SongLanguage & { verseText: string }>(number, index);

  /** Of all languages, by language and number as in "en-3". */
  async getVerses({ songNumber }: Song): Promise<Map<string, { language: string; text: string }>> {
    const verses = await this.texts.getVerses(songNumber);
    return new Map(
      verses.map(({ language_code, index, text }) => [`${language_code}-${index}`, { language: language_code, text }]),
    );
  }

  /** Addresses of pictures by key. A sheet that can't be read is missing; the song shows its lyrics. */
  async getMusicsheets({ songNumber }: Song): Promise<Map<string, string>> {
    try {
      const sheets = this.musicsheetsAvailable ? await this.musicsheets.read(songNumber) : [];
      return new Map(sheets.map(({ key, musicsheet }) => [key, `data:image/jpeg;base64,${musicsheet}`]));
    } catch (e) {
      console.error(e);
      return new Map();
    }
  }

  override addressOf(row: EntryRow): SongEntry & Pick<SongContentParams, 'songKey'> {
    const song = super.addressOf(row);
    return { ...song, songKey: firstKey(song) };
  }

  openMusicsheets = (): Promise<void> => this.musicsheets.open();
  closeMusicsheets = (): Promise<void> => this.musicsheets.close();

  async getReadContentParams<Params extends Song & Pick<SongContentParams, 'songLanguageCode'>>(params: Params) {
    const song = await this.getEntry(params.songNumber, params.songLanguageCode);
    return { ...params, ...song, songKey: firstKey(song) };
  }

  override async close(): Promise<void> {
    await super.close();
    await this.closeMusicsheets();
  }
}
