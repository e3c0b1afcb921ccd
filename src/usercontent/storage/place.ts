import {
  contentParamsKey,
  makeContentParams,
  type AddressValue,
  type CategoryKey,
  type ContentParams,
} from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';

/** Where something stands in a module: the values of its category's columns, in their order. */
export type Place = AddressValue[];

/** How read screens name a verse: its number, a sermon's paragraph, or "en-3" in a song. */
export type VerseKey = number | string;

/** The browser's databases tell the text "12" from the number, so a column's type holds there too. */
function typed(category: CategoryKey, values: Place): Place {
  const { columns } = categoryStorage[category];
  return values.map((value, i) => (columns[i][1] === 'TEXT' ? String(value) : value));
}

/** What one read screen shows: a chapter, a sermon's translation, a poem in one language, a song in all of them. */
export function shownPlace(category: CategoryKey, params: ContentParams): Place {
  return unitPlace(category, params).slice(0, categoryStorage[category].unit);
}

/** A chapter, a sermon's translation, or a song or poem in one language. */
export function unitPlace(category: CategoryKey, params: ContentParams): Place {
  return typed(category, contentParamsKey(category, params)!.slice(0, 2));
}

/** The same, with the verse as the read screen passes it, when there is one. */
export function entryPlace(category: CategoryKey, params: ContentParams): Place {
  return typed(category, contentParamsKey(category, params)!);
}

/** A song's verse is stored under the language that it names, not the one in which the song was opened. */
export function versePlace(category: CategoryKey, params: ContentParams): Place {
  const [first, second, verse] = contentParamsKey(category, params)!;
  if (category === 'songs') {
    const [, language, number] = /^([a-z]{2})-(\d+)$/.exec(String(verse)) ?? [];
    if (!language) throw new Error(`Not a verse of a song: ${verse}`);
    return [first, language, Number(number)];
  }
  if (verse === undefined) throw new Error('The address names no verse');
  return typed(category, [first, second, verse]);
}

export function verseKey(category: CategoryKey, place: Place): VerseKey {
  const [, language, verse] = typed(category, place);
  return category === 'songs' ? `${language}-${verse}` : verse;
}

export function placeParams(category: CategoryKey, place: Place): ContentParams {
  const [first, second, verse] = typed(category, place);
  return makeContentParams(category, first, second, verse)!;
}
