/*
 * Shows the shared sermon verses component, for which it does no more than provide `korSermons`.
 */
import { Component } from '@angular/core';
import { korSermons } from '../../sermons/collections';
import { SermonVerses } from '../../sermons/verses/sermon-verses';

@Component({
  selector: 'page-verses',
  imports: [SermonVerses],
  providers: [korSermons],
  template: `<sermon-verses />`,
})
export class KorVersesPage {}
