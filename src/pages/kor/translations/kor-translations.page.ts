/*
 * Shows the shared sermon translations component with `korSermons` as its provider and adds no
 * state or behaviour.
 */
import { Component } from '@angular/core';
import { korSermons } from '../../sermons/collections';
import { SermonTranslations } from '../../sermons/translations/sermon-translations';

@Component({
  selector: 'page-kor-translations',
  imports: [SermonTranslations],
  providers: [korSermons],
  template: `<sermon-translations />`,
})
export class KorTranslationsPage {}
