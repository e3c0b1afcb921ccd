import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';

/** The cross references are read by the apps only, from this machine. */
const compressible = /^(?!assets.content).*\.(js|css|html|json|svg|txt)$/;

const digest = (content) => `sha256-${createHash('sha256').update(content).digest('base64')}`;

/**
 * Lets the page take only the files of this build, also those that it loads later: another program may have answered in
 * the server's place, and the browser keeps what it got for good.
 */
async function nameDigests(folder) {
  const file = join(folder, 'index.html');
  const page = await readFile(file, 'utf8');
  const names = (await readdir(folder)).filter((name) => /-[\w-]{8}\.(js|css)$/.test(name));
  const digests = new Map();
  for (const name of names) digests.set(name, digest(await readFile(join(folder, name))));
  const scripts = [...digests].filter(([name]) => name.endsWith('.js')).map(([name, value]) => [`./${name}`, value]);
  const map = JSON.stringify({ integrity: Object.fromEntries(scripts) });
  const named = page
    .replace(/(?<=<script type="importmap">)(?=<\/script>)/, map)
    .replace("script-src 'self'", `script-src 'self' '${digest(map)}'`)
    .replace(/(src|href)="([^"]+)"/g, (link, _, name) =>
      digests.has(name) ? `${link} integrity="${digests.get(name)}"` : link,
    );
  await writeFile(file, named);
}

/** Names the release in the cache worker and what each page may run, and compresses every text once, so that no request waits for it. */
export async function finishBuild(folder, release) {
  const worker = join(folder, 'cache-worker.js');
  const text = await readFile(worker, 'utf8');
  await writeFile(worker, text.replace('CACHE_VERSION = 1', `CACHE_VERSION = '${release}'`));

  // Phones compare their own version with the one that the web edition has.
  const { currentVersion } = JSON.parse(await readFile(join(folder, 'assets/changelog.json'), 'utf8'));
  for (const system of ['android', 'ios']) {
    await writeFile(join(folder, `assets/${system}.json`), JSON.stringify({ currentVersion }));
  }

  const output = join(folder, 'assets/webserver/index.html');
  const page = await readFile(output, 'utf8');
  await writeFile(output, page.replace('SCRIPT_DIGEST', digest(/<script>([^]*)<\/script>/.exec(page)[1])));
  await nameDigests(folder);

  const names = await readdir(folder, { recursive: true });
  const files = names.filter((name) => compressible.test(name)).map((name) => join(folder, name));
  await Promise.all(
    files.map(async (file) => {
      const { size } = await stat(file);
      const brotli = createBrotliCompress({
        params: { [constants.BROTLI_PARAM_QUALITY]: 10, [constants.BROTLI_PARAM_SIZE_HINT]: size },
      });
      await pipeline(createReadStream(file), brotli, createWriteStream(`${file}.br`));
      await pipeline(createReadStream(file), createGzip({ level: 9 }), createWriteStream(`${file}.gz`));
    }),
  );
}
