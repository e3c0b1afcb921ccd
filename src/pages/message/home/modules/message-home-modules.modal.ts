/*
 * Fills the shared home modules dialog with the message texts for its title and for managing the
 * modules.
 */
import { Component } from '@angular/core';
import { HomeModulesModalBase } from '../../../../components/category/home/home-modules.modal';

@Component({
  selector: 'page-message-modules',
  imports: [HomeModulesModalBase],
  template: `<home-modules titleKey="MESSAGE_HOME_MODULES_TITLE" manageKey="MESSAGE_HOME_MODULES_MANAGE" />`,
})
export class MessageModulesModal {}
