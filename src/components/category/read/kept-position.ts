import { inject } from '@angular/core';
import type { CategoryService } from '../../../content/category-service';
import type { ContentParams } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { SettingsService } from '../../../services/settings';
import { Screen } from '../../navigation/screen';
import type { ReadUnit } from './read-view';
import type { LinePosition } from './reading-position';

/** Keeps the line at the top for the next start, and the verse as the module's last-read position. */
export class KeptPosition {
  private readonly screen = inject(Screen);
  private readonly settings = inject(SettingsService);
  private readonly logger = inject(LoggerService);

  constructor(private readonly contentService: CategoryService) {}

  /** Without a line only the text is kept, unless the reader is at its start. */
  save(unit: ReadUnit | undefined, line: LinePosition | undefined, atStart: boolean): void {
    if (!unit || !this.settings.isAppLoaded()) return;
    const key = line && [...unit.verses.keys()].find((verse) => String(verse) === line.verse);
    const { backTab, searchQuery, searchFlags, languagesShown } = this.screen.params;
    this.screen.replace({
      moduleId: unit.moduleId,
      ...unit.params,
      // The translation chosen last may not have the verse.
      ...(key !== undefined && line && { verseNumber: key, character: line.character, offsetTop: line.top }),
      backTab,
      searchQuery,
      searchFlags,
      // Of a song
      languagesShown,
    });
    if (!line && !atStart) return;
    const verse = { ...unit.params, verseNumber: key ?? 0 } as ContentParams;
    const offset = line ? Math.max(0, line.top) : 0;
    this.contentService.saveLastRead(unit.moduleId, verse, offset).catch((e: unknown) => this.logger.error(e));
  }
}
