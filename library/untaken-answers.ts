import type { ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import type { FastifyInstance } from 'fastify';

/** In ms, without any progress. */
const patience = 10_000;
/** Bytes. The longest answers, to searches for a single letter, have 12 million. */
const most = 200_000_000;

/**
 * Answers wait in memory until their readers have taken them. Who takes nothing is left, and when too much waits, those
 * who have had the longest time. Files are streams, which wait on the disk.
 */
export function endUntakenAnswers(app: FastifyInstance): void {
  const waiting = new Map<ServerResponse, number>();
  let total = 0;
  const forget = (response: ServerResponse) => {
    total -= waiting.get(response) ?? 0;
    waiting.delete(response);
  };
  app.addHook('onSend', async (_request, { raw }, payload) => {
    if (payload instanceof Readable || !payload) return payload;
    // A text would take three times its length on its way out.
    const body = Buffer.from(payload as string | Buffer);
    raw.setTimeout(patience);
    raw.once('close', () => forget(raw));
    waiting.set(raw, body.length);
    total += body.length;
    for (const response of waiting.keys()) {
      if (total <= most || response === raw) break;
      forget(response);
      response.destroy();
    }
    return body;
  });
}
