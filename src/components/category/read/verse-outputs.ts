import { inject } from '@angular/core';
import type { CategoryService } from '../../../content/category-service';
import { Sharing } from '../../../platform/sharing';
import { BackendService } from '../../../services/backend';
import type { AddressValue, CategoryKey } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import type { CopyOptions } from '../../../services/copy-options';
import { SettingsService } from '../../../services/settings';
import { sharePath } from '../../../services/share-links';
import { I18nService } from '../../../services/translations';
import { getInnerText, plainText } from '../../inner-text';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import { copiedText } from './copied-text';
import { verseOf, type ReadView } from './read-view';
import type { VerseSelection } from './verse-selection';

type Additions = (string | false | undefined)[];

/** How a category's verses are copied, shared and quoted. */
export interface CopyStyle {
  /** Behind every verse that is copied. */
  lineEnd: string;
  /** Key of the notice that the text was copied. */
  copied: string;
  /** What goes with the open unit's reference when the settings ask for it, such as the writer. May hold markup. */
  additions: (options: CopyOptions) => Additions | Promise<Additions>;
  /** In copied text, additions stand in brackets behind the reference instead of below it. */
  additionsInBrackets?: boolean;
  /** Names the open unit in the links of its quotations; its address, when it isn't given. */
  linkKeys?: () => AddressValue[] | Promise<AddressValue[]>;
}

/** Copies and shares the selected verses, and links to them. */
export class VerseOutputs {
  private readonly sharing = inject(Sharing);
  private readonly settings = inject(SettingsService);
  private readonly backendService = inject(BackendService);
  private readonly i18n = inject(I18nService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  readonly sheet = this.sharing.sheet;

  constructor(
    private readonly category: CategoryKey,
    private readonly contentService: CategoryService,
    private readonly view: ReadView,
    private readonly selection: VerseSelection,
    private readonly style: CopyStyle,
  ) {}

  copyVerses(): Promise<void> {
    return this.put(async () => this.sharing.copy(await this.text()), this.style.copied);
  }

  copyReference(): Promise<void> {
    const verses = this.selection.versesSelected();
    const reference = this.contentService.getReference(this.view.unit()!.params, verses);
    return this.put(() => this.sharing.copy(plainText(reference)), 'READ_REFERENCE_COPIED');
  }

  shareVerses(): Promise<void> {
    return this.put(async () => this.sharing.share({ text: await this.text() }), 'READ_CONTENT_SHARED');
  }

  /** With what is being searched for. Phones hand the link to the share sheet; elsewhere it is copied. */
  shareLink(): Promise<void> {
    const { moduleId, params } = this.view.unit()!;
    const sought = this.view.inlineSearch.searchQueryText();
    const verses = this.selection.versesSelected();
    const path = sharePath(this.i18n.activeLanguage, this.category, moduleId, params, verses, sought);
    const url = this.backendService.readerURL() + path;
    return this.sharing.sheet
      ? this.put(() => this.sharing.share({ url }), 'READ_LINK_SHARED')
      : this.put(() => this.sharing.copy(url), 'READ_LINK_COPIED');
  }

  /** The verses as they are shown, with the reference where the settings want it. */
  private async text(): Promise<string> {
    const options = this.settings.getConfigs().copyingParameters.shareCopy;
    const { lineEnd, additionsInBrackets } = this.style;
    const reference = plainText(this.contentService.getReference(this.view.unit()!.params));
    const selected = new Set(this.selection.versesSelected().map(String));
    const verses = this.view
      .texts()
      .filter((text) => selected.has(verseOf(text)))
      .map((text) => getInnerText(text).trim() + lineEnd + annotationBelow(text, lineEnd));
    const additions = (await this.style.additions(options)).flatMap((line) => line || []).map(plainText);
    const parts = {
      verses,
      reference,
      fullReference: reference + additions.map((text) => (additionsInBrackets ? ` (${text})` : `\r\n${text}`)).join(''),
      lineEnd,
    };
    return copiedText(parts, options[this.category].place);
  }

  /** The selection ends when the text has arrived; a closed share sheet keeps it. */
  private async put(output: () => Promise<boolean | void>, done: string): Promise<void> {
    try {
      if ((await output()) === false) return;
      this.selection.clear();
    } catch (e) {
      this.logger.error(e);
      return this.dialogs.failure(e);
    }
    await this.dialogs.notice(this.texts.get(done));
  }
}

/** What the user has written under a verse, where it is shown. */
function annotationBelow(text: HTMLElement, lineEnd: string): string {
  const field = text.parentElement!.querySelector<HTMLElement>('read-annotation');
  const annotation = field ? getInnerText(field).trim() : '';
  return annotation && `[${annotation}]${lineEnd}`;
}
