import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ModuleRecord } from '../content/module-record';
import { ModuleFlag } from './module-flag';

/** Modules to choose from. */
@Component({
  selector: 'module-picker',
  imports: [IonIcon, ModuleFlag],
  template: `
    <ul class="entries column">
      @for (module of modules(); track module.id) {
        <li>
          <button
            type="button"
            class="entry"
            [attr.aria-current]="module.id === activeModuleId() || null"
            (click)="picked.emit(module.id)"
          >
            <module-flag [language]="module.language" />
            <span class="title">
              <b>{{ name(module) ?? module.title }}</b>
              @if (name(module)) {
                <small>{{ module.title }}</small>
              }
            </span>
            @if (module.id === activeModuleId()) {
              <ion-icon name="header-tick" color="primary" aria-hidden="true" />
            }
          </button>
        </li>
      }
    </ul>
  `,
  styles: `
    .entry {
      gap: 14px;
      padding-block: 10px;
    }
    b {
      font-weight: 600;
    }
    small {
      display: block;
      margin-top: 2px;
      font-size: 14px;
      color: var(--ion-color-medium);
    }
  `,
})
export class ModulePicker {
  readonly modules = input.required<readonly ModuleRecord[]>();
  /** The one that is marked, if any. */
  readonly activeModuleId = input<number>();
  /** The id of the chosen module. */
  readonly picked = output<number>();

  /** Sermons are known by their language; books that hold several have only their title. */
  protected name({ shortname, languages, language }: ModuleRecord): string | undefined {
    return shortname ?? (languages ? undefined : language.toUpperCase());
  }
}
