import { WireNames } from '../wire';
import { compareDaysAndParts, compareTexts, type DateOrder } from './sermon-order';

export type SermonCategory = 'message' | 'kor';

/** What the two collections of sermons differ in. */
export interface SermonKind {
  category: SermonCategory;
  /** Columns of `sermons` behind its date code and translation, with the SQL of what an empty one means. */
  columns: Readonly<Record<string, string>>;
  /** The order of its date codes. */
  compareDates: DateOrder;
  /** Names of fields in the reader API; those of a sermon are its columns too. */
  names: WireNames;
  /** In the list of a sermon's translations. */
  translationNames: WireNames;
  /** In the hits of a search. */
  hitNames: WireNames;
}

const names = {
  sermonDatetime: 'datetime',
  sermonTranslationId: 'id_translation',
  sermonTranslationTitle: 'translation_title',
  sermonTitle: 'title',
  sermonSubtitle: 'subtitle',
  sermonSeries: 'series',
  sermonLocation: 'location',
  sermonAudioUrl: 'audiourl',
  sermonVideoUrl: 'videourl',
  sermonSkipTime: 'skip_time',
  verseNumber: 'number',
  verseText: 'text',
  moduleInfo: 'module',
};
const columns = { title: "''", subtitle: "''", series: "''", location: "''", audiourl: "''" };

const common = {
  names: new WireNames(names),
  translationNames: new WireNames({ ...names, sermonTranslationId: 'id', sermonTranslationTitle: 'translation' }),
};

export const sermonKinds: Record<SermonCategory, SermonKind> = {
  message: {
    ...common,
    category: 'message',
    columns,
    compareDates: compareDaysAndParts,
    hitNames: new WireNames({ ...names, verseNumber: 'verse' }),
  },
  kor: {
    ...common,
    category: 'kor',
    columns: { ...columns, videourl: "''", skip_time: '0' },
    compareDates: compareTexts,
    hitNames: new WireNames({ ...names, verseNumber: 'verse', sermonTranslationId: 'translation' }),
  },
};
