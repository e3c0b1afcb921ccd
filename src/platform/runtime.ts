export type Setting = 'web' | 'desktop' | 'android' | 'ios';

/** What the server of the page says of this run; a page without it is the web edition. */
export interface ServedPage {
  setting: Setting;
  /** Host and port of the online side, when it is not the one that the build names. */
  online?: string;
  /** The small values that the host keeps for the app. */
  values?: Record<string, string>;
  /** Version text of the operating system, on phones. */
  systemVersion?: string;
  /** Name, processor and release of the operating system, on the desktop. */
  system?: string;
}

export abstract class Runtime {
  abstract readonly setting: Setting;
  abstract readonly online?: string;
  abstract readonly systemVersion: string;
  /** What it runs on, in the maker's words: for requests for help. */
  abstract readonly environment?: string;
  /** Host and port that the page came from, and its path where a server has other things as well. */
  abstract readonly pageHost: string;
  /** Whether the page itself came over https. */
  abstract readonly secure: boolean;
}
