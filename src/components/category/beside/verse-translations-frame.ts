import { Component, ElementRef, inject, input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { SettingsService } from '../../../services/settings';
import { BackButton } from '../../back-button';
import { LoadingState } from '../../loading-state';
import { ModuleFlag } from '../../module-flag';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { ControlNamePipe, TextPipe } from '../../text.pipe';
import { horizontalSwipes } from '../read/swipes';
import type { VerseTranslationsPage } from './verse-translations-page';

/** The screen of one verse in all its translations or languages. */
@Component({
  selector: 'verse-translations-frame',
  host: { class: 'ion-page' },
  imports: [
    BackButton,
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    LoadingState,
    ModuleFlag,
    SafeHtmlPipe,
    TextPipe,
  ],
  templateUrl: './verse-translations-frame.html',
  styleUrl: './verse-translations-frame.css',
})
export class VerseTranslationsFrame implements OnInit {
  readonly page = input.required<VerseTranslationsPage<any>>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly settings = inject(SettingsService);

  ngOnInit(): void {
    horizontalSwipes(this.host, (direction) => {
      if (!this.settings.getConfigs().swipes) return;
      if (direction === 'left') this.page().goToNextVerse();
      else this.page().goToPreviousVerse();
    });
  }
}
