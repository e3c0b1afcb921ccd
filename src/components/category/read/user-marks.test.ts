// Ionic's services are compiled only when they are loaded.
import '@angular/compiler';
import { Injector, runInInjectionContext, signal } from '@angular/core';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent } from '../../../../tests/stand-ins/user-content';
import { LoggerService } from '../../../services/logger';
import { BookmarksService } from '../../../usercontent/bookmarks';
import { HighlightsService } from '../../../usercontent/highlights';
import { StatisticsService } from '../../../usercontent/read-marks';
import { ReadService } from '../../../usercontent/reading-list';
import { Dialogs } from '../../navigation/dialogs';
import type { ReadUnit } from './read-view';
import { UserMarks } from './user-marks';

const folder = temporaryFolder();

it('finds every mark of a text again, also when the reader comes back before all are stored', async () => {
  const content = startUserContent('user.db', nothingStored(folder));
  const injector = Injector.create({
    providers: [
      { provide: HighlightsService, useValue: content.highlights },
      { provide: BookmarksService, useValue: content.bookmarks },
      { provide: StatisticsService, useValue: content.readMarks },
      { provide: ReadService, useValue: content.readingList },
      { provide: Dialogs, useValue: undefined },
      { provide: LoggerService, useValue: new LoggerService(console) },
    ],
  });
  const params = { bookNumber: 19, bookTitle: 'Psalms', chapterNumber: 119 };
  const unit: ReadUnit = { moduleId: 1, params, title: 'Psalms 119', verses: new Map() };
  const marks = runInInjectionContext(injector, () => new UserMarks('bible', { unit: signal(unit) } as never));

  const verses = Array.from({ length: 176 }, (_, i) => i + 1);
  const stored = marks.highlight(new Map(verses.map((verse) => [verse, { text: '<hl-1>a</hl-1>', indexes: [1] }])));
  const found = await marks.read(1, params);
  expect([...found.highlights.keys()]).toEqual(verses);
  expect(await stored).toBe(true);
});
