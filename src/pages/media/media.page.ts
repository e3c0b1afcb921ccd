/*
 * Shows the coming-soon placeholder, with a title and an icon, for media.
 */
import { Component } from '@angular/core';
import { ComingSoon } from '../../components/coming-soon';

@Component({
  selector: 'page-media',
  imports: [ComingSoon],
  template: `<coming-soon title="SECTION_MEDIA" icon="md-images" />`,
})
export class MediaPage {}
