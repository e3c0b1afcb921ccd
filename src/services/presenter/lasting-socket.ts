/** A normal end, after which nobody tries again. */
const normalEnd = 1000;
/** Milliseconds between two tries, apart from the first one, which follows at once on a connection that has lasted. */
const pause = 1000;
/** Milliseconds after which a machine that doesn't answer counts as unreachable. */
const patience = 10_000;
/** Milliseconds within which the other side usually agrees to the end. */
const usualEnd = 3000;
/** Connections over which a last text goes. Who agrees to the end of none has a way of its own to end them. */
const mostFarewells = 5;

export interface SocketEvents {
  opened(): void;
  received(text: string): void;
  /** The first failure after the socket was wanted or after it had been open, with the code of its end. */
  failed?(code: number): void;
  /** The other side has ended it. */
  ended?(): void;
}

/** Holds a connection to one address for as long as it is wanted, whatever becomes of the network. */
export class LastingSocket {
  private socket?: WebSocket;
  private wanted = true;
  private retry?: ReturnType<typeof setTimeout>;
  private failures = 0;
  private lastWord?: string;
  private farewells = 0;

  constructor(
    private readonly address: string,
    private readonly events: SocketEvents,
  ) {
    this.connect();
  }

  get isOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  send(text: string): void {
    if (this.isOpen) this.socket!.send(text);
  }

  /**
   * Takes a new connection at once: after a pause of the device the old one may be dead without knowing it. If it isn't,
   * the other side agrees to its end, and has read all that was sent.
   */
  reopen(wasRead?: () => void): void {
    if (!this.wanted) return;
    this.socket?.addEventListener('close', ({ wasClean }) => {
      if (wasClean && this.wanted) wasRead?.();
    });
    this.connect();
  }

  /** Ends it when the other side has got a last text, also if that takes a new connection. */
  leave(lastWord: string): void {
    this.lastWord = lastWord;
    if (this.isOpen) this.sayLast();
  }

  /** The end is agreed to by who has read all that came before it. A dead connection stays silent. */
  private sayLast(): void {
    this.farewells++;
    this.socket!.send(this.lastWord!);
    this.socket!.close(normalEnd);
    this.retry = setTimeout(() => this.connect(), usualEnd);
  }

  close(): void {
    this.wanted = false;
    clearTimeout(this.retry);
    this.drop();
  }

  private drop(): void {
    const old = this.socket;
    this.socket = undefined;
    old?.close(normalEnd);
  }

  private end(): void {
    this.wanted = false;
    this.events.ended?.();
  }

  private connect(): void {
    clearTimeout(this.retry);
    this.drop();
    if (this.farewells === mostFarewells) return this.end();
    const socket = new WebSocket(this.address);
    this.socket = socket;
    const late = setTimeout(() => socket.close(), patience);
    // Of a replaced socket nothing counts any more.
    const current = () => this.wanted && this.socket === socket;
    let openedAt = -Infinity;
    socket.onopen = () => {
      clearTimeout(late);
      if (!current()) return;
      openedAt = Date.now();
      this.failures = 0;
      if (this.lastWord === undefined) this.events.opened();
      else this.sayLast();
    };
    socket.onmessage = ({ data }) => {
      if (current() && typeof data === 'string' && this.lastWord === undefined) this.events.received(data);
    };
    // The close that follows says what to do.
    socket.onerror = () => console.warn('A connection has failed');
    socket.onclose = ({ code }) => {
      clearTimeout(late);
      if (!current()) return;
      clearTimeout(this.retry);
      if (code === normalEnd) return this.end();
      const isFirst = !this.failures++;
      if (isFirst) this.events.failed?.(code);
      const lasted = Date.now() - openedAt > pause;
      this.retry = setTimeout(() => this.connect(), isFirst && lasted ? 0 : pause);
    };
  }
}
