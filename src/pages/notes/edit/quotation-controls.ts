import { inject, signal } from '@angular/core';
import type { Node } from 'prosemirror-model';
import { cleanMarkup } from '../../../components/clean-markup';
import { plainText } from '../../../components/inner-text';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Texts } from '../../../components/text.pipe';
import { PresenterService } from '../../../services/presenter/presenter';
import { deleteQuotation, quotationMarkup, sourceOf, verseLabels } from './document/contents';
import type { QuotationActions } from './document/quotation-view';
import type { OpenNote } from './open-note';
import { QuotationSources } from './quotation-source';

/** What the controls of a quotation do. */
export class QuotationControls {
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly presenterService = inject(PresenterService);
  private readonly sources = new QuotationSources();
  /** Quotations can be put on the wall. */
  readonly isServerRunning = signal(false);
  /** Only the last one that was tapped counts, however long another takes to be read. */
  private lastTapped?: Node;

  constructor(private readonly note: OpenNote) {}

  /** When the note comes to the front. */
  checkServer(): void {
    this.isServerRunning.set(this.presenterService.isRunning());
  }

  actions(): QuotationActions {
    return {
      qs: { name: this.texts.name('openSource'), run: (quotation) => void this.openSource(quotation) },
      qp: { name: this.texts.get('READ_OPTIONS_PRESENT'), run: (quotation) => void this.present(quotation) },
      qd: { name: this.texts.get('GENERAL_DELETE'), run: (quotation) => void this.delete(quotation) },
    };
  }

  private async openSource(quotation: Node): Promise<void> {
    const source = sourceOf(quotation);
    await (source ? this.sources.goToFullContent(source) : this.dialogs.failure());
  }

  /** Without the reader's comments and the labels of the verses. A mere reference brings its verses along. */
  private async present(quotation: Node): Promise<void> {
    this.checkServer();
    if (!this.isServerRunning()) return;
    this.lastTapped = quotation;
    const text = quotationMarkup(quotation)
      .replace(/^<q-\w(?:"[^"]*"|[^">])*>|<\/q-\w>$/g, '')
      .replace(/<(c|qv)\b[^>]*>.*?<\/\1>/gs, '');
    const source = sourceOf(quotation);
    const isReference = !plainText(text.replace(/<qr>.*?<\/qr>/gs, '')).trim();
    const { pageText } = this.presenterService;
    const verses = source && isReference ? await this.sources.readVerses(source, verseLabels(quotation)) : '';
    // Something newer may stand there by now.
    const isNewest = this.lastTapped === quotation && this.presenterService.pageText === pageText;
    if (verses === undefined || !isNewest) return;
    this.presenterService.serve(cleanMarkup(verses + text));
    void this.dialogs.notice(this.texts.get('READ_CONTENT_PRESENTED'));
  }

  private async delete(quotation: Node): Promise<void> {
    if (!(await this.dialogs.confirmDelete(this.texts.get('NOTES_EDIT_DELETE_QUOTATION')))) return;
    this.note.change(deleteQuotation(quotation));
  }
}
