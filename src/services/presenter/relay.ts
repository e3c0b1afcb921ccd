import { buildSettings } from '../build-settings';
import { LastingSocket } from './lasting-socket';

/** Milliseconds within which the relay gives a new presentation its page. */
const patience = 10_000;
/** Milliseconds without a sign of life after which the connection is made anew. */
const longestSilence = 25_000;

interface RelayEvents {
  /** The relay wants no more of this presentation. */
  ended(): void;
  /** The connection is there again, or lost for now. */
  changed(): void;
}

/** A public page that shows what is presented. It keeps its address when the connection is lost and comes back. */
export class Relay {
  private readonly socket: LastingSocket;
  private html = '';
  private silence?: ReturnType<typeof setTimeout>;
  private beats = 0;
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
    const late = setTimeout(() => {
      failed(new Error('The relay gives no page'));
      this.close();
    }, patience);
    this.socket = new LastingSocket(address, {
      opened: () => {
        this.beats = 0;
        if (this.html) this.socket.send(this.html);
        events.changed();
      },
      received: (id) => {
        clearTimeout(late);
        given(id);
        this.heard();
      },
      failed: () => events.changed(),
      ended: () => {
        clearTimeout(late);
        clearTimeout(this.silence);
        failed(new Error('The relay has ended the presentation'));
        events.ended();
      },
    });
  }

  /** `url` ends in "/". The token, which tells the relay whose page this is, is the same for every try. */
  static async open(url: string, events: RelayEvents): Promise<Relay> {
    const time = String(Date.now());
    const query = new URLSearchParams({ time, access_token: await relayToken(time) });
    return new Relay(`${url.replace(/^http/, 'ws')}host?${query}`, events);
  }

  get isOpen(): boolean {
    return this.socket.isOpen;
  }

  show(html: string): void {
    this.html = html;
    this.socket.send(html);
  }

  reopen(): void {
    this.socket.reopen();
  }

  close(): void {
    clearTimeout(this.silence);
    this.socket.close();
  }

  /** A relay that says the page's id again and again is missed when it falls silent; its connection may be dead. */
  private heard(): void {
    clearTimeout(this.silence);
    if (!this.beats++) return;
    this.silence = setTimeout(() => {
      this.reopen();
      this.events.changed();
    }, longestSilence);
  }
}

/** 64 bytes in hexadecimal digits, derived from the time and from the salt that the relay knows. */
export async function relayToken(time: string): Promise<string> {
  const bytes = (text: string) => new TextEncoder().encode(text);
  const password = await crypto.subtle.importKey('raw', bytes(time), 'PBKDF2', false, ['deriveBits']);
  const how = { name: 'PBKDF2', hash: 'SHA-256', salt: bytes(buildSettings.relaySalt), iterations: 1000 };
  const key = new Uint8Array(await crypto.subtle.deriveBits(how, password, 512));
  return Array.from(key, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
