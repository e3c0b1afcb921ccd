/*
 * Draws whichever list object it is given and keeps no entries of its own. The list holds pages,
 * filters and groups as signals, and the frame passes it one thing in return: a function that
 * scrolls the content to its top. Lists by days are recognised by their class, as only they can
 * fold or delete a day.
 */
import { NgTemplateOutlet } from '@angular/common';
import { type AfterViewInit, Component, computed, ElementRef, input, output, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { DeletableRow } from '../../components/deletable-row';
import { LoadingState } from '../../components/loading-state';
import { MenuButton } from '../../components/menu-button';
import { SafeHtmlPipe } from '../../components/safe-html.pipe';
import { ControlNamePipe, TextPipe } from '../../components/text.pipe';
import { WheelScrollTransformDirective } from '../../components/wheel-scroll-transform.directive';
import { DateList } from './date-list';
import type { StoredEntry, UserContentList } from './user-content-list';

/** The screen of all five lists. */
@Component({
  selector: 'list-frame',
  host: { class: 'ion-page' },
  imports: [
    ControlNamePipe,
    DeletableRow,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    LoadingState,
    MenuButton,
    NgTemplateOutlet,
    SafeHtmlPipe,
    TextPipe,
    WheelScrollTransformDirective,
  ],
  templateUrl: './list-frame.html',
  styleUrl: './list-frame.css',
})
export class ListFrame implements AfterViewInit {
  /**
   * `any` because the lists hold different types of entries, while one frame has to accept all of
   * them.
   */
  readonly list = input.required<UserContentList<any>>();
  /** An entry of a list without days is to go. */
  readonly removed = output<StoredEntry>();
  /**
   * `read` asks for the DOM element instead of the Angular wrapper, as the scrolling method is
   * called on the element.
   */
  private readonly content = viewChild.required<IonContent, ElementRef<HTMLIonContentElement>>(IonContent, {
    read: ElementRef,
  });
  /**
   * Undefined for the reading list, which extends `UserContentList` directly. For the other four
   * the narrowed type opens the way to `toggleDate` and `deleteDate`.
   */
  protected readonly days = computed(() => {
    const list = this.list();
    return list instanceof DateList ? list : undefined;
  });

  ngAfterViewInit(): void {
    // Replaces the empty default of the list, so a scroll asked for earlier does nothing. This
    // hook runs once: a list bound later would keep its default.
    this.list().scrollToTop = () => void this.content().nativeElement.scrollToTop();
  }
}
