import { Component, inject } from '@angular/core';
import { ComingSoon } from '../../components/coming-soon';
import { Screen } from '../../components/navigation/screen';
import { tabs } from '../../services/tabs';

/** Stands in the tabs whose own first screen doesn't exist yet. */
@Component({
  selector: 'page-unbuilt-section',
  imports: [ComingSoon],
  template: `<coming-soon [title]="'SECTION_' + tab.key.toUpperCase()" [icon]="tab.icon" />`,
})
export class UnbuiltSectionPage {
  private readonly page = inject(Screen).page;
  protected readonly tab = tabs.find((tab) => tab.root === this.page)!;
}
