import { Component, inject } from '@angular/core';
import { ModulePicker } from '../../../../components/module-picker';
import { Dialog } from '../../../../components/navigation/dialogs';
import { BibleService } from '../../../../content/bible/bible-service';
import { ScriptureChoice } from '../scripture-choice';
import { bibleModules } from '../translation-list';
import type { BiblePickResult } from './bible-pick';

/** Another place in the open Bible, or another Bible. */
@Component({
  selector: 'page-bible-read-modules',
  host: { class: 'ion-page' },
  imports: [ModulePicker, ScriptureChoice],
  template: `
    <scripture-choice
      [place]="place"
      [verseSelection]="verseSelection"
      translationLabel="BIBLE_READ_MODULES_TRANSLATION"
      translationTitle="READ_MODULES_CHOOSE_TRANSLATION"
      (picked)="close($event)"
    >
      <module-picker [modules]="modules()" (picked)="close({ moduleId: $event })" />
    </scripture-choice>
  `,
})
export class BibleReadModulesModal {
  private readonly dialog = inject(Dialog);
  protected readonly place = this.dialog.params as any;
  protected readonly verseSelection = inject(BibleService).verseSelection;
  protected readonly modules = bibleModules();

  protected close(result: BiblePickResult): void {
    void this.dialog.close(result);
  }
}
