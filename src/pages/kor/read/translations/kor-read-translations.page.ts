/*
 * Joins the inherited translations logic with the shared verse frame, which takes this instance as
 * its page; `korSermons` is provided here, within reach of base class and frame alike.
 */
import { Component } from '@angular/core';
import { VerseTranslationsFrame } from '../../../../components/category/beside/verse-translations-frame';
import { korSermons } from '../../../sermons/collections';
import { SermonReadTranslationsPage } from '../../../sermons/read/translations/sermon-read-translations-page';

@Component({
  selector: 'page-kor-read-translations',
  imports: [VerseTranslationsFrame],
  providers: [korSermons],
  template: `<verse-translations-frame [page]="this" />`,
})
export class KorReadTranslationsPage extends SermonReadTranslationsPage {}
