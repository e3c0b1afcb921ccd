import { inject, Injectable } from '@angular/core';
import { type CategoryKey, type ContentParams, unitKey } from '../../services/content-address';
import { TabIndex } from '../../services/tabs';
import type { ScreenParams } from '../navigation/pages';
import { TabSet } from '../navigation/tab-set';
import type { RecordPlace } from './record-titles';

/** What may travel with an address: the hits to mark, and how a song is sung. */
export interface OpeningExtras {
  searchQuery?: string;
  searchFlags?: string[];
  songKey?: string;
  songKeys?: string[];
  /** Where the way back leads, when it isn't the tab in front. */
  backTab?: number;
}

/** Opens any text at its place, from wherever the reader is; its way back leads there again. */
@Injectable({ providedIn: 'root' })
export class ContentOpening {
  private readonly tabSet = inject(TabSet);

  async open(
    category: CategoryKey,
    moduleId: number,
    params: ContentParams,
    extras: OpeningExtras = {},
  ): Promise<void> {
    const asked: ScreenParams = { backTab: this.tabSet.selected(), ...params, ...extras, moduleId };
    const text = (open: ScreenParams) => unitKey(category, open['moduleId'], open as ContentParams);
    // What the reader has opened in the tab itself stays, with his place in it.
    const isCopy = (open: ScreenParams) => open['backTab'] !== undefined && text(open) === text(asked);
    await this.tabSet.openIn(TabIndex[category], `${category}-read`, asked, isCopy);
  }

  /** A record of the user's, with the titles of what it is about. */
  openRecord({ category, moduleId, contentParams }: RecordPlace): void {
    const songKeys = 'songKeys' in contentParams ? [...(contentParams.songKeys ?? [])] : undefined;
    const extras = songKeys && { songKeys, songKey: songKeys[0] ?? '' };
    void this.open(category, moduleId, contentParams, extras);
  }
}
