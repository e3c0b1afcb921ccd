import { open } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { catalogueFormats, moduleFileName } from '../src/content/catalogue-formats';

/** The module files, as the apps download them. */
export function serveModuleFiles(app: FastifyInstance, folder: string): void {
  for (const format of Object.values(catalogueFormats)) {
    const suffixes = [...Object.values(format.files), format.extraFile?.suffix];
    app.get<{ Params: { file: string } }>(`/export/${format.name}/:file`, async (request, reply) => {
      const [, id, suffix] = /^(\d{1,9})([a-z]?)\.db$/.exec(request.params.file) ?? [];
      if (!id || !suffixes.includes(suffix)) return reply.callNotFound();
      // Length and bytes are those of one file, even if a newer one takes its place meanwhile.
      const file = await open(join(folder, moduleFileName(format, Number(id), suffix))).catch(
        (e: NodeJS.ErrnoException) => {
          if (e.code !== 'ENOENT') throw e;
        },
      );
      if (!file) return reply.callNotFound();
      const { size } = await file.stat();
      return reply.type('application/vnd.sqlite3').header('content-length', size).send(file.createReadStream());
    });
  }
}
