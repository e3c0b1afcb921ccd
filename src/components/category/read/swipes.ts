/** Pixels that a finger travels, and how much more sideways than up or down. */
const distance = 60;
const slant = 2;
/** A stroke that begins so near the edge pulls the left menu in. */
const menuEdge = 50;

/** Tells quick sideways strokes of one finger; a mouse that drags selects text. */
export function horizontalSwipes(element: HTMLElement, swiped: (direction: 'left' | 'right') => void): void {
  let start: Touch | undefined;
  let startedAt = 0;
  element.addEventListener(
    'touchstart',
    (event) => {
      start = event.touches.length === 1 ? event.touches[0] : undefined;
      startedAt = event.timeStamp;
    },
    { passive: true },
  );
  element.addEventListener(
    'touchend',
    (event) => {
      if (!start || event.timeStamp - startedAt > 600) return;
      const end = event.changedTouches[0];
      const x = end.clientX - start.clientX;
      const y = end.clientY - start.clientY;
      start = undefined;
      if (Math.abs(x) < distance || Math.abs(x) < slant * Math.abs(y)) return;
      if (x < 0 || end.clientX - x > menuEdge) swiped(x < 0 ? 'left' : 'right');
    },
    { passive: true },
  );
}
