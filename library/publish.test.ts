/*
 * Publishes modules into the folder of a running library and checks what apps and web readers then
 * get. Most cases go through "publish.ts" as a program and then ask the server or one of the app's
 * content services. All share one data folder and one server, so the cases that write books of
 * their own use ids that the samples don't have.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { BibleService } from '../src/content/bible/bible-service';
import type { ContentUpdatedEvent, ModuleRecord } from '../src/content/module-record';
import { PoemsService } from '../src/content/poems/poems-service';
import { KorService, MessageService } from '../src/content/sermons/sermon-service';
import type { SongsModuleDatabase } from '../src/content/songs/songs-module';
import { SongsService } from '../src/content/songs/songs-service';
import { contentNeeds } from '../tests/stand-ins/content-needs';
import { madePoems, madeSongs, writeBook, type MadeBook } from '../tests/stand-ins/entry-files';
import { runProgram } from '../tests/stand-ins/library-program';
import { silentPlayer } from '../tests/stand-ins/silent-player';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { findSample, makeSamples } from './samples/make';
import { startLibrary, type Library } from './server';

const folder = temporaryFolder();
/**
 * Both the server and each publishing program work on this folder, which is how a publication
 * reaches the running server.
 */
const data = join(folder, 'modules');
let library: Library;

// The samples have to be there before the server starts and any case installs them. Port 0 takes a
// free port, which the cases learn from library.url.
beforeAll(async () => {
  await makeSamples(data, [
    findSample('bible', 3)!,
    ...(['message', 'kor', 'songs', 'poems'] as const).map((category) => findSample(category, 1)!),
  ]);
  library = await startLibrary({ port: 0, data });
});
afterAll(() => library.close());

/**
 * With "--data" last, the arguments before it stay the category, the id and perhaps a folder.
 */
const publish = (...args: string[]) => runProgram('publish.ts', [...args, '--data', data]);
const sermon = (sermonDatetime: string) => ({ sermonDatetime, sermonTranslationId: 1 });

const services = {
  bible: BibleService,
  message: MessageService,
  kor: KorService,
  songs: SongsService,
  poems: PoemsService,
};

/** The desktop app with a module, and what publishes that and then updates it there. */
async function install(category: keyof typeof services, id: number) {
  // Each call gets an app folder of its own, so that no case finds a module that another has
  // installed.
  const needs = contentNeeds(mkdtempSync(join(folder, 'app-')), new URL(library.url).host);
  const service = new services[category](needs, silentPlayer(needs.files));
  // Asks the server anew on each call, since the version changes with each publication.
  const online = async () => (await service.getOnlineModules()).find((module) => module.id === id)!;
  await service.downloadModule(await online());
  // Needs the module to be installed already: it publishes, compares the installed version with
  // the one now offered, and only then updates. It returns what the program said, for the counts
  // in it.
  const update = async () => {
    const { code, said } = await publish(category, String(id));
    // Comparing the output with itself can't fail, but it puts the program's words into the
    // message when the code isn't 0.
    expect([code, said]).toEqual([0, said]);
    const [installed] = await service.getModules();
    const newer = await online();
    // Versions are compared as texts, so a later one has to sort after an earlier one.
    expect(newer.lastmodified > installed.lastmodified).toBe(true);
    await service.updateModule({ ...installed, new: newer });
    return said;
  };
  return { service, update };
}

/** A word that is new in a sample's second edition, what that changes, and what it adds. */
it.each<[keyof typeof services, id: number, word: string, changed?: object, added?: object]>([
  ['bible', 3, 'Heiligtum'],
  ['message', 1, 'hinges', sermon('47-0105'), sermon('65-1128')],
  ['kor', 1, 'fireworks', sermon('1972-01-09'), sermon('2004-01-04')],
  ['songs', 1, 'overflows', { songNumber: 2 }, { songNumber: 21 }],
  ['poems', 1, 'grand', { poemNumber: 11 }, { poemNumber: 13 }],
])('apps update %s %i to its other edition, and back', async (category, id, word, changed, added) => {
  const { service, update } = await install(category, id);
  if (service instanceof SongsService) await service.downloadMusicsheets(id);

  const notices: ContentUpdatedEvent[] = [];
  // Subscribed after the installation, so that only notices of updates are counted.
  service.contentUpdated$.subscribe((notice) => notices.push(notice));
  // Updates once and tells how often the word is found then and which notices came meanwhile.
  // Taking them out with splice keeps the first update's notices from being counted again in the
  // second.
  const updated = async () => {
    await update();
    const { results } = await (await service.getModule(id)).searchFulltext(new Set(), word);
    return {
      hits: results.length,
      notices: notices.splice(0).map(({ type, contentParams }) => [type, contentParams]),
    };
  };
  // Without parameters for the change, as for the Bible, one notice with undefined is expected.
  const entries = [['update', changed]];
  // For the songs, the first update tells of song 2 and then of the added song 21, and "overflows"
  // is found once.
  expect(await updated()).toEqual({ hits: 1, notices: added ? [...entries, ['update', added]] : entries });
  // On the way back the removal comes first: song 21 is deleted, then song 2 updated, and the word
  // is gone.
  expect(await updated()).toEqual({ hits: 0, notices: added ? [['delete', added], ...entries] : entries });
});

/**
 * Writes straight into the served file, as an owner with a database tool would, without
 * publishing.
 */
const change = (file: string, sql: string) => new Sqlite(join(data, file)).exec(sql).close();

it.each<[keyof typeof services, file: string, table: string]>([
  ['message', 'message1s.db', 'paragraphs'],
  ['songs', 'songbooks1.db', 'verses_search'],
])('a corrected search table of %s reaches the apps that have the module', async (category, file, table) => {
  // Only the search table is changed. It is published before the installation, so that the app
  // starts out with the misspelling.
  change(file, `UPDATE ${table} SET text = 'Misspelt ' || text WHERE rowid = 1`);
  await publish(category, '1');
  const { service, update } = await install(category, 1);
  const hits = async () => (await (await service.getModule(1)).searchFulltext(new Set(), 'misspelt')).results.length;
  expect(await hits()).toBe(1);
  // "Misspelt " has nine characters and substr counts from 1, so starting at 10 restores the text
  // exactly.
  change(file, `UPDATE ${table} SET text = substr(text, 10) WHERE rowid = 1`);
  // A change in the search table alone has to count as a change of its entry, or apps would never
  // fetch it.
  expect(await update()).toContain('0 added, 1 changed, 0 removed');
  expect(await hits()).toBe(0);
});

it('empty cells and a title that is missing take nothing from a songbook or its update', async () => {
  writeBook(data, 'songbooks5.db', 'songs', madeSongs);
  const { service, update } = await install('songs', 5);
  // Empties the first verse of song 2 in both languages, adds a verse with nothing but a number,
  // removes the song's German title and adds a title row without a number.
  const sql = `UPDATE verses SET text = NULL WHERE number = 2 AND "index" = 1; INSERT INTO verses (number) VALUES (2);
    UPDATE verses_search SET text = NULL WHERE number = 2 AND "index" = 1;
    DELETE FROM titles WHERE number = 2 AND language_code = 'de'; INSERT INTO titles (title) VALUES (NULL)`;
  const partly = new Set(['P' as const]);
  // The search and the reading of its hits are there to show that empty cells don't make them
  // fail; what is compared is the verses.
  const read = async () => {
    const songs = (await service.getModule(5)) as SongsModuleDatabase;
    const { results } = await songs.searchFulltext(partly, 'lied');
    await songs.readHits(results, partly, 'lied');
    return Array.from(await songs.getVerses({ songNumber: 2 }), ([key, { text }]) => `${key} ${text}`);
  };
  change('songbooks5.db', sql);
  await update();
  // The emptied verses stay with an empty text, the German ones stay without their title, and the
  // row with only a number adds no verse.
  const verses = ['de-1 ', 'de-2 Zweite', 'de-3 Dritte', 'en-1 ', 'en-2 Love <i>you</i>, love it is'];
  expect(await read()).toEqual(verses);
  // A full download has to give the same verses as the update did, since the two reach the app by
  // different ways.
  await service.downloadModule((await service.getOnlineModules()).find(({ id }) => id === 5)!);
  expect(await read()).toEqual(verses);
});

/**
 * Gives the server's current record of a module of poems, undefined if it isn't listed.
 */
const listed = async (poems: number) => {
  const answer = await fetch(`${library.url}/ext/readermobile/poems/list`);
  return ((await answer.json()) as ModuleRecord[]).find((module) => module.id === poems)!;
};

it("a newer version of somebody's own module costs the apps only what has changed", async () => {
  // Writes the book into a new folder outside the library, publishes it from there and returns the
  // version it got.
  const published = async (poems: MadeBook) => {
    const from = mkdtempSync(join(folder, 'own-'));
    writeBook(from, 'poembooks5.db', 'poems', poems);
    expect((await publish('poems', '5', from)).code).toBe(0);
    return (await listed(5)).lastmodified;
  };
  // Returns the numbers of the poems that an app with this version would be sent. The version is
  // encoded because it stands in the path of the address.
  const changesSince = async (version: string) => {
    const answer = await fetch(`${library.url}/ext/readermobile/poems/updates/5/${encodeURIComponent(version)}`);
    return ((await answer.json()) as { poems: { number: number }[] }).poems.map(({ number }) => number);
  };
  const first = await published(madePoems);
  // Poem 7 gets the content of poem 10, and the next version adds poem 12. So an app with the
  // first version needs both, one with the second only 12.
  const second = await published({ ...madePoems, 7: madePoems[10] });
  const third = await published({ ...madePoems, 7: madePoems[10], 12: madePoems[11] });
  expect(await changesSince(first)).toEqual([7, 12]);
  expect(await changesSince(second)).toEqual([12]);
  expect(await changesSince(third)).toEqual([]);
  // A version before the first publication gets every poem.
  expect(await changesSince('2000')).toEqual([2, 7, 10, 11, 12]);

  // A correction in the served file itself, and then another file in its place.
  change('poembooks5.db', "UPDATE verses SET text = 'Corrected' WHERE number = 10");
  expect((await publish('poems', '5')).said).toContain('0 added, 1 changed, 0 removed');
  expect(await changesSince(third)).toEqual([10]);
  // Taken before the file is replaced, so that only the return of poem 10 to its old text lies
  // after it.
  const fourth = (await listed(5)).lastmodified;
  rmSync(join(data, 'poembooks5.db'));
  writeBook(data, 'poembooks5.db', 'poems', { ...madePoems, 7: madePoems[10], 12: madePoems[11] });
  // Dates the file to 2001, long before the last publication. The change has to be found all the
  // same, so the file's time can't be what decides.
  utimesSync(join(data, 'poembooks5.db'), 1e9, 1e9);
  expect((await publish('poems', '5')).said).toContain('0 added, 1 changed, 0 removed');
  expect(await changesSince(fourth)).toEqual([10]);
});

it('a module that an older release has published is sent anew only where its search table may be another', async () => {
  writeBook(data, 'poembooks3.db', 'poems', madePoems);
  await publish('poems', '3');
  const file = join(data, 'poembooks3.db.published');
  // Turns the record of the last publication into an older one by keeping only the part of each
  // fingerprint before its first space. The record gets the given time, then the module is changed
  // and published again.
  const publishAgain = async (sql: string, time = new Date()) => {
    const { about, entries } = JSON.parse(readFileSync(file, 'utf8')) as { about: object; entries: [string, any][] };
    const older = entries.map(([entry, old]) => [entry, { ...old, fingerprint: old.fingerprint.split(' ')[0] }]);
    writeFileSync(file, JSON.stringify({ about, entries: older }));
    // With the default time the record is younger than the module, with a time in 2020 older. The
    // SQL runs after this, and an empty one leaves the module untouched.
    utimesSync(file, time, time);
    change('poembooks3.db', sql);
    return (await publish('poems', '3')).said;
  };
  const then = new Date(2020, 1);
  expect(await publishAgain('')).toContain('0 added, 0 changed, 0 removed');
  expect(await publishAgain("UPDATE verses SET text = 'New' WHERE number = 10", then)).toContain('0 added, 1 changed');
  // Without a WHERE the search text of all poems changes, so all four count as changed, against
  // one when only a verse of poem 10 did.
  expect(await publishAgain("UPDATE verses_search SET text = 'New'", then)).toContain('0 added, 4 changed');
});

it('recordings that lie beside a module are offered once it is published', async () => {
  writeBook(data, 'poembooks8.db', 'poems', madePoems);
  mkdirSync(join(data, 'media/poems/8/10'), { recursive: true });
  // An empty file is enough, since recordings are found by their names alone: folder 10 is the
  // entry, "en" the translation.
  writeFileSync(join(data, 'media/poems/8/10/en.mp3'), '');
  const offered = async () => {
    const answer = await fetch(`${library.url}/ext/readeronline/poems/8`);
    const poems = (await answer.json()) as { number: number; audiourl: string }[];
    return poems.filter(({ audiourl }) => audiourl).map(({ number }) => number);
  };
  // These poems have an address of their own in the book. Publishing keeps them and adds only poem
  // 10.
  const named = await offered();
  expect((await publish('poems', '8')).code).toBe(0);
  expect(await offered()).toEqual([...named, 10]);
});

it('a module that lies in the folder already can be named', async () => {
  writeBook(data, 'poembooks6.db', 'poems', madePoems);
  // Read before publishing, to show that naming gives a new version but leaves the number of
  // entries alone.
  const before = await listed(6);
  expect((await publish('poems', '6', '--title', 'Nachtlieder', '--language', 'fr')).code).toBe(0);
  const { title, language, lastmodified, entries } = await listed(6);
  expect([title, language, entries]).toEqual(['Nachtlieder', 'fr', before.entries]);
  expect(lastmodified > before.lastmodified).toBe(true);
});

it('what a program has just written is published, also while the module is read', async () => {
  writeBook(data, 'poembooks9.db', 'poems', madePoems);
  const read = async () => {
    const answer = await fetch(`${library.url}/ext/readeronline/poems/9`);
    return (await answer.json()) as { title: string }[];
  };
  // Lets the server read the old file first, so that the publication has to replace a module
  // already in use.
  await read();
  const program = new Sqlite(join(data, 'poembooks9.db'));
  // In this mode changes go into a "-wal" file first, where a plain copy of the database file
  // would miss them.
  program.pragma('journal_mode = WAL');
  program.exec("UPDATE titles SET title = 'New'").close();
  expect((await publish('poems', '9')).code).toBe(0);
  expect(new Set((await read()).map(({ title }) => title))).toEqual(new Set(['New']));

  const fetched = await fetch(`${library.url}/export/poembooks/9.db`);
  // Opened from memory, the database has no file beside it, so the new title has to be in the
  // downloaded bytes themselves.
  const installed = new Sqlite(Buffer.from(await fetched.arrayBuffer()));
  expect(installed.prepare('SELECT DISTINCT title FROM titles').pluck().all()).toEqual(['New']);
  // What lies beside the old file would be taken for a part of the new one.
  expect(readdirSync(data).filter((name) => name.startsWith('poembooks9.db-'))).toEqual([]);
});

it('a songbook that apps could never update is not published', async () => {
  const from = mkdtempSync(join(folder, 'own-'));
  const { columns, languages } = madeSongs[11];
  // The book is whole but for its three-letter language, so that nothing else can be the reason
  // for the refusal.
  writeBook(from, 'songbooks4.db', 'songs', { 11: { columns, languages: { ceb: languages['en'] } } });
  const answer = { code: 1, said: expect.stringContaining('has "ceb", but a language is two lower-case letters') };
  expect(await publish('songs', '4', from)).toEqual(answer);
});

// The second case names a folder that exists but holds its modules one level deeper, so the
// message has to be about the file.
it.each([
  [['songs', '99'], /^There is no songbooks99\.db in/],
  [['message', '7', folder], /^There is no message7\.db in/],
  [['psalms', '1'], /^Name a category/],
])('publishing %j says what is missing', async (args, line) => {
  expect(await publish(...args)).toEqual({ code: 1, said: expect.stringMatching(line) });
});
