import { Component, inject } from '@angular/core';
import { TranslationChoice } from '../../../../../components/category/beside/translation-choice';
import { Dialog } from '../../../../../components/navigation/dialogs';
import { BibleService } from '../../../../../content/bible/bible-service';
import { ScriptureChoice } from '../../scripture-choice';
import { bibleModules } from '../../translation-list';

/** Another verse of the open Bible, and the translations to see it in. */
@Component({
  selector: 'page-bible-read-translations-nav',
  host: { class: 'ion-page' },
  imports: [ScriptureChoice, TranslationChoice],
  template: `
    <scripture-choice
      [place]="place"
      [verseSelection]="true"
      translationLabel="BIBLE_READ_MODULES_TRANSLATIONS"
      translationTitle="READ_MODULES_CHOOSE_TRANSLATIONS"
      (picked)="dialog.close($event)"
    >
      @if (modules().length) {
        <translation-choice [service]="bibleService" [all]="modules()" />
      }
    </scripture-choice>
  `,
})
export class BibleReadTranslationsNavPage {
  protected readonly dialog = inject(Dialog);
  protected readonly place = this.dialog.params as any;
  protected readonly bibleService = inject(BibleService);
  protected readonly modules = bibleModules();
}
