/*
 * Leads from a quotation back to the content it was taken from, either to open it in full or to
 * read the markup of its verses. Both ways go through withPlace, which settles the module first,
 * then the place in that module, and only then runs the work. A module that isn't installed leads
 * to a question: download it or, for a Bible, look the passage up in another one. Cancelling ends
 * quietly with undefined; an error is logged and shown, and then gives undefined too.
 */
import { inject } from '@angular/core';
import { injectCategoryServices } from '../../../components/category/category-services';
import { ContentOpening } from '../../../components/category/open-content';
import { Dialogs } from '../../../components/navigation/dialogs';
import { TabSet } from '../../../components/navigation/tab-set';
import { PassageFinder } from '../../../components/presenting/passage-finder';
import { Texts } from '../../../components/text.pipe';
import { BibleService } from '../../../content/bible/bible-service';
import type { CategoryService } from '../../../content/category-service';
import type { BibleContentParams, ContentParams } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { livePushData } from '../../../services/presenter/messages';
import type { QuotationSource } from '../../../usercontent/notes/quotation-source';

/** Finds what a quotation was taken from, and helps where its module isn't on this device. */
export class QuotationSources {
  private readonly opening = inject(ContentOpening);
  private readonly tabSet = inject(TabSet);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  private readonly bibleService = inject(BibleService);
  private readonly services = injectCategoryServices();
  private readonly finder = inject(PassageFinder);

  async goToFullContent(source: QuotationSource): Promise<void> {
    // Taken before anything is awaited and asked only once the module is settled, since a question
    // or a download can take long and the reader may have moved on meanwhile.
    const isHere = this.tabSet.here();
    await this.withPlace(source, async (moduleId, place) => {
      if (isHere()) await this.opening.open(source.category, moduleId, place);
    });
  }

  /** The markup of the verses with these labels. */
  async readVerses(source: QuotationSource, labels: string[]): Promise<string | undefined> {
    const { category } = source;
    return this.withPlace(source, async (moduleId, place) => {
      // A song is looked up by the first label, everything else by the verse number of the place,
      // which has to be there.
      const verse = category === 'songs' ? labels[0] : place.verseNumber!;
      const passage = await this.finder.find(category, livePushData(category, moduleId, place, verse));
      // Keys are compared as strings because labels are strings. With the labels '3' and '4' and a
      // passage of verses 1 to 5, the texts of 3 and 4 remain, in the order of the passage and not
      // of the labels.
      const verses = [...(passage?.verses ?? [])].filter(([key]) => labels.includes(String(key)));
      // Thrown inside the work, so withPlace shows it and returns undefined. An empty string would
      // look to the caller like a successful read.
      if (!verses.length) throw new Error('The quoted verses are no longer there');
      return verses.map(([, text]) => text).join('');
    });
  }

  private async withPlace<T>(
    source: QuotationSource,
    work: (moduleId: number, place: ContentParams) => Promise<T>,
  ): Promise<T | undefined> {
    const { category, params } = source;
    try {
      const moduleId = await this.module(source);
      // The reader has cancelled or has already been told that the module can't be had, so no
      // failure is shown on top.
      if (moduleId === undefined) return undefined;
      const place = category === 'bible' ? await this.inBible(moduleId, params as BibleContentParams) : params;
      // The await matters: without it a rejected work would slip past the catch below.
      return await work(moduleId, place);
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
      return undefined;
    }
  }

  /** Every translation numbers its books in its own way. */
  private async inBible(moduleId: number, params: BibleContentParams): Promise<BibleContentParams> {
    const module = await this.bibleService.getModule(moduleId);
    // What the chosen module returns wins over the stored values; whatever it doesn't return stays
    // as it was.
    return { ...params, ...(await module.getReadContentParams(params)) };
  }

  /** The module to open: its own, or another Bible that the reader chooses. */
  private async module({ category, moduleId }: QuotationSource): Promise<number | undefined> {
    const modules = await this.services[category].getModules();
    if (modules.some(({ id }) => id === moduleId)) return moduleId;
    // Another module is offered only for a Bible, and only if at least one is installed.
    const choice = await this.askAboutMissing(category === 'bible' && modules.length > 0);
    // The id picked here replaces the source's own: if 7 is missing and 12 is picked, withPlace
    // works out the place for 12.
    if (choice === 'lookUp') return this.dialogs.open<number>('bible-modules', { modules });
    // No choice gives undefined without trying a download. After 'download' the source's own id is
    // returned, but only once the module has been fetched.
    return choice && (await this.handleMissingModuleDownload(this.services[category], moduleId)) ? moduleId : undefined;
  }

  /**
   * Without others the buttons are Cancel and OK, and OK still means 'download'. With others the
   * question is longer, that button says so by name, and a third one gives 'lookUp'.
   */
  private askAboutMissing(others: boolean): Promise<'download' | 'lookUp' | undefined> {
    const text = (key: string) => this.texts.get(key);
    const question = text('NOTES_EDIT_CORRESPONDING_MODULE_NOT_FOUND');
    return this.dialogs.ask<'download' | 'lookUp'>(
      text('GENERAL_ACTION_FAILED'),
      others ? `${question} ${text('NOTES_EDIT_LOOK_UP_IN_OTHER_MODULES')}` : question,
      [
        { text: text('GENERAL_CANCEL'), role: 'cancel' },
        { text: text(others ? 'GENERAL_DOWNLOAD' : 'GENERAL_OK'), value: 'download' },
        ...(others ? [{ text: text('GENERAL_LOOK_UP'), value: 'lookUp' as const }] : []),
      ],
    );
  }

  private async handleMissingModuleDownload(service: CategoryService, moduleId: number): Promise<boolean> {
    // A module that isn't offered online either ends here with a message and false, which module()
    // turns into undefined.
    const module = (await service.getOnlineModules()).find(({ id }) => id === moduleId);
    if (!module) {
      const choices = [{ text: this.texts.get('GENERAL_OK'), role: 'cancel' as const }];
      const message = this.texts.get('NOTES_EDIT_NO_ONLINE_MODULE');
      await this.dialogs.ask(this.texts.get('GENERAL_ACTION_FAILED'), message, choices);
      return false;
    }
    const text = this.texts.get('SETTINGS_CONTENT_MODULES_DOWNLOADING');
    await this.dialogs.during(`${text} 0%`, (report) =>
      service.downloadModule(module, (percent) => report(`${text} ${percent}%`)),
    );
    return true;
  }
}
