/*
 * Draws one chapter with nothing but Angular and Ionic: the component fetches the verses when it
 * is constructed and puts them into a signal, which the template repeats as paragraphs.
 */
import { Component, provideZonelessChangeDetection, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { IonApp } from '@ionic/angular/ion-app';
import { IonContent } from '@ionic/angular/ion-content';
import { provideIonicAngular } from '@ionic/angular/provide';

/** What every page of this framework costs that shows a chapter: the floor for the app's start. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonContent],
  template: `
    <ion-app>
      <ion-content>
        @for (verse of verses(); track verse[0]) {
          <p [attr.data-verse]="verse[0]">{{ verse[1] }}</p>
        }
      </ion-content>
    </ion-app>
  `,
})
class BarePage {
  /**
   * Without zones, setting this signal is what makes Angular draw the verses. Until then the page
   * is empty.
   */
  protected readonly verses = signal<[string, string][]>([]);

  constructor() {
    void this.read();
  }

  private async read(): Promise<void> {
    const chapter = await fetch('chapter.json');
    if (!chapter.ok) throw new Error('The chapter is missing');
    // Integer keys come out of an object in ascending order, so verse 10 follows verse 9 however
    // the file lists them.
    this.verses.set(Object.entries(await chapter.json()));
  }
}

bootstrapApplication(BarePage, {
  providers: [provideZonelessChangeDetection(), provideIonicAngular({ mode: 'ios' })],
}).catch((e: unknown) => console.error(e));
