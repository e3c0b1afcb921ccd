import { Component } from '@angular/core';
import { HomeModulesModalBase } from '../../../../components/category/home/home-modules.modal';

@Component({
  selector: 'page-bible-home-modules',
  imports: [HomeModulesModalBase],
  template: `<home-modules titleKey="BIBLE_HOME_MODULES_TITLE" manageKey="BIBLE_HOME_MODULES_MANAGE" />`,
})
export class BibleHomeModulesModal {}
