import type { CategoryKey } from './content-address';

/** Where the reference stands, relative to the text that is copied, shared or quoted. */
export const ReferencePlace = { without: 0, beforeEvery: 1, before: 2, after: 3 } as const;
export type ReferencePlace = (typeof ReferencePlace)[keyof typeof ReferencePlace];

export interface BibleCopyOptions {
  place: ReferencePlace;
  translation: boolean;
}

export interface SermonCopyOptions {
  place: ReferencePlace;
  location: boolean;
  speaker: boolean;
}

export interface EntryCopyOptions {
  place: ReferencePlace;
  writer: boolean;
}

export interface CopyOptions extends Record<CategoryKey, { place: ReferencePlace }> {
  bible: BibleCopyOptions;
  message: SermonCopyOptions;
  kor: SermonCopyOptions;
  songs: EntryCopyOptions;
  poems: EntryCopyOptions;
}

export interface CopyingParameters {
  /** For copying and sharing from a read screen. */
  shareCopy: CopyOptions;
  addToNote: CopyOptions;
}

/** One style for all categories; only sermons can have a reference before every paragraph. */
export function copyOptions(sermons: ReferencePlace, others = sermons): CopyOptions {
  return {
    bible: { place: others, translation: false },
    message: { place: sermons, location: false, speaker: false },
    kor: { place: sermons, location: false, speaker: false },
    songs: { place: others, writer: false },
    poems: { place: others, writer: false },
  };
}

/** The texts that older versions stored for one style. */
const olderStyles: Record<string, () => CopyOptions> = {
  '0': () => copyOptions(ReferencePlace.without),
  '1': () => copyOptions(ReferencePlace.beforeEvery, ReferencePlace.before),
  '2': () => copyOptions(ReferencePlace.before),
  '3': () => copyOptions(ReferencePlace.after),
};

/** Today's form of parameters that an older version stored, or nothing when they need no change. */
export function convertedParameters(stored: unknown): CopyingParameters | undefined {
  const older = stored as Record<keyof CopyingParameters, unknown> | undefined;
  if (typeof older?.addToNote !== 'string') return undefined;
  const converted = (style: unknown) =>
    typeof style === 'string' && Object.hasOwn(olderStyles, style) ? olderStyles[style]() : style;
  return { shareCopy: converted(older.shareCopy), addToNote: converted(older.addToNote) } as CopyingParameters;
}
