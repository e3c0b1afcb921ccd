import { Component, computed, inject, type OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { DialogHeader } from '../../../../components/dialog-header';
import { LoadingState } from '../../../../components/loading-state';
import { ModulePicker } from '../../../../components/module-picker';
import { Dialog } from '../../../../components/navigation/dialogs';
import { TextPipe } from '../../../../components/text.pipe';
import type { BibleBook } from '../../../../content/bible/bible-module';
import { BibleService } from '../../../../content/bible/bible-service';
import type { ModuleRecord } from '../../../../content/module-record';
import { LoggerService } from '../../../../services/logger';
import { testamentOf } from '../../bible-books';
import { TestamentNavigation } from '../testament-navigation';
import type { BiblePickResult } from './bible-pick';

type Section = 'old' | 'new' | 'translation';

/** Another place in the open Bible, or another Bible. */
@Component({
  selector: 'page-bible-read-modules',
  host: { class: 'ion-page' },
  imports: [
    DialogHeader,
    IonContent,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    LoadingState,
    ModulePicker,
    TestamentNavigation,
    TextPipe,
  ],
  templateUrl: './bible-read-modules.modal.html',
})
export class BibleReadModulesModal implements OnInit {
  private readonly dialog = inject(Dialog);
  private readonly bibleService = inject(BibleService);
  private readonly logger = inject(LoggerService);

  protected readonly activeModuleId: number = this.dialog.params['moduleId'];
  protected readonly verseSelection = this.bibleService.verseSelection;
  protected readonly sections = [
    { name: 'old', label: 'BIBLE_READ_MODULES_OT' },
    { name: 'new', label: 'BIBLE_READ_MODULES_NT' },
    { name: 'translation', label: 'BIBLE_READ_MODULES_TRANSLATION' },
  ] as const;
  protected readonly sectionVisible = signal<Section>(testamentOf(this.dialog.params['bookNumber']));
  /** The open place, until the user looks elsewhere. */
  protected readonly start = signal<any>(this.dialog.params);
  protected readonly modules = signal<readonly ModuleRecord[]>([]);
  private readonly allBooks = signal<readonly BibleBook[] | undefined>(undefined);
  protected readonly books = computed(() =>
    this.allBooks()?.filter(({ number }) => testamentOf(number) === this.sectionVisible()),
  );
  protected readonly failed = signal(false);

  async ngOnInit(): Promise<void> {
    await Promise.all([this.loadBooks(), this.loadModules()]);
  }

  protected async loadBooks(): Promise<void> {
    try {
      this.failed.set(false);
      this.allBooks.set(await (await this.bibleService.getModule(this.activeModuleId)).getBooks());
    } catch (e) {
      this.logger.error(e);
      this.failed.set(true);
    }
  }

  protected sectionChanged(section: Section): void {
    this.start.set(undefined);
    this.sectionVisible.set(section);
  }

  protected close(result: BiblePickResult): void {
    void this.dialog.close(result);
  }

  private async loadModules(): Promise<void> {
    try {
      this.modules.set(await this.bibleService.getModules());
    } catch (e) {
      this.logger.error(e);
    }
  }
}
