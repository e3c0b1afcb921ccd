import { Component } from '@angular/core';
import { ComingSoon } from '../../components/coming-soon';

@Component({
  selector: 'page-dictionaries',
  imports: [ComingSoon],
  template: `<coming-soon title="SECTION_DICTIONARIES" icon="nav-dictionaries" />`,
})
export class DictionariesPage {}
