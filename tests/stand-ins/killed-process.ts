import { build } from 'esbuild';
import { spawn } from 'node:child_process';
import { join } from 'node:path';

const repository = join(import.meta.dirname, '../..');

/**
 * Runs a module's text in a process of its own, kills it so many milliseconds after its first word, and gives the words
 * that it said with `say(value)`. Its imports are relative to the repository.
 */
export async function killedProcess(milliseconds: number, code: string): Promise<any[]> {
  const { outputFiles } = await build({
    stdin: { contents: code, resolveDir: repository, loader: 'ts' },
    banner: {
      js: `import { writeSync } from 'node:fs'; const say = (word) => writeSync(1, JSON.stringify(word) + '\\n');`,
    },
    bundle: true,
    packages: 'external',
    platform: 'node',
    format: 'esm',
    write: false,
  });
  const child = spawn(process.execPath, ['--input-type=module'], {
    cwd: repository,
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  child.stdin.end(outputFiles[0].text);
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
