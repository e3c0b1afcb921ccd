/*
 * Tells Angular how to build the two services that work on the user's whole material. The factory
 * of `UserData` collects a storage check from each service that keeps a part of it and hands them
 * over as one list. `OlderDatabases` in turn receives that `UserData`, so both act on the same
 * instance within the injector that gets these providers.
 */
import { inject, type Provider } from '@angular/core';
import { BibleService } from '../../../../content/bible/bible-service';
import { Databases } from '../../../../platform/databases';
import { Files } from '../../../../platform/files';
import { UserContentService } from '../../../../services/user-content';
import { AnnotationsService } from '../../../../usercontent/annotations';
import { OlderDatabases } from '../../../../usercontent/backup/older-databases';
import { type StorageCheck, UserData } from '../../../../usercontent/backup/user-data';
import { BookmarksService } from '../../../../usercontent/bookmarks';
import { HighlightsService } from '../../../../usercontent/highlights';
import { HistoryService } from '../../../../usercontent/history';
import { NotesService } from '../../../../usercontent/notes/notes';
import { StatisticsService } from '../../../../usercontent/read-marks';
import { ReadService } from '../../../../usercontent/reading-list';

/** Backups and restores touch all that the user has made; these services see to its storage. */
const userData: Provider = {
  provide: UserData,
  // Every `inject` has to run while the factory itself runs; called later, from within a check, it
  // would have no injection context and throw.
  useFactory: () => {
    // Bound, because the check is passed on as a bare function and would otherwise lose the
    // service as its `this`.
    const check = (service: { platformCheck: StorageCheck }): StorageCheck => service.platformCheck.bind(service);
    const checks = [
      check(inject(AnnotationsService)),
      check(inject(BookmarksService)),
      check(inject(HighlightsService)),
      inject(BibleService).lastReadPlatformCheck,
      check(inject(StatisticsService)),
      check(inject(ReadService)),
      check(inject(HistoryService)),
      check(inject(NotesService)),
    ];
    return new UserData(inject(UserContentService), inject(Databases), inject(Files), checks);
  },
};

/** They come with the one screen that needs them, since the start of the app doesn't. */
export const userDataServices: Provider[] = [
  userData,
  {
    provide: OlderDatabases,
    useFactory: () => new OlderDatabases(inject(Databases), inject(Files), inject(UserData)),
  },
];
