import { inject, Injector } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import type { HistoryEntry } from '../../../content/module-source';
import type { CategoryKey } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { SettingsService } from '../../../services/settings';
import { Dialogs } from '../../navigation/dialogs';
import type { PageName, ScreenParams } from '../../navigation/pages';
import { SideMenu } from '../../navigation/side-menu';
import type { CategoryReadPage } from './category-read-page';
import type { ReadMoreParams } from './popover.more/more-items';
import type { MarkKind } from './unit-marks';

/** What the header's buttons open over the text. */
export class ReadMenus {
  private readonly dialogs = inject(Dialogs);
  private readonly sideMenu = inject(SideMenu);
  private readonly settings = inject(SettingsService);
  private readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);

  /** The action that has a button of its own. */
  readonly quickAccess = toSignal(this.settings.quickAccess$.pipe(map(({ readView }) => readView)), {
    initialValue: this.settings.getConfigs().quickAccess.readView,
  });

  /** What the more popover has said of the reading list. */
  private offeredInRead = false;

  constructor(private readonly page: CategoryReadPage<any>) {}

  /** A category can have a popover of its own, which is told more. */
  more(event: Event, page: PageName = 'read-more', more = (): ScreenParams => ({})): Promise<string | undefined> {
    const { marks, annotating, fullscreen } = this.page;
    return this.dialogs.popover<string>(page, event, () => {
      // It speaks of the open text, also when it comes late.
      this.page.stay();
      this.offeredInRead = marks.inRead();
      return {
        ...more(),
        quickAccess: this.quickAccess(),
        inRead: this.offeredInRead,
        annotationsCount: annotating.annotations().size,
        bookmarksCount: marks.bookmarks().size,
        highlightsCount: marks.highlights().size,
        fullscreenMode: fullscreen.mode(),
      } satisfies ReadMoreParams & ScreenParams;
    });
  }

  /** Acts on what the more popover gave. */
  async choose(choice: string, event: Event): Promise<void> {
    const { marks, fullscreen } = this.page;
    if (choice === 'read') await marks.putOnList(!this.offeredInRead);
    if (choice === 'history') await this.history(event);
    if (choice === 'search') this.page.toggleSearch();
    if (choice === 'settings') this.textSettings(event);
    if (choice === 'toggle-user-content') void this.dialogs.popover('read-usercontent', event);
    if (choice === 'annotations' || choice === 'bookmarks' || choice === 'highlights') await this.showMarks(choice);
    if (choice === 'select') await this.select(event);
    if (choice === 'fullscreen') fullscreen.toggleMode();
  }

  /** What was read before, to go back to it. */
  async history(event: Event): Promise<void> {
    const { category } = this.page;
    const entry = await this.dialogs.popover<HistoryEntry>('history-read', event, { category });
    if (entry) await this.page.open({ moduleId: entry.moduleId, ...entry.contentParams });
  }

  textSettings(event: Event): void {
    void this.dialogs.popover('settings-textsettings', event);
  }

  private async select(event: Event): Promise<void> {
    const { selection, marks, annotating, unit } = this.page;
    const selected = selection.versesSelected().length > 1;
    const choice = await this.dialogs.popover<string>('read-select', event, { selected });
    if (choice === 'all') selection.select(unit()!.verses.keys());
    if (choice === 'user-content') {
      selection.select([...annotating.annotations().keys(), ...marks.bookmarks(), ...marks.highlights().keys()]);
    }
    if (choice === 'between-selected') selection.selectBetween();
  }

  /** All marks of a kind in the open text, in the menu beside it. */
  async showMarks(kind: MarkKind): Promise<void> {
    try {
      const { MarksMenu, OPEN_MARKS } = await import('./marks-menu');
      const injector = Injector.create({
        parent: this.injector,
        providers: [{ provide: OPEN_MARKS, useValue: { kind, page: this.page } }],
      });
      // The reader has gone on elsewhere meanwhile.
      if (!this.page.inFront()) return;
      await this.sideMenu.open({ id: menuId(this.page.category, kind), component: MarksMenu, injector });
    } catch (e) {
      // Without a network its code may not be there.
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
  }
}

/** As in "bibleAnnotationsMenu". */
const menuId = (category: CategoryKey, kind: MarkKind) => `${category}${kind[0].toUpperCase()}${kind.slice(1)}Menu`;
