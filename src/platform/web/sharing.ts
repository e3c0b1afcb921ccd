import type { Setting } from '../runtime';
import { Sharing } from '../sharing';

export class PageSharing extends Sharing {
  readonly sheet: boolean;

  constructor(setting: Setting) {
    super();
    this.sheet = (setting === 'android' || setting === 'ios') && 'share' in navigator;
  }

  copy(text: string): Promise<void> {
    return navigator.clipboard ? navigator.clipboard.writeText(text) : copyFromField(text);
  }

  takesFile(file: File): boolean {
    return this.sheet && navigator.canShare?.({ files: [file] });
  }

  async share(content: { text: string } | { url: string } | { files: File[] }): Promise<boolean> {
    try {
      await navigator.share(content);
      return true;
    } catch (e) {
      if ((e as DOMException).name === 'AbortError') return false;
      throw e;
    }
  }
}

/** Pages that didn't come over a safe connection have no other clipboard. */
async function copyFromField(text: string): Promise<void> {
  const field = document.createElement('textarea');
  field.value = text;
  field.style.position = 'fixed';
  document.body.append(field);
  field.select();
  const copied = document.execCommand('copy');
  field.remove();
  if (!copied) throw new Error('The browser refused the clipboard');
}
