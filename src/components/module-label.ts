import { Component, input } from '@angular/core';
import type { ModuleRecord } from '../content/module-record';
import { ModuleFlag } from './module-flag';

/** A module among others to choose from. */
@Component({
  selector: 'module-label',
  imports: [ModuleFlag],
  template: `
    <module-flag [language]="module().language" />
    <div>
      <h2>{{ module().shortname ?? module().title }}</h2>
      @if (module().shortname) {
        <p>{{ module().title }}</p>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 14px;
      padding-block: 8px;
      white-space: normal;
    }
    h2,
    p {
      margin: 0;
    }
    h2 {
      font-size: 16px;
      font-weight: 600;
    }
    p {
      margin-top: 2px;
      font-size: 14px;
      color: var(--ion-color-medium);
    }
  `,
})
export class ModuleLabel {
  readonly module = input.required<ModuleRecord>();
}
