import { Component } from '@angular/core';
import { ComingSoon } from '../../components/coming-soon';

@Component({
  selector: 'page-books',
  imports: [ComingSoon],
  template: `<coming-soon title="SECTION_BOOKS" icon="nav-books" />`,
})
export class BooksPage {}
