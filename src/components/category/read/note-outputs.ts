import { inject } from '@angular/core';
import type { CategoryService } from '../../../content/category-service';
import { type CategoryKey, contentParamsKey } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { SettingsService } from '../../../services/settings';
import { AnnotationsService } from '../../../usercontent/annotations';
import { NotesService } from '../../../usercontent/notes/notes';
import type { NoteQuotation } from '../../../usercontent/notes/quotations';
import {
  type NoteQuotationOptions,
  type QuotedPassage,
  type QuotedVerse,
  quoteMarked,
  quoteSelected,
} from '../../../usercontent/notes/quoted-verses';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import type { ReadView, VerseKey } from './read-view';
import type { UserMarks } from './user-marks';
import type { CopyStyle } from './verse-outputs';
import type { VerseSelection } from './verse-selection';

/** What the add-to-note dialog gives back. */
export interface NotesModalResult {
  options: NoteQuotationOptions;
  noteId: string;
  /** The note's quotation behind which the new one goes, counted from 0; -1 for the end of the note. */
  quotation: number;
}

type Quote = (passage: QuotedPassage, options: NoteQuotationOptions) => NoteQuotation;

/** Puts verses of the open text into the user's notes. */
export class NoteOutputs {
  private readonly notes = inject(NotesService);
  private readonly annotations = inject(AnnotationsService);
  private readonly settings = inject(SettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);

  constructor(
    private readonly category: CategoryKey,
    private readonly contentService: CategoryService,
    private readonly view: ReadView,
    private readonly selection: VerseSelection,
    private readonly marks: UserMarks,
    private readonly style: CopyStyle,
  ) {}

  /** The selected verses, into the note and in the form that the user chooses. */
  async addToNote(): Promise<void> {
    const params = { annotationsAvailable: this.annotations.visible };
    if (await this.choose(params, this.selected(), quoteSelected)) this.selection.clear();
  }

  /** A reference to the selected verses, into the note that is open in the editor. */
  async quickAppendToNote(): Promise<void> {
    const noteId = this.notes.getActiveNote();
    if (noteId === undefined) return this.dialogs.notice(this.texts.get('NOTES_NO_ACTIVE_NOTE'), 2500);
    const result = { options: new Set(['only-reference']) as NoteQuotationOptions, noteId, quotation: -1 };
    if (await this.add(result, this.selected(), quoteSelected)) this.selection.clear();
  }

  async addAnnotationsToNote(): Promise<void> {
    const annotations = this.marks.annotations();
    const { verses } = this.view.unit()!;
    const passage = this.marked(annotations, (key) => ({
      html: verses.get(key)!.html,
      annotation: annotations.get(key),
    }));
    await this.choose({ noHighlights: true, annotationsAvailable: true }, passage, quoteMarked);
  }

  async addBookmarksToNote(): Promise<void> {
    const { verses } = this.view.unit()!;
    const passage = this.marked(this.marks.bookmarks(), (key) => ({ html: verses.get(key)!.html }));
    await this.choose({ noHighlights: true }, passage, quoteMarked);
  }

  async addHighlightsToNote(): Promise<void> {
    const passage = this.marked(this.marks.highlights(), (key) => ({ html: this.view.source(key) }));
    await this.choose({}, passage, quoteMarked);
  }

  /** What is quoted was settled before the question: below the dialog the text may change. */
  private async choose(params: object, passage: Promise<QuotedPassage>, quote: Quote): Promise<boolean> {
    // A failure is told when the passage is wanted.
    passage.catch(() => {});
    const result = await this.dialogs.open<NotesModalResult>('notes-modal', params);
    return !!result && this.add(result, passage, quote);
  }

  /** False when nothing was added; then all stays as it was, for another try. */
  private async add(
    { options, noteId, quotation }: NotesModalResult,
    passage: Promise<QuotedPassage>,
    quote: Quote,
  ): Promise<boolean> {
    try {
      await this.notes.addToNote(noteId, quotation, quote(await passage, options));
    } catch (e) {
      this.logger.error(e);
      const isThere = await this.notes.getNote(noteId).catch(() => true);
      if (isThere) await this.dialogs.failure(e);
      else await this.dialogs.notice(this.texts.get('NOTES_MODAL_NOTE_DELETED'), 3000);
      return false;
    }
    void this.dialogs.notice(this.texts.get('READ_ADDED_TO_NOTE'));
    return true;
  }

  private selected(): Promise<QuotedPassage> {
    const annotations = this.marks.annotations();
    const verse = (key: VerseKey) => ({ key, html: this.view.source(key), annotation: annotations.get(key) });
    return this.passage(this.selection.versesSelected().map(verse));
  }

  private marked(
    marks: { has: (key: VerseKey) => boolean },
    quoted: (key: VerseKey) => Omit<QuotedVerse, 'key'>,
  ): Promise<QuotedPassage> {
    const keys = [...this.view.unit()!.verses.keys()].filter((key) => marks.has(key));
    return this.passage(keys.map((key) => ({ key, ...quoted(key) })));
  }

  private async passage(verses: QuotedVerse[]): Promise<QuotedPassage> {
    const { moduleId, params } = this.view.unit()!;
    const options = this.settings.getConfigs().copyingParameters.addToNote;
    // A song is quoted in all its languages: each verse's key names its own.
    const fields = this.category === 'songs' ? 1 : 2;
    // Both ask about the text that is open now.
    const [keys, additions] = await Promise.all([
      this.style.linkKeys?.() ?? contentParamsKey(this.category, params)!.slice(0, fields),
      this.style.additions(options),
    ]);
    return {
      category: this.category,
      keys: [moduleId, ...keys],
      reference: this.contentService.getReference(params),
      versesReference: this.contentService.getReference(
        params,
        verses.map(({ key }) => key),
      ),
      additions: additions.flatMap((line) => line || []),
      place: options[this.category].place,
      verses,
    };
  }
}
