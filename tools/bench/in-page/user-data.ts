/*
 * Makes synthetic user content and puts it into the store through restoreJson, either as years of
 * use or to time backups and merges. The data begins in material, whose output depends only on its
 * arguments. startUserData builds a UserData such as the other two functions take; both overwrite
 * what it held before.
 */
import { LastRead } from '../../../src/content/last-read';
import type { Machine } from '../../../src/platform/machine';
import { UserContentService } from '../../../src/services/user-content';
import { AnnotationsService } from '../../../src/usercontent/annotations';
import { emptyBackup, type UserDataBackup } from '../../../src/usercontent/backup/user-data-backup';
import { UserData, type StorageCheck } from '../../../src/usercontent/backup/user-data';
import { BookmarksService } from '../../../src/usercontent/bookmarks';
import { HighlightsService } from '../../../src/usercontent/highlights';
import { HistoryService } from '../../../src/usercontent/history';
import { NotesService } from '../../../src/usercontent/notes/notes';
import { StatisticsService } from '../../../src/usercontent/read-marks';
import { ReadService } from '../../../src/usercontent/reading-list';
import { longestTask } from './work-times';

export function startUserData({ databases, files, values }: Machine): UserData {
  const userContent = new UserContentService(databases);
  const history = new HistoryService(userContent, values);
  const services = [
    new AnnotationsService(userContent, values),
    new BookmarksService(userContent, values),
    new HighlightsService(userContent, values),
    new LastRead('bible', userContent),
    new StatisticsService(userContent),
    new ReadService(userContent, values, history),
    history,
    new NotesService(userContent, values),
  ];
  const checks = services.map(
    (service): StorageCheck =>
      (...steps) =>
        service.platformCheck(...steps),
  );
  return new UserData(userContent, databases, files, checks);
}

const verse = `<hl-0>${'In the beginning was the Word, and the Word was with God. '.repeat(4)}</hl-0>`;
const page = 'The earth was without form, and void; and darkness was upon the face of the deep. '.repeat(25);

/** What the user of a device has made; half of it is also on the next device, where it is older. */
export function material(device: number, records: number, notes: number): UserDataBackup {
  const backup = emptyBackup();
  // With 1,000 records device 0 counts from 0 to 999 and device 1 from 500 to 1,499, so 500 to 999
  // fall on both. An odd number would make the start of device 1 a fraction.
  const first = device * (records / 2);
  for (let n = first; n < first + records; n++) {
    // One second earlier per device: for the same n, device 1 is older than device 0.
    const times = { deleted: 0, timestamp: 1_600_000_000 + n - device };
    const place = { bookNumber: 1 + (n % 66), chapterNumber: 1 + (Math.floor(n / 66) % 50), verseNumber: 1 + (n % 7) };
    // 66 books of 50 chapters make 3,300 places before the module goes up, so no two values of n
    // share a chapter: 3,400 gives module 2, book 35, chapter 2.
    const mark = { moduleId: 1 + Math.floor(n / 3300), ...place };
    if (n % 5 < 2) backup.highlights.bible.push({ ...mark, indexes: [0], text: verse, ...times });
    else if (n % 5 === 2) backup.annotations.bible.push({ ...mark, text: 'Compare with Genesis 1.', ...times });
    else if (n % 5 === 3) backup.bookmarks.bible.push({ ...mark, ...times });
    else {
      const id = `${times.timestamp}000-${100_000 + (n % 900_000)}`;
      backup.history.push({ id, category: 'bible', moduleId: 1, contentParams: [1, 1 + (n % 50)], ...times });
    }
  }
  for (let n = device * (notes / 2); n < device * (notes / 2) + notes; n++) {
    const times = { deleted: 0, timestamp: 1_600_000_000 + n - device };
    const text = { title: `Note ${n}`, text: page, html: `<p>${page}</p>` };
    backup.notes.notes.push({ id: `1600000000000-${100_000 + n}`, category: 0, ...text, scroll: 0, ...times });
  }
  return backup;
}

/** Enough for all cards of the home page: a record each quarter of an hour, the newest marks in the module that is there. */
export async function writeYears(userData: UserData, records: number): Promise<void> {
  const backup = material(0, records, 50);
  const marks = [backup.highlights, backup.annotations, backup.bookmarks].flatMap(({ bible }) => bible);
  const last = Math.max(...marks.slice(-1).map(({ moduleId }) => moduleId));
  // Turns the module numbers round: with a last of 3, module 3 becomes 1 and 1 becomes 3, so the
  // newest marks land in module 1.
  for (const mark of marks) mark.moduleId = last + 1 - mark.moduleId;
  // Copies, because the loop below changes timestamps in place, and an entry in both lists would
  // be stretched twice.
  backup.read.push(...backup.history.slice(-10).map((entry) => ({ ...entry })));
  const first = 1_600_000_000;
  // Seconds after the first become quarters of an hour: 4 seconds turn into 3,600. Notes keep
  // their times.
  for (const one of [...marks, ...backup.history, ...backup.read])
    one.timestamp = first + (one.timestamp - first) * 900;
  await userData.restoreJson(backup, 'overwrite');
}

export interface BackupTimes {
  backup: number;
  forWeb: number;
  merge: number;
  mergeAgain: number;
  longest: number;
}

/** In ms, with so many records on each of two devices. */
export async function measureBackups(userData: UserData, web: boolean, records: number, notes: number) {
  // Device 1, the older side, is in the store, so the merge brings both newer versions and new
  // records.
  await userData.restoreJson(material(1, records, notes), 'overwrite');
  // Kept as text, so that each merge includes the reading and parsing and gets objects of its own.
  const other = new Blob([JSON.stringify(material(0, records, notes))]);
  const time = async (work: () => Promise<unknown>) => {
    const start = performance.now();
    await work();
    return performance.now() - start;
  };
  const merge = async () => userData.restoreJson(JSON.parse(await other.text()), 'merge');
  const times: BackupTimes = { backup: 0, forWeb: 0, merge: 0, mergeAgain: 0, longest: 0 };
  // The order matters: the backups are taken from device 1's data alone, and mergeAgain meets a
  // store into which device 0's has already gone.
  times.longest = await longestTask(async () => {
    times.backup = await time(() => (web ? userData.jsonBackup() : userData.databaseBackup()));
    times.forWeb = await time(() => userData.jsonBackup());
    times.merge = await time(merge);
    times.mergeAgain = await time(merge);
  });
  return times;
}
