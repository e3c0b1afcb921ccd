import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { FastifyInstance } from 'fastify';

/** Bytes. Shorter ones travel in one or two packets anyway. */
const worthwhile = 2000;

const compress = { br: promisify(brotliCompress), gzip: promisify(gzip) };
/** So fast that a long answer arrives sooner than it would without. */
const options = {
  br: { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } },
  gzip: { level: 5 },
};

/** Compresses what is answered as text. Files are streams: they go out as they are, whole or in ranges. */
export function compressAnswers(app: FastifyInstance): void {
  app.addHook('onSend', async (request, reply, payload) => {
    if (typeof payload !== 'string' || payload.length < worthwhile) return payload;
    reply.header('vary', 'accept-encoding');
    const accepted = String(request.headers['accept-encoding'] ?? '');
    const encoding = (['br', 'gzip'] as const).find((name) =>
      new RegExp(`\\b${name}\\b(?!;q=0(\\.0*)?\\b)`).test(accepted),
    );
    if (!encoding) return payload;
    reply.header('content-encoding', encoding).removeHeader('content-length');
    return compress[encoding](payload, options[encoding]);
  });
}
