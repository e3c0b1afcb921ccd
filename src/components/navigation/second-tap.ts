/** Pixels and milliseconds between the taps of a double one. */
const near = 40;
const soon = 300;

/** What comes and goes, and leaves something else where it was. */
const layers = 'ion-modal, ion-popover, ion-alert, ion-menu, .ion-page, button, ion-button, ion-item';

/**
 * A double tap whose first half has opened, closed or replaced something counts once: the second would close it again, go
 * back once more, or choose what happens to lie there. Quick taps on a control that stays all count.
 *
 * `here` tells later whether the user is still on the screen that he sees now.
 */
export function ignoreSecondTaps(here: () => () => boolean): void {
  /** Tells a finger from a mouse, which not every phone's click does. Keys click without one. */
  let press: PointerEvent | undefined;
  let first: { press: PointerEvent; layer: Element | null; label: string; isHere: () => boolean } | undefined;
  const layerOf = ({ target }: Event) => (target as Element).closest(layers);
  const isLate = (event: MouseEvent) =>
    first !== undefined &&
    press !== undefined &&
    (event.detail > 1 || isSecond(press, first.press)) &&
    (!first.isHere() || layerOf(event) !== first.layer || labelOf(first.layer) !== first.label);
  const pressed = (event: MouseEvent) => {
    // It would select a word.
    if (isLate(event)) event.preventDefault();
  };
  const tapped = (event: MouseEvent) => {
    if (!press) return;
    if (isLate(event)) {
      first = undefined;
      event.preventDefault();
      event.stopImmediatePropagation();
    } else {
      const layer = layerOf(event);
      first = { press, layer, label: labelOf(layer), isHere: here() };
    }
    press = undefined;
  };
  addEventListener('pointerdown', (event) => (press = event), { capture: true });
  addEventListener('mousedown', pressed, { capture: true });
  addEventListener('click', tapped, { capture: true });
}

/** "Start" can have become "Stop". */
const labelOf = (layer: Element | null) => (layer?.matches('button') ? layer.textContent : '');

/** Browsers count the clicks of a mouse, but not all count those of a finger or a pen. */
const isSecond = (press: PointerEvent, first: PointerEvent) =>
  press.pointerType !== 'mouse' &&
  press.timeStamp < first.timeStamp + soon &&
  Math.hypot(press.clientX - first.clientX, press.clientY - first.clientY) < near;
