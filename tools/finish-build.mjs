import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';

/** The cross references are read by the apps only, from this machine. */
const compressible = /^(?!assets.content).*\.(js|css|html|json|svg|txt)$/;

/** Names the release in the cache worker and the output page's script in its policy, and compresses every text once, so that no request waits for it. */
export async function finishBuild(folder, release) {
  const worker = join(folder, 'cache-worker.js');
  const text = await readFile(worker, 'utf8');
  await writeFile(worker, text.replace('CACHE_VERSION = 1', `CACHE_VERSION = '${release}'`));

  const output = join(folder, 'assets/webserver/index.html');
  const page = await readFile(output, 'utf8');
  const script = createHash('sha256').update(/<script>([^]*)<\/script>/.exec(page)[1]);
  await writeFile(output, page.replace('SCRIPT_DIGEST', `sha256-${script.digest('base64')}`));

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
