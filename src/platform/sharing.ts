/** The clipboard and the system's share sheet. */
export abstract class Sharing {
  abstract copy(text: string): Promise<void>;
  /** Whether this device has a share sheet that the app should offer. */
  abstract readonly sheet: boolean;
  /** Whether the share sheet would take this file. */
  abstract takesFile(file: File): boolean;
  /** False when the user closed the sheet without sharing. */
  abstract share(content: { text: string } | { url: string } | { files: File[] }): Promise<boolean>;
}
