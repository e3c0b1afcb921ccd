import { computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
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
  private readonly pushed = signal<PushedPassage | undefined>(undefined);
  /** What is on the wall of the open text. */
  private readonly passage = computed(() => {
    const unit = this.view.unit();
    const passage = this.pushed();
    return unit && passage && isPushed(passage, this.category, unit.moduleId, unit.params) ? passage : undefined;
  });
  readonly presenterVerseNumber = computed(() => this.passage()?.verse);
  /** The key in which the congregation sings. */
  readonly presenterKey = computed(() => this.passage()?.songKey);

  constructor(
    private readonly category: CategoryKey,
    private readonly view: ReadView,
    private readonly selection: VerseSelection,
  ) {
    const { communicatorLastMessage: last, presenterMode$, presenterVerseChanged$ } = this.presenterService;
    if (this.isPresenterMode() && last?.action === 'live-push') this.pushed.set(pushedPassage(last.section, last.data));
    presenterVerseChanged$
      .pipe(takeUntilDestroyed())
      .subscribe(({ section, data }) => this.pushed.set(pushedPassage(section, data)));
    merge(presenterMode$, this.presenterService.communicatorDisconnected$)
      .pipe(takeUntilDestroyed())
      .subscribe((on) => {
        if (on) this.selection.clear();
        else this.pushed.set(undefined);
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
    this.push(key);
    this.serve([key], unit.presentedTitle?.ofVerse);
    return true;
  }

  /** Tells a hub's programs which verse is on the wall, and a song's key. */
  push(key: VerseKey): void {
    const { moduleId, params } = this.view.unit()!;
    const data = livePushData(this.category, moduleId, params, key);
    this.presenterService.pushCommunicator(this.category, data);
    // Without a hub nobody else tells what is on the wall.
    this.pushed.set(pushedPassage(this.category, data));
  }

  /** The selected verses. */
  serveVerses(): void {
    this.serve(this.selection.versesSelected());
    void this.dialogs.notice(this.texts.get('READ_CONTENT_PRESENTED'));
    this.selection.clear();
  }

  /** The whole text, when the user wants every one that opens on the wall. */
  opened(): void {
    if (this.presenterService.isRunning() && this.presenterService.isAutoPush()) {
      this.serve([...this.view.unit()!.verses.keys()]);
    }
  }

  private serve(keys: readonly VerseKey[], title = this.view.unit()!.presentedTitle?.ofText): void {
    const { verses, title: usual } = this.view.unit()!;
    const texts = keys.map((key) => verses.get(key)!.html).join('');
    this.presenterService.serve(cleanMarkup(`<h1>${title ?? usual}</h1>${texts}`));
  }
}
