/*
 * Draws two rows of toggle chips that read and write the signals of the CrossSearchForm handed in
 * by the parent. The first row picks one category or all of them; the second appears for a single
 * category and chooses between its active module and all of its modules. No choice is held here: a
 * tap calls a setter of the form, and the pressed state follows from the form's signals.
 */
import { Component, computed, input } from '@angular/core';
import { TextPipe } from '../../../components/text.pipe';
import { categoryKeys } from '../../../services/content-address';
import type { CrossSearchForm } from './cross-search-form';

/** The choice of the texts that a search goes through. */
@Component({
  selector: 'search-scope',
  imports: [TextPipe],
  template: `
    <h3 class="label">{{ 'HOME_SEARCH_CATEGORY' | text }}</h3>
    <div class="chips">
      @for (category of categories; track category.key) {
        <button
          type="button"
          class="chip"
          [attr.aria-pressed]="form().category() === category.key"
          (click)="form().setActiveCategory(category.key)"
        >
          {{ category.title | text }}
        </button>
      }
    </div>
    @if (form().category() !== 'all') {
      <h3 class="label">{{ 'HOME_SEARCH_CONTENT_MODULE' | text }}</h3>
      <div class="chips">
        @for (choice of modules(); track choice.value) {
          <button
            type="button"
            class="chip"
            [attr.aria-pressed]="form().contentModule() === choice.value"
            (click)="form().setContentModule(choice.value)"
          >
            {{ choice.title | text }} {{ choice.name }}
          </button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      margin-top: 16px;
    }
  `,
})
export class SearchScopeChips {
  readonly form = input.required<CrossSearchForm>();
  protected readonly categories = [
    { key: 'all', title: 'HOME_SEARCH_ALL' } as const,
    ...categoryKeys.map((key) => ({ key, title: `SECTION_${key.toUpperCase()}` })),
  ];
  /**
   * The first chip carries the title of the active module, so it changes with the category and
   * with each load of the form. Before a load, or after the category's modules couldn't be listed,
   * there is no entry for it and '-' is shown.
   */
  protected readonly modules = computed(() => {
    const category = this.form().category();
    const active = category === 'all' ? undefined : this.form().activeModules()[category];
    return [
      { value: 'active', title: 'HOME_SEARCH_ACTIVE', name: active?.title ?? '-' } as const,
      { value: 'all', title: 'HOME_SEARCH_ALL_AVAILABLE', name: '' } as const,
    ];
  });
}
