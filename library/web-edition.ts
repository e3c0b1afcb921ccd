import serveFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';

/** The build puts a hash of their content into the names of files such as "chunk-X3k7_2ZB.js". */
const namedByContent = /-[\w-]{8}\.(js|css)(\.br|\.gz)?$/;

/** With the compressed forms that lie beside its files. */
export async function serveWebEdition(app: FastifyInstance, pages: string): Promise<void> {
  await app.register(serveFiles, {
    root: pages,
    preCompressed: true,
    dotfiles: 'ignore',
    cacheControl: false,
    decorateReply: false,
    setHeaders: (response, path) => {
      const lasting = namedByContent.test(path);
      response.setHeader('cache-control', lasting ? 'public, max-age=31536000, immutable' : 'no-cache');
      response.setHeader('vary', 'accept-encoding');
      // The rest of the policy stands in the page.
      response.setHeader('content-security-policy', "frame-ancestors 'none'");
    },
  });
}
