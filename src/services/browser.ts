import type { Runtime } from '../platform/runtime';

export class BrowserService {
  /** Whether this is the web edition. Screens ask it for their layout, never for storage or transfer. */
  readonly browser: boolean;
  readonly android: boolean;
  readonly phone: boolean;

  constructor(runtime: Runtime) {
    this.browser = runtime.setting === 'web';
    this.android = runtime.setting === 'android';
    this.phone = this.android || runtime.setting === 'ios';
  }
}
