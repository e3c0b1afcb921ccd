import type { SystemBrowser } from '../platform/device';

/** Texts link to other places. In the app's window these would take the place of the app. */
export function openLinksOutside(browser: SystemBrowser): void {
  const follow = (event: MouseEvent) => {
    const link = event
      .composedPath()
      .find((element): element is HTMLAnchorElement => element instanceof HTMLAnchorElement);
    const address = link?.getAttribute('href');
    // A fragment names a place in the app, and downloads come from the app itself.
    if (!link || !address || /^(#|blob:)/.test(address)) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.button < 2) browser.open(link.href);
  };
  for (const kind of ['click', 'auxclick'] as const) document.addEventListener(kind, follow, { capture: true });
}
