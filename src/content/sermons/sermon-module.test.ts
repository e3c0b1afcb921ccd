/*
 * Runs the same expectations against three sources of the same sermons: files read from a
 * temporary folder, the online reader API, and that API reduced to the answers of a plainer
 * server. The made sermons are written to the folder first, and a running library then serves it,
 * so a difference between the sources shows up as a failing row. The expected values follow from
 * the small collections below, so changing one paragraph there can change several tests. The last
 * test uses installed files alone, because it depends on a list that is kept between calls.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { writeSermons, type MadeSermons } from '../../../tests/stand-ins/sermon-files';
import { installedSermons, runningLibrary } from '../../../tests/stand-ins/sermon-library';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { BackendService } from '../../services/backend';
import type { SearchFlag } from '../../services/search-text';
import { ReaderApi } from '../reader-api';
import { sermonKinds, type SermonCategory } from './sermon-kinds';
import type { SermonModuleDatabase } from './sermon-module';
import { OnlineSermons, type SermonSource } from './sermon-sources';

/**
 * The irregular entries matter: a blank series and a null one, a translation without paragraphs, a
 * date code without a day, and paragraph numbers out of reading order. JavaScript enumerates the
 * whole-number keys first, so "10-12", "10a" and "10-11" come behind 11 unless something sorts
 * them.
 */
const english: MadeSermons = {
  about: { title: 'Sermons', language: 'en' },
  translations: { 1: 'First', 2: 'Second' },
  sermons: [
    {
      datetime: '65-1127B',
      id_translation: 1,
      title: 'On light',
      series: 'Light, and more',
      location: 'Aalen',
      audiourl: 'x',
      paragraphs: {
        11: 'Eleven.',
        '10-12': 'Ten to <i>twelve</i>.',
        9: "God's i light.",
        10: 'Ten.',
        '10a': 'After ten.',
        '10-11': 'Both.',
      },
    },
    { datetime: '65-1127B', id_translation: 2, title: 'About light', paragraphs: { 9: 'Light of "God" & light.' } },
    { datetime: '47-0412', id_translation: 1, title: 'Morning', series: 'Days', paragraphs: { 1: 'God spoke.' } },
    { datetime: '47-0412', id_translation: 2, title: 'Morning', series: ' ', paragraphs: {} },
    { datetime: '48', id_translation: 1, title: 'Undated', series: null, paragraphs: { 1: 'Light.' } },
  ],
};
/**
 * Shares the date code "65-1127B" with the English module under another translation number, and
 * has paragraphs 9 and 10 but no 11. The tests across modules depend on that.
 */
const german: MadeSermons = {
  about: { title: 'Predigten', language: 'de' },
  translations: { 7: 'Deutsch' },
  sermons: [{ datetime: '65-1127B', id_translation: 7, title: 'Vom Licht', paragraphs: { 9: 'Licht.', 10: 'Zehn.' } }],
};
const kor: MadeSermons = {
  translations: { 1: 'English' },
  sermons: [
    {
      datetime: '1984-05-20',
      id_translation: 1,
      title: 'Seed',
      audiourl: 'x',
      videourl: 'https://example.org/v',
      skip_time: 95,
      paragraphs: { 10: 'Ten seeds.', 9: 'Nine seeds.', 2: 'Two.' },
    },
  ],
};

/**
 * `describe.each` needs its table while the tests are being collected, before a `beforeAll` hook
 * could run, so the folder, its files and the server are made at the top level.
 */
const folder = temporaryFolder();
writeSermons(folder, 'message', 1, english);
writeSermons(folder, 'message', 2, german);
writeSermons(folder, 'kor', 1, kor);
const host = await runningLibrary(folder);
const runtime = { setting: 'web' as const, online: host, systemVersion: '', pageHost: '', secure: false };
const online = (category: SermonCategory, Api = ReaderApi) =>
  new OnlineSermons(sermonKinds[category], new Api(new BackendService(runtime), category));

/** A server that knows nothing of places without texts, and gives a single paragraph's number as a number. */
class PlainApi extends ReaderApi {
  override async ask<T>(...question: Parameters<ReaderApi['ask']>): Promise<T> {
    return withNumbers(await super.ask(...question));
  }
  override async list<T>(...question: Parameters<ReaderApi['list']>): Promise<T[]> {
    return withNumbers(await super.list(...question));
  }
  /**
   * Passes on five arguments and drops the sixth, so the request for places alone never reaches
   * the server and `SermonOnline` has to read whole hits.
   */
  override search<T>(...[module, flags, text, filter, read]: Parameters<ReaderApi['search']>): Promise<T> {
    return super.search(module, flags, text, filter, (hit) => read(withNumbers(hit)));
  }
}
/**
 * The reviver sees array indexes as field names too, so the list ["9", "10-11"] becomes [9,
 * "10-11"]. A date code such as "48" stays text, since `datetime` is not among the fields matched.
 */
const withNumbers = (answer: unknown) =>
  JSON.parse(JSON.stringify(answer), (field, value) =>
    /^(number|verse|\d+)$/.test(field) && /^\d+$/.test(value) ? Number(value) : value,
  );

const flags = (letters: string) => new Set(letters as Iterable<SearchFlag>);

// `void` keeps the spy from being returned: Vitest would take a function returned by this hook for
// its cleanup and call it.
beforeAll(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));

describe.each<[string, Record<SermonCategory, SermonSource>]>([
  ['installed', { message: installedSermons(folder, 'message'), kor: installedSermons(folder, 'kor') }],
  ['online', { message: online('message'), kor: online('kor') }],
  ['on a plain server', { message: online('message', PlainApi), kor: online('kor', PlainApi) }],
])('a collection of sermons that is %s', (_form, sources) => {
  const ask = async <T>(
    question: (module: SermonModuleDatabase) => Promise<T>,
    source: SermonSource = sources.message,
  ) => question(await source.getModule(1));

  // The titles and the recording come from different translations: "About light" is the second
  // one, while `audio` is true because of the first one's address.
  it('lists its sermons by date, each with the titles of its last translation', async () => {
    const sermons = await ask((module) => module.getSermons());
    expect(sermons.map((one) => [one.sermonDatetime, one.sermonTitle, one.translations, one.audio])).toEqual([
      ['47-0412', 'Morning', 2, false],
      ['48', 'Undated', 1, false],
      ['65-1127B', 'About light', 2, true],
    ]);
    // The blank series and the null one are both left out.
    expect(await ask((module) => module.getSermonSeries())).toEqual(['Days', 'Light, and more']);
  });

  it('gives a sermon in its translations, with its titles and its paragraphs in reading order', async () => {
    const place = { sermonDatetime: '65-1127B', sermonTranslationId: 1 };
    const titles = {
      ...place,
      sermonTranslationTitle: 'First',
      sermonTitle: 'On light',
      sermonSubtitle: '',
      sermonSeries: 'Light, and more',
      sermonLocation: 'Aalen',
      sermonAudioUrl: 'x',
    };
    expect(await ask((module) => module.getReadContentParams({ ...place, verseNumber: '10' }))).toEqual({
      ...titles,
      verseNumber: '10',
    });
    const translations = await ask((module) => module.getSermonTranslations('65-1127B'));
    expect(translations[0]).toEqual(titles);
    expect(translations.map((one) => one.sermonTranslationTitle)).toEqual(['First', 'Second']);
    // Equal first numbers are the hard part: "10" precedes "10-11" as the shorter text, "10-11"
    // precedes "10-12" by the end of the range, and "10a" follows because "-" sorts before "a".
    const numbers = ['9', '10', '10-11', '10-12', '10a', '11'];
    expect(await ask((module) => module.getVersesNumbers('65-1127B', 1))).toEqual(numbers);
    const texts = await ask((module) => module.getVerses(place));
    // Spreading the keys into an array checks their order as well, which comparing two maps would
    // not.
    expect([...texts.keys()]).toEqual(numbers);
    expect(texts.get('10-12')).toBe('Ten to <i>twelve</i>.');
  });

  it('knows the video and the beginning of a recording where sermons have them', async () => {
    const [sermon] = await ask((module) => module.getSermons(), sources.kor);
    expect(sermon).toMatchObject({ sermonVideoUrl: 'https://example.org/v', sermonSkipTime: 95, audio: true });
    // Sorted as plain texts, "10" would come first.
    expect(await ask((module) => module.getVersesNumbers('1984-05-20', 1), sources.kor)).toEqual(['2', '9', '10']);
    const { results, years } = await ask((module) => module.searchFulltext(flags(''), 'seeds'), sources.kor);
    const hit = { sermonTranslationId: 1, verseNumber: '9', sermonVideoUrl: 'https://example.org/v' };
    expect(results[0]).toMatchObject(hit);
    expect(years).toEqual([1984]);
  });

  // Each row gives the text, the flags, the series, the expected hits and their years. In the
  // first, translation 2 precedes translation 1, so the order is not that of the places. "god"
  // also occurs in the second series named, but only the first counts. The comma in "Light, and
  // more" must not split the name. "i" must not match the tag in paragraph 10-12, while the phrase
  // "ten to twelve" must be found across that tag. The last two rows must give empty results
  // instead of an error.
  it.each<[string, string, string[], [place: string, text: string][], number[]]>([
    [
      "God's light?",
      '',
      [],
      [
        ['65-1127B About light - #9', '<hl-s>Light</hl-s> of "<hl-s>God</hl-s>" & <hl-s>light</hl-s>.'],
        ['65-1127B On light - #9', "<hl-s>God</hl-s>'s i <hl-s>light</hl-s>."],
      ],
      [1965],
    ],
    ['god', '', ['Days', 'Light, and more'], [['47-0412 Morning - #1', '<hl-s>God</hl-s> spoke.']], [1947]],
    [
      'ten',
      '',
      ['Light, and more'],
      expect.arrayContaining([['65-1127B On light - #10', '<hl-s>Ten</hl-s>.']]),
      [1965],
    ],
    ['i', '', [], [['65-1127B On light - #9', "God's <hl-s>i</hl-s> light."]], [1965]],
    ['ten to twelve', 'E', [], [['65-1127B On light - #10-12', expect.stringMatching(/^<hl-s>Ten to/)]], [1965]],
    ['ght', 'P', [], expect.objectContaining({ length: 3, 0: ['48 Undated - #1', 'Li<hl-s>ght</hl-s>.'] }), [1965]],
    ['AND "', '', [], [], []],
    ['???', 'P', [], [], []],
  ])('finds %j with "%s" in the series %j', async (text, letters, series, hits, years) => {
    const module = await sources.message.getModule(1);
    const output = await module.searchFulltext(flags(letters), text, series);
    // Fills in the texts of the same hit objects. It has to run before the comparison, because an
    // online search for places leaves `verseText` undefined.
    await module.readHits(output.results, flags(letters), text);
    expect(output.results.map((hit) => [hit.metaInfo, hit.verseText])).toEqual(hits);
    // "ght" is also found in the sermon "48", yet only 1965 is expected: a date code without a
    // hyphen behind its year yields none.
    expect(output.years).toEqual(years);
    // Tests for the property itself, so a search for parts of words must leave it out and not set
    // it to null.
    expect(output.results.every((hit) => 'relevance' in hit === !letters.includes('P'))).toBe(true);
  });

  it('finds one paragraph in every module that has it', async () => {
    // The module "Sermons" appears once, with "On light", although "About light" has a paragraph 9
    // too.
    const found = await sources.message.getVerseTranslations(1, '65-1127B', 2, '9');
    expect(found.map((one) => [one.moduleInfo.title, one.sermonTitle, one.verseNumber, one.verseText])).toEqual([
      ['Predigten', 'Vom Licht', '9', 'Licht.'],
      ['Sermons', 'On light', '9', "God's i light."],
    ]);
    // Only "On light" has a paragraph 11, so the single result comes from the very module asked
    // about.
    expect(await sources.message.getVerseTranslations(1, '65-1127B', 1, '11')).toHaveLength(1);
  });

  it('has no text of a sermon that is not there, but finds it in the other modules', async () => {
    // Translation 7 exists in the German module only. Reading its texts from module 1 gives empty
    // results, whereas asking for its titles rejects.
    const place = { sermonDatetime: '65-1127B', sermonTranslationId: 7 };
    expect(await ask((module) => module.getVerses(place))).toEqual(new Map());
    expect(await ask((module) => module.getVersesNumbers('65-1127B', 7))).toEqual([]);
    await expect(ask((module) => module.getReadContentParams(place))).rejects.toThrow();
    expect(await sources.message.getVerseTranslations(1, '65-1127B', 7, '10')).toHaveLength(2);
  });

  it('names the places of the history that are still there', async () => {
    const entry = (sermonDatetime: string, verseNumber: string | null = null) => ({
      moduleId: 1,
      sermonDatetime,
      sermonTranslationId: 1,
      verseNumber: verseNumber as string,
    });
    // The last date code matches no sermon, and its quotation mark must count as plain text. Its
    // entry keeps its position with an undefined reference, and the others are still named.
    const entries = [entry('65-1127B', '10-12'), entry('47-0412'), entry("47' OR 1")];
    const named = await sources.message.getHistoryEntriesReferences(entries);
    expect(named.map((one) => one.reference)).toEqual(['65-1127B On light #10-12', '47-0412 Morning', undefined]);
    expect(named[0].contentParams).toMatchObject({ sermonTitle: 'On light', verseNumber: '10-12' });
  });

  it('gives the titles of all modules asked for', async () => {
    const meta = await sources.message.readMeta(await sources.message.getModules());
    expect([...meta.values()].map(({ title }) => title).sort()).toEqual(['Predigten', 'Sermons']);
    // The inner map is keyed as `sermonPlace` writes it: date code, space, translation number.
    expect(meta.get(1)!.sermons.get('65-1127B 2')).toMatchObject({
      sermonTitle: 'About light',
      sermonTranslationId: 2,
    });
  });

  it('refuses what is not there', async () => {
    // Chaining the two calls lets the refusal come from either step, getting the module or reading
    // its list.
    await expect(sources.message.getModule(9).then((module) => module.getSermons())).rejects.toThrow();
    const place = { sermonDatetime: '65-1127B', sermonTranslationId: 3 };
    await expect(ask((module) => module.getReadContentParams(place))).rejects.toThrow();
  });
});

it('keeps the marks of new sermons in its list until it changes', async () => {
  const module = await installedSermons(folder, 'message').getModule(1);
  const marked = async (dates: string[]) =>
    (await module.getSermons(dates)).filter((one) => one.new).map((one) => one.sermonDatetime);
  expect(await marked(['48'])).toEqual(['48']);
  // The list made by the first call is returned again, so the new dates passed here have no effect
  // until `forget` drops it.
  expect(await marked(['47-0412'])).toEqual(['48']);
  module.forget();
  expect(await marked(['47-0412'])).toEqual(['47-0412']);
  // Here the marks follow the numbers passed with the call: translation 2 is marked, and
  // translation 1 has no `new` at all.
  const translations = await module.getSermonTranslations('47-0412', [2]);
  expect(translations.map((one) => one.new)).toEqual([undefined, true]);
});
