import type { Subject } from 'rxjs';

/** The app's other windows and tabs. Whoever stores what they may be showing tells them; who tells doesn't hear it. */
export class OtherWindows<Message> {
  private readonly channel: BroadcastChannel;

  constructor(subject: string, heard: (message: Message) => void) {
    this.channel = new BroadcastChannel(subject);
    this.channel.onmessage = ({ data }: MessageEvent<Message>) => heard(data);
    // In Node an open channel would keep the program running.
    (this.channel as { unref?(): void }).unref?.();
  }

  tell(message: Message): void {
    this.channel.postMessage(message);
  }
}

/** What this subject tells is told by its like in the other windows too, once they are ready for it. */
export function tellOtherWindows<Notice>(
  name: string,
  subject: Subject<Notice>,
  ready: (notice: Notice) => Promise<void> = async () => {},
): void {
  let heard = false;
  const windows = new OtherWindows<Notice>(name, (notice) => {
    const tell = () => {
      heard = true;
      subject.next(notice);
      heard = false;
    };
    ready(notice)
      .catch((e: unknown) => console.error(e))
      .finally(tell);
  });
  subject.subscribe((notice) => heard || windows.tell(notice));
}

/** Takes what only one window may have, until this one is closed. False while another has it. */
export function holdAlone(name: string): Promise<boolean> {
  return new Promise((given, failed) => {
    // Older browsers, and Node, can't tell.
    const { locks } = globalThis.navigator ?? {};
    if (!locks) return given(true);
    const hold = (lock: Lock | null) => {
      given(lock !== null);
      return lock ? new Promise<never>(() => {}) : undefined;
    };
    locks.request(name, { ifAvailable: true }, hold).catch(failed);
  });
}
