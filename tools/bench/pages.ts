import { build } from 'esbuild';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';

/** Built pages that time themselves (`in-page/app-times.ts`). */
const copied = (pages: string) => async (folder: string) => {
  await cp(pages, folder, { recursive: true });
  await writeServed(join(folder, 'times.js'), await bundled('app-times.ts'));
  const start = join(folder, 'index.html');
  const markup = await readFile(start, 'utf8');
  await writeServed(start, markup.replace(/<base [^>]*>/, '$&<script defer src="times.js"></script>'));
};

/** With the form in which browsers get it. */
async function writeServed(file: string, text: string): Promise<void> {
  await writeFile(file, text);
  await writeFile(`${file}.br`, brotliCompressSync(text));
}

export const app = copied('dist/app/browser');
export const barePage = copied('dist/bare-page/browser');

/** The services for pages that have none, or that don't show theirs (`in-page/services.ts`). */
export const writeServices = async (folder: string) =>
  writeFile(join(folder, 'services.js'), await bundled('services.ts'));

/** A page that has the services without any screen. */
export async function writeServicesPage(folder: string): Promise<void> {
  await writeServices(folder);
  await writeFile(
    join(folder, 'index.html'),
    '<!doctype html><head><base href="./" /><title>Services</title></head><script src="services.js"></script>',
  );
}

async function bundled(file: string): Promise<string> {
  const entry = join(import.meta.dirname, 'in-page', file);
  const { outputFiles } = await build({
    entryPoints: [entry],
    bundle: true,
    minify: true,
    write: false,
    // As the app is built: it makes a difference where thousands of records are copied.
    supported: { 'object-rest-spread': false },
  });
  return outputFiles[0].text;
}
