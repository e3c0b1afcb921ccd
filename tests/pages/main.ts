import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pages } from '../../src/app/pages';
import { start } from '../../src/app/start';
import { BackButton } from '../../src/components/back-button';
import { MenuButton } from '../../src/components/menu-button';
import type { Page, PageName, PageTable } from '../../src/components/navigation/pages';
import { Screen } from '../../src/components/navigation/screen';
import { GlobalPlayerService } from '../../src/services/player/global-player';

/** Tells the tests when screens are entered and left. */
const log = (entry: string) => ((window as unknown as { entered: string[] }).entered ??= []).push(entry);

@Component({
  selector: 'test-shelf',
  imports: [IonButton, IonContent, IonHeader, IonTitle, IonToolbar, MenuButton],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar><menu-button /><ion-title>Shelf</ion-title></ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <ion-button class="open" (click)="open(1)">Open a text</ion-button>
      <ion-button class="broken" (click)="screen.push(broken)">Open a screen that fails</ion-button>
    </ion-content>
  `,
})
class Shelf {
  protected readonly screen = inject(Screen);
  protected readonly broken = 'broken' as PageName;

  constructor() {
    Object.assign(window, { player: inject(GlobalPlayerService) });
  }

  protected open(chapterNumber: number): void {
    void this.screen.push('bible-read', { moduleId: 1, bookNumber: 43, chapterNumber });
  }

  ionViewDidEnter(): void {
    log('shelf entered');
  }
  ionViewDidLeave(): void {
    log('shelf left');
  }
}

@Component({
  selector: 'test-text',
  imports: [BackButton, IonButton, IonContent, IonHeader, IonTitle, IonToolbar],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>Chapter {{ chapter() }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <ion-button class="next" (click)="next()">Next chapter</ion-button>
      <ion-button class="deeper" (click)="deeper()">Another screen</ion-button>
      <ion-button class="close" (click)="screen.close()">Close</ion-button>
    </ion-content>
  `,
})
class Text {
  protected readonly screen = inject(Screen);
  protected readonly chapter = signal(this.screen.params['chapterNumber'] as number);

  protected next(): void {
    this.chapter.update((chapter) => chapter + 1);
    this.screen.save({ chapterNumber: this.chapter() });
  }

  protected deeper(): void {
    void this.screen.push('bible-read', { ...this.screen.params, chapterNumber: 100 });
  }

  ionViewDidEnter(): void {
    log(`text ${this.chapter()} entered`);
  }
  ionViewDidLeave(): void {
    log(`text ${this.chapter()} left`);
  }
}

const page = (component: new () => unknown, segment?: string[]): Page => ({ load: async () => component, segment });
const own: PageTable = {
  ...pages,
  'bible-home': page(Shelf, ['moduleId']),
  'bible-read': page(Text, ['moduleId', 'bookNumber', 'chapterNumber']),
  broken: { load: async () => Promise.reject(new Error('This screen fails on purpose')) },
};

start(own).catch((e: unknown) => console.error(e));
