import type { SearchFlags } from '../../services/search-text';
import type {
  FoundNote,
  LatestNoteEntry,
  ListedCategory,
  ListedNote,
  Note,
  NoteCategory,
  OpenedNote,
  TitledNote,
  WrittenNote,
} from './note';

/**
 * The notes of one user. Nothing is ever removed: what is deleted keeps its id and the time of its deletion, so that
 * merging a backup can tell what is newer. Each change is there as a whole or not at all.
 */
export interface NoteStore {
  getCategories(): Promise<NoteCategory[]>;
  getCategoriesList(): Promise<ListedCategory[]>;
  /** When a note of the selection was last changed. */
  getTimestamp(selection: number): Promise<number | undefined>;
  addCategory(title: string): Promise<NoteCategory>;
  /** Gives the title as it was stored. */
  editCategory(category: NoteCategory): Promise<string>;
  /** With its notes. */
  deleteCategory(id: number): Promise<void>;
  /** With their notes; those without a category stay. */
  deleteAllCategories(): Promise<void>;

  getCategoryNotes(selection: number): Promise<ListedNote[]>;
  getCategoryNotesModal(selection: number): Promise<TitledNote[]>;
  getNoteIds(): Promise<string[]>;
  getLatestNotes(): Promise<LatestNoteEntry[]>;
  getNote(id: string): Promise<OpenedNote | undefined>;
  /** Gives nothing, and writes nothing, when there is a note of that id already, or was one. */
  addNote(note: Note): Promise<WrittenNote | undefined>;
  /**
   * With a time, writes nothing and gives nothing when the note was deleted or its last change is another one. It keeps the
   * time of that change when somebody has only looked into it.
   */
  editNote(note: Note, lastChange?: number, looked?: boolean): Promise<WrittenNote | undefined>;
  /** Reads and writes in one go, so that nothing written meanwhile is lost. */
  rewriteNote(id: string, rewrite: (html: string) => Pick<Note, 'html' | 'text'>): Promise<void>;
  deleteNote(id: string): Promise<void>;
  deleteNotes(selection: number): Promise<void>;
  /** The notes that hold what is sought; without a category, among all of them. */
  findNotes(text: string, flags: SearchFlags, category?: number): Promise<FoundNote[]>;
}
