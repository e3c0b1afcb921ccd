/*
 * Gives itself to the read frame as its page; the behaviour is inherited from SermonReadPage, and
 * messageSermons is provided for this component.
 */
import { Component } from '@angular/core';
import { ReadFrame } from '../../../components/category/read/read-frame';
import { messageSermons } from '../../sermons/collections';
import { SermonReadPage } from '../../sermons/read/sermon-read-page';

@Component({
  selector: 'page-message-read',
  imports: [ReadFrame],
  providers: [messageSermons],
  template: `<read-frame [page]="this" />`,
})
export class MessageReadPage extends SermonReadPage {}
