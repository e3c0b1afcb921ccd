/*
 * Gives the general handling of numbered entries the names and types of poems. A call passes
 * through a thin method here either to an inherited query or to the `texts` handed to the
 * constructor, so the same class serves files on this device and the online API. A poem is
 * addressed by its number together with its language code, a verse by its index within that.
 */
import type { PoemContentParams } from '../../services/content-address';
import { EntryModuleDatabase, type NewMark } from '../entries/entry-module';
import type { EntryKind, EntryTexts } from '../entries/entry-texts';
import type { SearchResult } from '../module-database';
import { WireNames } from '../wire';

export interface PoemEntry {
  poemNumber: number;
  poemLanguageCode: string;
  poemTitle: string;
  poemWriter: string;
  /** Empty when there is no recording. */
  poemAudioUrl: string;
}

export type PoemListEntry = PoemEntry & NewMark;
export type PoemLanguage = Pick<PoemEntry, 'poemLanguageCode' | 'poemTitle' | 'poemAudioUrl'>;

/**
 * The three fields below are required again because sorting the hits needs them. `verseNumber` is
 * narrowed to a number so that it can be subtracted.
 */
export interface PoemSearchResult extends SearchResult, Partial<PoemEntry> {
  poemNumber: number;
  poemLanguageCode: string;
  verseNumber: number;
}

type Poem = Pick<PoemContentParams, 'poemNumber' | 'poemLanguageCode'>;

export const poemKind: EntryKind = { category: 'poems', columns: ['writer'] };

const names = new WireNames({
  poemNumber: 'number',
  poemLanguageCode: 'language_code',
  poemTitle: 'title',
  poemWriter: 'writer',
  poemAudioUrl: 'audiourl',
  verseNumber: 'verse',
  verseText: 'text',
});

/** One poem book. */
export class PoemsModuleDatabase extends EntryModuleDatabase<PoemEntry, PoemSearchResult> {
  constructor(id: number, texts: EntryTexts) {
    super(id, texts, names);
  }

  /** All poems in all their languages; those with one of the new numbers are marked. */
  getPoems = (newNumbers?: number[]): Promise<PoemListEntry[]> => this.getMarked(newNumbers);
  getPoemTranslations = (number: number) => this.getLanguages<PoemLanguage>(number);
  getPreviousPoem = (number: number) => this.getNeighbour(number, -1);
  getNextPoem = (number: number) => this.getNeighbour(number, 1);
  getVerseTranslations = (number: number, index: number) =>
    this.getVerseLanguages<PoemLanguage & { verseText: string }>(number, index);

  /** By their number, in rising order. */
  async getVerses({ poemNumber, poemLanguageCode }: Poem): Promise<Map<number, string>> {
    // Nothing is sorted here: a Map keeps the order of insertion, so the rising order rests on the
    // order in which `texts` returns the verses.
    const verses = await this.texts.getVerses(poemNumber, poemLanguageCode);
    return new Map(verses.map(({ index, text }) => [index, text]));
  }

  async getReadContentParams<Params extends Poem>(params: Params): Promise<Params & PoemEntry> {
    // The entry is spread last, so its stored fields win over those of the same name in `params`,
    // while other fields of the address are kept.
    return { ...params, ...(await this.getEntry(params.poemNumber, params.poemLanguageCode)) };
  }
}
