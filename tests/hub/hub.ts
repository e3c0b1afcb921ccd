import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';

export interface Hub {
  address: string;
  /** What programs have sent, as it came. */
  readonly messages: string[];
  /** To every program that is connected. */
  say(message: unknown): void;
  /** Breaks off, as a program that is killed. */
  close(): Promise<void>;
}

/** A small communicator hub: what a program says to others reaches those that it names. */
export async function startHub(port = 0, told: (text: string) => void = () => {}): Promise<Hub> {
  const server = new WebSocketServer({ host: '127.0.0.1', port });
  const programs = new Map<WebSocket, string>();
  const messages: string[] = [];
  server.on('connection', (socket) => {
    programs.set(socket, '');
    socket.on('error', () => undefined);
    socket.on('close', () => programs.delete(socket));
    socket.on('message', (data: Buffer) => {
      const text = data.toString();
      messages.push(text);
      told(text);
      const message = JSON.parse(text) as { type: string; application: string | string[] };
      if (message.type === 'info') programs.set(socket, String(message.application));
      else {
        for (const [other, name] of programs) {
          if (other !== socket && message.application.includes(name)) other.send(text);
        }
      }
    });
  });
  await new Promise((resolve) => server.once('listening', resolve));
  return {
    address: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    messages,
    say(message) {
      for (const socket of programs.keys())
        socket.send(typeof message === 'string' ? message : JSON.stringify(message));
    },
    async close() {
      for (const socket of programs.keys()) socket.terminate();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
