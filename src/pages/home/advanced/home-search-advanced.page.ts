import { Component, inject } from '@angular/core';
import { SearchFrame } from '../../../components/category/home/search-frame';
import { HomeService } from '../../../services/home';
import { CrossSearchForm } from '../search/cross-search-form';
import { SearchScopeChips } from '../search/search-scope';

/** The search over all kinds of text with its options, and the searches made before. */
@Component({
  selector: 'page-home-search-advanced',
  imports: [SearchFrame, SearchScopeChips],
  template: `
    <search-frame [search]="form.search">
      <search-scope class="body" [form]="form" />
    </search-frame>
  `,
})
export class HomeSearchAdvancedPage {
  protected readonly form = new CrossSearchForm(inject(HomeService));

  ionViewWillEnter(): void {
    void this.form.loadActiveModules();
  }
}
