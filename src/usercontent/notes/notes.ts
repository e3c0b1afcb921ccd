import type { IDBPDatabase } from 'idb';
import { Subject } from 'rxjs';
import type { StoredValues } from '../../platform/values';
import { OtherWindows } from '../../services/other-windows';
import { RecentSearches, type RecentSearch } from '../../services/recent-searches';
import { hitPattern, type SearchFlags } from '../../services/search-text';
import { once } from '../../services/once';
import { alone } from '../../services/storage/alone';
import { ObjectDatabase } from '../../services/storage/object-database';
import type { RecordStorage } from '../../services/storage/record-storage';
import type { SqliteDatabase } from '../../services/storage/sqlite';
import type { UserContentService } from '../../services/user-content';
import { userStorage } from '../storage/user-storage';
import { userContentId } from '../user-content-id';
import { KnownNotes } from './known-notes';
import {
  allNotes,
  uncategorized,
  type FoundNote,
  type LatestNoteEntry,
  type ListedCategory,
  type ListedNote,
  type NewNote,
  type Note,
  type NoteCategory,
  type NoteSearchResult,
  type OpenedNote,
  type TitledNote,
  type WrittenNote,
} from './note';
import { laterNoteRecords, noteRecordsVersion, setUpNoteRecords } from './note-records';
import type { NoteStore } from './note-store';
import { noteTables } from './note-tables';
import { ObjectNotes } from './object-notes';
import {
  getNoteQuotations,
  getNotesContentExcerptsAndQuotations,
  notePlainText,
  withPlainLinks,
  withQuotation,
  type NoteExcerpts,
  type NoteHtml,
  type NoteQuotation,
  type QuotationEntry,
} from './quotations';
import { SqliteNotes } from './sqlite-notes';
import { type UnsavedNote, UnsavedNotes, type UnsavedTitle } from './unsaved-notes';

/** What was changed: the categories, one note, or several. */
type Change = 'categories' | { note?: string };

/** Milliseconds in which a window that was closed may still store its last words itself. */
const lastMoment = 1000;

/** The user's notes and the categories that group them. */
export class NotesService {
  private readonly objects = new ObjectDatabase('notes', noteRecordsVersion, setUpNoteRecords, laterNoteRecords);
  private readonly known = new KnownNotes(this.objects);
  private readonly storage: RecordStorage;
  private readonly recentSearches: RecentSearches;
  private readonly unsavedNotes: UnsavedNotes;
  private readonly unsavedStored = once(() => this.takeOver());
  private activeNoteId?: string;

  private readonly categoriesUpdated = new Subject<void>();
  readonly categoriesUpdated$ = this.categoriesUpdated.asObservable();
  private readonly notesUpdated = new Subject<string | undefined>();
  /** The id of the changed note, or nothing when several may have changed. */
  readonly notesUpdated$ = this.notesUpdated.asObservable();
  private readonly windows = new OtherWindows<Change>('notes', (change) => this.notice(change));
  private readonly closedWindows = new OtherWindows<void>('unsaved notes', () => {
    // All windows hear of it, and one of them is the first.
    const wait = lastMoment * (1 + Math.random());
    setTimeout(() => void this.takeOver().catch((e: unknown) => console.error(e)), wait);
  });

  constructor(
    private readonly userContent: UserContentService,
    values: StoredValues,
  ) {
    this.storage = userStorage(userContent, this.objects, noteTables).storage;
    this.recentSearches = new RecentSearches(values, 'notesRecentSearches');
    this.unsavedNotes = new UnsavedNotes(values);
    userContent.userContentUpdated$.subscribe(() => this.known.forget());
    this.notesUpdated$.subscribe((id) => id && this.known.forget(id));
  }

  /** Opens the storage and calls the step that fits this machine, for backups; without steps it doesn't wait. */
  platformCheck<T>(
    sqliteStep?: (db: SqliteDatabase) => Promise<T>,
    objectStep?: (db: IDBPDatabase) => Promise<T>,
  ): Promise<T | undefined> {
    // Without a full-text table the first search among thousands of notes would take a second.
    const ahead = !sqliteStep && !objectStep && !this.userContent.usesDatabase;
    if (ahead) this.known.list(allNotes).catch((e: unknown) => console.error(e));
    return this.storage.check(sqliteStep, objectStep);
  }

  /** By title: A to Z in the apps, Z to A in the web edition. Never kept: a restore or another tab can change them. */
  getCategories(): Promise<NoteCategory[]> {
    return this.store((store) => store.getCategories());
  }

  /** The time of the last change among all notes. */
  getAllTimestamp(): Promise<number | undefined> {
    return this.store((store) => store.getTimestamp(allNotes));
  }

  getUncategorizedTimestamp(): Promise<number | undefined> {
    return this.store((store) => store.getTimestamp(uncategorized));
  }

  /** In no defined order. */
  getCategoriesList(): Promise<ListedCategory[]> {
    return this.store((store) => store.getCategoriesList());
  }

  /** A deleted category of that title comes back, without its notes. */
  async addCategory({ title }: Pick<NoteCategory, 'title'>): Promise<NoteCategory> {
    const added = await this.store((store) => store.addCategory(title));
    this.changed('categories');
    return added;
  }

  async editCategory(category: NoteCategory): Promise<Pick<NoteCategory, 'title'>> {
    const title = await this.store((store) => store.editCategory(category));
    this.changed('categories');
    return { title };
  }

  /** With all its notes. */
  async deleteCategory({ id }: Pick<NoteCategory, 'id'>): Promise<void> {
    await this.store((store) => store.deleteCategory(id));
    this.changed('categories');
  }

  /** With all their notes; those without a category stay. */
  async deleteAllCategories(): Promise<void> {
    await this.store((store) => store.deleteAllCategories());
    if (this.userContent.usesDatabase) this.changed({});
    this.changed('categories');
  }

  /** `selection` is a category's id, `allNotes` or `uncategorized`, here and below. In no defined order. */
  getCategoryNotes(selection: number): Promise<ListedNote[]> {
    return this.store((store) => store.getCategoryNotes(selection));
  }

  async deleteAllCategoryNotes(selection: number): Promise<void> {
    await this.store((store) => store.deleteNotes(selection));
    this.changed({});
  }

  /** The newest first in the apps, last in the web edition. */
  getCategoryNotesModal(selection: number): Promise<TitledNote[]> {
    return this.store((store) => store.getCategoryNotesModal(selection));
  }

  getNoteIds(): Promise<string[]> {
    return this.store((store) => store.getNoteIds());
  }

  /** Nothing when the note is missing or deleted. */
  getNote(id: string): Promise<OpenedNote | undefined> {
    return this.store((store) => store.getNote(id));
  }

  generateNoteId(): string {
    return userContentId();
  }

  async addNote(note: NewNote): Promise<Pick<Note, 'id' | 'title'>> {
    const id = this.generateNoteId();
    const { title } = (await this.writeNewNote({ ...note, id }))!;
    return { id, title };
  }

  async editNote(note: Note): Promise<Pick<Note, 'title'>> {
    const { title } = (await this.rewriteNote(note))!;
    return { title };
  }

  /** Gives nothing when there is one of that id already: the answer can have been lost. */
  async writeNewNote(note: Note): Promise<WrittenNote | undefined> {
    const html = withPlainLinks(note.html);
    const written = await this.store((store) => store.addNote({ ...note, html }));
    if (written) this.changed({ note: note.id });
    return written;
  }

  /**
   * For editors that must not write over what others have written. With the time of the change on which the note builds,
   * it writes nothing and gives nothing when there is a newer one, or when the note was deleted. Who has only looked into the
   * note leaves that time.
   */
  async rewriteNote(note: Note, lastChange?: number, looked?: boolean): Promise<WrittenNote | undefined> {
    const html = withPlainLinks(note.html);
    // What a closed window has left for this note builds on the same version, and would find it gone.
    if (lastChange !== undefined && this.unsavedNotes.waitingFor(note.id)) {
      const left = this.bringIn((store) => this.unsavedNotes.storeFor(note.id, store));
      await left.catch((e: unknown) => console.error(e));
    }
    const written = await this.store((store) => store.editNote({ ...note, html }, lastChange, looked));
    if (written) this.changed({ note: note.id });
    return written;
  }

  /** For a window that is being closed, when the store would answer too late. */
  keepUnsaved(note: UnsavedNote, before?: UnsavedNote): void {
    this.unsavedNotes.keep(note, before);
    this.closedWindows.tell();
  }

  forgetUnsaved(note: UnsavedNote): void {
    this.unsavedNotes.forget(note);
  }

  /** As `keepUnsaved`, for the title of a category. */
  keepUnsavedTitle(category: UnsavedTitle): void {
    this.unsavedNotes.keepTitle(category);
    this.closedWindows.tell();
  }

  forgetUnsavedTitle(title: string): void {
    this.unsavedNotes.forgetTitle(title);
  }

  async deleteNote({ id }: Pick<Note, 'id'>): Promise<void> {
    await this.store((store) => store.deleteNote(id));
    this.changed({ note: id });
  }

  /** The note open in the editor, to which the read screens can append. */
  setActiveNote(id?: string): void {
    this.activeNoteId = id;
  }

  getActiveNote(): string | undefined {
    return this.activeNoteId;
  }

  /** Inserts behind the note's quotation at that position, or at the end for -1. */
  async addToNote(noteId: string, position: number, quotation: NoteQuotation): Promise<void> {
    await this.store((store) =>
      store.rewriteNote(noteId, (before) => {
        const html = withQuotation(before, position, quotation);
        return { html, text: notePlainText(html) };
      }),
    );
    this.changed({});
  }

  getNoteQuotations(html: NoteHtml): QuotationEntry[] {
    return getNoteQuotations(html);
  }

  getNotesContentExcerptsAndQuotations(html: NoteHtml): NoteExcerpts {
    return getNotesContentExcerptsAndQuotations(html);
  }

  /** One result for every hit. `categories` is empty for all notes, else it holds one id, or 0 for none. */
  async searchFulltext(
    flags: SearchFlags,
    text: string,
    [category]: number[] = [],
  ): Promise<{ results: NoteSearchResult[] }> {
    const pattern = noteHitPattern(text, flags);
    if (!pattern) return { results: [] };
    const notes = await this.store((store) => store.findNotes(text, withoutAccents(flags), category));
    return { results: notes.flatMap((note) => hitsIn(note, pattern)) };
  }

  /** Newest first. */
  getRecentSearches(): RecentSearch[] {
    return this.recentSearches.get();
  }

  saveRecentSearch(search: RecentSearch): void {
    this.recentSearches.save(search);
  }

  clearAllRecentSearch(): void {
    this.recentSearches.clear();
  }

  deleteRecentSearch(position: number): void {
    this.recentSearches.delete(position);
  }

  /** The three that were changed last. */
  getLatestNotes(): Promise<LatestNoteEntry[]> {
    return this.store((store) => store.getLatestNotes());
  }

  /** What another window has left when it was closed. */
  private async takeOver(): Promise<void> {
    if (!this.unsavedNotes.waiting) return;
    await this.bringIn((store) => this.unsavedNotes.store(store));
    this.changed('categories');
    this.changed({});
  }

  /** A browser can open several tabs at once; each would add what it finds. */
  private bringIn(unsaved: (store: NoteStore) => Promise<void>): Promise<void> {
    return alone('unsaved notes', () => this.run(unsaved));
  }

  /** Here and in the other windows. */
  private changed(change: Change): void {
    this.notice(change);
    this.windows.tell(change);
  }

  private notice(change: Change): void {
    if (change === 'categories') this.categoriesUpdated.next();
    else this.notesUpdated.next(change.note);
  }

  /** Nothing is read or written before what an earlier window has left. */
  private async store<T>(step: (store: NoteStore) => Promise<T>): Promise<T> {
    await this.unsavedStored().catch((e: unknown) => console.error(e));
    return this.run(step);
  }

  private run<T>(step: (store: NoteStore) => Promise<T>): Promise<T> {
    return this.storage.check(
      (db) => step(new SqliteNotes(db)),
      () => step(new ObjectNotes(this.objects, this.known)),
    ) as Promise<T>;
  }
}

const withoutAccents = (flags: SearchFlags): SearchFlags => new Set(flags).add('A');

/** Matches the hits in a note's text, for whoever marks or counts them as the search does. */
export const noteHitPattern = (text: string, flags: SearchFlags): RegExp | undefined =>
  hitPattern(text, withoutAccents(flags));

function hitsIn({ id, category, title, text }: FoundNote, pattern: RegExp): NoteSearchResult[] {
  return Array.from(text.matchAll(pattern), ({ 0: hit, index }, verse) => {
    const marked = `${text.slice(0, index)}<hl-s>${hit}</hl-s>${text.slice(index + hit.length)}`;
    return { id, category, title, text: marked, verse };
  });
}
