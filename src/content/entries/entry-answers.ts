/*
 * Turns a path and its query into a JSON value read from installed songbooks or poem books. The
 * parts of the path narrow the question from all modules to one module, one entry, and then a
 * verse or a language, while the query chooses among the answers possible at that depth.
 * `answerChanges` serves updates instead: it puts together the entries that changed since a given
 * version and the numbers of all that exist. Both find the module with `namedModule`, and answer
 * undefined when it isn't there or the path is too long.
 */
import { makeContentParams } from '../../services/content-address';
import { answerHistory, answerSearch, namedModule, partsOf } from '../answers';
import type { EntryFile } from './entry-file';
import type { AnyEntryModule, InstalledEntries } from './entry-sources';
import type { EntryRow, LanguageRow } from './entry-texts';
import { isLanguage, type WireChange } from './entry-update';

/**
 * Digits only: "12" passes, while "en", "-1" and an empty part don't.
 */
const isNumber = (part: string) => /^\d+$/.test(part);

/**
 * What the reader API answers for a path below "songs/" or "poems/", from installed files: a JSON value, or undefined
 * where there is none.
 */
export async function answerEntries(
  entries: InstalledEntries<AnyEntryModule>,
  path: string,
  query: URLSearchParams,
): Promise<unknown> {
  // The third part has two meanings: "1/2/3" asks for verse 3 of entry 2 in module 1, "1/2/en" for
  // that entry in the language "en".
  const [id, number, place, ...rest] = partsOf(path);
  if (id === undefined) {
    if (query.has('history')) return answerHistory(entries, query);
    return query.has('meta') ? answerMeta(entries, query.get('meta')!.split(',')) : entries.getModules();
  }
  const module = await namedModule(entries, id);
  if (!module || rest.length) return undefined;
  if (number === undefined) {
    return query.has('search') ? answerSearch(module, module.names, query) : module.texts.getEntries();
  }
  if (!isNumber(number)) return undefined;
  const { texts } = module;
  if (place === undefined) {
    // A number that the module lacks gives an empty list, not undefined.
    return (await texts.getEntries()).filter((row) => row.number === Number(number)).map(language);
  }
  if (isNumber(place)) {
    const verse = [Number(number), Number(place)] as const;
    // The answer is -1 when there is no verse further on in that direction.
    if (query.has('previous')) return texts.getPreviousVerse(...verse);
    if (query.has('next')) return texts.getNextVerse(...verse);
    return query.has('translations') ? texts.getVerseTranslations(...verse) : undefined;
  }
  if (query.has('read')) {
    return module.getReadContentParams(makeContentParams(entries.kind.category, Number(number), place)!);
  }
  const verses = await texts.getVerses(Number(number), place);
  // The texts stand under their verse indexes, as in {"1": "...", "2": "..."}; an entry without
  // verses in this language gives an empty object.
  return Object.fromEntries(verses.map(({ index, text }) => [index, text]));
}

/** The titles of several modules. */
async function answerMeta(entries: InstalledEntries<AnyEntryModule>, ids: string[]): Promise<object> {
  // Ids are compared as text, so an unknown or malformed one simply matches nothing.
  const modules = (await entries.getModules()).filter((module) => ids.includes(String(module.id)));
  const meta: Record<number, object> = {};
  for (const { id, title } of modules) {
    const numbers: Record<number, { translations: Record<string, object> }> = {};
    for (const row of await (await entries.getModule(id)).texts.getEntries()) {
      const { number, language_code, title, audiourl, ...fields } = row;
      // There is one row per language. The first row of a number supplies the fields its languages
      // share, later ones add only their translation: rows "5 en" and "5 de" become one entry 5
      // with two translations.
      numbers[number] ??= { ...fields, translations: {} };
      numbers[number].translations[language_code] = { title, audiourl };
    }
    // This `title` is the module's; the one inside the loop belonged to a row.
    meta[id] = { title, [entries.kind.category]: numbers };
  }
  return meta;
}

/** What an app that updates a module is answered for a path below "updates/": the changes since its version. */
export async function answerChanges(entries: InstalledEntries<AnyEntryModule>, path: string): Promise<unknown> {
  const [id, since, ...rest] = partsOf(path);
  const module = await namedModule(entries, id);
  if (!module || since === undefined || rest.length) return undefined;
  // `getUnchanged` and `getColumns` read the file directly, so the texts must be an `EntryFile`
  // here.
  const file = module.texts as EntryFile;
  const { lastmodified } = (await entries.getModules()).find((one) => one.id === module.id)!;
  const unchanged = await file.getUnchanged(since);
  const numbers = new Set<number>();
  const changes = new Map<number, WireChange>();
  const columns = await file.getColumns();
  // A verse can stand in a language in which its song has no title.
  const textsIn = (number: number, language: string) =>
    (changes.get(number)!.i18n[language] ??= { title: null, audiourl: null, verses: {} });
  for (const { number, language_code, title, audiourl } of await file.getEntries()) {
    // Comes before the skipping of unchanged entries, so that `full` names every entry that has a
    // title.
    numbers.add(number);
    if (unchanged.has(String(number))) continue;
    // The file's own columns go first, so that `number` and the module's `lastmodified` win over
    // columns of the same name.
    if (!changes.has(number)) changes.set(number, { ...columns.get(number), number, lastmodified, i18n: {} });
    Object.assign(textsIn(number, language_code), { title, audiourl });
  }
  // Only changed entries have their verses read. `textsIn` needs the entry to be in `changes`
  // already, which the loop above has seen to.
  for (const number of changes.keys()) {
    for (const { language_code, index, text } of await file.getVerses(number)) {
      // The apps refuse all of an update that names an odd language.
      if (isLanguage(language_code)) textsIn(number, language_code).verses[index] = text;
    }
  }
  return { full: [...numbers], [entries.kind.category]: [...changes.values()] };
}

const language = ({ language_code, title, audiourl }: EntryRow): LanguageRow => ({ language_code, title, audiourl });
