import { afterEveryRender, inject } from '@angular/core';
import { headingOf } from '../components/navigation/screen-focus';
import { TabSet } from '../components/navigation/tab-set';
import { buildSettings } from '../services/build-settings';

/** Names the window by the screen in front: for screen readers, the system's list of windows and the browser's history. */
export function nameWindow(): void {
  const tabSet = inject(TabSet);
  afterEveryRender({
    read: () => {
      const screen = tabSet.front()?.element;
      const words = screen && headingOf(screen)?.textContent.replace(/\s+/g, ' ').trim();
      const title = words ? `${words} - ${buildSettings.productName}` : buildSettings.productName;
      if (document.title !== title) document.title = title;
    },
  });
}
