/*
 * Gives the list by days its kind, `annotations`, and the call that empties it. Reading, grouping
 * and filtering are inherited, and the shared frame draws this instance.
 */
import { Component, inject } from '@angular/core';
import { AnnotationsService } from '../../usercontent/annotations';
import { DateList } from './date-list';
import { ListFrame } from './list-frame';

/** Every verse under which the reader has written. */
@Component({
  selector: 'page-annotations',
  imports: [ListFrame],
  template: `<list-frame [list]="this" />`,
})
export class AnnotationsPage extends DateList {
  private readonly annotationsService = inject(AnnotationsService);

  constructor() {
    super('annotations');
  }

  protected deleteAll(): Promise<void> {
    return this.annotationsService.deleteAllAnnotations();
  }
}
