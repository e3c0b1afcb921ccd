/*
 * Puts a search field and the chips for its scope on one card, both working on the same
 * CrossSearchForm. The form keeps the text, the scope and the known modules, checks whether there
 * is anything to search, and opens the results; this component passes on taps and moves to other
 * screens. If no category has a module, it offers the way to get some.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { TabSet } from '../../../components/navigation/tab-set';
import { TextPipe, Texts } from '../../../components/text.pipe';
import { categoryKeys } from '../../../services/content-address';
import { TabIndex } from '../../../services/tabs';
import { CrossSearchForm } from '../search/cross-search-form';
import { SearchScopeChips } from '../search/search-scope';

/** Looks for a phrase in the texts of all kinds, or of one. */
@Component({
  selector: 'home-search',
  host: { class: 'card' },
  imports: [IonIcon, SearchScopeChips, TextPipe],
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
          maxlength="1000"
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
      @if (nothingThere()) {
        <p>{{ 'HOME_NO_MODULES' | text }}</p>
        <button type="button" class="command" (click)="goToModules()">
          <ion-icon name="general-download" aria-hidden="true" />
          {{ 'GENERAL_DOWNLOAD' | text }}
        </button>
      }
    </div>
  `,
  styles: `
    form {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
    }
    .field {
      flex: 1 1 120px;
    }
    .body p {
      margin: 16px 0 8px;
    }
  `,
})
export class HomeSearchComponent {
  private readonly screen = inject(Screen);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly tabSet = inject(TabSet);
  /**
   * The form calls inject while it is constructed, so it has to be created in an injection context
   * such as this field. Having no store, it doesn't keep searches, and every search opened from
   * here carries these flags in place of those set in the form.
   */
  protected readonly form = new CrossSearchForm(undefined, ['E']);
  /** On a first start, this is where to begin. */
  protected readonly nothingThere = computed(() =>
    categoryKeys.every((category) => this.form.activeModules()[category]?.id === null),
  );

  /**
   * Has to be called from outside for a first answer, as the form doesn't load on creation. Until
   * then each category's id is undefined rather than null, so nothingThere is false and the
   * download offer doesn't flash up. A category whose modules couldn't be listed has no entry
   * either and holds the offer back in the same way.
   */
  loadActiveModules(): Promise<void> {
    return this.form.loadActiveModules();
  }

  /**
   * Runs for the Enter key as well as for the button, since both submit the form. The template
   * prevents the browser's own submit, which would reload the page.
   */
  protected searchFulltext(): Promise<void> {
    return this.form.search.searchFulltext();
  }

  protected goToModules(): void {
    void this.tabSet.select(TabIndex.bible);
  }

  protected async goToAdvancedSearch(): Promise<void> {
    // Loads the modules afresh before it decides, so one installed in the meantime counts. A
    // category that couldn't be listed counts as possibly having some; the notice comes only when
    // all are known to be empty.
    if (await this.form.anyModule('all')) await this.screen.push('home-search-advanced');
    else await this.dialogs.notice(this.texts.get('GENERAL_NO_DOWNLAODED_CONTENT'), 3000);
  }
}
