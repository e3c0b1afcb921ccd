import { Component, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../back-button';
import { TextPipe } from '../../text.pipe';
import { PagerBar } from '../pager-bar';
import type { FulltextSearch } from './fulltext-search';
import { SearchSection } from './search-section';

/** A full-text search that has a screen of its own. What stands inside comes before its options. */
@Component({
  selector: 'search-frame',
  host: { class: 'ion-page' },
  imports: [
    BackButton,
    IonContent,
    IonHeader,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    PagerBar,
    SearchSection,
    TextPipe,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <input
          #query
          class="field"
          type="search"
          maxlength="1000"
          enterkeyhint="search"
          autocomplete="off"
          [attr.aria-label]="'GENERAL_SEARCH' | text"
          [placeholder]="'GENERAL_SEARCH' | text"
          [value]="search().searchContentInputValue()"
          (input)="search().change({ text: query.value })"
          (keydown.enter)="query.blur(); search().searchFulltext()"
        />
      </ion-toolbar>
      <ion-toolbar>
        <ion-segment [value]="section()" (ionChange)="section.set($any($event.detail.value))">
          <ion-segment-button value="filters">
            <ion-label>{{ 'ADVANCED_SEARCH_FITLERS' | text }}</ion-label>
          </ion-segment-button>
          <ion-segment-button value="recent">
            <ion-label>{{ 'ADVANCED_RECENT_SEARCHES' | text }}</ion-label>
          </ion-segment-button>
        </ion-segment>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <search-section [search]="search()" [rangeLabel]="rangeLabel()" [section]="section()">
        <ng-content />
      </search-section>
    </ion-content>
    @if (section() === 'recent') {
      <pager-bar [pager]="search().searchPager" entriesKey="ADVANCED_QUERIES" />
    }
  `,
})
export class SearchFrame {
  readonly search = input.required<FulltextSearch>();
  /** Key of what the ranges are called. */
  readonly rangeLabel = input('ADVANCED_BOOK_RANGE');
  protected readonly section = signal<'filters' | 'recent'>('filters');
}
