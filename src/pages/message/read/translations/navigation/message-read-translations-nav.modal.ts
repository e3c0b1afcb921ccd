/*
 * Wraps the shared navigation between sermon translations; providing messageSermons here is all
 * that ties it to this collection.
 */
import { Component } from '@angular/core';
import { messageSermons } from '../../../../sermons/collections';
import { SermonTranslationsNav } from '../../../../sermons/read/translations/sermon-translations-nav';

@Component({
  selector: 'page-message-read-translations-nav',
  imports: [SermonTranslationsNav],
  providers: [messageSermons],
  template: `<sermon-translations-nav />`,
})
export class MessageReadTranslationsNavPage {}
