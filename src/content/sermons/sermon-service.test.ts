/*
 * Runs the sermon services against a served folder of made module files and checks installing,
 * updating, searching, sorting, recordings and damaged files. Two versions of one module are
 * written once for both categories, and publish() decides which of them the shared host offers at
 * a given moment. Most checks read everything out of the app and compare it with the same reading
 * taken straight from published files, so an update has to end exactly where a fresh install
 * would. The served folder is shared by the tests, so each one publishes or writes what it needs
 * before asking for modules.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { writeSermons, type MadeSermon, type MadeSermons } from '../../../tests/stand-ins/sermon-files';
import { installedSermons, publish, runningLibrary } from '../../../tests/stand-ins/sermon-library';
import { silentPlayer } from '../../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { NoDatabases } from '../../platform/web/absent';
import type { ContentUpdatedEvent } from '../module-record';
import type { SermonCategory } from './sermon-kinds';
import type { SermonSearchResult } from './sermon-module';
import { KorService, MessageService, type SermonService } from './sermon-service';
import type { InstalledSermons } from './sermon-sources';

const root = temporaryFolder();

/**
 * Both default paragraphs contain the version, so a search for "2026" finds them all and the text
 * shows which version it came from. The key "2-3" stands for a paragraph that covers a range.
 * Fields in `more` replace the defaults whole: passing `paragraphs` drops both default ones.
 */
const sermon = (datetime: string, version: string, more: Partial<MadeSermon> = {}): MadeSermon => ({
  datetime,
  id_translation: 1,
  title: `${datetime} ${version}`,
  series: 'All',
  lastmodified: version,
  paragraphs: { 1: `<b>${version}</b> one`, '2-3': `${version} two` },
  ...more,
});
/**
 * Between the two versions each kind of change occurs once: 1961 stays, 1962 loses paragraph 2-3
 * and gains a second translation with a recording, 19'63 goes, 1964 arrives without paragraphs,
 * and translation 1 gets another title. The quote in 19'63 would break any SQL that pasted the
 * date code in instead of binding it.
 */
const versions: Record<string, MadeSermons> = {
  '2026-01-01': {
    translations: { 1: 'First' },
    sermons: [sermon('1961', '2026-01-01'), sermon('1962', '2026-01-01'), sermon("19'63", '2026-01-01')],
  },
  '2026-02-01': {
    translations: { 1: 'Renamed', 2: 'Second' },
    sermons: [
      sermon('1961', '2026-01-01'),
      sermon('1962', '2026-02-01', { paragraphs: { 1: '2026-02-01 only' } }),
      sermon('1962', '2026-02-01', { id_translation: 2, skip_time: 12, audiourl: 'x' }),
      sermon('1964', '2026-02-01', { paragraphs: {} }),
    ],
  },
};
/** A folder with a version of the module in both categories. */
const published = Object.fromEntries(
  Object.entries(versions).map(([lastmodified, made]) => {
    // Each version gets a folder of its own, which stays unchanged while the served folder moves
    // on, so tests can compare with it at any time.
    const folder = mkdtempSync(join(root, 'published-'));
    const module = { ...made, about: { title: 'Sermons', language: 'en', lastmodified } };
    for (const category of ['message', 'kor'] as const) writeSermons(folder, category, 1, module);
    return [lastmodified, folder];
  }),
);
const served = mkdtempSync(join(root, 'served-'));
const host = await runningLibrary(served);

/** All that can be read and found in the module. */
async function everything(sermons: InstalledSermons | SermonService) {
  // Accepts a service or a bare source, so that an app and the published files go through the same
  // calls and the results can be compared directly. The hits get their text from readHits, which
  // fills in the objects of `results` in place; it therefore has to finish before verseText is
  // collected.
  const module = await sermons.getModule(1);
  const all = [];
  for (const { sermonDatetime } of await module.getSermons()) {
    for (const one of await module.getSermonTranslations(sermonDatetime)) all.push([one, await module.getVerses(one)]);
  }
  const { results } = await module.searchFulltext(new Set(['P']), '2026');
  await module.readHits(results, new Set(), '');
  return { all, found: results.map(({ metaInfo, verseText }) => [metaInfo, verseText]) };
}

/** An app with the older version, while the newer one can be had. */
async function outdatedApp(category: SermonCategory) {
  // The order matters: the old version must be the one on offer while the app installs, and the
  // new one must be published before the second getOnlineModules, whose answer becomes `new`.
  publish(published['2026-01-01'], served);
  const needs = contentNeeds(mkdtempSync(join(root, 'app-')), host);
  const service = new { message: MessageService, kor: KorService }[category](needs, silentPlayer(needs.files));
  const [record] = await service.getOnlineModules();
  await service.downloadModule(record);
  publish(published['2026-02-01'], served);
  const notices: ContentUpdatedEvent[] = [];
  // Subscribed after the install, so the notices hold nothing but what the update itself
  // announces.
  service.contentUpdated$.subscribe((notice) => notices.push(notice));
  return { service, notices, outdated: { ...record, new: (await service.getOnlineModules())[0] } };
}

beforeEach(() => {
  // Restoring comes first. The other way round it would also undo the silencing of console.error,
  // which has to be set anew for each test.
  vi.restoreAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

it.each<SermonCategory>(['message', 'kor'])('updates single sermons of %s', async (category) => {
  const { service, notices, outdated } = await outdatedApp(category);
  expect(await everything(service)).toEqual(await everything(installedSermons(published['2026-01-01'], category)));

  // The spy starts after the first comparison, so that its count covers the update alone.
  const requests = vi.spyOn(globalThis, 'fetch');
  const progress: string[] = [];
  await service.updateModule(outdated, (percent) => progress.push(percent));
  expect(await everything(service)).toEqual(await everything(installedSermons(published['2026-02-01'], category)));
  // Three sermon translations have changed: 1962 in translations 1 and 2, and 1964 in translation
  // 1. Progress is told after each, as 1/3, 2/3 and 3/3 in whole percent.
  expect(progress).toEqual(['33', '67', '100']);
  // One request for the list of changes, then two for each of the three changed translations, the
  // text to read and the text to search: 1 + 3 × 2 = 7.
  expect(requests).toHaveBeenCalledTimes(7);
  // 1962 stands here twice because the list has an entry for each changed translation, not for
  // each date. The removed 19'63 is not in it.
  expect(await service.getSermonsUpdates(1)).toEqual(['1962', '1962', '1964']);
  expect(await service.getSermonTranslationsUpdates(1, '1962')).toEqual([1, 2]);
  // Expected of all three media lists: there is a recording to fetch and none saved to delete.
  // Translation 2 of 1962 is the only one made with an audiourl, so it alone leads to an entry at
  // each level.
  const left = { download: true, delete: false };
  expect(await service.getMediaModules()).toEqual([{ id: 1, language: 'en', title: '<strong>EN</strong> Sermons', ...left }]); // prettier-ignore
  expect(await service.getMediaEntries(1)).toEqual([{ id: '1962', title: '1962 - 1962 2026-02-01', ...left }]);
  expect(await service.getMediaTranslations(1, '1962')).toEqual([{ id: 2, title: 'Second', ...left }]);
  const notice = (sermonDatetime: string, sermonTranslationId: number, type: string) => ({
    moduleId: [1],
    contentParams: { sermonDatetime, sermonTranslationId },
    type,
  });
  // The order is part of the check: removed sermons are announced before changed ones, and those
  // follow in the order of the answer. The unchanged 1961 gets no notice.
  expect(notices).toEqual([
    notice("19'63", 1, 'delete'),
    notice('1962', 1, 'update'),
    notice('1962', 2, 'update'),
    notice('1964', 1, 'update'),
  ]);
});

it('keeps nothing of a module whose last file can not be had, and installs it later', async () => {
  publish(published['2026-01-01'], served);
  const folder = mkdtempSync(join(root, 'app-'));
  const needs = contentNeeds(folder, host);
  const service = new MessageService(needs, silentPlayer(needs.files));
  const [record] = await service.getOnlineModules();
  // With this file gone the download fails after others of the module could already be fetched,
  // which is the state that has to be cleared away.
  rmSync(join(served, 'message1s.db'));
  await expect(service.downloadModule(record)).rejects.toThrow('404');
  expect(await service.getModules()).toEqual([]);
  // The catalogue alone may remain. A module file left behind here would belong to no installed
  // module.
  expect(readdirSync(folder)).toEqual(['message.db']);
  // Publishing again brings back the removed file, so the same record can now be installed by the
  // same service.
  publish(published['2026-01-01'], served);
  await service.downloadModule(record);
  expect(await everything(service)).toEqual(await everything(installedSermons(served, 'message')));
});

it('never gives a hit from before an update the text of another paragraph', async () => {
  publish(published['2026-01-01'], served);
  // Without databases the service reads from the host instead of from installed files, so the same
  // promise is tested for both kinds of source.
  const web = { ...contentNeeds(root, host), databases: new NoDatabases() };
  const online = await new MessageService(web, silentPlayer(web.files)).getModule(1);
  const hitsOnline = await online.searchFulltext(new Set(), '2026');
  // This also publishes the newer version. The online module thus changes under hits that were
  // found a moment ago, just as the installed one does through updateModule below.
  const { service, outdated } = await outdatedApp('message');
  const installed = await service.getModule(1);
  const hits = await installed.searchFulltext(new Set(), '2026');
  await service.updateModule(outdated);

  await online.readHits(hitsOnline.results, new Set(), '');
  await installed.readHits(hits.results, new Set(), '');
  for (const { results } of [hits, hitsOnline]) {
    const texts = results.map((hit) => `${hit.sermonDatetime} #${hit.verseNumber}: ${hit.verseText}`);
    // A hit whose paragraph still exists gets the present text, as 1962 #1 shows. One whose
    // paragraph or whole sermon has gone gets an empty text, never that of a neighbour. The order
    // of the hits plays no part here, hence the sort.
    expect(texts.sort()).toEqual([
      "19'63 #1: ",
      "19'63 #2-3: ",
      '1961 #1: 2026-01-01 one',
      '1961 #2-3: 2026-01-01 two',
      '1962 #1: 2026-02-01 only',
      '1962 #2-3: ',
    ]);
  }
});

// Each row names the end of a request's path and the answer given to it; undefined becomes a 404.
// The null text gets through fetching and fails during writing, when 1962 has already been
// replaced, so it shows that the whole write is taken back. The last row passes the check for
// lists and must be refused for its date code.
it.each<[string, string, unknown]>([
  ['is no update', 'updates/1/2026-01-01', { error: 'Try later' }],
  ['lacks a text', 'sermon/1/1962/2', undefined],
  ['lacks what is searched', 'search/1/1964/1', undefined],
  ['can only be written in part', 'search/1/1964/1', { 1: null }],
  [
    'names a place in other folders',
    'updates/1/2026-01-01',
    { full: [], translations: [], sermons: [{ datetime: '../..', id_translation: 1 }] },
  ],
])('leaves a module as it is when the answer %s, and updates it later', async (_what, path, answer) => {
  const { service, notices, outdated } = await outdatedApp('message');
  const before = await everything(service);
  // Taken before the spy replaces it; calling globalThis.fetch inside the mock would call the mock
  // again without end.
  const request = globalThis.fetch;
  const requests = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    if (!(address as string).endsWith(`/message/${path}`)) return request(address);
    return answer ? Response.json(answer) : new Response('{}', { status: 404 });
  });
  await expect(service.updateModule(outdated)).rejects.toThrow();
  (await service.getModule(1)).forget();
  expect(await everything(service)).toEqual(before);
  // The old version has to stay on record, since the next update asks for the changes since that
  // version.
  expect(await service.getModules()).toMatchObject([{ lastmodified: '2026-01-01' }]);
  expect(await service.getSermonsUpdates(1)).toEqual([]);
  expect(notices).toEqual([]);

  requests.mockRestore();
  // Uses the same `outdated` record as the failed attempt: nothing from that attempt may stand in
  // the way of a second one.
  await service.updateModule(outdated);
  expect(await everything(service)).toEqual(await everything(installedSermons(published['2026-02-01'], 'message')));
});

it('sorts hits by day, part of the day, translation and paragraph', async () => {
  const { service } = await outdatedApp('message');
  // The expected order. The date comes first, with 65-1127 ahead of its lettered forms, which run
  // S, M, B, A, E and then the unlisted X. Translation counts before paragraph, so 10 of
  // translation 1 precedes 1 of translation 2. Paragraphs compare as numbers: 9 before 10, and 3-4
  // before 3-5.
  const inOrder = [
    ['64-0101', 1, '1'],
    ['65-1127', 1, '1'],
    ['65-1127S', 1, '1'],
    ['65-1127M', 1, '1'],
    ['65-1127B', 1, '3-4'],
    ['65-1127B', 1, '3-5'],
    ['65-1127B', 1, '9'],
    ['65-1127B', 1, '10'],
    ['65-1127B', 2, '1'],
    ['65-1127A', 1, '1'],
    ['65-1127E', 1, '1'],
    ['65-1127X', 1, '1'],
  ].map(([sermonDatetime, sermonTranslationId, verseNumber]) => ({
    ...({ sermonDatetime, sermonTranslationId, verseNumber } as SermonSearchResult),
    metaInfo: '',
  }));
  // Starts from plain text order, which differs from the expected one: there "10" comes before
  // "3-4", and 65-1127A before 65-1127S.
  const results = [...inOrder].sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1));
  service.sortSearchResults(results, 'numberAsc');
  expect(results).toEqual(inOrder);
  service.sortSearchResults(results, 'numberDesc');
  expect(results).toEqual(inOrder.toReversed());
});

it('knows the saved recording of a date code that is a number with a leading zero', async () => {
  // Read as a number, 0412 would turn into 412 and no longer match the folder of its recording.
  // 1962 looks the same either way and serves as the comparison.
  const sermons = ['0412', '1962'].map((datetime) => sermon(datetime, '2026-03-01', { audiourl: 'x' }));
  writeSermons(served, 'message', 3, { translations: { 1: 'First' }, sermons });
  for (const { datetime } of sermons) {
    mkdirSync(join(served, 'media/message/3', datetime), { recursive: true });
    writeFileSync(join(served, 'media/message/3', datetime, '1.mp3'), 'sound');
  }
  const folder = mkdtempSync(join(root, 'app-'));
  const needs = contentNeeds(folder, host);
  const service = new MessageService(needs, silentPlayer(needs.files));
  await service.downloadModule((await service.getOnlineModules()).find(({ id }) => id === 3)!);
  await service.downloadMediaEntry(3, '0412');
  const state = async () => (await service.getMediaEntries(3)).map((entry) => [entry.id, entry.download, entry.delete]);
  // Each entry is its date code, whether there is something to download, and whether there is
  // something saved to delete.
  expect(await state()).toEqual([['0412', false, true], ['1962', true, false]]); // prettier-ignore
  const downloads: unknown[] = [];
  service.contentMediaUpdated$.subscribe(({ contentParams }) => downloads.push(contentParams));
  await service.downloadMediaModule(3);
  // The recording of 0412 is already saved, so fetching the whole module may fetch 1962 alone. A
  // second 0412 here would mean that the saved one was not recognised.
  expect(downloads).toEqual([{ sermonDatetime: '1962', sermonTranslationId: 1 }]);
  await service.deleteMediaEntry(3, '0412');
  expect(existsSync(join(folder, 'media/message/3/0412/1'))).toBe(false);
  expect(await state()).toEqual([['0412', true, false], ['1962', false, true]]); // prettier-ignore
});

it('compares and remembers the sermons of the other modules when one is damaged', async () => {
  const made = { translations: { 1: 'First' }, sermons: [sermon('1961', '2026-03-01')] };
  for (const id of [4, 5]) writeSermons(served, 'message', id, made);
  const folder = mkdtempSync(join(root, 'app-'));
  // Used for installing only. The checks below go through a second service on the same folder,
  // which first opens the files after they were damaged.
  const installing = new MessageService(contentNeeds(folder, host), silentPlayer(contentNeeds(folder, host).files));
  const modules = (await installing.getOnlineModules()).filter(({ id }) => id === 4 || id === 5);
  for (const module of modules) await installing.downloadModule(module);
  writeFileSync(join(folder, 'message4.db'), 'damaged');
  writeFileSync(join(folder, 'message4c.db'), 'damaged');

  const needs = contentNeeds(folder, host);
  const service = new MessageService(needs, silentPlayer(needs.files));
  const translations = await service.getVerseTranslations(5, '1961', 1, '2-3');
  expect(translations.map(({ moduleInfo, verseNumber }) => [moduleInfo.id, verseNumber])).toEqual([[5, '2-3']]);
  const visits = [4, 5].map((moduleId) => ({ moduleId, sermonDatetime: '1961', sermonTranslationId: 1 }));
  const named = await service.getHistoryEntriesReferences(visits);
  // The entry of damaged module 4 stays without a reference and does not keep module 5 from
  // getting one. That one is the date code followed by the title, which itself begins with 1961.
  expect(named.map(({ reference }) => reference)).toEqual([undefined, '1961 1961 2026-03-01']);
});
