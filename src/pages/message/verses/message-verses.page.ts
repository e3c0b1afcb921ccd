/*
 * Renders the shared sermon verses with messageSermons provided by this component, which adds
 * nothing else.
 */
import { Component } from '@angular/core';
import { messageSermons } from '../../sermons/collections';
import { SermonVerses } from '../../sermons/verses/sermon-verses';

@Component({
  selector: 'page-verses',
  imports: [SermonVerses],
  providers: [messageSermons],
  template: `<sermon-verses />`,
})
export class MessageVersesPage {}
