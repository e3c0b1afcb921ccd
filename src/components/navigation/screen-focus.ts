interface Place {
  element: HTMLElement;
  /** Reached with the keyboard, not by a click. */
  byKeys: boolean;
}

/** What had the focus last on each screen. */
const places = new WeakMap<Element, Place>();
const visible = (element: HTMLElement) => element.offsetParent !== null;

export function rememberFocus(screen: Element, event: Event): void {
  if (!screen.contains(event.target as Node)) return;
  // The framework's rows have their button inside.
  const element = event.composedPath()[0] as HTMLElement;
  places.set(screen, { element, byKeys: element.matches(':focus-visible') });
}

/** What names a screen: its first title with words. The framework's titles are no headings by themselves. */
export function headingOf(screen: Element): HTMLElement | undefined {
  const titles = Array.from(screen.querySelectorAll<HTMLElement>('h1, ion-title'));
  const heading = titles.find((title) => title.textContent.trim());
  if (heading?.matches('ion-title')) {
    heading.setAttribute('role', 'heading');
    heading.setAttribute('aria-level', '1');
  }
  return heading;
}

/**
 * Gives the focus to a screen that the user sees now, unless it has it: where it was before, else to the heading, so that
 * screen readers tell where one is. What is to be read takes it from there (`data-first-focus`), for the keys that scroll.
 */
export function focusScreen(screen: HTMLElement): void {
  const focused = document.activeElement ?? document.body;
  const over = focused.closest('ion-modal, ion-popover, ion-alert');
  if (!visible(screen) || screen.contains(focused) || (over && !over.contains(screen))) return;
  const first = Array.from(screen.querySelectorAll<HTMLElement>('[data-first-focus]')).find(visible);
  const place = places.get(screen);
  if (place?.element.isConnected && visible(place.element) && (place.byKeys || !first) && !opensKeyboard(place)) {
    return place.element.focus({ preventScroll: true });
  }
  const target = first ?? [headingOf(screen)].find((heading) => heading && visible(heading)) ?? screen;
  if (target !== first) target.tabIndex = -1;
  target.focus({ preventScroll: true });
}

/** It would cover half of a phone's screen, and nobody asked for it. */
const opensKeyboard = ({ element }: Place) =>
  matchMedia('(pointer: coarse)').matches && element.matches('input, textarea, [contenteditable]');
