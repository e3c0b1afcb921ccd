import { existsSync, readdirSync, realpathSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import serveFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';

/** The build puts a hash of their content into the names of files such as "chunk-X3k7_2ZB.js". */
const part = String.raw`[\w-]+-[\w-]{8}\.(?:js|css)`;
const namedByContent = new RegExp(String.raw`${part}(\.br|\.gz)?$`);

/** The present build first, then those that still lie beside it. */
function* builds(pages: string): Generator<string> {
  const present = realpathSync(pages);
  yield present;
  const [place, folder] = [dirname(dirname(present)), basename(present)];
  const isBuild = (name: string) => /^app-[0-9a-f]{16}$/.test(name);
  if (!isBuild(basename(dirname(present)))) return;
  for (const name of readdirSync(place).filter(isBuild)) yield join(place, name, folder);
}

/** With the compressed forms that lie beside its files. */
export async function serveWebEdition(app: FastifyInstance, pages: string): Promise<void> {
  await app.register(async (edition) => {
    await edition.register(serveFiles, {
      root: pages,
      preCompressed: true,
      dotfiles: 'ignore',
      cacheControl: false,
      setHeaders: (response, path) => {
        const lasting = namedByContent.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache';
        // The pages and their cache know the files by digests.
        response.setHeader('cache-control', `${lasting}, no-transform`);
        response.setHeader('vary', 'accept-encoding');
        // The rest of the policy stands in the page.
        response.setHeader('content-security-policy', "frame-ancestors 'none'");
      },
    });
    // Pages that were opened from an earlier build still ask for its parts.
    edition.get<{ Params: { part: string } }>(`/:part(^${part}$)`, async ({ params }, reply) => {
      for (const build of builds(pages))
        if (existsSync(join(build, params.part))) return reply.sendFile(params.part, build);
      return reply.callNotFound();
    });
  });
}
