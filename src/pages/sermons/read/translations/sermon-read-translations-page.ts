/*
 * Shows one paragraph of a sermon in several translations and leads to the paragraphs before and
 * after it. `readVerse` gathers the translations, the paragraph order and the unreadable modules
 * for the inherited page, and `openNavigationModal` changes which translations are visible. The
 * date and translation stay those of the screen, so only the paragraph number changes from one
 * place to the next.
 */
import { Directive, inject } from '@angular/core';
import { ChosenTranslationsPage } from '../../../../components/category/beside/chosen-translations-page';
import type { TranslatedVerse } from '../../../../components/category/beside/verse-translations-page';
import { SermonService } from '../../../../content/sermons/sermon-service';
import { BrowserService } from '../../../../services/browser';
import { sermonParams } from '../../open-sermon';
import { modulesWith } from '../modules/modules-with';

/** A paragraph of the sermon from which the screen was opened. */
interface Paragraph {
  verseNumber: string;
}

/** One paragraph in the languages that the user has chosen to see. */
@Directive()
export abstract class SermonReadTranslationsPage extends ChosenTranslationsPage<Paragraph> {
  private readonly sermons = inject(SermonService);
  private readonly browser = inject(BrowserService).browser;
  protected readonly start = this.screen.params as Paragraph;

  constructor() {
    super(inject(SermonService));
  }

  protected async readVerse({ verseNumber }: Paragraph): Promise<TranslatedVerse<Paragraph>> {
    const { sermonDatetime, sermonTranslationId } = this.screen.params;
    const place = [sermonDatetime, sermonTranslationId] as const;
    const module = await this.sermons.getModule(this.activeModuleId);
    // The numbers come from the translation the reader came from, so previous and next follow its
    // order. Outside the browser all modules are asked for the sermon too, just to name those that
    // can't be read.
    const [translations, paragraphs, unreadable] = await Promise.all([
      this.sermons.getVerseTranslations(this.activeModuleId, ...place, verseNumber),
      module.getVersesNumbers(...place),
      // Online there are no files to be damaged.
      this.browser ? [] : modulesWith(this.sermons, sermonDatetime, this.logger).then((found) => found.unreadable),
    ]);
    const at = paragraphs.indexOf(verseNumber);
    // Beyond either end of the list the number is undefined, and so is the neighbour. In a list of
    // 1, 2, 3 paragraph 1 has `at` 0, and `paragraphs[-1]` gives nothing.
    const neighbour = (paragraph?: string) => (paragraph === undefined ? undefined : { verseNumber: paragraph });
    return {
      place: { verseNumber },
      title: sermonDatetime,
      translations: translations.map(({ moduleInfo, verseText, ...sermon }) => ({
        id: moduleInfo.id,
        language: moduleInfo.language,
        title: `${sermon.sermonTitle} (${sermon.sermonTranslationTitle})`,
        text: verseText,
        params: { moduleId: moduleInfo.id, ...sermonParams(sermon), verseNumber },
      })),
      unreadable: unreadable.map(({ title }) => title),
      previous: neighbour(paragraphs[at - 1]),
      next: neighbour(paragraphs[at + 1]),
    };
  }

  async openNavigationModal(): Promise<void> {
    await this.dialogs.open(`${this.sermons.category}-read-translations-nav`, {
      modules: await this.sermons.getModules(),
    });
    // The dialog works on the same service, so the choice is read from there after it has closed,
    // not from a result.
    this.translationsVisible.set(this.sermons.visibleTranslations);
  }
}
