/*
 * Renders the shared sermon-read-modules component, which finds messageSermons through this
 * wrapper's injector; the class itself stays empty.
 */
import { Component } from '@angular/core';
import { messageSermons } from '../../../sermons/collections';
import { SermonReadModules } from '../../../sermons/read/modules/sermon-read-modules';

@Component({
  selector: 'page-message-read-modules',
  imports: [SermonReadModules],
  providers: [messageSermons],
  template: `<sermon-read-modules />`,
})
export class MessageReadModulesModal {}
