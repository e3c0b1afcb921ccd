import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';

/** Packages of the apps lie beside the modules, named as the web edition asks for them: "apps/reader-windows.exe". */
const folder = 'apps';
/** In ms. A file that was written to since is still being uploaded. */
const calm = 10_000;
const installInstructions = `AppImageLauncher

1. Install the package "appimagelauncher" for your system.
2. Open the downloaded app with a double click, and choose to integrate it.
The app then stands among your others, and is updated and removed like them.
`;

export function serveAppPackages(app: FastifyInstance, data: string): void {
  for (const name of ['windows', 'macos', 'linux-x64', 'linux-arm64', 'android', 'ios'].map((it) => `reader-${it}`)) {
    app.get(`/${name}`, async (_request, reply) => {
      const files = await readdir(join(data, folder)).catch((e: NodeJS.ErrnoException) => {
        if (e.code !== 'ENOENT') throw e;
        return [];
      });
      // Some programs add an ending of their own until a file is whole, as in "reader-windows.exe.part".
      const file = files.find((found) => /^\.(tar\.)?\w+$/.test(found.replace(name, '')));
      return file && Date.now() - (await stat(join(data, folder, file))).mtimeMs > calm
        ? reply
            .header('content-disposition', `attachment; filename=${JSON.stringify(file)}`)
            .sendFile(file, join(data, folder))
        : reply.code(404).type('text/plain; charset=utf-8').send('This app can’t be downloaded here yet.');
    });
  }
  app.get<{ Params: { language: string } }>('/:language/appimagelauncher-install-instructions', async (_, reply) =>
    reply.type('text/plain; charset=utf-8').send(installInstructions),
  );
}
