import { afterNextRender, DestroyRef, inject, Injector, signal } from '@angular/core';
import type { CategoryService } from '../../../content/category-service';
import { NotThere } from '../../../content/module-database';
import { type ContentParams, unitKey } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { Failures } from '../../failures';
import { Dialogs } from '../../navigation/dialogs';
import type { ScreenParams } from '../../navigation/pages';
import { Screen } from '../../navigation/screen';
import { Texts } from '../../text.pipe';
import type { CategoryReadPage } from './category-read-page';
import type { VerseKey } from './read-view';
import type { LinePosition } from './reading-position';
import { ReadingVisit } from './reading-visit';
import { TextAhead } from './text-ahead';

/**
 * Where to go in a newly opened unit: to a verse, to a line that was left there, to its start, or nowhere else. "glance"
 * shows the start, but leaves the last-read position as it is.
 */
export type Arrival = { verse: VerseKey } | { line: LinePosition } | 'start' | 'glance' | 'stay';

/** How a unit is opened. */
export interface Wanted {
  arrival?: Arrival;
  selected?: VerseKey[];
  /** What else a link, a list or an earlier run says, for the category. */
  asked?: ScreenParams;
}

/** Puts another unit in the place of the open one, and the reader where he wants to be in it. */
export class Opening<Params extends ContentParams> {
  private readonly logger = inject(LoggerService);
  private readonly dialogs = inject(Dialogs);
  private readonly failures = inject(Failures);
  private readonly interfaceTexts = inject(Texts);
  private readonly injector = inject(Injector);
  private readonly destroyed = inject(DestroyRef);

  readonly failed = signal(false);
  /** Key of why nothing could be opened. */
  readonly failureKey = signal('');
  readonly ahead: TextAhead<Params>;
  private readonly visit: ReadingVisit;
  /** Only the newest of several openings is shown. */
  private newest = 0;
  /** Found again at start: the reader hasn't turned to this text now. */
  private restored = Boolean(inject(Screen).params['saved']);
  private stopWatching?: () => void;

  constructor(
    private readonly page: CategoryReadPage<Params>,
    private readonly contentService: CategoryService,
  ) {
    this.ahead = new TextAhead(page.category, (moduleId, params) => page.load(moduleId, params));
    this.visit = new ReadingVisit(page.category);
    this.destroyed.onDestroy(() => this.stopWatching?.());
  }

  /** Settles when the reader has arrived. Until all of it is there, and when that fails, the old one stays. */
  async open(moduleId: number, params: Params, wanted: Wanted = {}): Promise<void> {
    const { arrival = 'start', selected = [], asked = {} } = wanted;
    const { page } = this;
    const renews = arrival === 'stay' && this.isOpen(moduleId, params);
    // What only renews the open text keeps no other one from coming.
    const request = renews ? undefined : ++this.newest;
    const isWanted = () =>
      !this.destroyed.destroyed && (renews ? this.isOpen(moduleId, params) : request === this.newest);
    // The marks are read behind it.
    void page.annotating.store();
    try {
      const [loaded] = await Promise.all([this.ahead.unit(moduleId, params), page.frame().ready]);
      // Last, since they can change while a text is on its way.
      const [audioSource, showMarks] = await Promise.all([
        page.audio.getAudio(loaded),
        page.marks.read(moduleId, loaded.params),
      ]);
      const isCurrent = loaded === (await this.ahead.unit(moduleId, params));
      if (!isWanted()) return;
      // An update has overtaken it.
      if (!isCurrent) return await this.open(moduleId, params, wanted);
      this.failed.set(false);
      const unit = page.prepared(loaded, asked);
      if (arrival === 'stay') page.position.keepShare();
      page.drawn.beginAround(unit, this.verseAt(arrival));
      // Who has chosen words goes on with them when their text is only renewed.
      if (!renews) {
        page.highlighting.forget();
        page.selection.select(selected.filter((key) => unit.verses.has(key)));
      }
      page.unit.set(unit);
      page.audio.show(unit, audioSource);
      showMarks();
      // Whoever turns on at once leaves this text from where it begins, not from a line of the one before.
      await new Promise<void>((arrived) => {
        const arrive = () => {
          arrived();
          this.arrive(arrival, renews);
        };
        afterNextRender({ mixedReadWrite: arrive }, { injector: this.injector });
      });
    } catch (e) {
      if (!isWanted()) return;
      if (page.unit()) return void this.showFailure(e, moduleId);
      const reason = await this.reasonOf(e, moduleId);
      if (!isWanted()) return;
      this.failureKey.set(reason);
      this.failed.set(true);
    }
  }

  /** What is on its way no longer takes the place of the open text. */
  giveUp(): void {
    if (this.page.unit()) this.newest++;
  }

  /** To those who still wait for it. */
  async showFailure(e: unknown, moduleId = this.page.unit()!.moduleId): Promise<void> {
    const reason = await this.reasonOf(e, moduleId);
    if (this.page.inFront()) await this.dialogs.notice(this.interfaceTexts.get(reason), 3000);
  }

  private async reasonOf(e: unknown, moduleId: number): Promise<string> {
    if (!(e instanceof NotThere)) {
      this.logger.error(e);
      return this.failures.reason(e);
    }
    const modules = await this.contentService.getModules().catch(() => undefined);
    return modules && !modules.some(({ id }) => id === moduleId) ? 'READ_MODULE_MISSING' : 'READ_TEXT_NOT_IN_MODULE';
  }

  private isOpen(moduleId: number, params: Params): boolean {
    const { category, unit } = this.page;
    const open = unit();
    const key = (id: number, place: Params) => unitKey(category, id, place);
    return open !== undefined && key(open.moduleId, open.params) === key(moduleId, params);
  }

  private verseAt(arrival: Arrival): VerseKey | undefined {
    if (arrival === 'start' || arrival === 'glance') return undefined;
    if (arrival === 'stay') return this.page.position.line?.verse;
    return 'line' in arrival ? arrival.line.verse : arrival.verse;
  }

  /** Runs before the browser paints the new text. */
  private arrive(arrival: Arrival, renews: boolean): void {
    const { drawn, frame, inFront, position, presenting, unit } = this.page;
    // A verse of it that is on the wall stays there.
    if (!renews) presenting.opened();
    this.stopWatching ??= position.watch(frame().list());
    if (arrival !== 'stay') position.arrive(() => this.goTo(arrival));
    else if (position.arrived) this.goTo(arrival);
    if (inFront()) frame().takeFocus(arrival !== 'stay');
    const { moduleId, previous, next } = unit()!;
    // The rest of a long text comes when the first part is on the screen.
    requestAnimationFrame(() =>
      setTimeout(() => {
        if (this.destroyed.destroyed) return;
        if (drawn.drawRest()) {
          // In the same step, lest a scroll finds the text elsewhere.
          afterNextRender({ mixedReadWrite: () => position.restore() }, { injector: this.injector });
        }
        this.ahead.fetch(moduleId, [next, previous]);
      }),
    );
  }

  private goTo(arrival: Arrival): void {
    const { fullscreen, kept, position, unit } = this.page;
    if (arrival === 'stay') position.restore();
    else if (typeof arrival === 'string') position.showTop();
    else if ('verse' in arrival) this.page.scrollToVerse(arrival.verse);
    else {
      if (arrival.line.top < this.page.coveredTop() - 1) fullscreen.enter();
      position.hold(arrival.line);
    }
    if (!this.restored) {
      kept.save(unit(), position.line, arrival === 'start');
      this.visit.begin(unit()!, typeof arrival === 'object' && 'verse' in arrival ? arrival.verse : undefined);
    }
    this.restored = false;
  }
}
