/*
 * Checks what an open page of songs does after a notice that content was downloaded or deleted:
 * reload, close or nothing.
 */
import { expect, it } from 'vitest';
import type { ContentUpdatedEvent } from '../../../../../content/module-record';
import { afterNotice } from './after-notice';

const module = { moduleId: 3 };
const song = { moduleId: 3, entryId: 8 };
const recording = { songNumber: 8, songLanguageCode: 'en' };

it.each<[notice: ContentUpdatedEvent, modules: unknown, entries: unknown, recordings: unknown]>([
  [{ moduleId: [3], type: 'download', contentParams: recording }, 'reload', 'reload', 'reload'],
  [{ moduleId: [3], type: 'delete', contentParams: recording }, 'reload', 'reload', 'close'],
  [{ moduleId: [3], type: 'delete', contentParams: { songNumber: 9 } }, 'reload', 'reload', undefined],
  [{ moduleId: [3], type: 'delete' }, 'reload', 'close', 'close'],
  [{ moduleId: [3], type: 'download' }, 'reload', 'reload', 'reload'],
  [{ type: 'delete' }, 'reload', 'close', 'close'],
  [{ moduleId: [4], type: 'delete' }, 'reload', undefined, undefined],
])('%j', (notice, ...expected) => {
  // The three results belong to the list of modules, module 3 and its song 8. Deleting only the
  // recording of song 9 reloads the first two and leaves song 8 alone.
  expect([{}, module, song].map((shown) => afterNotice('songs', notice, shown))).toEqual(expected);
});
