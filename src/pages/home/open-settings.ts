import { inject, Injectable } from '@angular/core';
import type { PageName } from '../../components/navigation/pages';
import { TabSet } from '../../components/navigation/tab-set';
import { SettingsService } from '../../services/settings';
import { TabIndex } from '../../services/tabs';

/** Opens one page of the settings; their way back leads home again. */
@Injectable({ providedIn: 'root' })
export class SettingsOpening {
  private readonly settingsService = inject(SettingsService);
  private readonly tabSet = inject(TabSet);

  async open(page: PageName): Promise<void> {
    this.settingsService.setBackTab(TabIndex.home);
    await (await this.tabSet.stack(TabIndex.settings)).toRoot(false);
    await this.tabSet.openIn(TabIndex.settings, page, {});
  }
}
