import { readFileSync } from 'node:fs';
import { beforeEach, expect, it, vi } from 'vitest';
import { madeBibles, writeBible } from '../../../tests/stand-ins/bible-files';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { onlineSide } from '../../../tests/stand-ins/online-side';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import type { Databases } from '../../platform/databases';
import type { SearchSorting } from '../category-service';
import { BibleService } from './bible-service';

const folder = temporaryFolder();
writeBible(folder, 'made.db', madeBibles[1]);
const online = await onlineSide();
online.answers['/export/bible/1.db'] = () => ({ body: readFileSync(`${folder}/made.db`) });
const module = { id: 1, title: 'English Bible', shortname: 'EB', language: 'en', lastmodified: '2026-01-01' };

let bibles: BibleService;
beforeEach(() => {
  bibles = new BibleService(contentNeeds(folder, online.host));
});

it.each([
  [undefined, 'John 3'],
  [[3, 4, 5, 7, 9, 10], 'John 3:3-5,7,9-10'],
  [[5], 'John 3:5'],
  [[5, 6], 'John 3:5-6'],
  [[5, 7], 'John 3:5,7'],
])('writes the verses %j', (verses, reference) => {
  expect(bibles.getReference({ bookNumber: 43, bookTitle: 'John', chapterNumber: 3 }, verses)).toBe(reference);
});

it.each<[SearchSorting, number[]]>([
  ['relevanceDesc', [2, 0, 1]],
  ['relevanceAsc', [0, 1, 2]],
  ['numberAsc', [1, 2, 0]],
  ['numberDesc', [0, 2, 1]],
])('sorts hits by %s', (sorting, order) => {
  const hit = (row: number, chapterNumber: number, relevance: number) => ({
    row,
    bookNumber: 1,
    bookTitle: '',
    chapterNumber,
    verseNumber: 1,
    metaInfo: '',
    relevance,
  });
  const hits = [hit(0, 10, -1), hit(1, 2, -1), hit(2, 9, -5)];
  bibles.sortSearchResults(hits, sorting);
  expect(hits.map(({ row }) => row)).toEqual(order);
});

it('announces a display switch once, with its new value stored', () => {
  const seen: [boolean, boolean][] = [];
  bibles.toggleDisplayGrid$.subscribe((on) => seen.push([on, bibles.displayGrid]));
  expect([bibles.displayGrid, bibles.titleShading, bibles.showBookNumbers, bibles.verseSelection]).toEqual([true, true, true, false]); // prettier-ignore
  bibles.displayGrid = false;
  expect(seen).toEqual([[false, false]]);
});

it('completes a stored address with its titles while its module is installed', async () => {
  const place = { bookNumber: 43, chapterNumber: 3, verseNumber: 16 };
  expect(await bibles.getReadContentParamsMeta(1, place)).toBeUndefined();
  await bibles.downloadModule(module);
  const all = await Promise.all(Array.from({ length: 3 }, () => bibles.getReadContentParamsMeta(1, place)));
  expect(all).toEqual(Array(3).fill({ ...place, bookTitle: 'John' }));
  expect(await bibles.getReadContentParamsMeta(1, { ...place, bookNumber: 44 })).toBeUndefined();
  expect(await bibles.getModuleMeta(1)).toEqual({ title: 'English Bible' });
  await bibles.deleteModule(module);
  expect(await bibles.getModuleMeta(1)).toBeUndefined();
});

it('asks again for the cross references after a failure, and then keeps them', async () => {
  const real = fetch;
  vi.stubGlobal('fetch', (address: string) => real(new URL(address, `http://${online.host}`)));
  await expect(bibles.loadTSKBase()).rejects.toThrow();
  online.answers['/assets/content/bibles/tsk.json'] = () => ({ body: '{"1":{}}' });
  expect(await bibles.loadTSKBase()).toEqual({ 1: {} });
  delete online.answers['/assets/content/bibles/tsk.json'];
  expect(await bibles.loadTSKBase()).toEqual({ 1: {} });
  vi.unstubAllGlobals();
});

it('installs nothing in the web edition, and asks again for a list that it did not get', async () => {
  const needs = contentNeeds(folder, online.host);
  const bibles = new BibleService({ ...needs, databases: { available: false } as Databases });
  const notices = vi.fn();
  bibles.contentUpdated$.subscribe(notices);
  await bibles.downloadModule(module);
  await bibles.updateModule({ ...module, new: module });
  await bibles.deleteModule(module);
  await bibles.deleteLocalModules();
  expect(notices).not.toHaveBeenCalled();
  online.answers['/ext/readeronline/bible'] = () => ({ status: 502, body: '[]' });
  await expect(bibles.getModules()).rejects.toThrow('502');
  online.answers['/ext/readeronline/bible'] = () => ({ body: '{"error":"busy"}' });
  await expect(bibles.getModules()).rejects.toThrow('no list');
  online.answers['/ext/readeronline/bible'] = () => ({ body: JSON.stringify([module]) });
  expect(await bibles.getModules()).toEqual([module]);
});
