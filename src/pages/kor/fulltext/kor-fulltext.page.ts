/*
 * Shows the inherited fulltext logic in the shared results frame, which gets this instance as its
 * page and finds `korSermons` among the providers here.
 */
import { Component } from '@angular/core';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import { korSermons } from '../../sermons/collections';
import { SermonFulltextPage } from '../../sermons/fulltext/sermon-fulltext-page';

@Component({
  selector: 'page-kor-fulltext',
  imports: [ResultsFrame],
  providers: [korSermons],
  template: `<results-frame [page]="this" />`,
})
export class KorSearchPage extends SermonFulltextPage {}
