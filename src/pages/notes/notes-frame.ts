import { type AfterViewInit, Component, ElementRef, input, output, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { PagerBar } from '../../components/category/pager-bar';
import type { ControlName } from '../../components/control-names';
import { DeletableRow } from '../../components/deletable-row';
import { LoadingState } from '../../components/loading-state';
import { SafeHtmlPipe } from '../../components/safe-html.pipe';
import { ControlNamePipe, TextPipe } from '../../components/text.pipe';
import { localDateString } from '../../services/time';
import type { NotesListing } from './notes-listing';
import type { ListedRow } from './sorting';

/** The screen of the lists of categories and of notes. A page puts its title and the way back into it. */
@Component({
  selector: 'notes-frame',
  host: { class: 'ion-page' },
  imports: [
    ControlNamePipe,
    DeletableRow,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonToolbar,
    LoadingState,
    PagerBar,
    SafeHtmlPipe,
    TextPipe,
  ],
  templateUrl: './notes-frame.html',
  styles: `
    small {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.4;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class NotesFrame<Row extends ListedRow> implements AfterViewInit {
  protected readonly localDateString = localDateString;
  private readonly content = viewChild.required(IonContent, { read: ElementRef });
  readonly page = input.required<NotesListing<Row>>();
  readonly addName = input.required<ControlName>();
  /** Key of what the filter is typed for. */
  readonly filterHint = input.required<string>();
  /** Shows when each row was last changed. */
  readonly dated = input(false);
  readonly add = output();
  readonly more = output();
  readonly picked = output<Row>();
  readonly deleted = output<Row>();

  async ngAfterViewInit(): Promise<void> {
    const content = this.content().nativeElement as HTMLIonContentElement;
    this.page().position.attach(await content.getScrollElement());
  }
}
