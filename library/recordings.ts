import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import serveFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { categoryKeys } from '../src/services/content-address';

/** Recordings lie beside the modules, in any format that browsers play: "media/songs/1/12/en.mp3". */
const recordings = 'media';

export const recordingFile = (...place: (string | number)[]): string => join(recordings, ...place.map(String));

/** Players ask for parts of a recording when the user seeks. */
export async function serveRecordings(app: FastifyInstance, data: string): Promise<void> {
  await app.register(serveFiles, { root: join(data, recordings), serve: false });
  for (const category of categoryKeys) {
    app.get<{ Params: Record<'id' | 'entry' | 'translation', string> }>(
      `/ext/readermobile/${category}/audio/:id/:entry/:translation`,
      async ({ params: { id, entry, translation } }, reply) => {
        const folder = join(category, id, entry);
        if (![id, entry, translation].every((part) => /^[A-Za-z0-9-]+$/.test(part))) return reply.callNotFound();
        const files = await readdir(join(data, recordings, folder)).catch((e: NodeJS.ErrnoException) => {
          if (e.code !== 'ENOENT') throw e;
          return [];
        });
        const file = files.find((name) => /^(.+)\.\w+$/.exec(name)?.[1] === translation);
        return file ? reply.sendFile(join(folder, file)) : reply.callNotFound();
      },
    );
  }
}
