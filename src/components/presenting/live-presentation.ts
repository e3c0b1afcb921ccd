import { inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map, merge, startWith } from 'rxjs';
import type { SongContentParams } from '../../services/content-address';
import { LoggerService } from '../../services/logger';
import { type CommunicatorMessage, livePushData } from '../../services/presenter/messages';
import { PresenterService } from '../../services/presenter/presenter';
import { ContentOpening } from '../category/open-content';
import type { VerseKey } from '../category/read/read-view';
import { cleanMarkup } from '../clean-markup';
import { type LivePassage, PassageFinder } from './passage-finder';

/** What stands on the walls, whoever has put it there. */
@Injectable({ providedIn: 'root' })
export class LivePresentation {
  private readonly presenterService = inject(PresenterService);
  private readonly finder = inject(PassageFinder);
  private readonly opening = inject(ContentOpening);
  private readonly logger = inject(LoggerService);

  readonly connected = toSignal(
    merge(
      this.presenterService.communicatorConnected$.pipe(map(() => true)),
      this.presenterService.communicatorDisconnected$.pipe(map(() => false)),
    ).pipe(startWith(this.presenterService.communicatorOpen)),
    { requireSync: true },
  );
  /** Something stands on a wall, until somebody stops it. */
  readonly presenterLive = signal(false);
  /** One of them doesn't show it yet. */
  readonly behind = signal(false);
  /** The last one that this device has; it stays after a stop. */
  readonly passage = signal<LivePassage | undefined>(undefined);
  /** Of the passage; none is marked after a stop. */
  readonly presenterVerseNumber = signal<VerseKey | undefined>(undefined);
  /** Only the newest push counts, however long an older one takes to be found. */
  private newest = 0;

  constructor() {
    const { communicatorLastMessage: last, communicatorMessage$, wallsChanged } = this.presenterService;
    if (last) void this.presenterHandleMessage(last);
    communicatorMessage$.subscribe((message) => void this.presenterHandleMessage(message));
    wallsChanged.subscribe(() => this.follow());
    this.follow();
  }

  async presenterHandleMessage({ action, section, data }: CommunicatorMessage): Promise<void> {
    if (action !== 'live-push') return;
    const request = ++this.newest;
    try {
      const passage = await this.finder.find(section, data);
      if (!passage || request !== this.newest) return;
      this.passage.set(passage);
      if (this.presenterService.liveVerse) this.presenterVerseNumber.set(passage.verse);
    } catch (e) {
      this.logger.error(e);
    }
  }

  /** Puts another verse of the passage on the walls. */
  presenterPush(verse: VerseKey): void {
    const passage = this.passage();
    if (!passage || !this.presenterService.isSeen) return;
    const { section, moduleId, params, title, verses } = passage;
    this.presenterService.serve(cleanMarkup(`<h1>${title}</h1>${verses.get(verse)}`));
    this.presenterService.pushCommunicator(section, livePushData(section, moduleId, params, verse));
    // Before the passage has been found again.
    this.presenterVerseNumber.set(verse);
  }

  stopPresenter(): void {
    this.presenterService.stopCommunicator();
  }

  /** Opens the passage in its read screen, whose way back leads to the given tab, if any. */
  async goToFullContent(backTab?: number): Promise<void> {
    const passage = this.passage();
    if (!passage) return;
    const { section, moduleId, params, verse } = passage;
    const verseNumber = section === 'songs' ? Number(String(verse).split('-')[1]) : verse;
    const completed = section === 'songs' ? await this.withKeys(moduleId, params as SongContentParams) : params;
    await this.opening.open(section, moduleId, { ...completed, verseNumber } as typeof params, { backTab });
  }

  private async withKeys(moduleId: number, params: SongContentParams): Promise<SongContentParams> {
    const song = await (await this.finder.songs.getModule(moduleId)).getReadContentParams(params);
    return { ...song, songKey: params.songKey };
  }

  private follow(): void {
    const { isLive, isBehind, liveVerse } = this.presenterService;
    this.presenterLive.set(isLive);
    this.behind.set(isBehind);
    if (!liveVerse) this.presenterVerseNumber.set(undefined);
  }
}
