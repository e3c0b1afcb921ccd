// Ionic's services are compiled only when they are loaded.
import '@angular/compiler';
import { Injector, runInInjectionContext, signal } from '@angular/core';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent } from '../../../../tests/stand-ins/user-content';
import { LoggerService } from '../../../services/logger';
import { UserContentService } from '../../../services/user-content';
import { AnnotationsService } from '../../../usercontent/annotations';
import { BookmarksService } from '../../../usercontent/bookmarks';
import { HighlightsService } from '../../../usercontent/highlights';
import { StatisticsService } from '../../../usercontent/read-marks';
import { ReadService } from '../../../usercontent/reading-list';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import { Annotating } from './annotating';
import type { ReadUnit } from './read-view';
import { UserMarks } from './user-marks';

const folder = temporaryFolder();
const params = { bookNumber: 19, bookTitle: 'Psalms', chapterNumber: 119 };
const unit: ReadUnit = { moduleId: 1, params, title: 'Psalms 119', verses: new Map() };
const verses = Array.from({ length: 176 }, (_, i) => i + 1);
const yellow = new Map(verses.map((verse) => [verse, { text: '<hl-1>a</hl-1>', indexes: [1] }]));

let notices: string[];

/** The marks of the open psalm, over what `user.db` in that folder holds. */
function openMarks(user: string) {
  const content = startUserContent('user.db', user);
  const injector = Injector.create({
    providers: [
      { provide: UserContentService, useValue: content.userContent },
      { provide: HighlightsService, useValue: content.highlights },
      { provide: AnnotationsService, useValue: content.annotations },
      { provide: BookmarksService, useValue: content.bookmarks },
      { provide: StatisticsService, useValue: content.readMarks },
      { provide: ReadService, useValue: content.readingList },
      { provide: Dialogs, useValue: { notice: async (text: string) => void notices.push(text) } },
      { provide: Texts, useValue: { get: (key: string) => key } },
      { provide: LoggerService, useValue: new LoggerService(console) },
    ],
  });
  const view = { unit: signal(unit) } as never;
  const marks = runInInjectionContext(injector, () => new UserMarks('bible', view));
  const selection = { versesSelected: () => [7], has: () => true, clear: () => {} } as never;
  const annotating = runInInjectionContext(injector, () => new Annotating('bible', view, selection, marks));
  return { content, marks, annotating, read: async () => (await marks.read(1, params))() };
}

beforeEach(() => {
  notices = [];
  vi.stubGlobal('window', new EventTarget());
});

it('finds every mark of a text again, also when the reader comes back before all are stored', async () => {
  const { marks, read } = openMarks(nothingStored(folder));
  await read();
  const stored = marks.highlight(yellow);
  await read();
  expect([...marks.highlights().keys()]).toEqual(verses);
  expect(await stored).toBe(true);
});

it('has what was done in another window when the reader comes back from there', async () => {
  const user = nothingStored(folder);
  const [here, there] = [openMarks(user), openMarks(user)];
  await here.read();
  await there.read();
  await there.marks.highlight(yellow);
  window.dispatchEvent(new Event('focus'));
  await expect.poll(() => here.marks.highlights().size).toBe(176);
});

it('shows a change at once, and takes it back when it cannot be stored', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { content, marks, read } = openMarks(nothingStored(folder));
  await read();
  await marks.toggleBookmarks([7]);
  await marks.annotate(new Map([[7, 'stored']]));
  await content.annotations.platformCheck((db) => db.query('PRAGMA max_page_count = 1'));
  const storing = marks.annotate(new Map([[7, 'x'.repeat(1e6)]]));
  expect(marks.annotations().get(7)).toHaveLength(1e6);
  expect(await storing).toBe(false);
  expect(marks.annotations().get(7)).toBe('stored');
  expect(marks.bookmarks().has(7)).toBe(true);
  expect(notices).toEqual(['READ_MARKS_NOT_STORED']);
});

it('takes marks from the text that they were deleted in, also when another one is open by then', async () => {
  const { content, marks, read } = openMarks(nothingStored(folder));
  await read();
  await marks.toggleBookmarks([7]);
  await marks.highlight(yellow);
  const left: ReadUnit = { ...unit, params: { ...params, chapterNumber: 118 } };
  await content.bookmarks.changeVerses('bible', 1, left.params, new Map([[7, {}]]));
  await marks.removeBookmark(7, left);
  await marks.removeAll('highlights', left);
  await read();
  expect(marks.bookmarks().has(7)).toBe(true);
  expect(marks.highlights().size).toBe(176);
  expect((await content.bookmarks.getCategoryBookmarks('bible', 1, left.params)).size).toBe(0);
});

it('writes nothing over an annotation that a slow store still owes', async () => {
  const user = nothingStored(folder);
  const before = openMarks(user);
  await before.read();
  await before.marks.annotate(new Map([[7, 'of last year']]));
  const { content, marks, annotating, read } = openMarks(user);
  const answer = await content.annotations.getCategoryAnnotations('bible', 1, params);
  let give = () => {};
  const late = new Promise<typeof answer>((resolve) => (give = () => resolve(answer)));
  vi.spyOn(content.annotations, 'getCategoryAnnotations').mockReturnValueOnce(late);
  await read();
  const created = annotating.createAnnotation();
  give();
  await created;
  expect(marks.annotations().get(7)).toBe('of last year');
  const stored = await content.annotations.getCategoryAnnotations('bible', 1, params);
  expect(stored.get(7)?.text).toBe('of last year');
});

it('does not bring back words that could not be stored once their annotation was removed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { content, annotating, read } = openMarks(nothingStored(folder));
  await read();
  await content.annotations.platformCheck((db) => db.query('PRAGMA max_page_count = 1'));
  annotating.updateAnnotation(7, 'x'.repeat(1e6));
  await annotating.store();
  expect(annotating.annotations().get(7)).toHaveLength(1e6);
  await annotating.removeAnnotations([7], unit);
  await content.annotations.platformCheck((db) => db.query('PRAGMA max_page_count = 1000000'));
  await annotating.store();
  expect(annotating.annotations().has(7)).toBe(false);
  expect((await content.annotations.getCategoryAnnotations('bible', 1, params)).size).toBe(0);
});

it('puts a text on the reading list once, also when a slow list turns out to have it', async () => {
  const user = nothingStored(folder);
  const before = openMarks(user);
  await before.read();
  await before.marks.putOnList(true);
  const { content, marks, read } = openMarks(user);
  let give = () => {};
  const late = new Promise<boolean>((resolve) => (give = () => resolve(true)));
  vi.spyOn(content.readingList, 'checkIfInRead').mockReturnValueOnce(late);
  await read();
  const put = marks.putOnList(!marks.inRead());
  give();
  expect(await put).toBe(true);
  expect(marks.inRead()).toBe(true);
  await content.readingList.removeFromRead('bible', 1, params);
  expect(await content.readingList.checkIfInRead('bible', 1, params)).toBe(false);
});

it('lets a text open whose marks cannot be read, and writes nothing over them', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const user = nothingStored(folder);
  writeFileSync(join(user, 'user.db'), 'damaged '.repeat(1000));
  const { marks, read } = openMarks(user);
  await read();
  expect(marks.highlights().size).toBe(0);
  expect(notices).toEqual(['READ_MARKS_NOT_READ']);
  expect(await marks.highlight(yellow)).toBe(false);
  expect(marks.highlights().size).toBe(0);
});
