/** Makes a file and lets it leave the app. False when it isn't known to have arrived where the user wants it. */
export type FileTarget = (make: () => Promise<Blob>) => Promise<boolean>;

/** The clipboard, the system's share sheet, and files that leave the app. */
export abstract class Sharing {
  abstract copy(text: string): Promise<void>;
  /** Whether this device has a share sheet that the app should offer. */
  abstract readonly sheet: boolean;
  /** False when the user closed the sheet without sharing. */
  abstract share(content: { text: string } | { url: string }): Promise<boolean>;
  /**
   * Where a file of this name can go; nothing when the user cancels. The desktop asks him, which browsers allow only
   * right after a tap, before the file is made. `kind` names such files in the dialog.
   */
  abstract fileTarget(name: string, kind: string): Promise<FileTarget | undefined>;
}
