import {
  addressFields,
  type AddressValue,
  type CategoryKey,
  categoryKeys,
  type ContentParams,
} from './content-address';

/** What the fragment of the page's address asks for at start. */
export interface StartTarget {
  startSection: '' | 'home' | 'settings' | CategoryKey;
  /** An interface language, to be taken over or only on the first launch. */
  language?: { code: string; always: boolean };
  /** The module that the category's first screen shows. */
  homeParams?: { moduleId: number };
  readParams?: ReadParams;
  downloadsParams?: { mobileUpdates: 'android' | 'ios' };
}

/** A read screen's parameters: the unit, the verses to select, and the text to mark in them. */
export interface ReadParams extends Record<string, unknown> {
  moduleId: number;
  verseNumber?: AddressValue[];
  searchQuery?: string;
}

const code = '([a-z]{2})';
const number = '(\\d+)';
const text = '(?:/(.+))?';
const pattern = (...parts: string[]) => new RegExp(`^#/${parts.join('/')}`);
const category = `(${categoryKeys.join('|')})`;

const own = [
  new RegExp(`^#/tabs/${category}/\\1-home/${number}$`),
  new RegExp(`^#/tabs/${category}/\\1-read/${number}/([A-Za-z0-9-]+)/([a-z0-9]+)$`),
] as const;

/** Paragraphs can be ranges such as "12-14". */
const sermons = (name: string) => pattern(code, name, number, '([A-Za-z0-9-]+)', number, `([A-Za-z0-9,-]+)${text}`);

/** Links to verses, by category: language, module, the unit, its verses, and a text to mark. */
const shared: Record<CategoryKey, RegExp> = {
  bible: pattern(code, 'bible', number, number, number, `([\\d,]+)${text}`),
  message: sermons('message'),
  kor: sermons('kor'),
  songs: pattern(code, 'songs', number, number, `()((?:[a-z]{2}-\\d+,?)+)${text}`),
  poems: pattern(code, 'poems', number, number, code, `([\\d,]+)${text}`),
};

/** Address fields that are whole numbers; the others are texts. */
const numeric = new Set(['bookNumber', 'chapterNumber', 'sermonTranslationId', 'songNumber', 'poemNumber']);

export function startTarget(fragment: string): StartTarget {
  const home = own[0].exec(fragment);
  if (home) return { startSection: home[1] as CategoryKey, homeParams: { moduleId: Number(home[2]) } };

  const read = own[1].exec(fragment);
  if (read) {
    const [, section, moduleId, first, second] = read;
    return { startSection: section as CategoryKey, readParams: unit(section as CategoryKey, moduleId, first, second) };
  }

  for (const section of categoryKeys) {
    const link = shared[section].exec(fragment);
    if (link) return { startSection: section, language: { code: link[1], always: false }, ...passage(section, link) };
  }

  const [, language, updates, ios] = /^#\/([a-z]{2})(\/updates(\/ios)?)?$/.exec(fragment) ?? [];
  if (!language) return { startSection: '' };
  return {
    startSection: updates ? 'settings' : 'home',
    language: { code: language, always: true },
    ...(updates ? { downloadsParams: { mobileUpdates: ios ? 'ios' : 'android' } } : {}),
  };
}

function unit(section: CategoryKey, moduleId: string, first: string, second: string): ReadParams {
  const values = [first, second];
  const fields = addressFields[section].slice(0, 2);
  const address = fields.map((field, i) => [field, numeric.has(field) ? Number(values[i]) : values[i]]);
  return { moduleId: Number(moduleId), ...Object.fromEntries(address) };
}

function passage(section: CategoryKey, [, , moduleId, first, second, verses, marked]: RegExpExecArray) {
  const keys = verses.split(',').filter(Boolean);
  const readParams = unit(section, moduleId, first, section === 'songs' ? keys[0].slice(0, 2) : second);
  readParams.verseNumber = section === 'bible' || section === 'poems' ? keys.map(Number) : keys;
  const searchQuery = marked && decoded(marked);
  return { readParams: searchQuery ? { ...readParams, searchQuery } : readParams };
}

/** A text that was cut or typed by hand may be no valid encoding; the passage is worth opening all the same. */
function decoded(text: string): string | undefined {
  try {
    return decodeURI(text);
  } catch {
    return undefined;
  }
}

/** The fragment that opens the verses again, in the form that `startTarget` reads. */
export function sharePath(
  language: string,
  section: CategoryKey,
  moduleId: number,
  params: ContentParams,
  verses: readonly AddressValue[],
  searchQuery = '',
): string {
  // A song's language travels in its verses.
  const fields = addressFields[section].slice(0, section === 'songs' ? 1 : 2);
  const address = fields.map((field) => (params as unknown as Record<string, AddressValue>)[field]);
  const marked = searchQuery.trim().length > 1 ? [encodeURI(searchQuery.trim())] : [];
  return ['#', language, section, moduleId, ...address, verses.join(','), ...marked].join('/');
}
