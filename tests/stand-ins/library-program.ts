import { spawn } from 'node:child_process';
import { join } from 'node:path';

const library = join(import.meta.dirname, '../../library');

/** Runs one of the library's programs, until its end or for so many milliseconds. */
export async function runProgram(program: string, args: string[], killedAfter?: number) {
  const child = spawn(process.execPath, ['--import', 'tsx', join(library, program), ...args]);
  let said = '';
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (said += text));
  const timer = killedAfter && setTimeout(() => child.kill('SIGKILL'), killedAfter);
  const code = await new Promise((ended) => child.on('close', ended));
  clearTimeout(timer);
  return { code, said };
}
