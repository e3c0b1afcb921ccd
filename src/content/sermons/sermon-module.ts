import type { SermonContentParams } from '../../services/content-address';
import type { SearchFlags } from '../../services/search-text';
import type { EntryModule } from '../entry-category-service';
import type { SearchOutput, SearchResult } from '../module-database';
import type { ModuleRecord } from '../module-record';

/** A sermon in one translation. */
export interface Sermon {
  /** Of `message` "65-1127B": the year, month and day, and the part of the day; of `kor` it begins with "1965-". */
  sermonDatetime: string;
  sermonTranslationId: number;
  sermonTranslationTitle: string;
  sermonTitle: string;
  sermonSubtitle: string;
  /** Empty when it belongs to none. */
  sermonSeries: string;
  sermonLocation: string;
  /** Empty when there is no recording. */
  sermonAudioUrl: string;
  /** `kor` only, as is the next one. */
  sermonVideoUrl?: string;
  /** Seconds at which the recording's sermon begins. */
  sermonSkipTime?: number;
}

export interface SermonTranslationEntry extends Sermon {
  /** Set when an update has changed it within the last day. */
  new?: true;
}

/** A sermon in the list of all: the titles are those of its last translation. */
export interface SermonListEntry extends SermonTranslationEntry {
  /** How many there are. */
  translations: number;
  /** Whether any of them has a recording. */
  audio: boolean;
}

/** The same paragraph in another module. */
export interface SermonVerseTranslation extends Sermon {
  moduleInfo: ModuleRecord;
  verseNumber: string;
  verseText: string;
}

export interface SermonSearchResult extends SearchResult, Partial<Sermon> {
  sermonDatetime: string;
  sermonTranslationId: number;
  verseNumber: string;
}

export interface SermonSearchOutput extends SearchOutput<SermonSearchResult> {
  /** Those of the sermons with hits, rising. */
  years: number[];
}

export type SermonPlace = Pick<SermonContentParams, 'sermonDatetime' | 'sermonTranslationId'>;

/** As the key of a map. */
export const sermonPlace = ({ sermonDatetime, sermonTranslationId }: SermonPlace): string =>
  `${sermonDatetime} ${sermonTranslationId}`;

/** One collection of sermons, in the apps (`SermonFile`) and in the web edition (`SermonOnline`). */
export interface SermonModuleDatabase extends EntryModule {
  /** By date. The list keeps the marks of those that were new when it was made. */
  getSermons(newDates?: string[]): Promise<SermonListEntry[]>;
  getSermonTranslations(datetime: string, newTranslations?: number[]): Promise<SermonTranslationEntry[]>;
  /** The names of the series, without the sermons that belong to none. */
  getSermonSeries(): Promise<string[]>;
  /** Paragraphs such as "12" and "12-14", in reading order. */
  getVersesNumbers(datetime: string, translation: number): Promise<string[]>;
  /** The texts by paragraph, in reading order. */
  getVerses(place: SermonPlace): Promise<Map<string, string>>;
  getReadContentParams<Params extends SermonPlace>(params: Params): Promise<Params & Sermon>;
  /** Of several series the first counts. */
  searchFulltext(flags: SearchFlags, text: string, series?: string[]): Promise<SermonSearchOutput>;
}
