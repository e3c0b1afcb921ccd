import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { writeAnswer } from '../src/content/long-answers';
import { NotThere } from '../src/content/module-database';
import { categoryKeys } from '../src/services/content-address';
import type { LoggerService } from '../src/services/logger';
import { serveCategory, type Answer, type ServedCategory } from './categories';

/** The lists, the reader API and the changes of modules: whatever is read from installed files. */
export function serveAnswers(
  app: FastifyInstance,
  data: string,
  pages: string | undefined,
  logger: LoggerService,
): void {
  for (const category of categoryKeys) {
    const served = serveCategory[category](data, logger, pages);
    const { source, reader, changes } = served;
    const renew = keepInStep(served);
    const serve = (path: string, answer: Answer) => {
      const respond = async (request: FastifyRequest, reply: FastifyReply) => {
        await renew();
        // The parts of a path may hold slashes of their own, so they are decoded after it has been split.
        const { pathname, searchParams } = new URL(request.url, 'http://localhost');
        if (!isHistory(searchParams.get('history'))) return reply.code(400).send('The history is no list of entries');
        const found = await answer(pathname.slice(path.length), searchParams).catch((e: unknown) => {
          if (!(e instanceof NotThere)) throw e;
        });
        if (found === undefined) return reply.callNotFound();
        return typeof found === 'string' ? found : reply.type('application/json').send(writeAnswer(found));
      };
      app.get(path, respond);
      app.get(`${path}/*`, respond);
    };
    serve(`/ext/readeronline/${category}`, reader);
    serve(`/ext/readermobile/${category}/list`, () => source.getModules());
    for (const [name, answer] of Object.entries(changes)) serve(`/ext/readermobile/${category}/${name}`, answer);
  }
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

/** Whoever publishes a module puts new files in the place of the old ones, which are still open. */
function keepInStep({ folder, source }: ServedCategory): () => Promise<void> {
  let known = folder.versions();
  return async () => {
    const before = known;
    known = folder.versions();
    const gone = [...before].filter(([id, version]) => known.get(id) !== version);
    if (!gone.length && known.size === before.size) return;
    source.forgetModules();
    await Promise.all(gone.map(([id]) => source.changeFiles(id, async () => {})));
  };
}
