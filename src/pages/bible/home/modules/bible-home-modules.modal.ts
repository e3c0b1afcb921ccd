import { Component } from '@angular/core';
import { HomeModulesModal } from '../../../../components/category/home/home-modules.modal';

@Component({
  selector: 'page-bible-home-modules',
  imports: [HomeModulesModal],
  template: `<page-home-modules />`,
})
export class BibleHomeModulesModal {}
