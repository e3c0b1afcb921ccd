import { signal } from '@angular/core';
import type { Command } from 'prosemirror-state';
import { searchText } from '../../../services/search-text';
import {
  type NewNote,
  type Note,
  type OpenedNote,
  uncategorized,
  type WrittenNote,
} from '../../../usercontent/notes/note';
import { type EditedNote, NoteSaving } from '../../../usercontent/notes/note-saving';
import type { NotesService } from '../../../usercontent/notes/notes';
import { opened } from './document/markup';
import { merged } from './document/merge';
import { NoteEditor } from './document/note-editor';
import { readableText } from './document/note-text';
import type { QuotationActions } from './document/quotation-view';
import { type OthersChange, UndoSteps, type Version } from './undo-steps';

/** What an open note asks of its screen. */
export interface NoteScreen {
  /** How far it is scrolled, as a fraction of the height. */
  scroll: number;
  /** The title of a note without one. */
  readonly untitled: string;
  readonly titleInUse: boolean;
  /** Leads the reader to a part of the text of which nothing can be seen. */
  show(from: number, to: number): void;
  /** The text was changed, by whomever. */
  textChanged(): void;
  written(note: Pick<Note, 'id' | 'title' | 'category'>): void;
  gone(): void;
  failed(e: unknown): void;
}

/** A note while it is edited: stored by itself, with its steps to go back to. */
export class OpenNote implements EditedNote {
  readonly title = signal('');
  readonly category = signal(uncategorized);
  readonly blank = signal(true);
  readonly saving: NoteSaving;
  /** There once `show` was called. */
  editor!: NoteEditor;

  /** As it is stored: the changes of others are told from it. */
  private base!: Version;
  /** Of what was handed over to be stored. */
  private readonly versions = new WeakMap<NewNote, Version>();
  private merging = false;

  private steps!: UndoSteps;
  readonly canUndo = () => this.steps.canUndo();
  readonly canRedo = () => this.steps.canRedo();

  constructor(
    notes: NotesService,
    private readonly screen: NoteScreen,
    id?: string,
  ) {
    this.saving = new NoteSaving(notes, this, id);
  }

  /** Without a note it begins a new one. */
  show(area: HTMLElement, actions: QuotationActions, note?: OpenedNote): void {
    if (note) {
      this.title.set(note.title);
      this.category.set(note.category);
    }
    this.editor = new NoteEditor(area, note?.html ?? '', actions, {
      changed: (text) => this.changed(text),
      undo: () => this.undoAction(),
      redo: () => this.redoAction(),
    });
    this.blank.set(this.editor.blank);
    this.base = this.version();
    this.steps = new UndoSteps(
      () => this.version(),
      (version) => this.goTo(version),
    );
    this.saving.follow();
  }

  /** The text, the title or the category is another one, or only the place of the caret. */
  changed(text: boolean): void {
    if (text) {
      this.blank.set(this.editor.blank);
      this.screen.textChanged();
    }
    // Who only reads a note doesn't change it.
    if (this.merging || !(text || this.editor.view.editable)) return;
    this.saving.changed(text);
    if (text) this.steps.changed();
  }

  /** Changes the text in one step, to which undoing leads back. */
  change(command: Command): void {
    this.steps.keep();
    this.editor.run(command);
    this.steps.keep();
  }

  titleBlurred(): void {
    // The stored title can have got a number.
    if (!this.saving.pending && this.saving.id) this.title.set(this.base.title);
  }

  get readableText(): string {
    return readableText(this.editor.doc.content).trim();
  }

  undoAction(): void {
    this.steps.undo();
  }

  redoAction(): void {
    this.steps.redo();
  }

  /** Settles when everything is stored: until then others can change the note. */
  async close(): Promise<void> {
    // A screen can be closed before its note was read.
    (this.steps as UndoSteps | undefined)?.end();
    await this.saving.finish();
    (this.editor as NoteEditor | undefined)?.destroy();
  }

  // What saving asks for

  content(): NewNote | undefined {
    const text = this.editor.text;
    const title = searchText(this.title());
    if (!text.trim() && !title) return undefined;
    const content = {
      category: this.category(),
      title: title || this.screen.untitled,
      text,
      html: this.editor.html,
      scroll: this.screen.scroll,
    };
    this.versions.set(content, this.version());
    return content;
  }

  written({ id, title, category }: WrittenNote & Pick<Note, 'id'>, content: NewNote): void {
    const stored = this.versions.get(content)!;
    this.base = { ...stored, title, category };
    if (!this.screen.titleInUse && this.title() === stored.title) this.title.set(title);
    if (this.category() === stored.category) this.category.set(category);
    this.screen.written({ id, title, category });
  }

  async merge(others: OpenedNote): Promise<void> {
    // A change beside a word that is being composed would double it.
    await this.editor.composed();
    const { doc } = opened(others.html, []);
    const { base } = this;
    const changed: OthersChange = { from: base.doc, to: doc };
    const { title, category } = others;
    this.merging = true;
    try {
      this.steps.keep();
      if (title !== base.title && this.title() === base.title) this.title.set((changed.title = title));
      if (category !== base.category && this.category() === base.category) {
        this.category.set((changed.category = category));
      }
      this.editor.replace(merged(this.editor.doc, base.doc, doc));
      this.base = { title, category, doc };
      this.steps.takeIn(changed);
    } finally {
      this.merging = false;
    }
  }

  gone(): void {
    this.screen.gone();
  }

  failed(e: unknown): void {
    this.screen.failed(e);
  }

  private version(): Version {
    return { title: this.title(), category: this.category(), doc: this.editor.doc };
  }

  private goTo({ title, category, doc }: Version): void {
    this.title.set(title);
    this.category.set(category);
    const place = this.editor.goTo(doc);
    if (place) this.screen.show(...place);
    // Only the title or the category is another one.
    else this.changed(true);
  }
}
