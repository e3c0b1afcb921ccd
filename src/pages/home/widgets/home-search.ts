import { Component, inject } from '@angular/core';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { TextPipe, Texts } from '../../../components/text.pipe';
import { CrossSearchForm } from '../search/cross-search-form';
import { SearchScopeChips } from '../search/search-scope';

/** Looks for a phrase in the texts of all kinds, or of one. */
@Component({
  selector: 'home-search',
  host: { class: 'card' },
  imports: [SearchScopeChips, TextPipe],
  template: `
    <header>
      <h2>{{ 'HOME_GLOBAL_SEARCH' | text }}</h2>
      <button type="button" class="action" (click)="goToAdvancedSearch()">{{ 'HOME_ADVANCED' | text }}</button>
    </header>
    <div class="body">
      <form role="search" (submit)="$event.preventDefault(); query.blur(); searchFulltext()">
        <input
          #query
          class="field"
          type="search"
          enterkeyhint="search"
          autocomplete="off"
          [attr.aria-label]="'HOME_GLOBAL_SEARCH' | text"
          [placeholder]="'HOME_SEARCH_PLACEHOLDER' | text"
          [value]="form.search.searchContentInputValue()"
          (input)="form.search.change({ text: query.value })"
        />
        <button class="command main">{{ 'GENERAL_SEARCH' | text }}</button>
      </form>
      <search-scope [form]="form" />
    </div>
  `,
  styles: `
    form {
      display: flex;
      gap: 8px;
    }
  `,
})
export class HomeSearchComponent {
  private readonly screen = inject(Screen);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  protected readonly form = new CrossSearchForm(undefined, ['E']);

  loadActiveModules(): Promise<void> {
    return this.form.loadActiveModules();
  }

  protected searchFulltext(): Promise<void> {
    return this.form.search.searchFulltext();
  }

  protected async goToAdvancedSearch(): Promise<void> {
    if (await this.form.anyModule('all')) await this.screen.push('home-search-advanced');
    else await this.dialogs.notice(this.texts.get('GENERAL_NO_DOWNLAODED_CONTENT'), 3000);
  }
}
