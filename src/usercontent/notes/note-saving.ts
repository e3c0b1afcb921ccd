import { InTurn } from '../../services/in-turn';
import type { NewNote, Note, OpenedNote, WrittenNote } from './note';
import type { NotesService } from './notes';

/** Milliseconds for which a change waits at most, so that a pause in typing isn't needed. */
const patience = 1500;
const retryAfter = 5000;

/** An editor's side of its note. */
export interface EditedNote {
  /** All that is to be stored; nothing for a note in which nothing is written. */
  content(): NewNote | undefined;
  /** What `content` gave is stored. */
  written(note: WrittenNote & Pick<Note, 'id'>, content: NewNote): void;
  /** Somebody else has changed the note since: takes that in beside its own changes. */
  merge(others: OpenedNote): Promise<void>;
  /** It was deleted, and nothing unsaved is left to keep. */
  gone(): void;
  failed(e: unknown): void;
}

/** Stores a note by itself while it is edited, and never writes over what others have written. */
export class NoteSaving {
  private lastChange?: number;
  private unsaved = false;
  private unsavedText = false;
  private timer?: ReturnType<typeof setTimeout>;
  /** What the store is being given. */
  private storing?: NewNote;
  /** Handed over to a store that failed to answer: it may be there all the same. */
  private readonly unanswered = new Map<string, NewNote>();
  /** Under which a new note was handed over. */
  private newId?: string;
  private following = false;
  /** What `closing` has put by; the window may live on. */
  private kept?: string;
  private readonly steps = new InTurn();

  constructor(
    private readonly notes: Pick<
      NotesService,
      'getNote' | 'generateNoteId' | 'writeNewNote' | 'rewriteNote' | 'keepUnsaved' | 'forgetUnsaved'
    >,
    private readonly editor: EditedNote,
    private noteId?: string,
  ) {}

  get id(): string | undefined {
    return this.noteId;
  }

  /** The store doesn't have all of it yet. */
  get pending(): boolean {
    return this.unsaved || Boolean(this.storing);
  }

  /** Nothing when the note is gone. */
  async open(): Promise<OpenedNote | undefined> {
    const note = await this.notes.getNote(this.noteId!);
    this.lastChange = note?.timestamp;
    return note;
  }

  /** The editor shows the note: from now on it can take in what others change. */
  follow(): void {
    this.following = true;
  }

  /** Without a change of its text, only places in the note are others now. */
  changed(text: boolean): void {
    this.unsaved = true;
    this.unsavedText ||= text;
    this.wait(patience);
  }

  /** Stores what is unsaved, at once. */
  flush(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    return this.steps.run(() => this.store());
  }

  /** The window is being closed: what isn't in the store yet waits there for the next start. */
  closing(): void {
    const note = this.unsavedText || this.storing ? this.editor.content() : undefined;
    if (!note) return;
    const storing = this.storing?.html === note.html ? undefined : this.storing?.html;
    this.notes.keepUnsaved({ ...note, id: this.noteId, lastChange: this.lastChange, storing });
    // A page that came back from the browser's memory can be closed again.
    if (this.kept !== undefined && this.kept !== note.html) this.notes.forgetUnsaved(this.kept);
    this.kept = note.html;
  }

  /** Follows a notice about changed notes: about this one, or about any of them. */
  async noticed(id?: string): Promise<void> {
    const own = this.storing && id === this.noteId;
    if (this.noteId && !own && (!id || id === this.noteId)) await this.refresh();
  }

  /** Takes in what others have changed. */
  refresh(): Promise<void> {
    return this.steps.run(async () => {
      if (!this.noteId || !this.following) return;
      try {
        await this.takeIn();
        if (!this.noteId) await this.store();
      } catch (e) {
        this.editor.failed(e);
      }
    });
  }

  private wait(milliseconds: number): void {
    this.timer ??= setTimeout(() => void this.flush(), milliseconds);
  }

  private async store(): Promise<void> {
    while (this.unsaved) {
      const note = this.editor.content();
      if (!note) return;
      const text = this.unsavedText;
      this.unsaved = this.unsavedText = false;
      this.storing = note;
      const { kept } = this;
      try {
        const written = await this.write(note);
        if (written) return this.written(written, note, kept);
        this.unsaved = true;
        this.unsavedText ||= text;
        await this.takeIn();
      } catch (e) {
        this.unanswered.set(note.html, note);
        this.unsaved = true;
        this.unsavedText ||= text;
        this.editor.failed(e);
        return this.wait(retryAfter);
      } finally {
        this.storing = undefined;
      }
    }
  }

  private async write(note: NewNote): Promise<(WrittenNote & Pick<Note, 'id'>) | undefined> {
    const id = this.noteId;
    if (!id) return this.writeNew(note);
    const written = await this.notes.rewriteNote({ ...note, id }, this.lastChange);
    return written && { ...written, id };
  }

  private async writeNew(note: NewNote): Promise<(WrittenNote & Pick<Note, 'id'>) | undefined> {
    if (this.newId && (await this.notes.getNote(this.newId))) {
      this.noteId = this.newId;
      return undefined;
    }
    this.newId = this.notes.generateNoteId();
    return this.notes.writeNewNote(note, this.newId);
  }

  /** What `closing` has put by since can be newer, unless it is the same. */
  private written(written: WrittenNote & Pick<Note, 'id'>, note: NewNote, kept = note.html): void {
    this.unanswered.clear();
    this.newId = undefined;
    this.noteId = written.id;
    this.lastChange = written.timestamp;
    if (this.kept === kept || this.kept === note.html) {
      this.notes.forgetUnsaved(this.kept);
      this.kept = undefined;
    }
    this.editor.written(written, note);
  }

  private async takeIn(): Promise<void> {
    const id = this.noteId!;
    const others = await this.notes.getNote(id);
    const own = others && this.unanswered.get(others.html);
    if (own) return this.written({ ...others, id }, own);
    if (others && others.timestamp !== this.lastChange) {
      await this.editor.merge(others);
      this.lastChange = others.timestamp;
    }
    if (others) return;
    // What was typed into a note that is gone becomes a note of its own.
    if (this.unsavedText) this.noteId = undefined;
    else {
      this.unsaved = false;
      this.editor.gone();
    }
  }
}
