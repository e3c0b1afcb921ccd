/*
 * Connects the inherited sermon home logic with the shared entry frame: the frame reads this
 * instance, and its picks come back through `goToSermon`.
 */
import { Component } from '@angular/core';
import { EntryHome } from '../../../components/category/home/entry-home';
import { korSermons } from '../../sermons/collections';
import { SermonHomePage } from '../../sermons/home/sermon-home-page';

@Component({
  selector: 'page-kor',
  imports: [EntryHome],
  providers: [korSermons],
  template: `<entry-home [page]="this" (picked)="goToSermon($event)" />`,
})
export class KorPage extends SermonHomePage {}
