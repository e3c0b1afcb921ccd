import { buildSettings } from '../build-settings';
import { LastingSocket } from './lasting-socket';

/** Milliseconds within which the relay gives a new presentation its page. */
const patience = 10_000;

/** A public page that shows what is presented. It keeps its address when the connection is lost and comes back. */
export class Relay {
  private readonly socket: LastingSocket;
  private html = '';
  /** Settles with the id of the public page. */
  readonly viewerId: Promise<string>;

  private constructor(address: string, lost: () => void) {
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
      opened: () => this.html && this.socket.send(this.html),
      received: (id) => {
        clearTimeout(late);
        given(id);
      },
      ended: () => {
        clearTimeout(late);
        failed(new Error('The relay has ended the presentation'));
        lost();
      },
    });
  }

  /** `url` ends in "/". The token, which tells the relay whose page this is, is the same for every try. */
  static async open(url: string, lost: () => void): Promise<Relay> {
    const time = String(Date.now());
    const query = new URLSearchParams({ time, access_token: await relayToken(time) });
    return new Relay(`${url.replace(/^http/, 'ws')}host?${query}`, lost);
  }

  show(html: string): void {
    this.html = html;
    this.socket.send(html);
  }

  reopen(): void {
    this.socket.reopen();
  }

  close(): void {
    this.socket.close();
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
