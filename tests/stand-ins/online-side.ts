import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll } from 'vitest';

export interface OnlineAnswer {
  status?: number;
  body: string | Buffer;
  /** Announced instead of the real one: the connection ends before it is reached. */
  length?: number;
}

/** A server of which each test says what it answers, by the path of the address. What it has no answer for is missing. */
export async function onlineSide() {
  const answers: Record<string, () => OnlineAnswer | Promise<OnlineAnswer>> = {};
  const respond = async (url: string, response: ServerResponse) => {
    const answer = (await answers[decodeURIComponent(url)]?.()) ?? { status: 404, body: '<html>Not found</html>' };
    const length = answer.length ?? Buffer.byteLength(answer.body);
    response.writeHead(answer.status ?? 200, { 'content-length': length });
    if (length === Buffer.byteLength(answer.body)) response.end(answer.body);
    else response.write(answer.body, () => response.destroy());
  };
  const server = createServer((request, response) => void respond(request.url!, response));
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  afterAll(() => server.close());
  return { host: `127.0.0.1:${(server.address() as AddressInfo).port}`, answers };
}
