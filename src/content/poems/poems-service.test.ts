/*
 * Takes one poem book through download, update and reading against a library that serves files
 * from temporary folders. Both folders hold a database of the same name and differ in poem 2, so a
 * changed title proves that the new file is being read. The steps build on each other: the update
 * needs the earlier download and the newly published folder.
 */
import { expect, it } from 'vitest';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { madePoems, writeBook } from '../../../tests/stand-ins/entry-files';
import { entryLibrary } from '../../../tests/stand-ins/entry-library';
import { silentPlayer } from '../../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import type { PoemContentParams } from '../../services/content-address';
import { PoemsService } from './poems-service';

const record = (lastmodified: string) => ({ id: 1, title: 'Poems', language: 'en', languages: ['en'], lastmodified });
const old = temporaryFolder();
writeBook(old, 'poembooks1.db', 'poems', madePoems);
const newer = temporaryFolder();
/**
 * The gap between 2 and 10 makes the reference at the end show both a range and a single verse.
 */
const languages = { en: { title: 'Hope again', audiourl: 'x', verses: { 1: 'One', 2: 'Two', 10: 'Ten' } } };
writeBook(newer, 'poembooks1.db', 'poems', { ...madePoems, 2: { columns: { writer: 'Eva' }, languages } });

it('reads, updates and names poems', async () => {
  const library = await entryLibrary(old, [record('1')]);
  const needs = contentNeeds(temporaryFolder(), library.host);
  const service = new PoemsService(needs, silentPlayer(needs.files));
  await service.downloadModule(record('1'));
  // A function, because the titles must be read afresh after the update.
  const titles = async () => (await service.getMediaEntries(1)).map(({ title }) => title);
  expect(await titles()).toEqual(['2 - Hope']);

  library.publish(newer, [record('2')]);
  await service.updateModule({ ...record('1'), new: record('2') });
  expect(await titles()).toEqual(['2 - Hope again']);
  const poem = { poemNumber: 2, poemLanguageCode: 'en' };
  const complete = (await service.getReadContentParamsMeta(1, poem)) as PoemContentParams;
  expect(complete).toEqual({ ...poem, poemTitle: 'Hope again', poemWriter: 'Eva', poemAudioUrl: 'x' });
  // The keys arrive as 1, 2, 10, which the reference shortens to `#1-2,10`.
  const verses = [...(await (await service.getModule(1)).getVerses(poem)).keys()];
  expect(service.getReference(complete, verses)).toBe('2 - Hope again #1-2,10');
});
