/*
 * Fills the statistics section with a notice that it is still to come.
 */
import { Component } from '@angular/core';
import { ComingSoon } from '../../components/coming-soon';

@Component({
  selector: 'page-statistics',
  imports: [ComingSoon],
  template: `<coming-soon title="SECTION_STATISTICS" icon="nav-stats" />`,
})
export class StatisticsPage {}
