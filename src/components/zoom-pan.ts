/** How a picture is scaled and moved. */
export interface ZoomState {
  x: number;
  y: number;
  scale: number;
}

/** Below 1, so that a pinch all the way back still gives a new transform, which puts the picture in its place. */
const smallest = 0.999;
const largest = 4;

const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/** The state after a gesture that began at `start`: moved by x and y pixels, and scaled by `pinch`. */
export function zoomed(start: ZoomState, move: { x: number; y: number }, pinch: number, size: PictureSize): ZoomState {
  const scale = pinch === 1 ? start.scale : within(start.scale * pinch, smallest, largest);
  if (scale === 1) return start;
  const bound = (length: number) => Math.max(0, Math.ceil(((scale - 1) * length) / 2));
  const x = bound(size.width);
  const y = bound(size.height);
  return { x: within(start.x + move.x, -x, x), y: within(start.y + move.y, -y, y), scale };
}

interface PictureSize {
  width: number;
  height: number;
}
