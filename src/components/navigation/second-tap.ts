/**
 * A double tap whose first half has opened something would close it again with the second, or choose what happens to
 * lie there. Browsers count the clicks of a mouse, but not all count those of a finger.
 */
export function ignoreSecondTap(opened: HTMLElement): void {
  const openedAt = performance.now();
  const tapped = (event: Event) => {
    const { detail, pointerType, timeStamp } = event as PointerEvent;
    if (detail > 1 || (pointerType === 'touch' && timeStamp < openedAt + 300)) event.stopPropagation();
    else opened.removeEventListener('click', tapped, true);
  };
  opened.addEventListener('click', tapped, true);
}
