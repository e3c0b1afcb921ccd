import { afterEach, expect, it, vi } from 'vitest';
import { seeded } from '../../../tests/stand-ins/seeded';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored, type UserContentForm } from '../../../tests/stand-ins/user-content';
import { startUserData } from '../../../tests/stand-ins/user-data';

const parent = temporaryFolder();
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const linesOf = (html: string) => html.split('<br>').filter(Boolean);
const written = (lines: string[]) => ({ text: lines.join('\n'), html: lines.map((line) => `${line}<br>`).join('') });

it.each<[seed: number, forms: UserContentForm[]]>([
  [1, ['user.db', 'user.db']],
  [2, ['user.db', 'object databases']],
  [3, ['user.db', 'user.db', 'object databases']],
  [4, ['user.db', 'user.db', 'object databases']],
])('loses no line of the notes, and ends with the same ones everywhere: walk %i over %j', async (seed, forms) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-01T12:00:00Z') });
  const random = seeded(seed);
  vi.spyOn(Math, 'random').mockImplementation(() => random(2 ** 30) / 2 ** 30);
  const devices = forms.map((form) => ({ ahead: 0, ...startUserData(form, nothingStored(parent)) }));
  /** Those that nobody has removed where he saw them. */
  const lines = new Set<string>();
  let time = Date.now();

  type Device = (typeof devices)[number];
  const at = ({ ahead }: Device) => vi.setSystemTime((time += 60_000) + ahead);

  async function edit({ notes }: Device, line: string): Promise<void> {
    const ids = await notes.getNoteIds();
    const note = { category: 0, title: 'Note', scroll: 0 };
    if (ids.length < 2) {
      lines.add(line);
      return void (await notes.addNote({ ...note, ...written([line]) }));
    }
    const id = ids[random(ids.length)];
    const found = linesOf((await notes.getNote(id))!.html);
    const isGone = !random(10);
    for (const gone of isGone ? found : random(3) ? [] : found.splice(random(found.length), 1)) lines.delete(gone);
    if (isGone) return notes.deleteNote({ id });
    found.splice(random(found.length + 1), 0, line);
    lines.add(line);
    await notes.editNote({ ...note, id, ...written(found) });
  }

  async function merge(from: Device, to: Device): Promise<void> {
    at(from);
    const backup = await (await from.userData.jsonBackup()).text();
    at(to);
    await to.userData.restoreJson(JSON.parse(backup), 'merge');
  }

  for (let step = 0; step < 60; step++) {
    const device = devices[random(devices.length)];
    if (!random(10)) device.ahead = [0, 3_600_000, -3_600_000][random(3)];
    at(device);
    if (random(3)) await edit(device, `line ${step}`);
    else await merge(device, devices[(devices.indexOf(device) + 1 + random(devices.length - 1)) % devices.length]);
  }
  for (let round = 0; round < 2; round++) {
    for (const from of devices) for (const to of devices) if (from !== to) await merge(from, to);
  }

  const ends: string[][] = [];
  for (const { notes } of devices) {
    const ids = (await notes.getNoteIds()).sort();
    ends.push(await Promise.all(ids.map(async (id) => `${id}: ${linesOf((await notes.getNote(id))!.html)}`)));
  }
  for (const end of ends) expect(end).toEqual(ends[0]);
  const left = new Set(ends[0].flatMap((note) => note.split(': ')[1].split(',')));
  expect([...lines].filter((line) => !left.has(line))).toEqual([]);
});
