import { Component, inject, type OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import type { NotesModalResult } from '../../../../components/category/read/note-outputs';
import { Dialog, Dialogs } from '../../../../components/navigation/dialogs';
import { Screen } from '../../../../components/navigation/screen';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { TextPipe, Texts } from '../../../../components/text.pipe';
import { LoggerService } from '../../../../services/logger';
import { NotesService } from '../../../../usercontent/notes/notes';
import type { QuotationEntry } from '../../../../usercontent/notes/quotations';

/** Where in the note the quotation goes. */
@Component({
  selector: 'page-notes-modal-note',
  host: { class: 'ion-page' },
  imports: [BackButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, SafeHtmlPipe, TextPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title
          ><span>{{ 'NOTES_MODAL_APPEND_OR_INSERT_AFTER_QUOTATION' | text }}</span></ion-title
        >
      </ion-toolbar>
    </ion-header>
    <ion-content class="paper">
      <div class="column">
        <ul class="entries">
          <li>
            <button type="button" class="entry" (click)="appendToNote()">
              <ion-icon name="general-add-new" aria-hidden="true" />
              <b class="title">{{ 'NOTES_MODAL_APPEND_TO_THE_NOTE' | text }}</b>
            </button>
          </li>
          @for (quotation of quotations(); track $index) {
            <li>
              <button
                type="button"
                class="entry quotation"
                [attr.data-category]="quotation.category"
                (click)="insertAfterQuotation($index)"
              >
                <span class="title" [innerHTML]="quotation.reference | safeHtml"></span>
              </button>
            </li>
          }
        </ul>
      </div>
    </ion-content>
  `,
  styles: `
    /* A whole sentence in most languages. */
    ion-title span {
      display: block;
      font-size: 15px;
      line-height: 1.2;
      white-space: normal;
    }
  `,
})
export class NotesModalNotePage implements OnInit {
  private readonly dialog = inject(Dialog);
  private readonly dialogs = inject(Dialogs);
  private readonly screen = inject(Screen);
  private readonly texts = inject(Texts);
  private readonly notes = inject(NotesService);
  private readonly logger = inject(LoggerService);
  protected readonly quotations = signal<readonly QuotationEntry[]>([]);

  async ngOnInit(): Promise<void> {
    try {
      const note = await this.notes.getNote(this.screen.params['noteId']);
      if (note) return this.quotations.set(this.notes.getNoteQuotations(note.html));
      // Deleted meanwhile: another one can be chosen.
      void this.dialogs.notice(this.texts.get('NOTES_MODAL_NOTE_DELETED'), 3000);
      await this.screen.close();
    } catch (e) {
      this.logger.error(e);
    }
  }

  protected appendToNote(): void {
    this.close(-1);
  }

  protected insertAfterQuotation(position: number): void {
    this.close(position);
  }

  private close(quotation: number): void {
    const { options, noteId } = this.screen.params;
    void this.dialog.close({ options, noteId, quotation } satisfies NotesModalResult);
  }
}
