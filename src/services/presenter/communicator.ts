import { buildSettings } from '../build-settings';
import { LastingSocket } from './lasting-socket';

/** A notice that stays until the connection is there. */
export interface RetryNotice {
  dismiss(): unknown;
}

export interface CommunicatorEvents {
  opened(): void;
  received(text: string): void;
  /** It is tried again. */
  lost(): void;
  /** The hub has ended it. */
  ended(): void;
}

/** The way to a hub. While the hub can't be reached, a notice says so. */
export class Communicator {
  private readonly socket: LastingSocket;
  private notice?: RetryNotice;

  constructor(address: string, events: CommunicatorEvents, retryNoticeFactory?: () => RetryNotice) {
    const token = encodeURIComponent(buildSettings.communicatorToken);
    this.socket = new LastingSocket(`ws://${address}?access_token=${token}`, {
      opened: () => {
        this.dismissNotice();
        this.send({ type: 'info', application: 'reader' });
        events.opened();
      },
      received: (text) => events.received(text),
      failed: () => {
        this.notice = retryNoticeFactory?.();
        events.lost();
      },
      ended: () => events.ended(),
    });
  }

  get isOpen(): boolean {
    return this.socket.isOpen;
  }

  send(message: object): void {
    this.socket.send(JSON.stringify(message));
  }

  reopen(wasRead: () => void): void {
    this.socket.reopen(wasRead);
  }

  close(): void {
    this.socket.close();
    this.dismissNotice();
  }

  private dismissNotice(): void {
    this.notice?.dismiss();
    this.notice = undefined;
  }
}
