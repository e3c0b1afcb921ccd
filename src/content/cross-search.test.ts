/*
 * Runs `CrossSearch` with real category services over made module files in a temporary folder. The
 * preparation stands at the top level, so it runs once, before the tests, and they share its
 * folder, services and search. It gives every category but "kor" something to find, and spoils one
 * Bible to see how a module that fails is treated. The tests then follow a search through its
 * steps: finding, reading the texts of the hits, sorting, narrowing to a scope, and failing.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { madeBibles, writeBible } from '../../tests/stand-ins/bible-files';
import { contentNeeds } from '../../tests/stand-ins/content-needs';
import { madePoems, madeSongs, writeBook } from '../../tests/stand-ins/entry-files';
import { install } from '../../tests/stand-ins/installed-modules';
import { writeSermons } from '../../tests/stand-ins/sermon-files';
import { silentPlayer } from '../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { categoryKeys } from '../services/content-address';
import type { SearchFlag } from '../services/search-text';
import { BibleService } from './bible/bible-service';
import { CrossSearch, type HomeSearchResult } from './cross-search';
import { PoemsService } from './poems/poems-service';
import { KorService, MessageService } from './sermons/sermon-service';
import { SongsService } from './songs/songs-service';

const folder = temporaryFolder();
// All three hold the same text, so that modules 1 and 3 give equal hits, which only their module
// ids tell apart.
writeBible(folder, 'bible1.db', madeBibles[1]);
writeBible(folder, 'bible2.db', madeBibles[1]);
writeBible(folder, 'bible3.db', madeBibles[1]);
const paragraphs = { 1: 'God is love.', 2: 'He went home.' };
writeSermons(folder, 'message', 1, { translations: { 1: 'English' }, sermons: [{ datetime: '51-0101', id_translation: 1, title: 'Home', paragraphs }] }); // prettier-ignore
writeBook(folder, 'songbooks1.db', 'songs', madeSongs);
writeBook(folder, 'poembooks1.db', 'poems', madePoems);
for (const category of categoryKeys) await install(folder, category);
// This has to come after the installing: module 2 is still listed then, and fails only when it is
// searched or read.
writeFileSync(join(folder, 'bible2.db'), 'damaged');

const needs = contentNeeds(folder, '');
const player = silentPlayer(needs.files);
const services = {
  bible: new BibleService(needs),
  message: new MessageService(needs, player),
  kor: new KorService(needs, player),
  songs: new SongsService(needs, player),
  poems: new PoemsService(needs, player),
};
const search = new CrossSearch(services, needs.loggerService);
const flags = (...flags: SearchFlag[]) => new Set(flags);
/**
 * Turns hits into short lines such as "songs 1: 2 Hope - #1", which show category, module and
 * place at once.
 */
const places = (hits: readonly HomeSearchResult[]) => hits.map(({ section, moduleId, metaInfo }) => `${section} ${moduleId}: ${metaInfo}`); // prettier-ignore

it('finds a word in all that can be read, and names what cannot', async () => {
  const { results, searched, failed } = await search.search({ category: 'all' }, flags('E'), 'love');
  // That the id is there shows that the listing succeeded; a category that can't be listed is
  // reported without a module.
  expect(failed.map(({ section, module }) => [section, module?.id])).toEqual([['bible', 2]]);
  expect(searched.map(({ section, module }) => `${section}${module.id}`)).toEqual(['bible1', 'bible3', 'message1', 'songs1', 'poems1']); // prettier-ignore
  const ranks = results.map(({ relevance }) => relevance!);
  // A lower relevance is a better match, so best first means ascending numbers.
  expect(ranks).toEqual(ranks.toSorted((a, b) => a - b));
  // A copy of a hit that can be read, moved to the damaged module: `readHits` must answer this one
  // alone and still fill in the texts of the others.
  const unreadable = { ...results[0], section: 'bible' as const, moduleId: 2 };
  expect(await search.readHits([...results, unreadable], flags('E'), 'love')).toEqual([unreadable]);
  expect(results.every(({ verseText }) => /<hl-s>love<\/hl-s>/i.test(verseText!))).toBe(true);

  // Entry 2 comes before entry 10, so numbers are compared as numbers and not as text.
  const sorted = places(await search.sorted(results, 'numberAsc'));
  expect(sorted).toEqual([
    'bible 1: John 3:18',
    'bible 3: John 3:18',
    'message 1: 51-0101 Home - #1',
    'songs 1: 2 Hope - #1',
    'songs 1: 2 Hope - #2',
    'songs 1: 10 Dawn - #6',
    'poems 1: 2 Hope - #1',
    'poems 1: 2 Hope - #2',
    'poems 1: 10 Dawn - #6',
  ]);
  // Descending turns round the order of the categories too, so the last line from above becomes
  // the first.
  expect(places(await search.sorted(results, 'numberDesc'))[0]).toBe('poems 1: 10 Dawn - #6');
  // With "P" the search itself sorts by number. Only the last nine places are compared, so further
  // hits before them do no harm.
  const parts = await search.search({ category: 'all' }, flags('P'), 'lov');
  expect(places(parts.results).slice(-9)).toEqual(sorted);
});

it('keeps to one category, or to one of its modules', async () => {
  const searched = async (scope: Parameters<CrossSearch['search']>[0]) =>
    new Set((await search.search(scope, flags(), 'god')).results.map(({ section, moduleId }) => section + moduleId));
  expect(await searched({ category: 'bible' })).toEqual(new Set(['bible1', 'bible3']));
  expect(await searched({ category: 'bible', moduleId: 3 })).toEqual(new Set(['bible3']));
  // No module was written for "kor". Nothing fails there, so the answer is empty instead of an
  // error.
  expect(await searched({ category: 'kor' })).toEqual(new Set());
});

it('fails when nothing can be searched', async () => {
  // The damaged module is the only one in this scope. With a failure and nothing searched, the
  // error is thrown on.
  await expect(search.search({ category: 'bible', moduleId: 2 }, flags('E'), 'love')).rejects.toThrow();
});
