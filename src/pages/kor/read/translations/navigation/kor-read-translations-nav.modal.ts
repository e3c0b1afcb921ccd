/*
 * Puts the shared translations navigation under a selector of its own and provides `korSermons` to
 * it; there is no further logic.
 */
import { Component } from '@angular/core';
import { korSermons } from '../../../../sermons/collections';
import { SermonTranslationsNav } from '../../../../sermons/read/translations/sermon-translations-nav';

@Component({
  selector: 'page-kor-read-translations-nav',
  imports: [SermonTranslationsNav],
  providers: [korSermons],
  template: `<sermon-translations-nav />`,
})
export class KorReadTranslationsNavPage {}
