import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';

/** The cross references are read by the apps only, from this machine. */
const compressible = /^(?!assets.content).*\.(js|css|html|json|svg|txt)$/;

/** What the start page needs to run: not what its server alone reads, nor what tells phones of the latest version. */
const partOfPage = /^(?!index.html|cache-worker|assets.(content|webserver|android|ios))(?!.*\.(br|gz)$).*\.\w+$/;

const digest = (content) => `sha256-${createHash('sha256').update(content).digest('base64')}`;

/**
 * Lets the page take only the files of this build, also those that it loads later: another program may have answered in
 * the server's place, and the browser keeps what it got for good. What the first script asks for comes beside it.
 */
async function nameScripts(folder) {
  const names = (await readdir(folder)).filter((name) => /-[\w-]{8}\.(js|css)$/.test(name));
  const digests = new Map();
  for (const name of names) digests.set(name, digest(await readFile(join(folder, name))));
  const scripts = [...digests].filter(([name]) => name.endsWith('.js')).map(([name, value]) => [`./${name}`, value]);
  const first = names.find((name) => /^main-.*js$/.test(name));
  const early = [first, ...(await smallPieces(folder, first))].map(
    (name) => `<link rel="modulepreload" href="${name}">`,
  );

  const file = join(folder, 'index.html');
  const page = (await readFile(file, 'utf8'))
    .replace(/(?<=<script type="importmap">)(?=<\/script>)/, JSON.stringify({ integrity: Object.fromEntries(scripts) }))
    .replace('</head>', `${early.join('')}</head>`)
    .replace(/(src|href)="([^"]+)"/g, (link, _, name) =>
      digests.has(name) ? `${link} integrity="${digests.get(name)}"` : link,
    );
  const inline = [...page.matchAll(/<script(?: type="importmap")?>([^]*?)<\/script>/g)];
  const allowed = ["'self'", ...inline.map(([, text]) => `'${digest(text)}'`)];
  await writeFile(file, page.replace("script-src 'self'", `script-src ${allowed.join(' ')}`));
}

/**
 * Scripts that the first one asks for by itself and that need nothing else, most of them doors to what came with it.
 * Beside it they cost nothing, after it a way to the server and back.
 */
async function smallPieces(folder, first) {
  const asked = new Set((await readFile(join(folder, first), 'utf8')).match(/(?<=import\([`"']\.\/)[\w-]+\.js/g));
  const small = [];
  for (const name of asked) {
    const text = await readFile(join(folder, name), 'utf8');
    const needed = text.match(/(?<=(from|import)\s*[`"']\.\/)[\w-]+\.js/g) ?? [];
    if (text.length < 2000 && needed.every((other) => other === first)) small.push(name);
  }
  return small;
}

/** Names the release in the start page and in the cache worker, which keeps only what is on its list. */
async function nameRelease(folder, release) {
  const start = join(folder, 'index.html');
  await writeFile(start, (await readFile(start, 'utf8')).replace('<html', `<html data-release="${release}"`));
  const files = { '': '' };
  for (const name of await readdir(folder, { recursive: true }))
    if (partOfPage.test(name)) files[name.replaceAll('\\', '/')] = digest(await readFile(join(folder, name)));
  const worker = join(folder, 'cache-worker.js');
  const text = (await readFile(worker, 'utf8'))
    .replace('CACHE_VERSION = 1', `CACHE_VERSION = '${release}'`)
    .replace("FILES = { '': '' }", `FILES = ${JSON.stringify(files)}`);
  await writeFile(worker, text);
}

/** Names the release, and what each page may run. */
export async function nameBuild(folder, release) {
  // Phones compare their own version with the one that the web edition has.
  const { currentVersion } = JSON.parse(await readFile(join(folder, 'assets/changelog.json'), 'utf8'));
  for (const system of ['android', 'ios']) {
    await writeFile(join(folder, `assets/${system}.json`), JSON.stringify({ currentVersion }));
  }

  const output = join(folder, 'assets/webserver/index.html');
  const page = await readFile(output, 'utf8');
  await writeFile(output, page.replace('SCRIPT_DIGEST', digest(/<script>([^]*)<\/script>/.exec(page)[1])));
  await nameScripts(folder);

  await nameRelease(folder, release);
}

/** Compresses every text once, so that no request waits for it. */
export async function compressTexts(folder) {
  const names = await readdir(folder, { recursive: true });
  const texts = names.filter((name) => compressible.test(name)).map((name) => join(folder, name));
  await Promise.all(
    texts.map(async (file) => {
      const { size } = await stat(file);
      const brotli = createBrotliCompress({
        params: { [constants.BROTLI_PARAM_QUALITY]: 10, [constants.BROTLI_PARAM_SIZE_HINT]: size },
      });
      await pipeline(createReadStream(file), brotli, createWriteStream(`${file}.br`));
      await pipeline(createReadStream(file), createGzip({ level: 9 }), createWriteStream(`${file}.gz`));
    }),
  );
}
