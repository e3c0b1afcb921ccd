/*
 * Lets the reader pick another module, translation or paragraph for the open sermon and closes the
 * dialog with that choice. It moves through up to three levels: modules, translations, paragraphs.
 * `ngOnInit` finds the modules that have the sermon, and the computed lists follow from that
 * result and the selected module. A level with nothing to choose is skipped, and the user's
 * setting for choosing verses decides whether a translation closes the dialog or leads on to its
 * paragraphs.
 */
import { Component, computed, inject, type OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { CellGrid, plainCells } from '../../../../components/cell-grid';
import { DialogHeader } from '../../../../components/dialog-header';
import { LoadingState } from '../../../../components/loading-state';
import { ModulePicker } from '../../../../components/module-picker';
import { Dialog } from '../../../../components/navigation/dialogs';
import { TextPipe } from '../../../../components/text.pipe';
import type { Sermon } from '../../../../content/sermons/sermon-module';
import { SermonService } from '../../../../content/sermons/sermon-service';
import type { SermonContentParams } from '../../../../services/content-address';
import { LoggerService } from '../../../../services/logger';
import { sermonParams } from '../../open-sermon';
import { type Holders, modulesWith } from './modules-with';

/** The sermon in another module or translation, with a paragraph when one was chosen too. */
export interface SermonChoice {
  moduleId: number;
  contentParams: SermonContentParams;
}

/** Another language or translation of the open sermon, and one of its paragraphs where the user wants to choose them. */
@Component({
  selector: 'sermon-read-modules',
  host: { class: 'ion-page low' },
  imports: [CellGrid, DialogHeader, IonContent, IonIcon, IonToolbar, LoadingState, ModulePicker, TextPipe],
  templateUrl: './sermon-read-modules.html',
  styleUrl: './sermon-read-modules.css',
})
export class SermonReadModules implements OnInit {
  private readonly dialog = inject(Dialog);
  private readonly sermons = inject(SermonService);
  private readonly logger = inject(LoggerService);
  private readonly openModule: number = this.dialog.params['moduleId'];
  private readonly openSermon: Sermon = this.dialog.params['contentParams'];
  protected readonly datetime = this.openSermon.sermonDatetime;
  protected readonly plainCells = plainCells;

  /**
   * Undefined until the modules have answered, and with it the lists computed from it.
   */
  private readonly holders = signal<Holders | undefined>(undefined);
  protected readonly modules = computed(() => this.holders()?.modules.map(({ module }) => module));
  protected readonly unreadable = computed(() =>
    this.holders()
      ?.unreadable.map(({ title }) => title)
      .join(', '),
  );
  protected readonly failed = signal<unknown>(false);
  protected readonly level = signal<'modules' | 'translation' | 'paragraphs'>('modules');
  private readonly selectedModuleId = signal(this.openModule);
  /**
   * Empty while the modules are loading, and also when the selected module isn't among those that
   * have the sermon.
   */
  protected readonly translations = computed(
    () => this.holders()?.modules.find(({ module }) => module.id === this.selectedModuleId())?.translations ?? [],
  );
  /**
   * Each choice puts a new object here, which lets `loadParagraphs` tell by identity whether its
   * answer is still wanted.
   */
  private selectedTranslation = this.openSermon;
  protected readonly verseNumbers = signal<readonly string[] | undefined>(undefined);

  async ngOnInit(): Promise<void> {
    this.failed.set(false);
    try {
      this.holders.set(await modulesWith(this.sermons, this.datetime, this.logger));
    } catch (e) {
      this.logger.error(e);
      this.failed.set(e);
      return;
    }
    // With verses to choose, the dialog starts at the paragraphs of the open sermon, and the other
    // levels are reached by going back.
    if (this.sermons.verseSelection) await this.changeTranslation(this.openSermon);
    else if (this.translations().length > 1) this.level.set('translation');
  }

  protected async changeModule(moduleId: number): Promise<void> {
    this.selectedModuleId.set(moduleId);
    // Read after the selection is set, so these are already the translations of the new module.
    // There is at least one, since `modulesWith` lists no module without any.
    const translations = this.translations();
    if (translations.length > 1) this.level.set('translation');
    else await this.changeTranslation(translations[0]);
  }

  protected async changeTranslation(translation: Sermon): Promise<void> {
    // The copy drops what only lists need, and the date is taken from the open sermon, as it is
    // the same for all the choices here.
    this.selectedTranslation = { ...sermonParams(translation), sermonDatetime: this.datetime };
    if (!this.sermons.verseSelection) return this.close();
    this.level.set('paragraphs');
    await this.loadParagraphs();
  }

  protected async loadParagraphs(): Promise<void> {
    const asked = this.selectedTranslation;
    this.verseNumbers.set(undefined);
    this.failed.set(false);
    try {
      const module = await this.sermons.getModule(this.selectedModuleId());
      const numbers = await module.getVersesNumbers(this.datetime, asked.sermonTranslationId);
      // If another translation was picked during the wait, these numbers belong to the earlier one
      // and are dropped.
      if (asked === this.selectedTranslation) this.verseNumbers.set(numbers);
    } catch (e) {
      this.logger.error(e);
      this.failed.set(e);
    }
  }

  protected goBack(): void {
    // From the paragraphs of a module with two translations, back leads to the translations; with
    // just one, that level was skipped, so it leads to the modules.
    const chosenHere = this.level() === 'paragraphs' && this.translations().length > 1;
    this.level.set(chosenHere ? 'translation' : 'modules');
  }

  protected openVerse(verseNumber: string): void {
    this.close({ verseNumber });
  }

  /**
   * Without a paragraph the result has no `verseNumber`, by which the reading page knows that only
   * the translation was chosen.
   */
  private close(paragraph: { verseNumber?: string } = {}): void {
    const contentParams = { ...this.selectedTranslation, ...paragraph };
    void this.dialog.close({ moduleId: this.selectedModuleId(), contentParams } satisfies SermonChoice);
  }
}
