/*
 * Wraps the shared modules dialog and adds only the two text keys that are particular to this
 * category.
 */
import { Component } from '@angular/core';
import { HomeModulesModalBase } from '../../../../components/category/home/home-modules.modal';

@Component({
  selector: 'page-kor-modules',
  imports: [HomeModulesModalBase],
  template: `<home-modules titleKey="KOR_HOME_MODULES_TITLE" manageKey="KOR_HOME_MODULES_MANAGE" />`,
})
export class KorModulesModal {}
