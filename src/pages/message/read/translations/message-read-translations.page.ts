/*
 * Joins the shared verse translations frame to the inherited SermonReadTranslationsPage by passing
 * itself as the page. The provider here puts messageSermons within reach of both of them.
 */
import { Component } from '@angular/core';
import { VerseTranslationsFrame } from '../../../../components/category/beside/verse-translations-frame';
import { messageSermons } from '../../../sermons/collections';
import { SermonReadTranslationsPage } from '../../../sermons/read/translations/sermon-read-translations-page';

@Component({
  selector: 'page-message-read-translations',
  imports: [VerseTranslationsFrame],
  providers: [messageSermons],
  template: `<verse-translations-frame [page]="this" />`,
})
export class MessageReadTranslationsPage extends SermonReadTranslationsPage {}
