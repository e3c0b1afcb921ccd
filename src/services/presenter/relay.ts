import { buildSettings } from '../build-settings';
import { LastingSocket } from './lasting-socket';

/** Milliseconds within which the relay gives a new presentation its page. */
const patience = 10_000;
/** Milliseconds without a sign of life after which the connection is made anew. */
const longestSilence = 25_000;
/** The same while a text is on its way; a slow line gets more of them with each try. */
const usualAnswer = 3000;
const moreEachTry = 1000;
/** The end of a connection whose text was too long. */
const tooLongEnd = 1009;

interface RelayEvents {
  /** The relay wants no more of this presentation. */
  ended(): void;
  /** The page shows what is presented, or is behind for now. */
  changed(): void;
}

/**
 * A public page that shows what is presented. It keeps its address when the connection is lost and comes back. The relay
 * says the page's id when it is ready for a text: at first and after each one. Its empty words are signs of life.
 */
export class Relay {
  private readonly socket: LastingSocket;
  /** The newest text, and the one that went over the present connection last. */
  private html?: string;
  private sent?: string;
  private isReady = false;
  /** Not every relay says more than the id of a new page. */
  private answers = false;
  private silence?: ReturnType<typeof setTimeout>;
  private vainTries = 0;
  private isBehind = false;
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
        this.sent = undefined;
        this.expectWord();
      },
      received: (word) => {
        this.answers ||= this.isReady;
        if (word) {
          clearTimeout(tooLate);
          given(word);
          this.isReady = true;
        }
        this.goOn();
      },
      failed: (code) => {
        if (code === tooLongEnd && this.html === this.sent) {
          // Better no text than the one before.
          this.html = '';
          this.isTooLong = true;
        }
        this.lose();
        events.changed();
      },
      ended: () => {
        clearTimeout(tooLate);
        clearTimeout(this.silence);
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
    return !this.isBehind && !this.isTooLong;
  }

  show(html: string): void {
    this.html = html;
    this.isTooLong = false;
    if (this.isReady) this.goOn();
  }

  /** A slow line gets the newest text when it has taken the one before. */
  private goOn(): void {
    if (this.isReady && this.html !== this.sent) {
      this.socket.send(this.html!);
      this.sent = this.html;
      this.isReady = !this.answers;
    }
    if (this.isReady) this.arrived();
    this.expectWord();
  }

  private arrived(): void {
    this.vainTries = 0;
    if (!this.isBehind) return;
    this.isBehind = false;
    this.events.changed();
  }

  /** A connection on which nothing is heard any more may be dead without knowing it. */
  private expectWord(): void {
    clearTimeout(this.silence);
    if (this.isReady && !this.answers) return;
    const patience = this.isReady ? longestSilence : usualAnswer + this.vainTries * moreEachTry;
    this.silence = setTimeout(() => {
      this.vainTries++;
      this.reopen();
      this.events.changed();
    }, patience);
  }

  private lose(): void {
    clearTimeout(this.silence);
    this.isReady = false;
    this.isBehind = true;
  }

  reopen(): void {
    this.lose();
    this.socket.reopen();
  }

  /** Leaves the page empty, also if that takes a new connection. */
  leave(): void {
    clearTimeout(this.silence);
    this.socket.leave('');
  }

  close(): void {
    clearTimeout(this.silence);
    this.socket.close();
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
