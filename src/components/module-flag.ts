import { Component, computed, input } from '@angular/core';

const drawn = new Set(['de', 'en', 'es', 'fr', 'id', 'lt', 'pl', 'pt', 'ru']);

/** Shows the language of a text, as a small flag or by its code. */
@Component({
  selector: 'module-flag',
  host: { 'aria-hidden': 'true' },
  template: `
    @if (flag(); as source) {
      <img [src]="source" alt="" />
    } @else {
      {{ language().toUpperCase() }}
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: center;
      width: 30px;
      height: 20px;
      overflow: hidden;
      border-radius: 3px;
      box-shadow: 0 0 0 1px var(--ion-border-color);
      font-size: 11px;
      font-weight: 600;
      color: var(--ion-color-medium);
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class ModuleFlag {
  /** Two lower-case letters. */
  readonly language = input.required<string>();
  protected readonly flag = computed(() =>
    drawn.has(this.language()) ? `assets/img/flag-${this.language()}.svg` : undefined,
  );
}
