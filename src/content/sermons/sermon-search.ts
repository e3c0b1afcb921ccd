import type { SearchTable } from '../module-database';
import { sermonPlace, type Sermon, type SermonSearchOutput, type SermonSearchResult } from './sermon-module';
import { sermonYear } from './sermon-order';

export const searchTable: SearchTable = {
  name: 'paragraphs',
  file: 'search',
  place: 'datetime, id_translation, number',
  // A full-text table keeps whatever type its maker put in.
  order: 'datetime, CAST(id_translation AS INTEGER), CAST(number AS INTEGER)',
};

/** Only the first one counts. */
export function inSeries([series]: string[]): [sql: string, params: string[]] | undefined {
  const sermon = "datetime || ' ' || id_translation";
  return series === undefined ? undefined : [`${sermon} IN (SELECT ${sermon} FROM sermons WHERE series = ?)`, [series]];
}

/** A hit as short as it can be: one word can have 200,000. Its relevance is null in a search for parts of words. */
export type HitPlace = [
  datetime: string,
  translation: number,
  paragraph: string,
  relevance: number | null,
  row: number,
];

/** Completes hits from the titles of their sermons. */
export function hitReader(sermons: Sermon[]): (place: HitPlace) => SermonSearchResult {
  const titles = new Map(sermons.map((sermon) => [sermonPlace(sermon), sermon]));
  return ([sermonDatetime, sermonTranslationId, verseNumber, relevance, row]) => {
    const sermon = titles.get(`${sermonDatetime} ${sermonTranslationId}`);
    // Field by field: the compiled form of a spread takes a second for 200,000 hits.
    const hit: SermonSearchResult = {
      sermonDatetime,
      sermonTranslationId,
      sermonTranslationTitle: sermon?.sermonTranslationTitle,
      sermonTitle: sermon?.sermonTitle,
      sermonSubtitle: sermon?.sermonSubtitle,
      sermonSeries: sermon?.sermonSeries,
      sermonLocation: sermon?.sermonLocation,
      sermonAudioUrl: sermon?.sermonAudioUrl,
      verseNumber,
      metaInfo: `${sermonDatetime} ${sermon?.sermonTitle ?? ''} - #${verseNumber}`,
      row,
    };
    if (sermon?.sermonVideoUrl !== undefined) {
      hit.sermonVideoUrl = sermon.sermonVideoUrl;
      hit.sermonSkipTime = sermon.sermonSkipTime;
    }
    if (relevance !== null) hit.relevance = relevance;
    return hit;
  };
}

export function yearsOf(results: SermonSearchResult[]): SermonSearchOutput['years'] {
  const dates = new Set(results.map(({ sermonDatetime }) => sermonDatetime));
  const years = new Set(Array.from(dates, sermonYear));
  return [...years].filter((year) => year !== undefined).sort();
}
