/*
 * Has the presented page served on the local network by the process behind the window. This side
 * keeps the latest markup and whether serving has begun, so that a later socket can be started
 * with both.
 */
import { OutputServer } from '../presenting';
import type { HostConnection } from './connection';

/** The process behind the window answers the network; it stops when the page's socket closes. */
export class HostOutputServer extends OutputServer {
  readonly available = true;
  private running = false;
  private html = '';

  constructor(private readonly host: HostConnection) {
    super();
    host.onBack(() => {
      if (this.running) this.start().catch((e: unknown) => console.error(e));
    });
  }

  async start(): Promise<number> {
    const { calls } = await this.host.socket();
    const port = await calls.startOutput(this.html);
    // Set only after the answer: a first start that fails isn't tried again on the next socket.
    this.running = true;
    return port;
  }

  async stop(): Promise<void> {
    // Cleared before waiting, or a socket that comes back meanwhile would begin serving again.
    this.running = false;
    this.html = '';
    await (await this.host.socket()).calls.stopOutput();
  }

  show(html: string): void {
    // Kept even while nothing runs, because `start` sends it.
    this.html = html;
    if (!this.running) return;
    this.host
      .socket()
      .then(({ calls }) => calls.showOutput(html))
      .catch((e: unknown) => console.error(e));
  }

  async addresses(): Promise<string[]> {
    return (await this.host.socket()).calls.networkAddresses();
  }
}
