/*
 * Wraps the shared full-text popover for the notes and adds no rows or logic of its own.
 */
import { Component } from '@angular/core';
import { CategoryFulltextMorePopoverPage } from '../../../../components/category/results/fulltext-more';

@Component({
  selector: 'page-notes-fulltext-more',
  imports: [CategoryFulltextMorePopoverPage],
  template: `<fulltext-more />`,
})
export class NotesFulltextMorePopoverPage {}
