import { afterAll, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored } from '../../../tests/stand-ins/user-content';
import { startUserData } from '../../../tests/stand-ins/user-data';

const parent = temporaryFolder();
afterAll(() => void vi.useRealTimers());

/** The same numbers in each run (mulberry32). */
function seeded(seed: number): (below: number) => number {
  return (below) => {
    seed = (seed + 0x6d2b79f5) | 0;
    let n = Math.imul(seed ^ (seed >>> 15), 1 | seed);
    n = (n + Math.imul(n ^ (n >>> 7), 61 | n)) ^ n;
    return ((n ^ (n >>> 14)) >>> 0) % below;
  };
}

/** What a device must show: the last text of each verse and note, or nothing where it was deleted since. */
type Expected = Map<string, { time: number; text?: string }>;

it('loses nothing that was newest on any of three devices that change, delete and merge at random', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-01T12:00:00Z') });
  const random = seeded(2024);
  // The browser's databases are those of the last one.
  const forms = ['user.db', 'user.db', 'object databases'] as const;
  const devices = forms.map((form) => startUserData(form, nothingStored(parent)));
  const expected: Expected[] = devices.map(() => new Map());
  /** Entries of the reading list that nobody has deleted, by the devices that know them. */
  const entries: Set<number>[] = devices.map(() => new Set());
  const deletedEntries = new Set<number>();
  let chapter = 0;

  const verse = (n: number) => ({ bookNumber: 1, chapterNumber: 1, verseNumber: n });
  const place = (n: number) => ({ bookNumber: 2, chapterNumber: n });

  async function change(device: number, round: number): Promise<void> {
    const { annotations, notes, readingList } = devices[device];
    const time = Date.now();
    const text = `round ${round}`;
    const n = 1 + random(8);
    switch (random(6)) {
      case 0:
      case 1:
        await annotations.addAnnotation('bible', 1, verse(n), text);
        return void expected[device].set(`verse ${n}`, { time, text });
      case 2:
        if (!expected[device].get(`verse ${n}`)?.text) return;
        await annotations.removeAnnotation('bible', 1, verse(n));
        return void expected[device].set(`verse ${n}`, { time });
      case 3: {
        const { id } = await notes.addNote({ category: 0, title: `Note ${n}`, text, html: text, scroll: 0 });
        return void expected[device].set(id, { time, text });
      }
      case 4: {
        const ids = await notes.getNoteIds();
        if (!ids.length) return;
        const id = ids[random(ids.length)];
        if (random(2)) {
          await notes.deleteNote({ id });
          return void expected[device].set(id, { time });
        }
        await notes.editNote({ id, category: 0, title: 'Edited', text, html: text, scroll: 0 });
        return void expected[device].set(id, { time, text });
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

  async function merge(from: number, to: number): Promise<void> {
    const backup = await (await devices[from].userData.jsonBackup()).text();
    const { userData } = devices[to];
    await userData.restoreJson(JSON.parse(backup), 'merge');
    for (const [key, value] of expected[from]) {
      if (value.time > (expected[to].get(key)?.time ?? 0)) expected[to].set(key, value);
    }
    for (const entry of entries[from]) entries[to].add(entry);
    const merged = await userData.read();
    await userData.restoreJson(JSON.parse(backup), 'merge');
    expect(await userData.read()).toEqual(merged);
  }

  async function check(device: number): Promise<void> {
    const { annotations, notes, readingList } = devices[device];
    const found = new Map<string, string>();
    for (const [n, { text }] of await annotations.getBibleAnnotations(1, 1, 1)) found.set(`verse ${n}`, text);
    for (const id of await notes.getNoteIds()) found.set(id, (await notes.getNote(id))!.html);
    const live = [...expected[device]].flatMap(([key, { text }]) => (text ? [[key, text] as const] : []));
    expect(found).toEqual(new Map(live));
    for (const entry of entries[device]) {
      if (!deletedEntries.has(entry)) expect(await readingList.checkIfInRead('bible', 1, place(entry))).toBe(true);
    }
  }

  for (let round = 0; round < 500; round++) {
    vi.setSystemTime(Date.now() + 1000);
    const device = random(3);
    if (random(5)) await change(device, round);
    else {
      const to = (device + 1 + random(2)) % 3;
      await merge(device, to);
      await check(to);
    }
  }
  for (const device of devices.keys()) await check(device);
}, 60_000);
