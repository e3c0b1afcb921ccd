import { computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import type { CategoryKey } from '../../../services/content-address';
import { isPushed, livePushData, pushedPassage, type PushedPassage } from '../../../services/presenter/messages';
import { PresenterService } from '../../../services/presenter/presenter';
import { cleanMarkup } from '../../clean-markup';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import type { ReadView, VerseKey } from './read-view';
import type { VerseSelection } from './verse-selection';

/** Puts verses of the open text on the wall, and shows which one is there. */
export class Presenting {
  private readonly presenterService = inject(PresenterService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  /** A tap on a verse presents it. */
  readonly isPresenterMode = toSignal(this.presenterService.presenterMode$, {
    initialValue: this.presenterService.isPresenterMode(),
  });
  /** The text was opened behind another screen, and goes on the wall when the reader turns to it. */
  private readonly isDue = signal(false);
  private isOpen = false;
  private readonly pushed = signal<PushedPassage | undefined>(undefined);
  /** What is on the wall of the open text. */
  private readonly passage = computed(() => {
    const unit = this.view.unit();
    const passage = this.pushed();
    return unit && passage && isPushed(passage, this.category, unit.moduleId, unit.params) ? passage : undefined;
  });
  readonly presenterVerseNumber = computed(() => this.passage()?.verse);
  /** A wall doesn't show it yet. */
  readonly isBehind = toSignal(this.presenterService.wallsChanged.pipe(map(() => this.presenterService.isBehind)), {
    initialValue: this.presenterService.isBehind,
  });
  /** The key in which the congregation sings. */
  readonly presenterKey = computed(() => this.passage()?.songKey);

  constructor(
    private readonly category: CategoryKey,
    private readonly view: ReadView,
    private readonly selection: VerseSelection,
  ) {
    const { liveVerse, presenterMode$, presenterVerseChanged$ } = this.presenterService;
    if (this.isPresenterMode() && liveVerse) this.pushed.set(pushedPassage(liveVerse.section, liveVerse.data));
    presenterVerseChanged$
      .pipe(takeUntilDestroyed())
      .subscribe(({ section, data }) => this.pushed.set(pushedPassage(section, data)));
    presenterMode$.pipe(takeUntilDestroyed()).subscribe((on) => {
      if (on) this.selection.clear();
      else this.pushed.set(undefined);
    });
    effect(() => {
      if (!this.isDue() || !this.view.inFront()) return;
      this.isDue.set(false);
      untracked(() => this.serveText());
    });
  }

  /** Whether the taps in this screen lead the programs of a hub. */
  leadsHub(): boolean {
    return this.isPresenterMode() && this.presenterService.communicatorOpen;
  }

  /** Whether anybody would see it. */
  isRunning(): boolean {
    return this.presenterService.isRunning();
  }

  /** A tap on a verse; false when it is to select the verse, as usual. */
  onPresenterModeClick(key: VerseKey): boolean {
    const unit = this.view.unit();
    if (!unit || !this.isPresenterMode()) return false;
    const { moduleId, params, presentedTitle } = unit;
    this.serve([key], presentedTitle?.ofVerse);
    this.presenterService.pushCommunicator(this.category, livePushData(this.category, moduleId, params, key));
    return true;
  }

  /** The selected verses. */
  serveVerses(): void {
    this.serve(this.selection.versesSelected());
    void this.dialogs.notice(this.texts.get('READ_CONTENT_PRESENTED'));
    this.selection.clear();
  }

  /** The whole text, when the user wants every one that opens on the wall. One that changes unseen leaves it alone. */
  opened(): void {
    const isWanted = this.presenterService.isRunning() && this.presenterService.isAutoPush();
    if (isWanted && this.view.inFront()) this.serveText();
    else this.isDue.set(isWanted && !this.isOpen);
    this.isOpen = true;
  }

  private serveText(): void {
    this.serve([...this.view.unit()!.verses.keys()]);
  }

  private serve(keys: readonly VerseKey[], title = this.view.unit()!.presentedTitle?.ofText): void {
    const { verses, title: usual } = this.view.unit()!;
    const texts = keys.map((key) => verses.get(key)!.html).join('');
    this.presenterService.serve(cleanMarkup(`<h1>${title ?? usual}</h1>${texts}`));
  }
}
