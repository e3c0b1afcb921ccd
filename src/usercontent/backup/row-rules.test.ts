import { describe, expect, it } from 'vitest';
import { chosenNotes, mergeRules, type MergeRules, type Rule, type StoredNotes } from './row-rules';
import type { CategoryRecord, NoteRecord, NoteRecords } from './user-data-backup';

const changed = (timestamp: number) => ({ timestamp, deleted: 0 });
const deleted = (time: number) => ({ timestamp: 0, deleted: time });
const { apps, web, olderVersion } = mergeRules;

describe.each<[string, Rule, [record: object, stored: object | undefined, wins: boolean][]]>([
  [
    'a mark or note',
    apps.marks,
    [
      [changed(1), undefined, true],
      [changed(2), changed(1), true],
      [changed(2), changed(2), false],
      [changed(2), changed(3), false],
      [deleted(2), changed(1), true],
      [deleted(2), changed(3), false],
      [changed(2), deleted(1), true],
      [changed(2), deleted(3), false],
      [changed(2), changed(0), false],
    ],
  ],
  [
    'a last-read position',
    apps.positions,
    [
      [changed(2), changed(1), true],
      [changed(2), changed(2), false],
      [changed(2), changed(0), true],
    ],
  ],
  [
    'an entry of a list in the apps',
    apps.entries,
    [
      [changed(1), undefined, true],
      [changed(2), deleted(1), false],
      [deleted(2), changed(1), true],
      [deleted(2), changed(3), false],
    ],
  ],
  [
    'an entry of a list in the web edition',
    web.entries,
    [
      [changed(1), deleted(2), true],
      [deleted(2), changed(1), true],
      [changed(1), changed(1), false],
    ],
  ],
  ['a note of an older version', olderVersion.notes, [[changed(9), changed(1), false]]],
])('%s', (_what, rule, cases) => {
  it.each(cases)('%j over %j: %s', (record, stored, wins) => {
    expect(rule(record as never, stored as never)).toBe(wins);
  });
});

const nothing = { categories: [], notes: [], versions: [] };
const merge = (
  stored: Partial<StoredNotes>,
  backup: NoteRecords,
  rules: MergeRules = apps,
  replaced?: CategoryRecord[],
) => chosenNotes({ ...nothing, ...stored }, backup, rules, async (id) => note(id, ''), replaced);

const note = (id: string, title: string, rest: Partial<NoteRecord> = {}): NoteRecord => {
  return { id, category: 0, title, text: '', html: '', scroll: 0, ...changed(5), ...rest };
};

describe('notes', () => {
  it('find their categories by title, whatever the ids', async () => {
    const stored = { categories: [{ id: 4, title: 'Songs', deleted: 0 }], notes: [] };
    const backup = {
      categories: [
        { id: 4, title: 'Psalms', deleted: 0 },
        { id: 9, title: 'Songs', deleted: 0 },
      ],
      notes: [note('a', 'A', { category: 4 }), note('b', 'B', { category: 9 })],
    };
    const merged = await merge(stored, backup);
    const [{ id }] = merged.categories;
    expect(merged.categories).toEqual([{ id, title: 'Psalms', deleted: 0 }]);
    expect(merged.notes.map(({ category }) => category)).toEqual([id, 4]);

    const before = [...stored.categories, { id: 9, title: 'Gone', deleted: 0 }];
    const replaced = await merge(nothing, backup, apps, before);
    const [psalms, songs] = replaced.categories;
    expect(songs).toEqual({ id: 4, title: 'Songs', deleted: 0 });
    // Screens that are open may still hold the others.
    expect([4, 9]).not.toContain(psalms.id);
    expect(replaced.notes.map(({ category }) => category)).toEqual([psalms.id, 4]);
  });

  it('have titles of their own, which deleted notes take from none', async () => {
    const stored = { notes: [note('a', 'T'), note('b', 'T 1'), note('c', '', deleted(1))] };
    const newer = note('b', 'T 1', changed(6));
    const backup = {
      categories: [],
      notes: [newer, note('d', 'T'), note('e', 'T'), note('f', ''), note('g', '', deleted(2))],
    };
    const titles = async (rules?: MergeRules) => (await merge(stored, backup, rules)).notes.map(({ title }) => title);
    expect(await titles()).toEqual(['T 1', 'T 2', 'T 3', '', '']);
    expect(await titles({ ...apps, titlesStay: true })).toEqual(['T 1', 'T', 'T', '', '']);
  });

  it('bring back the deleted category in which they are live', async () => {
    const stored = { categories: [{ id: 1, title: 'Kept', deleted: 0 }], notes: [note('a', 'A', { category: 1 })] };
    const backup = {
      categories: [
        { id: 1, title: 'Kept', deleted: 7 },
        { id: 2, title: 'Gone', deleted: 7 },
        { id: 3, title: 'Used', deleted: 7 },
      ],
      notes: [note('b', 'B', { category: 3 }), note('c', '', { category: 2, ...deleted(7) })],
    };
    expect((await merge(stored, backup)).categories).toMatchObject([
      { title: 'Gone', deleted: 7 },
      { title: 'Used', deleted: 0 },
    ]);
  });
});
