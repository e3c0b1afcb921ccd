/*
 * Hands itself to the entry home as its page, and answers a pick there with the inherited
 * goToSermon; messageSermons is provided here.
 */
import { Component } from '@angular/core';
import { EntryHome } from '../../../components/category/home/entry-home';
import { messageSermons } from '../../sermons/collections';
import { SermonHomePage } from '../../sermons/home/sermon-home-page';

@Component({
  selector: 'page-message',
  imports: [EntryHome],
  providers: [messageSermons],
  template: `<entry-home [page]="this" (picked)="goToSermon($event)" />`,
})
export class MessagePage extends SermonHomePage {}
