import type { CategoryKey } from '../../../../../services/content-address';
import { ReferencePlace } from '../../../../../services/copy-options';

type DetailName = 'translation' | 'location' | 'speaker' | 'writer';

export type ReferenceStyle = Record<CategoryKey, { place: ReferencePlace } & Partial<Record<DetailName, boolean>>>;

/** Something that a reference can include. */
export interface ReferenceDetail {
  name: DetailName;
  text: string;
  /** The first place of the reference with which it can stand. */
  from: ReferencePlace;
}

const detail = (name: DetailName, text: string, from: ReferencePlace): ReferenceDetail => {
  return { name, text: `SETTINGS_GENERAL_INCLUDE_${text}`, from };
};
/** A reference before every paragraph is short. */
const ofSermons = [
  detail('location', 'LOCATION', ReferencePlace.before),
  detail('speaker', 'SPEAKER_NAME', ReferencePlace.before),
];
const ofEntries = [detail('writer', 'WRITER_NAME', ReferencePlace.beforeEvery)];

export const details: Record<CategoryKey, readonly ReferenceDetail[]> = {
  bible: [detail('translation', 'TRANSLATION_NAME', ReferencePlace.beforeEvery)],
  message: ofSermons,
  kor: ofSermons,
  songs: ofEntries,
  poems: ofEntries,
};

const allPlaces = [
  { value: ReferencePlace.without, text: 'SETTINGS_GENERAL_COPY_WITHOUT_REFERENCE' },
  { value: ReferencePlace.beforeEvery, text: 'SETTINGS_GENERAL_COPY_WITH_REFERENCE_BEFORE_EVERY' },
  { value: ReferencePlace.before, text: 'SETTINGS_GENERAL_COPY_WITH_REFERENCE_BEFORE' },
  { value: ReferencePlace.after, text: 'SETTINGS_GENERAL_COPY_WITH_REFERENCE_AFTER' },
];
const placesOfOthers = allPlaces.filter(({ value }) => value !== ReferencePlace.beforeEvery);

/** Only sermons have paragraphs that are quoted one by one. */
export const places = (category: CategoryKey) =>
  category === 'message' || category === 'kor' ? allPlaces : placesOfOthers;

/** What can't stand with the reference any more is switched off, and stays so. */
export function changed(
  style: ReferenceStyle,
  category: CategoryKey,
  change: Partial<ReferenceStyle[CategoryKey]>,
): ReferenceStyle {
  const options = { ...style[category], ...change };
  for (const { name, from } of details[category]) if (options.place < from) options[name] = false;
  return { ...style, [category]: options };
}
