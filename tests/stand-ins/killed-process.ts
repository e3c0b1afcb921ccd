import { build } from 'esbuild';
import { spawn } from 'node:child_process';
import { join } from 'node:path';

const repository = join(import.meta.dirname, '../..');
const built = new Map<string, Promise<string>>();

/**
 * Runs a module's text in a process of its own, kills it so many milliseconds after its first word, and gives the words
 * that it said with `say(value)`. Its imports are relative to the repository; the arguments are in `given`.
 */
export async function killedProcess(milliseconds: number, code: string, ...given: unknown[]): Promise<any[]> {
  if (!built.has(code)) built.set(code, bundled(code));
  const child = spawn(process.execPath, ['--input-type=module', '-', JSON.stringify(given)], {
    cwd: repository,
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  child.stdin.end(await built.get(code));
  let said = '';
  child.stdout.on('data', (text) => {
    if (!said) setTimeout(() => child.kill('SIGKILL'), milliseconds);
    said += text;
  });
  await new Promise((ended) => child.on('close', ended));
  if (!said) throw new Error('The process ended before its first word');
  // A kill can cut the last word short; what was said in part was not confirmed.
  return said
    .split('\n')
    .slice(0, -1)
    .map((line) => JSON.parse(line));
}

async function bundled(code: string): Promise<string> {
  const { outputFiles } = await build({
    stdin: { contents: code, resolveDir: repository, loader: 'ts' },
    banner: {
      js: `import { writeSync } from 'node:fs';
        const say = (word) => writeSync(1, JSON.stringify(word) + '\\n');
        const given = JSON.parse(process.argv[2]);`,
    },
    bundle: true,
    packages: 'external',
    platform: 'node',
    format: 'esm',
    write: false,
  });
  return outputFiles[0].text;
}
