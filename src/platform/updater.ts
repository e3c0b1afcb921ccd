/** Brings newer versions of the app in, as the device does it. */
export abstract class Updater {
  /** The version that a desktop app could have instead of its own; nothing when there is none. */
  abstract check(): Promise<string | undefined>;
  /** Fetches what `check` has found, and keeps it only when it is what was published. */
  abstract download(): Promise<void>;
  abstract install(): Promise<void>;
  /** Hands a downloaded package, by its path among the app's files, to the phone's installer. */
  abstract installPackage(path: string): Promise<void>;
}
