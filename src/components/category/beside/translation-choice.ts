import { Component, input, type OnInit, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import type { CategoryService } from '../../../content/category-service';
import type { ModuleRecord } from '../../../content/module-record';
import { ModuleFlag } from '../../module-flag';
import { ControlNamePipe } from '../../text.pipe';
import { chosenIds, type ModuleChoice, moduleChoices } from './module-choice';

/** Which modules a verse is shown in, and in which order. Every change is stored at once. */
@Component({
  selector: 'translation-choice',
  imports: [ControlNamePipe, IonIcon, IonReorder, IonReorderGroup, ModuleFlag],
  template: `
    <ion-reorder-group class="entries" [disabled]="false" (ionReorderEnd)="reorderTranslations($event.detail)">
      @for (module of modules(); track module.id) {
        <div class="entry">
          <label>
            <input type="checkbox" [checked]="module.visible" (change)="toggle(module)" />
            <module-flag [language]="module.language" />
            <span class="title">
              {{ module.shortname ?? module.title }}
              @if (module.shortname) {
                <small>{{ module.title }}</small>
              }
            </span>
          </label>
          <ion-reorder [attr.aria-label]="'move' | controlName">
            <ion-icon name="header-burger" aria-hidden="true" />
          </ion-reorder>
        </div>
      }
    </ion-reorder-group>
  `,
  styles: `
    :host {
      display: block;
      max-width: 640px;
      margin: auto;
      padding: 0 16px;
    }
    .entry {
      cursor: default;
    }
    label {
      display: flex;
      flex: 1;
      align-items: center;
      gap: 14px;
      min-width: 0;
      min-height: 44px;
      cursor: pointer;
    }
    input {
      flex: none;
      width: 22px;
      height: 22px;
      margin: 0;
      accent-color: var(--accent);
    }
    .title {
      min-width: 0;
      line-height: 1.35;
    }
    ion-reorder {
      display: flex;
      align-items: center;
      justify-content: center;
      width: 44px;
      height: 44px;
      color: var(--faint);
      font-size: 20px;
      cursor: grab;
    }
  `,
})
export class TranslationChoice implements OnInit {
  readonly service = input.required<CategoryService>();
  /** All that can be chosen. */
  readonly all = input.required<readonly ModuleRecord[]>();
  protected readonly modules = signal<readonly ModuleChoice[]>([]);

  ngOnInit(): void {
    this.modules.set(moduleChoices(this.all(), this.service().visibleTranslations));
  }

  protected toggle(changed: ModuleChoice): void {
    this.saveVisibleTranslations(
      this.modules().map((module) => (module === changed ? { ...module, visible: !module.visible } : module)),
    );
  }

  protected reorderTranslations({ from, to, complete }: { from: number; to: number; complete: (list: false) => void }) {
    // The list is drawn anew from the data.
    complete(false);
    const modules = [...this.modules()];
    modules.splice(to, 0, ...modules.splice(from, 1));
    this.saveVisibleTranslations(modules);
  }

  private saveVisibleTranslations(modules: readonly ModuleChoice[]): void {
    this.modules.set(modules);
    this.service().visibleTranslations = chosenIds(modules);
  }
}
