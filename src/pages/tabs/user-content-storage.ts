import type { Injector } from '@angular/core';
import { AnnotationsService } from '../../usercontent/annotations';
import { BookmarksService } from '../../usercontent/bookmarks';
import { HighlightsService } from '../../usercontent/highlights';
import { HistoryService } from '../../usercontent/history';
import { NotesService } from '../../usercontent/notes/notes';
import { StatisticsService } from '../../usercontent/read-marks';
import { ReadService } from '../../usercontent/reading-list';

/** Starts to open and upgrade the user's material. The reading list comes before the history that it may bring along. */
export async function openUserContent(injector: Injector): Promise<void> {
  const services = [
    AnnotationsService,
    BookmarksService,
    HighlightsService,
    StatisticsService,
    ReadService,
    HistoryService,
    NotesService,
  ];
  for (const service of services)
    await injector.get<{ platformCheck: () => Promise<unknown> }>(service).platformCheck();
}
