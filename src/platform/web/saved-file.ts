import type { FileTarget } from '../sharing';

/** What the compiler doesn't know yet of the browsers that show the desktop app. */
interface SaveDialog {
  showSaveFilePicker(options: {
    suggestedName: string;
    types: { description: string; accept: Record<string, string[]> }[];
  }): Promise<FileSystemFileHandle & { remove?(): Promise<void> }>;
}

export const canSave = (window: object): window is SaveDialog => 'showSaveFilePicker' in window;

/** The place that the user chooses in the save dialog; nothing when he cancels. */
export async function savedFile(window: SaveDialog, name: string, kind: string): Promise<FileTarget | undefined> {
  const accept = { 'application/octet-stream': [name.slice(name.lastIndexOf('.'))] };
  const chosen = await window
    .showSaveFilePicker({ suggestedName: name, types: [{ description: kind, accept }] })
    .catch((e: unknown) => {
      if ((e as DOMException).name !== 'AbortError') throw e;
    });
  if (!chosen) return undefined;
  return async (make) => {
    try {
      const file = await make();
      const writable = await chosen.createWritable();
      await writable.write(file);
      await writable.close();
      return true;
    } catch (e) {
      // The browser has put an empty one there, which could pass for what was to be saved.
      await chosen.remove?.().catch((failure: unknown) => console.error(failure));
      throw e;
    }
  };
}
