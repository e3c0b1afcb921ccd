import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { SearchSection } from '../../../components/category/home/search-section';
import { PagerBar } from '../../../components/category/pager-bar';
import { TextPipe } from '../../../components/text.pipe';
import { HomeService } from '../../../services/home';
import { CrossSearchForm } from '../search/cross-search-form';
import { SearchScopeChips } from '../search/search-scope';

/** The search over all kinds of text with its options, and the searches made before. */
@Component({
  selector: 'page-home-search-advanced',
  host: { class: 'ion-page' },
  imports: [BackButton, IonContent, IonHeader, IonToolbar, PagerBar, SearchScopeChips, SearchSection, TextPipe],
  templateUrl: './home-search-advanced.page.html',
})
export class HomeSearchAdvancedPage {
  protected readonly form = new CrossSearchForm(inject(HomeService));
  protected readonly search = this.form.search;

  ionViewWillEnter(): void {
    void this.form.loadActiveModules();
  }
}
