import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { categoryKeys, type CategoryKey } from '../src/services/content-address';
import type { LoggerService } from '../src/services/logger';
import { Answering } from './answering';
import { SearchProcesses } from './search-processes';

/** The lists, the reader API and the changes of modules: whatever is read from installed files. */
export function serveAnswers(
  app: FastifyInstance,
  data: string,
  pages: string | undefined,
  logger: LoggerService,
): void {
  const answering = new Answering(data, pages, logger);
  const searches = new SearchProcesses(data, pages);
  app.addHook('onClose', async () => searches.close());
  // A new release may read other answers.
  const page = pages && join(pages, 'index.html');
  const release = page && existsSync(page) ? readFileSync(page) : '';

  const serve = (address: string, category: CategoryKey, kind: string) => {
    const respond = async (request: FastifyRequest, reply: FastifyReply) => {
      // The parts of a path may hold slashes of their own, so they are decoded after it has been split.
      const { pathname, search, searchParams } = new URL(request.url, 'http://localhost');
      if (!isHistory(searchParams.get('history'))) return reply.code(400).send('The history is no list of entries');

      // Whoever has an answer keeps it until a module changes; servers with the same files agree on that.
      const version = createHash('sha256')
        .update(release)
        .update(await answering.version(category));
      const tag = `W/"${version.digest('base64url')}"`;
      reply.header('cache-control', 'no-cache').header('etag', tag);
      if (request.headers['if-none-match'] === tag) return reply.code(304).send();

      if (kind === 'reader') searches.prepare();
      const question = { category, kind, path: pathname.slice(address.length), query: search };
      const answer = searchParams.has('search')
        ? await searches.answer(question, leaving(reply))
        : await answering.answer(question);
      if (!answer) return reply.removeHeader('etag').callNotFound();
      return answer.json ? reply.type('application/json').send(answer.text) : answer.text;
    };
    app.get(address, respond);
    app.get(`${address}/*`, respond);
  };
  for (const category of categoryKeys) {
    serve(`/ext/readeronline/${category}`, category, 'reader');
    for (const kind of ['list', ...answering.changes(category)]) {
      serve(`/ext/readermobile/${category}/${kind}`, category, kind);
    }
  }
}

/** Tells when nobody waits for the answer any more. */
function leaving({ raw }: FastifyReply): AbortSignal {
  const left = new AbortController();
  raw.on('close', () => left.abort());
  return left.signal;
}

function isHistory(text: string | null): boolean {
  if (text === null) return true;
  try {
    const entries: unknown = JSON.parse(text);
    return Array.isArray(entries) && entries.every((entry) => entry !== null && typeof entry === 'object');
  } catch {
    return false;
  }
}
