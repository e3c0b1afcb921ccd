/*
 * Shows one sermon for reading, changes to another module or translation, and offers to go on
 * where the reader stopped. `load` builds the unit that the inherited page displays, while
 * `findLastRead` looks up the kept place alongside it. `offerLastRead` then asks the reader, but
 * only once the text is loaded and the page is in front. `lastRead` links the two: it is set by
 * the search and cleared as soon as the question is put, so one opening asks at most once.
 */
import { Directive, inject } from '@angular/core';
import { CategoryReadPage } from '../../../components/category/read/category-read-page';
import type { Arrival } from '../../../components/category/read/opening';
import type { ReadUnit } from '../../../components/category/read/read-view';
import type { ScreenParams } from '../../../components/navigation/pages';
import type { LastReadPosition } from '../../../content/last-read';
import { SermonService } from '../../../content/sermons/sermon-service';
import { type SermonContentParams, unitKey } from '../../../services/content-address';
import { collections } from '../collections';
import type { SermonChoice } from './modules/sermon-read-modules';

/** One sermon in one translation. */
@Directive()
export abstract class SermonReadPage extends CategoryReadPage<SermonContentParams> {
  private readonly sermons = inject(SermonService);
  readonly icon = `nav-${this.sermons.category}`;
  /** To open a sermon is not yet to read it: the place where the reader stopped stays known. */
  protected override readonly opensAt: Arrival = 'glance';
  private readonly speaker = collections[this.sermons.category].speaker;
  /** Where the sermon that was opened last can be gone on with. */
  private lastRead?: { sermon: string; place: LastReadPosition };
  /**
   * Ends the waiting of an open question when the page is left; it does nothing until a question
   * has been asked.
   */
  private left = () => {};

  constructor() {
    super(inject(SermonService).category, inject(SermonService), {
      lineEnd: '\r\n\r\n',
      copied: 'MSGKOR_READ_PARAGRAPHS_COPIED',
      // Runs only when text is copied, long after `super`, so it may use `this`. A part that is
      // switched off gives a falsy value in the list instead of a text.
      additions: (options) => {
        const { location, speaker } = options[this.sermons.category];
        return [location && this.unit()!.params.sermonLocation, speaker && this.speaker];
      },
    });
  }

  override async open(params: ScreenParams): Promise<void> {
    await Promise.all([super.open(params), this.findLastRead(params)]);
    // Either the text or the page can be ready first, so the offer is tried here and again in
    // `ionViewDidEnter`; the attempt that comes too early returns without effect.
    await this.offerLastRead();
  }

  override ionViewWillLeave(): void {
    super.ionViewWillLeave();
    this.left();
  }

  ionViewDidEnter(): void {
    void this.offerLastRead();
  }

  async load(moduleId: number, place: SermonContentParams): Promise<ReadUnit<SermonContentParams>> {
    const module = await this.sermons.getModule(moduleId);
    const { sermonDatetime, sermonTranslationId } = place;
    // The details and the paragraphs don't depend on each other and are fetched together; if
    // either fails, the whole load fails.
    const [params, texts] = await Promise.all([
      module.getReadContentParams({ sermonDatetime, sermonTranslationId }),
      module.getVerses(place),
    ]);
    const { sermonTitle, sermonSubtitle, sermonSeries, sermonLocation, sermonTranslationTitle } = params;
    return {
      moduleId,
      params,
      title: this.sermons.getReference(params),
      heading: [
        sermonTitle,
        sermonSubtitle,
        sermonSeries,
        sermonLocation,
        `<b>${sermonDatetime}</b>`,
        `<b>${sermonTranslationTitle}</b>`,
      ],
      recording: params.sermonAudioUrl
        ? { title: this.sermons.getReference(params), artist: this.speaker, start: params.sermonSkipTime }
        : undefined,
      verses: new Map(Array.from(texts, ([paragraph, html]) => [paragraph, { html }])),
    };
  }

  /** The same sermon in another language or translation, or another paragraph. */
  override async openModulesList(): Promise<void> {
    const unit = this.unit();
    if (!unit) return;
    const { moduleId, params } = unit;
    const choice = await this.dialogs.open<SermonChoice>(`${this.sermons.category}-read-modules`, {
      moduleId,
      contentParams: params,
    });
    if (!choice) return;
    const { verseNumber, ...sermon } = choice.contentParams;
    // Without a chosen paragraph the reader keeps the present place in the new text.
    const arrival: Arrival = verseNumber === undefined ? 'stay' : { verse: verseNumber };
    // The dialog may return what is open already. Then nothing is loaded again, and the page
    // scrolls only if a paragraph was picked.
    const isOpen = choice.moduleId === moduleId && sermon.sermonTranslationId === params.sermonTranslationId;
    if (!isOpen) await this.switchContent(choice.moduleId, sermon, { arrival });
    else if (verseNumber !== undefined) this.scrollToVerse(verseNumber);
  }

  private async findLastRead(params: ScreenParams): Promise<void> {
    // Cleared first, so that a place from the sermon opened before can't be offered for this one.
    this.lastRead = undefined;
    const { verseNumber, moduleId } = params;
    // Who opens a certain paragraph wants to be there and isn't asked about another place.
    if (verseNumber !== undefined) return;
    try {
      const place = await this.sermons.getLastRead(moduleId, params);
      const sermon = unitKey(this.category, moduleId, params as SermonContentParams);
      // A place in paragraph 1 is as good as the beginning and isn't offered; neither is one whose
      // number can't be parsed, since NaN is not greater than 1.
      if (place && parseInt(String(place.verse)) > 1) this.lastRead = { sermon, place };
    } catch (e) {
      // The sermon can be read from its beginning.
      this.logger.error(e);
    }
  }

  /** Once the text is there and the reader sees it. */
  private async offerLastRead(): Promise<void> {
    const unit = this.unit();
    if (!this.lastRead || !unit || !this.inFront()) return;
    const { sermon, place } = this.lastRead;
    // Another sermon may be showing than the one whose place was looked up; the keys must agree.
    if (sermon !== unitKey(this.category, unit.moduleId, unit.params)) return;
    // Forgotten before the question is awaited, or a second call in the meantime would ask again.
    this.lastRead = undefined;
    const choices = [
      { text: this.interfaceTexts.get('GENERAL_NO'), role: 'cancel' as const },
      { text: this.interfaceTexts.get('GENERAL_YES'), value: true },
    ];
    const question = this.interfaceTexts.get('MSGKOR_READ_SCROLL_TO_LAST_READ');
    const left = new Promise<void>((resolve) => (this.left = resolve));
    const wanted = await this.dialogs.ask<boolean>(question, '', choices, left);
    // The reader may have changed to another text while the question stood open, and the place
    // doesn't belong to that one.
    if (!wanted || this.unit() !== unit) return;
    this.position.hold({ verse: String(place.verse), character: 0, top: place.offset });
    this.kept.save(unit, this.position.line, false);
  }
}
