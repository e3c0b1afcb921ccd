import type { PageCalls } from './contract';
import { openSocket, type HostSocket } from './socket';

const retryAfter = 1000; // ms
/** So many tries in a row without an answer, and the process is gone. */
const patience = 5;

/** The page's way to the process behind its window. A lost socket is replaced as soon as the process answers again. */
export class HostConnection {
  private current: Promise<HostSocket>;
  private tellGone!: () => void;
  /** Settles when the process has ended: another one has another address, which this page will never know. */
  readonly gone = new Promise<void>((resolve) => (this.tellGone = resolve));
  private readonly whenBack: ((socket: HostSocket) => void)[] = [];
  /** Told when another window has changed a stored value. */
  valueChanged: PageCalls['valueChanged'] = () => {};

  constructor(private readonly address: string) {
    this.current = this.open();
    void this.keepOpen();
  }

  /** Waits for the first socket. The calls of a lost one fail until there is another. */
  socket(): Promise<HostSocket> {
    return this.current;
  }

  /** For what has to be said again to each later socket. */
  onBack(work: (socket: HostSocket) => void): void {
    this.whenBack.push(work);
  }

  private async open(): Promise<HostSocket> {
    return openSocket(this.address, (...change) => this.valueChanged(...change));
  }

  private async keepOpen(): Promise<never> {
    let socket = await this.current.catch(() => undefined);
    for (let tries = 1; ; tries++) {
      await socket?.lost;
      await new Promise((resolve) => setTimeout(resolve, retryAfter));
      socket = await this.open().catch(() => undefined);
      if (!socket) {
        if (tries === patience) this.tellGone();
        continue;
      }
      tries = 0;
      this.current = Promise.resolve(socket);
      for (const work of this.whenBack) work(socket);
    }
  }
}
