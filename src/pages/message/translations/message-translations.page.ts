/*
 * Shows the shared sermon translations and provides messageSermons to them, as the component has
 * no code of its own.
 */
import { Component } from '@angular/core';
import { messageSermons } from '../../sermons/collections';
import { SermonTranslations } from '../../sermons/translations/sermon-translations';

@Component({
  selector: 'page-message-translations',
  imports: [SermonTranslations],
  providers: [messageSermons],
  template: `<sermon-translations />`,
})
export class MessageTranslationsPage {}
