import type { Setting } from '../runtime';
import { Sharing, type FileTarget } from '../sharing';
import { downloadBlob } from './download-blob';
import { canSave, savedFile } from './saved-file';

export class PageSharing extends Sharing {
  readonly sheet: boolean;

  constructor(private readonly setting: Setting) {
    super();
    this.sheet = (setting === 'android' || setting === 'ios') && 'share' in navigator;
  }

  copy(text: string): Promise<void> {
    return navigator.clipboard ? navigator.clipboard.writeText(text) : copyFromField(text);
  }

  async share(content: ShareData): Promise<boolean> {
    try {
      await navigator.share(content);
      return true;
    } catch (e) {
      if ((e as DOMException).name === 'AbortError') return false;
      throw e;
    }
  }

  async fileTarget(name: string, kind: string): Promise<FileTarget | undefined> {
    if (this.setting === 'desktop' && canSave(window)) {
      try {
        return await savedFile(window, name, kind);
      } catch (e) {
        console.warn(`There is no save dialog for ${name}: ${e}`);
      }
    }
    return async (make) => {
      const content = await make();
      return this.handOver(new File([content], name, { type: content.type }));
    };
  }

  /** Whatever a share sheet has against a file, the user still gets it. */
  private async handOver(file: File): Promise<boolean> {
    try {
      if (this.sheet && navigator.canShare?.({ files: [file] })) return await this.share({ files: [file] });
    } catch (e) {
      console.warn(`${file.name} isn't shared: ${e}`);
    }
    downloadBlob(file.name, file);
    return false;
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
