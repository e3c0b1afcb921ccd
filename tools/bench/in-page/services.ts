/*
 * Builds the app's services on what machine() gives, without the app's screens, and hangs them on
 * window.services, where a script that drives the page calls them by name. The measurements of
 * highlights and notes, the user data and the bookmarks share one databases object. The timing
 * helpers stand beside the services, so that the work and its clock both run in the page.
 */
import { BibleService } from '../../../src/content/bible/bible-service';
import type { ModuleDatabase } from '../../../src/content/module-database';
import { MessageService } from '../../../src/content/sermons/sermon-service';
import { machine } from '../../../src/platform/machine';
import { BackendService } from '../../../src/services/backend';
import { LoggerService } from '../../../src/services/logger';
import type { SearchFlag } from '../../../src/services/search-text';
import { GlobalPlayerService } from '../../../src/services/player/global-player';
import { PowerControlService } from '../../../src/services/power-control';
import { UserContentService } from '../../../src/services/user-content';
import { BookmarksService } from '../../../src/usercontent/bookmarks';
import { HighlightsService } from '../../../src/usercontent/highlights';
import { NotesService } from '../../../src/usercontent/notes/notes';
import { measureHighlights } from './highlights';
import { material, measureBackups, startUserData, writeYears } from './user-data';
import { measureNotes } from './notes';
import { longestTask, middleTime, timePerRow } from './work-times';

const made = machine();
const { databases, values } = made;
const player = new GlobalPlayerService(made.media, made.mediaControls, made.files, new PowerControlService(made.power));
const needs = {
  ...made,
  backendService: new BackendService(made.runtime),
  loggerService: new LoggerService(made.log),
  userContentService: new UserContentService(databases),
};

/** Up to the texts of as many hits as a page of results shows at first. */
async function search(module: ModuleDatabase, text: string, flags: SearchFlag[]): Promise<void> {
  // Both steps count: the search finds the hits, and readHits gets at most the first 100 of them;
  // with 30 results it gets 30.
  const { results } = await module.searchFulltext(new Set(flags), text);
  await module.readHits(results.slice(0, 100), new Set(flags), text);
}

/** The services as the app's screens have them, and what times them where the screens would wait. */
const services = {
  databases,
  bibles: new BibleService(needs),
  sermons: new MessageService(needs, player),
  // Hands over a factory, not an instance: each call makes a new UserContentService too, so
  // nothing held in an earlier instance helps the one being timed.
  measureHighlights: () => measureHighlights(() => new HighlightsService(new UserContentService(databases), values)),
  userData: startUserData(made),
  bookmarks: new BookmarksService(needs.userContentService, values),
  material,
  writeYears,
  measureBackups,
  measureNotes: () => measureNotes(() => new NotesService(new UserContentService(databases), values)),
  search,
  longestTask,
  middleTime,
  timePerRow,
};

declare global {
  interface Window {
    services: typeof services;
  }
}
window.services = services;
