import { Worker } from 'node:worker_threads';

const beat = 1000; // ms

/** Runs in a thread of its own. Beats are counted, since a machine that slept has only missed one. */
const watch = `
  const { appendFileSync } = require('node:fs');
  const { beats, log, most } = require('node:worker_threads').workerData;
  let last = 0;
  let missed = 0;
  setInterval(() => {
    const now = Atomics.load(beats, 0);
    missed = now === last ? missed + 1 : 0;
    last = now;
    if (missed < most) return;
    appendFileSync(log, new Date().toISOString() + ' Error\\nA statement took too long. The process has ended itself.\\n');
    process.kill(process.pid, 'SIGKILL');
  }, ${beat});`;

/**
 * Ends this process when it has stood still for so many seconds. SQLite can't be interrupted here, and a process that
 * answers nobody would keep the app from being started again.
 */
export function endAtStandstill(log: string, most = 60): void {
  const beats = new Int32Array(new SharedArrayBuffer(4));
  setInterval(() => Atomics.add(beats, 0, 1), beat).unref();
  new Worker(watch, { eval: true, execArgv: [], workerData: { beats, log, most } }).unref();
}
