import { InTurn } from '../../services/in-turn';
import { versionId } from '../backup/note-versions';
import type { NewNote, Note, OpenedNote, WrittenNote } from './note';
import type { NotesService } from './notes';
import type { UnsavedNote } from './unsaved-notes';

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
  /** The store is being given a change. */
  private storing?: { text: boolean };
  /** By their markup, what was handed over and not answered yet: it may be in the store all the same. */
  private readonly unanswered = new Map<string, NewNote>();
  /** The store has no note of this id yet. */
  private isNew: boolean;
  /** A new one has it before it is stored. */
  noteId: string;
  private following = false;
  /** What `closing` has put by; the window may live on. */
  private kept?: UnsavedNote;
  private readonly steps = new InTurn();

  constructor(
    private readonly notes: Pick<
      NotesService,
      'getNote' | 'generateNoteId' | 'writeNewNote' | 'rewriteNote' | 'keepUnsaved' | 'forgetUnsaved'
    >,
    private readonly editor: EditedNote,
    id?: string,
  ) {
    this.isNew = !id;
    this.noteId = id ?? notes.generateNoteId();
  }

  /** Nothing before the note is stored. */
  get id(): string | undefined {
    return this.isNew ? undefined : this.noteId;
  }

  /** The store doesn't have all of it yet. */
  get pending(): boolean {
    return this.unsaved || Boolean(this.storing);
  }

  /** Nothing when the note is gone. */
  async open(): Promise<OpenedNote | undefined> {
    const note = await this.notes.getNote(this.noteId);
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

  /** Settles when the store has everything: what fails is tried again. */
  async finish(): Promise<void> {
    await this.flush();
    while (this.timer) {
      await new Promise((later) => setTimeout(later, retryAfter));
      await this.flush();
    }
  }

  /** The window is being closed: what isn't in the store yet waits there for the next start. */
  closing(): void {
    const note = this.unsavedText || this.storing?.text ? this.editor.content() : undefined;
    if (!note) return;
    const storing = [...this.unanswered.keys()].findLast((html) => html !== note.html);
    const spareId = this.notes.generateNoteId();
    const kept = { ...note, id: this.noteId, lastChange: this.lastChange, storing, spareId };
    // A page that came back from the browser's memory can be closed again.
    this.notes.keepUnsaved(kept, this.kept);
    this.kept = kept;
    this.handOver(note);
  }

  /** Follows a notice about changed notes: about this one, or about any of them. */
  async noticed(id?: string): Promise<void> {
    const own = this.storing && id === this.noteId;
    if (!own && (!id || id === this.noteId)) await this.refresh();
  }

  /** Takes in what others have changed. */
  refresh(): Promise<void> {
    return this.steps.run(async () => {
      if (this.isNew || !this.following) return;
      try {
        await this.takeIn();
        if (this.isNew) await this.store();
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
      this.storing = { text };
      const { kept } = this;
      this.handOver(note);
      try {
        const known = { ...note, id: this.noteId };
        const written = await (this.isNew
          ? this.notes.writeNewNote(known)
          : this.notes.rewriteNote(known, this.lastChange, !text));
        if (written) return this.written(written, note, kept);
        this.unsaved = true;
        this.unsavedText ||= text;
        await this.takeIn();
      } catch (e) {
        this.unsaved = true;
        this.unsavedText ||= text;
        this.editor.failed(e);
        return this.wait(retryAfter);
      } finally {
        this.storing = undefined;
      }
    }
  }

  private handOver(note: NewNote): void {
    if (!this.unanswered.has(note.html)) this.unanswered.set(note.html, note);
  }

  /** What was handed over later can still come into the store, and what `closing` has put by since can be newer. */
  private written(written: WrittenNote, note: NewNote, kept?: UnsavedNote): void {
    this.stored(written);
    for (const html of this.unanswered.keys()) {
      this.unanswered.delete(html);
      if (html === note.html) break;
    }
    if (this.kept && (this.kept === kept || !this.unsavedText)) {
      this.notes.forgetUnsaved(this.kept);
      this.kept = undefined;
    }
    this.editor.written({ ...written, id: this.noteId }, note);
  }

  private stored({ timestamp }: WrittenNote): void {
    this.isNew = false;
    this.lastChange = timestamp;
  }

  private async takeIn(): Promise<void> {
    const others = (await this.notes.getNote(this.noteId)) ?? (await this.keptVersion());
    if (others) {
      if (others.timestamp === this.lastChange) return;
      const own = this.unanswered.get(others.html);
      if (own) return this.written(others, own);
      await this.editor.merge(others);
      return this.stored(others);
    }
    // What was typed into a note that is gone becomes a note of its own.
    if (this.unsavedText) {
      this.noteId = this.notes.generateNoteId();
      this.isNew = true;
      this.lastChange = undefined;
    } else {
      this.unsaved = false;
      this.editor.gone();
    }
  }

  /** Where the note was deleted elsewhere, a merge has made a note of its own of this text: the editor goes on there. */
  private async keptVersion(): Promise<OpenedNote | undefined> {
    const id = versionId({ id: this.noteId, timestamp: this.lastChange ?? 0 });
    const version = await this.notes.getNote(id);
    if (!version) return undefined;
    this.noteId = id;
    // The screen hears of it when it is stored.
    this.unsaved = true;
    this.wait(0);
    return version;
  }
}
