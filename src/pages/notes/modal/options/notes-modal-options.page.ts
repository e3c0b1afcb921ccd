import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { DialogHeader } from '../../../../components/dialog-header';
import { Screen } from '../../../../components/navigation/screen';
import { TextPipe } from '../../../../components/text.pipe';
import type { NoteQuotationOption, NoteQuotationOptions } from '../../../../usercontent/notes/quoted-verses';

/** How the passage is quoted. */
@Component({
  selector: 'page-notes-modal-options',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, IonFooter, TextPipe],
  templateUrl: './notes-modal-options.page.html',
  styleUrl: './notes-modal-options.page.css',
})
export class NotesModalOptionsPage {
  private readonly screen = inject(Screen);
  private readonly chosen = signal<NoteQuotationOptions>(new Set());

  protected readonly onlyReference = computed(() => this.chosen().has('only-reference'));
  protected readonly options = computed(() =>
    this.offered.map(({ name, label }) => ({
      name,
      label,
      chosen: this.chosen().has(name),
      disabled: this.onlyReference() && name !== 'only-reference',
    })),
  );
  /** In the order in which the chosen ones are handed on. */
  private readonly offered = (
    [
      { name: 'formatting', label: 'NOTES_MODAL_FORMATTING', offered: true },
      { name: 'highlights', label: 'NOTES_MODAL_HIGHLIGHTS', offered: !this.screen.params['noHighlights'] },
      { name: 'annotations', label: 'NOTES_MODAL_ANNOTATIONS', offered: this.screen.params['annotationsAvailable'] },
      { name: 'reference', label: 'NOTES_MODAL_ADD_REFERENCE', offered: true },
      { name: 'only-reference', label: 'NOTES_MODAL_ONLY_REFERENCE', offered: true },
    ] as const
  ).filter(({ offered }) => offered);

  protected toggle(option: NoteQuotationOption): void {
    const chosen = new Set(this.chosen());
    if (!chosen.delete(option)) {
      // A bare reference has no text to which the others could apply.
      if (option === 'only-reference') chosen.clear();
      chosen.add(option);
    }
    this.chosen.set(chosen);
  }

  protected proceed(): void {
    const options = new Set(this.offered.map(({ name }) => name).filter((name) => this.chosen().has(name)));
    void this.screen.push('notes-modal-categories', { options });
  }
}
