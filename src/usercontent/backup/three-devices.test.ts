/*
 * Plays a long random history on three devices that share no store, and keeps a simple model
 * beside it of what each ought to show. Four rounds in five, on average, change one device through
 * its services; in the others a device is backed up and a backup is merged into a different one.
 * The merge then checks the notes and the repeatability of the result, and a check of annotations
 * and reading list follows. The fixed seed repeats the same draws in each run, so a failure can be
 * followed.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { seeded } from '../../../tests/stand-ins/seeded';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored } from '../../../tests/stand-ins/user-content';
import { startUserData } from '../../../tests/stand-ins/user-data';
import type { UserDataBackup } from './user-data-backup';

const parent = temporaryFolder();
afterAll(() => void vi.useRealTimers());

/** What a device must show: the last text of each verse, or nothing where it was deleted since. */
type Expected = Map<string, { time: number; text?: string }>;

it('loses nothing that somebody still needs on any of three devices that change, delete and merge at random', async () => {
  // Only Date is replaced. A backup waits for setTimeout between its pieces and would hang if
  // timers were faked too.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-01T12:00:00Z') });
  const random = seeded(2024);
  // The browser's databases are those of the last one.
  const forms = ['user.db', 'user.db', 'object databases'] as const;
  const devices = forms.map((form) => startUserData(form, nothingStored(parent)));
  const expected: Expected[] = devices.map(() => new Map());
  /** Entries of the reading list that nobody has deleted, by the devices that know them. */
  const entries: Set<number>[] = devices.map(() => new Set());
  // Shared by all devices: once an entry is deleted anywhere, no device is required to show it.
  const deletedEntries = new Set<number>();
  /** Of each text of a note, the one that it took the place of. */
  const replaced = new Map<string, string>();
  /** Texts that somebody has replaced or deleted where he saw them. */
  const given = new Set<string>();
  /** The newest first. */
  const backups: { text: string; expected: Expected; entries: Set<number> }[] = [];
  let chapter = 0;
  let copies = 0;

  const verse = (n: number) => ({ bookNumber: 1, chapterNumber: 1, verseNumber: n });
  const place = (n: number) => ({ bookNumber: 2, chapterNumber: n });

  async function change(device: number, round: number): Promise<void> {
    const { annotations, notes, readingList } = devices[device];
    const time = Date.now();
    const text = `round ${round}`;
    const n = 1 + random(8);
    // Of six draws, two write a verse, one deletes a verse, two concern notes and one the reading
    // list.
    switch (random(6)) {
      case 0:
      case 1:
        await annotations.addAnnotation('bible', 1, verse(n), text);
        return void expected[device].set(`verse ${n}`, { time, text });
      case 2:
        if (!expected[device].get(`verse ${n}`)?.text) return;
        await annotations.removeAnnotation('bible', 1, verse(n));
        // The time stays without a text, so that an older text arriving in a backup doesn't count
        // as the newer one in merge.
        return void expected[device].set(`verse ${n}`, { time });
      case 3:
      case 4: {
        const ids = await notes.getNoteIds();
        const note = { category: 0, title: `Note ${n}`, text, html: text, scroll: 0 };
        if (ids.length < 4) return void (await notes.addNote(note));
        const id = ids[random(ids.length)];
        const { html: before } = (await notes.getNote(id))!;
        given.add(before);
        if (random(4)) {
          // Each text names its round and is therefore unique. If round 12 edits the note of round
          // 7, "round 12" leads to "round 7".
          replaced.set(text, before);
          return void (await notes.editNote({ ...note, id }));
        }
        return notes.deleteNote({ id });
      }
      default: {
        const known = [...entries[device]].filter((entry) => !deletedEntries.has(entry));
        if (known.length > 3) {
          const gone = known[random(known.length)];
          await readingList.removeFromRead('bible', 1, place(gone));
          deletedEntries.add(gone);
        } else {
          await readingList.addToRead('bible', 1, place(++chapter));
          entries[device].add(chapter);
        }
      }
    }
  }

  const textsOf = ({ notes }: UserDataBackup) =>
    new Map(notes.notes.filter(({ deleted }) => !deleted).map(({ id, html }) => [id, html]));

  /** Whether a note's text was written by somebody who had the other one before him. */
  function buildsOn(text: string | undefined, other: string): boolean {
    // Walks back through the edits: from "round 20" over "round 12" to "round 7". A text is also
    // found to build on itself; a missing one builds on nothing.
    while (text !== undefined && text !== other) text = replaced.get(text);
    return text !== undefined;
  }

  async function backUp(device: number): Promise<void> {
    const text = await (await devices[device].userData.jsonBackup()).text();
    // The model is copied, because the device's own map and set go on changing while the backup
    // lies about.
    backups.unshift({ text, expected: new Map(expected[device]), entries: new Set(entries[device]) });
  }

  async function merge(backup: (typeof backups)[number], to: number): Promise<void> {
    const { userData } = devices[to];
    const before = [JSON.parse(backup.text), await userData.read()].map(textsOf);
    await userData.restoreJson(JSON.parse(backup.text), 'merge');
    for (const [key, value] of backup.expected) {
      // The later change wins, deletions included. A verse that the receiver has never heard of
      // counts as time 0.
      if (value.time > (expected[to].get(key)?.time ?? 0)) expected[to].set(key, value);
    }
    for (const entry of backup.entries) entries[to].add(entry);
    const after = textsOf(await userData.read());
    const texts = new Set(after.values());
    for (const text of before.flatMap((notes) => [...notes.values()])) {
      // A live text from either side must survive under some id, unless somebody has knowingly
      // replaced or deleted it.
      if (!given.has(text)) expect(texts).toContain(text);
    }
    for (const [id, text] of after) {
      if (before.some((notes) => notes.has(id))) continue;
      copies++;
      // An id that neither side had is a copy, named after its note with a suffix behind the last
      // hyphen. It is justified only if the note's present text doesn't already build on the
      // copied one.
      expect(buildsOn(after.get(id.slice(0, id.lastIndexOf('-'))), text)).toBe(false);
    }
    const merged = await userData.read();
    await userData.restoreJson(JSON.parse(backup.text), 'merge');
    // Merging the same backup again must change nothing, or repeated exchanges would pile up
    // copies.
    expect(await userData.read()).toEqual(merged);
  }

  async function check(device: number): Promise<void> {
    const { annotations, readingList } = devices[device];
    const found = new Map<string, string>();
    for (const [n, { text }] of await annotations.getBibleAnnotations(1, 1, 1)) found.set(`verse ${n}`, text);
    const live = [...expected[device]].flatMap(([key, { text }]) => (text ? [[key, text] as const] : []));
    expect(found).toEqual(new Map(live));
    for (const entry of entries[device]) {
      if (!deletedEntries.has(entry)) expect(await readingList.checkIfInRead('bible', 1, place(entry))).toBe(true);
    }
  }

  for (let round = 0; round < 500; round++) {
    // Stored times are whole seconds, so each round gets a second of its own and no two changes
    // tie.
    vi.setSystemTime(Date.now() + 1000);
    const device = random(3);
    if (random(5)) await change(device, round);
    else {
      await backUp(device);
      // Adds 1 or 2 modulo 3, so it is never the same device: from device 2 it goes to 0 or 1.
      const to = (device + 1 + random(2)) % 3;
      // Now and then one that lay about for a while, perhaps a device's own.
      await merge(backups[random(3) ? 0 : random(Math.min(backups.length, 8))], to);
      await check(to);
    }
  }
  for (const device of devices.keys()) await check(device);
  // Guards the test itself: without enough conflicts that produce copies, the check of copies in
  // merge would prove little.
  expect(copies).toBeGreaterThan(10);
});
