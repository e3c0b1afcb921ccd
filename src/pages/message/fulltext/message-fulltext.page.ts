/*
 * Passes itself as the page to the results frame, which works with what SermonFulltextPage brings
 * along; messageSermons is provided for this component's injector.
 */
import { Component } from '@angular/core';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import { messageSermons } from '../../sermons/collections';
import { SermonFulltextPage } from '../../sermons/fulltext/sermon-fulltext-page';

@Component({
  selector: 'page-message-fulltext',
  imports: [ResultsFrame],
  providers: [messageSermons],
  template: `<results-frame [page]="this" />`,
})
export class MessageSearchPage extends SermonFulltextPage {}
