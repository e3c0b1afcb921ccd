import type { ModulesAndEntriesMeta } from '../category-service';
import type { ReaderApi } from '../reader-api';
import type { SermonKind } from './sermon-kinds';
import { sermonPlace, type Sermon } from './sermon-module';

export interface SermonMeta extends ModulesAndEntriesMeta {
  /** Each sermon in each of its translations, by `sermonPlace`. */
  sermons: Map<string, Sermon>;
}

/** A module's titles in the reader API: by date code and translation. */
export interface WireMeta {
  title: string;
  sermons: Record<string, Record<string, object>>;
}

/** Asks the reader API for the titles of several modules at once. */
export async function readTitles(api: ReaderApi, kind: SermonKind, ids: number[]): Promise<Map<number, SermonMeta>> {
  const answer = await api.ask<Record<string, WireMeta>>([], `meta=${ids.join(',')}`);
  const meta = new Map<number, SermonMeta>();
  for (const [id, { title, sermons: dates }] of Object.entries(answer)) {
    const sermons: SermonMeta['sermons'] = new Map();
    for (const [sermonDatetime, translations] of Object.entries(dates)) {
      for (const [translation, titles] of Object.entries(translations)) {
        const place = { sermonDatetime, sermonTranslationId: Number(translation) };
        sermons.set(sermonPlace(place), { ...kind.names.fromWire<Sermon>(titles), ...place });
      }
    }
    meta.set(Number(id), { title, sermons });
  }
  return meta;
}
