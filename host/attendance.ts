import type { WebSocket } from 'ws';

/** How long a window may take to open, or a page to load, and how long a page may be away, in ms. */
const arrival = 60_000;
export const absence = 5_000;

/** Knows when no page needs the host any more. A restart of the app is a reload, so a page may go and come back. */
export class Attendance {
  /** Settles then. */
  readonly over: Promise<void>;
  private end!: () => void;
  private pages = 0;
  private until = 0;
  private timer?: NodeJS.Timeout;

  constructor() {
    this.over = new Promise((resolve) => (this.end = resolve));
    this.expect();
  }

  /** A page is on its way. */
  expect(): void {
    this.wait(arrival);
  }

  enter(page: WebSocket): void {
    this.pages++;
    this.until = 0;
    page.on('close', () => {
      this.pages--;
      this.wait(absence);
    });
  }

  private wait(time: number): void {
    this.until = Math.max(this.until, Date.now() + time);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.pages || this.end(), this.until - Date.now());
  }
}
