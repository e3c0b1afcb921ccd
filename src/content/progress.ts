import type { DownloadProgress } from '../platform/files';

/** Receives the share that is done as a whole percentage, "0" to "100". */
export type Progress = (percent: string) => void;

export function wholePercent(done: number, of: number): string {
  const percent = of > 0 ? (done / of) * 100 : 0;
  return String(Math.round(Math.min(Math.max(percent, 0), 100)));
}

/** Reports several files as one download: by their size together when it is known, else each as an equal share. */
export function downloadPercent(files: number, size?: number): (progress: Progress) => DownloadProgress {
  let before = 0;
  let bytes = 0;
  return (progress) => {
    const position = before++;
    return (received, total, piece) => {
      bytes += piece;
      const share = total ? received / total : 0;
      progress(size ? wholePercent(bytes, size) : wholePercent(position + share, files));
    };
  };
}
