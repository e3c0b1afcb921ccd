import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { FastifyInstance } from 'fastify';

/** Bytes. Shorter ones travel in one or two packets anyway. */
const worthwhile = 2000;

const compress = { br: promisify(brotliCompress), gzip: promisify(gzip) };
/** So fast that an answer arrives sooner than it would without; the longest ones, of some MB, are compressed least. */
const options = (length: number) => ({
  br: { params: { [constants.BROTLI_PARAM_QUALITY]: length > 1_000_000 ? 1 : 4 } },
  gzip: { level: length > 1_000_000 ? 1 : 5 },
});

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
    return compress[encoding](payload, options(payload.length)[encoding]);
  });
}
