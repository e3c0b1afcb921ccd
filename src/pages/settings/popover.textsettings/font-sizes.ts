/** Small steps for small sizes, in pixels. */
export const smallerFont = (size: number): number => (size > 16 ? size - 2 : size > 10 ? size - 1 : size);
export const largerFont = (size: number, tablet = false): number =>
  size < 17 ? size + 1 : size < (tablet ? 40 : 36) ? size + 2 : size;
