/*
 * Answers the paths of the reader API, and those of apps that update a module, from installed
 * sermon files. Both entry points split the path, look up the module, and choose the answer by how
 * many parts there are and which names the query has. An address that leads nowhere gives
 * undefined, whereas a sermon that is asked for and missing makes the module throw. The fields of
 * sermons are renamed for the wire by the names of the category's kind.
 */
import { answerHistory, answerSearch, namedModule, partsOf, soughtBy } from '../answers';
import type { WireNames } from '../wire';
import type { SermonFile } from './sermon-file';
import { sermonPlace } from './sermon-module';
import type { InstalledSermons } from './sermon-sources';
import type { WireMeta } from './sermon-titles';
import type { SermonChanges } from './sermon-update';

/**
 * What the reader API answers for a path below "message/" or "kor/", from installed files: a JSON value, or undefined
 * where there is none.
 */
export async function answerSermons(sermons: InstalledSermons, path: string, query: URLSearchParams): Promise<unknown> {
  // Each further part narrows the question: module, date code, translation, paragraph. Anything
  // after these four ends in `more` and gets no answer.
  const [id, datetime, translation, paragraph, ...more] = partsOf(path);
  const { names, hitNames, translationNames } = sermons.kind;
  if (id === undefined) {
    if (query.has('history')) return answerHistory(sermons, query);
    return query.has('meta') ? answerMeta(sermons, query.get('meta')!.split(',')) : sermons.getModules();
  }
  const module = await namedModule(sermons, id);
  if (!module || more.length) return undefined;
  if (datetime === undefined) {
    // Without a date the question is about the whole module: a search first, then the series, and
    // otherwise the list of sermons.
    if (query.has('search')) return answerSermonSearch(module, hitNames, query);
    return query.has('series') ? module.getSermonSeries() : (await module.getSermons()).map(names.toWire);
  }
  if (translation === undefined) return (await module.getSermonTranslations(datetime)).map(translationNames.toWire);
  // The path holds text, but translations are compared as numbers.
  const place = { sermonDatetime: datetime, sermonTranslationId: Number(translation) };
  if (paragraph !== undefined) {
    // A paragraph has no answer of its own; only its translations can be asked for.
    if (!query.has('translations')) return undefined;
    const found = await sermons.getVerseTranslations(module.id, datetime, place.sermonTranslationId, paragraph);
    return found.map(names.toWire);
  }
  if (query.has('read')) return module.getReadContentParams(place);
  if (query.has('numbers')) return module.getVersesNumbers(datetime, place.sermonTranslationId);
  // A list keeps the reading order. As keys of an object, whole numbers would move before all
  // others.
  return [...(await module.getVerses(place))].map(([number, text]) => ({ number, text }));
}

/** What an app that updates a module is answered for a path below "updates/", "sermon/" or "search/". */
export async function answerSermonUpdate(sermons: InstalledSermons, path: string): Promise<unknown> {
  // After "updates" the third part is not a sermon's date but the `lastmodified` of the version
  // that the app has.
  const [kind, id, datetime, translation, ...more] = partsOf(path);
  const module = await namedModule(sermons, id);
  if (!module || datetime === undefined || more.length) return undefined;
  if (kind === 'updates') return translation === undefined ? answerChanges(sermons, module, datetime) : undefined;
  // A sermon without a text is one thing, one that isn't there another.
  const sermon = await module.getReadContentParams({
    sermonDatetime: datetime,
    sermonTranslationId: Number(translation),
  });
  // For a missing sermon the line above has already thrown, so an empty object means a sermon
  // without text. "sermon" gives the texts for reading, the other kind those in which a search
  // looks.
  return Object.fromEntries(await (kind === 'sermon' ? module.getVerses(sermon) : module.getSearchedVerses(sermon)));
}

async function answerChanges(sermons: InstalledSermons, module: SermonFile, since: string): Promise<SermonChanges> {
  // `full` names every sermon and `sermons` holds only those not known to be unchanged, so an app
  // can also tell which ones are gone. Of 3 sermons with 2 unchanged, `full` has 3 entries and
  // `sermons` has 1.
  const all = await module.getAll();
  const unchanged = await module.getUnchanged(since);
  // Must keep the order and length of `all`, since the filter below uses the index of one in the
  // other.
  const rows = all.map((sermon) => sermons.kind.names.toWire(sermon) as SermonChanges['sermons'][number]);
  return {
    full: rows.map(({ datetime, id_translation }) => ({ datetime, id_translation })),
    translations: await module.getTranslations(),
    sermons: rows.filter((_row, index) => !unchanged.has(sermonPlace(all[index]))),
  };
}

/** The web edition asks for the places of all hits first, and for their texts when they are shown. */
async function answerSermonSearch(module: SermonFile, names: WireNames, query: URLSearchParams): Promise<unknown> {
  // These are the row numbers that an answer with places gave out. The hits are already chosen, so
  // the series no longer matters.
  if (query.has('rows')) {
    const rows = query.get('rows')!.split(',').map(Number);
    return { results: await module.readHitRows(rows, ...soughtBy(query)) };
  }
  const series = await seriesOf(module, query);
  if (query.has('places')) return module.writePlaces(...soughtBy(query), series);
  return answerSearch(module, names, query, series);
}

async function answerMeta(sermons: InstalledSermons, ids: string[]): Promise<Record<string, WireMeta>> {
  // Ids that are not installed are left out of the answer and cause no failure.
  const modules = (await sermons.getModules()).filter(({ id }) => ids.includes(String(id)));
  const answer: Record<string, WireMeta> = {};
  for (const [id, meta] of await sermons.readMeta(modules)) {
    const dates: WireMeta['sermons'] = {};
    for (const sermon of meta.sermons.values()) {
      // Grouped by date and then by translation: a sermon in translations 1 and 2 becomes one date
      // with two keys.
      const translations = (dates[sermon.sermonDatetime] ??= {});
      translations[sermon.sermonTranslationId] = sermons.kind.names.toWire(sermon);
    }
    answer[id] = { title: meta.title, sermons: dates };
  }
  return answer;
}

/** Names may hold commas, and commas join them. The first one counts. */
async function seriesOf(module: SermonFile, query: URLSearchParams): Promise<string[]> {
  const names = query.get('books');
  if (!names) return [];
  const series = await module.getSermonSeries();
  // The series are sorted, so the last one that fits is the longest: "Hope, Faith,Love" begins
  // with both "Hope" and "Hope, Faith", and the second is taken. The added commas keep "Hop" from
  // fitting "Hope". If none fits, the whole text is taken as one name.
  return [series.findLast((name) => `${names},`.startsWith(`${name},`)) ?? names];
}
