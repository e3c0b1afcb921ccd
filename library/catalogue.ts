/*
 * Registers two routes for each category: one lists its modules, the other streams a module file
 * from the folder. A file name is taken only if it has the expected form and a suffix of that
 * category's format. A refused name and an absent file end in the same not-found answer.
 */
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { catalogueFormats, moduleFileName } from '../src/content/catalogue-formats';
import { categoryKeys } from '../src/services/content-address';
import type { ModuleFolder } from './module-folder';

/** What the apps ask in order to list and download modules. */
export function serveCatalogue(app: FastifyInstance, folder: string, modules: Record<string, ModuleFolder>): void {
  for (const category of categoryKeys) {
    app.get(`/ext/readermobile/${category}/list`, () => modules[category].list());
    const format = catalogueFormats[category];
    // A format without an extra file puts undefined in this list, which a name that doesn't match
    // the pattern would then equal. The check of the id has to stay for that reason.
    const suffixes = [...Object.values(format.files), format.extraFile?.suffix];
    app.get<{ Params: { file: string } }>(`/export/${format.name}/:file`, async (request, reply) => {
      // "12b.db" gives the id "12" and the suffix "b", "12.db" the suffix "".
      const [, id, suffix] = /^(\d{1,9})([a-z]?)\.db$/.exec(request.params.file) ?? [];
      if (!id || !suffixes.includes(suffix)) return reply.callNotFound();
      const path = join(folder, moduleFileName(format, Number(id), suffix));
      // Length and bytes of one file, even if a newer one takes its place meanwhile.
      const file = await open(path).catch((e: NodeJS.ErrnoException) => {
        if (e.code !== 'ENOENT') throw e;
      });
      if (!file) return reply.callNotFound();
      const { size } = await file.stat();
      // The stream closes the handle when it ends or fails, so nothing here does.
      return reply.type('application/vnd.sqlite3').header('content-length', size).send(file.createReadStream());
    });
  }
}
