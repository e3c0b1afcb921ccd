import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import Fastify, { type FastifyError } from 'fastify';
import { LoggerService } from '../src/services/logger';
import { serveAnswers } from './answers';
import { Advice } from './command';
import { compressAnswers } from './compression';
import { serveAppPackages } from './app-packages';
import { serveMakerForms } from './maker-forms';
import { serveModuleFiles } from './module-downloads';
import { serveNews } from './news';
import { serveRecordings } from './recordings';
import { serveRelay } from './relay';
import { endUntakenAnswers } from './untaken-answers';
import { serveWebEdition } from './web-edition';

export interface LibraryOptions {
  /** 0 takes any free one. */
  port: number;
  /** Other machines are answered only when this is an address that they reach. */
  host?: string;
  /** Folder of the module files, named as the apps name them, and of the recordings. */
  data: string;
  /** Folder of the built web edition; without it only modules are served. */
  pages?: string;
}

export interface Library {
  url: string;
  close(): Promise<void>;
}

export async function startLibrary(options: LibraryOptions): Promise<Library> {
  const { port, host = 'localhost' } = options;
  const data = existing(
    options.data,
    'Name another one with "--data", or make the sample modules with "npx tsx library/make-samples.ts"',
  );
  const pages = options.pages && existing(options.pages, 'Build the web edition first, or let "npm start" do it all');

  const app = Fastify({ forceCloseConnections: true });
  // The apps ask from an origin of their own.
  app.addHook('onRequest', async (_request, reply) => void reply.header('access-control-allow-origin', '*'));
  app.addHook('onError', async (request, _reply, error) => {
    if ((error.statusCode ?? 500) >= 500) console.error(`${request.method} ${request.url}`, error);
  });
  // What went wrong here names folders of this machine, and helps no visitor.
  app.setErrorHandler((error: FastifyError, _request, reply) =>
    reply.code(error.statusCode ?? 500).send(error.statusCode ? error.message : 'The library has failed'),
  );
  compressAnswers(app);
  endUntakenAnswers(app);
  serveModuleFiles(app, data);
  serveMakerForms(app, data);
  serveAppPackages(app, data);
  await serveRecordings(app, data);
  serveNews(app, data);
  serveAnswers(app, data, pages, new LoggerService(console));
  if (pages) {
    serveRelay(app, pages);
    await serveWebEdition(app, pages);
  }

  try {
    const address = new URL(await app.listen({ port, host }));
    if (host === 'localhost') address.hostname = host;
    return { url: address.origin, close: () => app.close() };
  } catch (e) {
    await app.close();
    if ((e as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw e;
    throw new Advice(
      `Port ${port} is taken. End the program that uses it, or choose another one, as in "npm start -- --port 9000".`,
    );
  }
}

function existing(folder: string, remedy: string): string {
  if (!existsSync(folder)) throw new Advice(`There is no folder ${resolve(folder)}. ${remedy}.`);
  return resolve(folder);
}
