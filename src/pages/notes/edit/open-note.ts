import { computed, signal } from '@angular/core';
import type { Node } from 'prosemirror-model';
import type { Command, EditorState } from 'prosemirror-state';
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
import { UndoSteps } from './undo-steps';

/** What an open note asks of its screen. */
export interface NoteScreen {
  /** How far it is scrolled, as a fraction of the height. */
  scroll: number;
  /** The title of a note without one. */
  readonly untitled: string;
  readonly titleInUse: boolean;
  /** The text was changed, by whomever. */
  textChanged(): void;
  written(note: Pick<Note, 'id' | 'title' | 'category'>): void;
  gone(): void;
  failed(e: unknown): void;
}

interface Version {
  title: string;
  category: number;
  doc: Node;
}

interface UndoStep extends Version {
  state: EditorState;
  scroll: number;
}

/** Milliseconds without a change that make an undo step. */
const pause = 1500;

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

  private readonly steps = new UndoSteps<UndoStep>();
  /** Changed since the last undo step. */
  private readonly touched = signal(false);
  private stepDue?: ReturnType<typeof setTimeout>;
  readonly canUndo = computed(() => this.touched() || this.steps.canUndo());
  readonly canRedo = computed(() => !this.touched() && this.steps.canRedo());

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
    this.keepStep();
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
    if (!text) return;
    this.touched.set(true);
    clearTimeout(this.stepDue);
    this.stepDue = setTimeout(() => this.keepStep(), pause);
  }

  /** Changes the text in one step, to which undoing leads back. */
  change(command: Command): void {
    this.keepStep();
    this.editor.run(command);
  }

  titleBlurred(): void {
    // The stored title can have got a number.
    if (!this.saving.pending && this.saving.id) this.title.set(this.base.title);
  }

  get readableText(): string {
    return readableText(this.editor.doc.content).trim();
  }

  undoAction(): void {
    this.move(-1);
  }

  redoAction(): void {
    this.move(1);
  }

  /** Makes a step to come back to, where something has changed. */
  keepStep(): void {
    clearTimeout(this.stepDue);
    this.touched.set(false);
    const { current } = this.steps;
    const version = this.version();
    if (current && sameTitle(current, version) && current.doc.eq(version.doc)) return;
    this.steps.add({ ...version, state: this.editor.state, scroll: this.screen.scroll });
  }

  async close(): Promise<void> {
    clearTimeout(this.stepDue);
    await this.saving.flush();
    // A screen can be closed before its note was read.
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

  written({ id, title }: WrittenNote & Pick<Note, 'id'>, content: NewNote): void {
    const stored = this.versions.get(content)!;
    this.base = { ...stored, title };
    if (!this.screen.titleInUse && this.title() === stored.title) this.title.set(title);
    this.screen.written({ id, title, category: stored.category });
  }

  async merge(others: OpenedNote): Promise<void> {
    // A change beside a word that is being composed would double it.
    await this.editor.composed();
    const { doc } = opened(others.html, []);
    const mine = this.version();
    this.merging = true;
    try {
      this.keepStep();
      if (mine.title === this.base.title) this.title.set(others.title);
      if (mine.category === this.base.category) this.category.set(others.category);
      this.editor.replace(merged(mine.doc, this.base.doc, doc));
      this.base = { title: others.title, category: others.category, doc };
      // So that nothing that came from others is lost by going back.
      this.keepStep();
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

  private move(by: 1 | -1): void {
    this.keepStep();
    if (!(by < 0 ? this.steps.canUndo() : this.steps.canRedo())) return;
    const { title, category, state, scroll } = this.steps.move(by);
    this.title.set(title);
    this.category.set(category);
    this.editor.restore(state);
    this.keepStep();
    this.screen.scroll = scroll;
  }
}

const sameTitle = (one: Version, other: Version) => one.title === other.title && one.category === other.category;
