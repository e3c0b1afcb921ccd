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

type Quote = (options: NoteQuotationOptions) => Promise<NoteQuotation>;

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
    const keys = this.selection.versesSelected();
    const added = await this.choose({ annotationsAvailable: this.annotations.visible }, (options) =>
      this.quoteSelection(keys, options),
    );
    if (added) this.selection.clear();
  }

  /** A reference to the selected verses, into the note that is open in the editor. */
  async quickAppendToNote(): Promise<void> {
    const noteId = this.notes.getActiveNote();
    if (noteId === undefined) return this.dialogs.notice(this.texts.get('NOTES_NO_ACTIVE_NOTE'), 2500);
    const result = { options: new Set(['only-reference']) as NoteQuotationOptions, noteId, quotation: -1 };
    const keys = this.selection.versesSelected();
    if (await this.add(result, (options) => this.quoteSelection(keys, options))) this.selection.clear();
  }

  async addAnnotationsToNote(): Promise<void> {
    await this.choose({ noHighlights: true, annotationsAvailable: true }, (options) =>
      this.quoteAll(this.marks.annotations().keys(), options, (key) => ({
        html: this.view.unit()!.verses.get(key)!.html,
        annotation: this.marks.annotations().get(key),
      })),
    );
  }

  async addBookmarksToNote(): Promise<void> {
    await this.choose({ noHighlights: true }, (options) =>
      this.quoteAll(this.marks.bookmarks().keys(), options, (key) => ({
        html: this.view.unit()!.verses.get(key)!.html,
      })),
    );
  }

  async addHighlightsToNote(): Promise<void> {
    await this.choose({}, (options) =>
      this.quoteAll(this.marks.highlights().keys(), options, (key) => ({ html: this.view.source(key) })),
    );
  }

  private async choose(params: object, quote: Quote): Promise<boolean> {
    const result = await this.dialogs.open<NotesModalResult>('notes-modal', params);
    return !!result && this.add(result, quote);
  }

  /** False when nothing was added; then all stays as it was, for another try. */
  private async add({ options, noteId, quotation }: NotesModalResult, quote: Quote): Promise<boolean> {
    try {
      await this.notes.addToNote(noteId, quotation, await quote(options));
    } catch (e) {
      this.logger.error(e);
      const isThere = await this.notes.getNote(noteId).catch(() => true);
      if (isThere) await this.dialogs.failure();
      else await this.dialogs.notice(this.texts.get('NOTES_MODAL_NOTE_DELETED'), 3000);
      return false;
    }
    void this.dialogs.notice(this.texts.get('READ_ADDED_TO_NOTE'));
    return true;
  }

  private async quoteSelection(keys: VerseKey[], options: NoteQuotationOptions): Promise<NoteQuotation> {
    const annotations = this.marks.annotations();
    const verses = keys.map((key) => ({ key, html: this.view.source(key), annotation: annotations.get(key) }));
    return quoteSelected(await this.passage(verses), options);
  }

  private async quoteAll(
    marked: Iterable<VerseKey>,
    options: NoteQuotationOptions,
    quoted: (key: VerseKey) => Omit<QuotedVerse, 'key'>,
  ): Promise<NoteQuotation> {
    const keys = new Set(marked);
    const verses = [...this.view.unit()!.verses.keys()].filter((key) => keys.has(key));
    return quoteMarked(await this.passage(verses.map((key) => ({ key, ...quoted(key) }))), options);
  }

  private async passage(verses: QuotedVerse[]) {
    const { moduleId, params } = this.view.unit()!;
    const options = this.settings.getConfigs().copyingParameters.addToNote;
    // A song is quoted in all its languages: each verse's key names its own.
    const fields = this.category === 'songs' ? 1 : 2;
    const keys = this.style.linkKeys?.() ?? contentParamsKey(this.category, params)!.slice(0, fields);
    return {
      category: this.category,
      keys: [moduleId, ...(await keys)],
      reference: this.contentService.getReference(params),
      versesReference: this.contentService.getReference(
        params,
        verses.map(({ key }) => key),
      ),
      additions: (await this.style.additions(options)).flatMap((line) => line || []),
      place: options[this.category].place,
      verses,
    };
  }
}
