import { Component, computed, input, output } from '@angular/core';
import { PagerBar } from '../pager-bar';
import type { EntryHomePage } from './entry-home-page';
import { EntryListing, type ListedEntry } from './entry-listing';
import { HomeFrame } from './home-frame';

/** The screen of an `EntryHomePage`. A category can add buttons of its own to the header. */
@Component({
  selector: 'entry-home',
  imports: [EntryListing, HomeFrame, PagerBar],
  template: `
    @let p = page();
    <home-frame [page]="p">
      <ng-content select="ion-button" ngProjectAs="ion-button" />
      <entry-listing
        [entries]="p.pager().visibleEntries"
        [read]="p.entriesRead()"
        [newMarked]="p.showNewEntries()"
        [stepwise]="p.searchListingInputValue() !== ''"
        (picked)="picked.emit($event)"
      />
      @if (p.sectionSelected() === p.facts.section) {
        <pager-bar [pager]="p.pager()" [entriesKey]="entriesKey()" />
      }
    </home-frame>
  `,
})
export class EntryHome<Row extends ListedEntry> {
  readonly page = input.required<EntryHomePage<any, Row>>();
  readonly picked = output<Row>();
  /** While they are being loaded nobody knows how many there are. */
  protected readonly entriesKey = computed(() => {
    const { loaded, noModules, searchListingInputValue, entryFacts } = this.page();
    if (!loaded() && !noModules()) return undefined;
    return searchListingInputValue() ? 'GENERAL_RESULTS' : entryFacts.entries;
  });
}
