/*
 * Ties the list by days to the kind `highlights`. The kind given to `super` selects texts and
 * service there; `deleteAll` needs the service's own method, hence the separate injection.
 */
import { Component, inject } from '@angular/core';
import { HighlightsService } from '../../usercontent/highlights';
import { DateList } from './date-list';
import { ListFrame } from './list-frame';

/** Every verse that the reader has coloured. */
@Component({
  selector: 'page-highlights',
  imports: [ListFrame],
  template: `<list-frame [list]="this" />`,
})
export class HighlightsPage extends DateList {
  private readonly highlightsService = inject(HighlightsService);

  constructor() {
    super('highlights');
  }

  protected deleteAll(): Promise<void> {
    return this.highlightsService.deleteAllHighlights();
  }
}
