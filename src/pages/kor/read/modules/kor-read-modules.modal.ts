/*
 * Provides `korSermons` to the shared list of reading modules, which is all that this wrapper
 * adds.
 */
import { Component } from '@angular/core';
import { korSermons } from '../../../sermons/collections';
import { SermonReadModules } from '../../../sermons/read/modules/sermon-read-modules';

@Component({
  selector: 'page-kor-read-modules',
  imports: [SermonReadModules],
  providers: [korSermons],
  template: `<sermon-read-modules />`,
})
export class KorReadModulesModal {}
