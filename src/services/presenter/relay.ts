import { buildSettings } from '../build-settings';
import { LastingSocket } from './lasting-socket';

/** Milliseconds within which the relay gives a new presentation its page. */
const patience = 10_000;
/** Milliseconds without a sign of life after which the connection is made anew. */
const longestSilence = 25_000;
/** Milliseconds within which a text is usually there. */
const usualAnswer = 3000;
/** The end of a connection whose text was too long. */
const tooLongEnd = 1009;

interface RelayEvents {
  /** The relay wants no more of this presentation. */
  ended(): void;
  /** The page shows what is presented, or is behind for now. */
  changed(): void;
}

/** A public page that shows what is presented. It keeps its address when the connection is lost and comes back. */
export class Relay {
  private readonly socket: LastingSocket;
  private html?: string;
  private silence?: ReturnType<typeof setTimeout>;
  private late?: ReturnType<typeof setTimeout>;
  private isLate = false;
  private beats = 0;
  /** Of the texts that went over the present connection. If one was too long, it was this. */
  private longest = '';
  /** The relay has refused the present text. */
  isTooLong = false;
  /** Settles with the id of the public page. */
  readonly viewerId: Promise<string>;

  private constructor(
    address: string,
    private readonly events: RelayEvents,
  ) {
    let failed!: (e: Error) => void;
    let given!: (id: string) => void;
    this.viewerId = new Promise((resolve, reject) => {
      given = resolve;
      failed = reject;
    });
    const tooLate = setTimeout(() => failed(new Error('The relay gives no page')), patience);
    this.socket = new LastingSocket(address, {
      opened: () => {
        this.beats = 0;
        this.longest = '';
        if (this.html !== undefined) this.send(this.html);
        events.changed();
      },
      received: (id) => {
        clearTimeout(tooLate);
        given(id);
        this.heard();
      },
      failed: (code) => {
        if (code === tooLongEnd && this.html === this.longest) {
          // Better no text than the one before.
          this.html = '';
          this.isTooLong = true;
        }
        events.changed();
      },
      ended: () => {
        clearTimeout(tooLate);
        this.forgetTimers();
        failed(new Error('The relay has ended the presentation'));
        events.ended();
      },
    });
  }

  /** `url` ends in "/". The token, which tells the relay whose page this is, follows from the key. */
  static async open(url: string, key: string, events: RelayEvents): Promise<Relay> {
    const query = new URLSearchParams({ time: key, access_token: await relayToken(key) });
    return new Relay(`${url.replace(/^http/, 'ws')}host?${query}`, events);
  }

  /** Whether the page shows what is presented, as far as anybody can know. */
  get isOpen(): boolean {
    return this.socket.isOpen && !this.isLate && !this.isTooLong;
  }

  show(html: string): void {
    this.html = html;
    this.isTooLong = false;
    this.send(html);
    // Not every relay answers.
    if (!this.socket.isOpen || this.beats < 2) return;
    // Whoever sees nothing happen taps again and again.
    this.late ??= setTimeout(() => {
      this.setLate(true);
      this.reopen();
    }, usualAnswer);
  }

  private send(html: string): void {
    if (html.length > this.longest.length) this.longest = html;
    this.socket.send(html);
  }

  reopen(): void {
    this.socket.reopen();
  }

  /** Leaves the page empty, also if that takes a new connection. */
  leave(): void {
    this.forgetTimers();
    this.socket.leave('');
  }

  close(): void {
    this.forgetTimers();
    this.socket.close();
  }

  /** A relay that says the page's id again and again is missed when it falls silent; its connection may be dead. */
  private heard(): void {
    this.forgetTimers();
    this.setLate(false);
    if (!this.beats++) return;
    this.silence = setTimeout(() => {
      this.reopen();
      this.events.changed();
    }, longestSilence);
  }

  private setLate(late: boolean): void {
    if (late === this.isLate) return;
    this.isLate = late;
    this.events.changed();
  }

  private forgetTimers(): void {
    clearTimeout(this.silence);
    clearTimeout(this.late);
    this.late = undefined;
  }
}

/** 64 bytes in hexadecimal digits, derived from the presentation's key and from the salt that the relay knows. */
export async function relayToken(key: string): Promise<string> {
  const bytes = (text: string) => new TextEncoder().encode(text);
  const password = await crypto.subtle.importKey('raw', bytes(key), 'PBKDF2', false, ['deriveBits']);
  const how = { name: 'PBKDF2', hash: 'SHA-256', salt: bytes(buildSettings.relaySalt), iterations: 1000 };
  const derived = new Uint8Array(await crypto.subtle.deriveBits(how, password, 512));
  return Array.from(derived, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
