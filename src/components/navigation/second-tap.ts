/** Pixels and milliseconds between the taps of a double one. */
const near = 40;
const soon = 300;

/** What comes and goes, and leaves something else where it was. */
const layers = 'ion-modal, ion-popover, ion-alert, ion-menu, .ion-page, .tools, deletable-row';

/**
 * A double tap whose first half has opened or closed something counts once: the second would close it again, go back once
 * more, or choose what happens to lie there. Quick taps on a screen that stays all count.
 *
 * `here` tells later whether the user is still on the screen that he sees now.
 */
export function ignoreSecondTaps(here: () => () => boolean): void {
  let first: { tap: PointerEvent; layer: Element | null; isHere: () => boolean } | undefined;
  const layerOf = ({ target }: Event) => (target as Element).closest(layers);
  const isLate = (event: PointerEvent) =>
    first !== undefined && isSecond(event, first.tap) && (!first.isHere() || layerOf(event) !== first.layer);
  const pressed = (event: MouseEvent) => {
    // It would select a word.
    if (isLate(event as PointerEvent)) event.preventDefault();
  };
  const tapped = (event: Event) => {
    const tap = event as PointerEvent;
    if (isLate(tap)) {
      first = undefined;
      event.preventDefault();
      event.stopImmediatePropagation();
    } else first = { tap, layer: layerOf(event), isHere: here() };
  };
  addEventListener('mousedown', pressed, { capture: true });
  addEventListener('click', tapped, { capture: true });
}

/** Browsers count the clicks of a mouse, but not all count those of a finger. */
const isSecond = (tap: PointerEvent, first: PointerEvent) =>
  tap.detail > 1 ||
  (tap.pointerType === 'touch' &&
    tap.timeStamp < first.timeStamp + soon &&
    Math.hypot(tap.clientX - first.clientX, tap.clientY - first.clientY) < near);
