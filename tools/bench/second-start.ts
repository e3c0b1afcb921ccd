import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { atMost, type Figure } from './figure';

/** How long "npm start" takes when everything was built before. */
export async function measureSecondStart(): Promise<Figure[]> {
  const floor = await timeUntilOpen(process.execPath, ['--import', 'tsx', 'library/main.ts', '--port', '0']);
  const ours = await timeUntilOpen('npm', ['start']);
  return [{ what: 'A second "npm start", beside its server alone', floor, ours, aim: atMost(10_000) }];
}

/** A group of its own, so that the programs that it starts end with it. */
async function timeUntilOpen(program: string, args: string[]): Promise<number> {
  const start = performance.now();
  const started = spawn(program, args, { detached: true, env: { ...process.env, PORT: '0' }, stdio: ['ignore', 'pipe', 'inherit'] }); // prettier-ignore
  try {
    for await (const line of createInterface(started.stdout)) {
      if (line.includes('is open at')) return performance.now() - start;
    }
    throw new Error(`${program} ${args.join(' ')} has ended by itself`);
  } finally {
    const ended = once(started, 'exit');
    process.kill(-started.pid!, 'SIGINT');
    await ended;
  }
}
