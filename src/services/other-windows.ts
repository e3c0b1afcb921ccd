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
