import { join } from 'node:path';
import serveFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';

/** The build puts a hash of their content into the names of files such as "chunk-X3K7Q2ZB.js". */
const namedByContent = /-[A-Z0-9]{8}\.\w+(\.br|\.gz)?$/;

/** Pages, with their compressed forms beside them, and the assets that were made apart from the build. */
export async function serveWebEdition(app: FastifyInstance, pages: string, madeAssets: string): Promise<void> {
  const options = {
    preCompressed: true,
    dotfiles: 'ignore',
    cacheControl: false,
    decorateReply: false,
    setHeaders: (response: { setHeader(name: string, value: string): unknown }, path: string) => {
      const lasting = namedByContent.test(path);
      response.setHeader('cache-control', lasting ? 'public, max-age=31536000, immutable' : 'no-cache');
      response.setHeader('vary', 'accept-encoding');
    },
  } as const;
  await app.register(serveFiles, { ...options, root: pages });
  await app.register(serveFiles, { ...options, root: join(madeAssets, 'content'), prefix: '/assets/content/' });
}
