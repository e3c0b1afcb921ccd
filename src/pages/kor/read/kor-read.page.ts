/*
 * Lets the shared reading frame draw the inherited sermon logic, with this instance as its page
 * and `korSermons` provided for both.
 */
import { Component } from '@angular/core';
import { ReadFrame } from '../../../components/category/read/read-frame';
import { korSermons } from '../../sermons/collections';
import { SermonReadPage } from '../../sermons/read/sermon-read-page';

@Component({
  selector: 'page-kor-read',
  imports: [ReadFrame],
  providers: [korSermons],
  template: `<read-frame [page]="this" />`,
})
export class KorReadPage extends SermonReadPage {}
