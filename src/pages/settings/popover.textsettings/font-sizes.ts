/** Pixels. */
const smallest = 10;
const largest = 37;

export const smallerFont = (size: number): number => (size > 16 ? size - 2 : Math.max(size - 1, smallest));
export const largerFont = (size: number): number =>
  size < 17 ? size + 1 : Math.min(size + 2, Math.max(size, largest));
