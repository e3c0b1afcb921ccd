import { Component } from '@angular/core';
import { HomeModulesModalBase } from '../../../../components/category/home/home-modules.modal';

@Component({
  selector: 'page-songs-home-modules',
  imports: [HomeModulesModalBase],
  template: `<home-modules titleKey="SONGS_HOME_MODULES_TITLE" manageKey="SONGS_HOME_MODULES_MANAGE" />`,
})
export class SongsModulesModal {}
