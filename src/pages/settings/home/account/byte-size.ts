/** With one decimal; gigabytes only above a whole one. */
export const byteSize = (bytes: number): string =>
  bytes > 1e9 ? `${(bytes / 1e9).toFixed(1)} GB` : `${(bytes / 1e6).toFixed(1)} MB`;

export const percentage = (part: number, whole: number): string => (whole ? (part / whole) * 100 : 0).toFixed(1);
