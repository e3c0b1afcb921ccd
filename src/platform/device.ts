import type { Observable } from 'rxjs';

/** The device's own log of errors. */
export abstract class DeviceLog {
  abstract error(e: unknown): void;
}

/** Keeps the machine from suspending the app. */
export abstract class Power {
  abstract keepAwake(on: boolean): void;
}

/** Where addresses outside the app open; its own window never goes there. */
export abstract class SystemBrowser {
  abstract open(address: string): void;
}

/** The picture that covers the app while it starts. */
export abstract class SplashScreen {
  abstract show(): void;
  abstract hide(): void;
}

/** What the app asks of the screen it is shown on. */
export abstract class Display {
  /** Hides the system's bars (Android's immersive mode). */
  abstract immersive(on: boolean): void;
  /** Until no holder wants it any more. */
  abstract keepOn(holder: unknown, on: boolean): void;
}

/** Whether the user has the app in front. */
export abstract class AppLife {
  abstract readonly pause$: Observable<void>;
  abstract readonly resume$: Observable<void>;
  /** Settles when nothing can be stored any more, until the app is opened again. */
  abstract readonly ended: Promise<void>;
}

/** The keyboard that a phone lays over the screen; silent elsewhere. */
export abstract class ScreenKeyboard {
  abstract readonly willShow$: Observable<void>;
  abstract readonly didShow$: Observable<void>;
  abstract readonly willHide$: Observable<void>;
}
