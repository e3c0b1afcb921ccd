/** How a picture is scaled and moved: by so many pixels from the middle of its frame. */
export interface ZoomState extends Point {
  scale: number;
}

export interface Point {
  x: number;
  y: number;
}

export interface PictureSize {
  width: number;
  height: number;
}

export const whole: ZoomState = { x: 0, y: 0, scale: 1 };

/** Below 1, so that a pinch all the way back still gives a new transform, which puts the picture in its place. */
const smallest = 0.999;
const largest = 4;

const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/**
 * The state after a gesture that began at `start`: moved by x and y pixels, and scaled by `pinch` around a point, which
 * is counted from the frame's middle. A picture that leaves a part of its frame empty stays in the middle there.
 */
export function zoomed(
  start: ZoomState,
  move: Point,
  pinch: number,
  frame: PictureSize,
  { picture = frame, around = whole }: { picture?: PictureSize; around?: Point } = {},
): ZoomState {
  const scale = pinch === 1 ? start.scale : within(start.scale * pinch, smallest, largest);
  if (scale === 1) return start;
  const growth = scale / start.scale;
  const place = (at: number, by: number, centre: number, length: number, room: number) => {
    const bound = Math.max(0, Math.ceil((scale * length - room) / 2));
    return within(centre + (at - centre) * growth + by, -bound, bound);
  };
  return {
    x: place(start.x, move.x, around.x, picture.width, frame.width),
    y: place(start.y, move.y, around.y, picture.height, frame.height),
    scale,
  };
}

/** The size at which a picture fits into its frame. */
export function fitted({ width, height }: PictureSize, frame: PictureSize): PictureSize {
  if (!width || !height) return frame;
  const scale = Math.min(frame.width / width, frame.height / height);
  return { width: width * scale, height: height * scale };
}
