import Sqlite from 'better-sqlite3';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { absence } from './attendance';
import type { DataFolder } from './data-folder';

/** In ms: a run goes on for a while after its last window was closed. */
const longestWait = absence + 3_000;

/** What a run tells those that are started after it. */
interface Notice {
  address: string;
  process: number;
  /** Differs between releases of the app. */
  build: string;
}

/** The one run that has the data folder: a second would overwrite its stored values. */
export class SingleRun {
  private constructor(
    private readonly lock: Sqlite.Database,
    private readonly notice: string,
    private readonly build: string,
  ) {
    // Left by a run that was killed.
    rmSync(notice, { force: true });
  }

  /** Takes the folder, or answers the address of the run that has it, which has to be of the same build. */
  static async takeOrFind({ own }: DataFolder, build: string): Promise<SingleRun | string> {
    const notice = join(own, 'running.json');
    const patience = AbortSignal.timeout(longestWait);
    // The other one may be about to start or to end.
    while (!patience.aborted) {
      const lock = locked(join(own, 'lock'));
      if (lock) return new SingleRun(lock, notice, build);
      const { address, build: other } = readNotice(notice);
      if (address && other === build && (await answers(address, patience))) return address;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    const { process, build: other } = readNotice(notice);
    if (process && other !== build)
      throw new Error('The app was updated while it is open. Close its windows, then start it again.');
    const name = process ? `Its process, ${process},` : 'Its process';
    throw new Error(
      `The app is running already but does not answer. ${name} has to be ended before it can start again.`,
    );
  }

  announce(address: string): void {
    const notice: Notice = { address, process: process.pid, build: this.build };
    writeFileSync(this.notice, JSON.stringify(notice), { mode: 0o600 });
  }

  end(): void {
    rmSync(this.notice, { force: true });
    this.lock.close();
  }
}

/** A database lock goes with its process, however that ends. */
function locked(file: string): Sqlite.Database | undefined {
  const lock = new Sqlite(file, { timeout: 0 });
  try {
    return lock.exec('BEGIN EXCLUSIVE');
  } catch (e) {
    lock.close();
    const { code = '' } = e as { code?: string };
    if (code === 'SQLITE_BUSY') return undefined;
    if (!/NOTADB|CORRUPT/.test(code)) throw e;
    // There is nothing in it, and nobody has it.
    rmSync(file);
    return locked(file);
  }
}

const answers = (address: string, signal: AbortSignal): Promise<boolean> =>
  fetch(address, { signal }).then(
    ({ ok }) => ok,
    () => false,
  );

/** Empty while the run hasn't written it whole. */
function readNotice(file: string): Partial<Notice> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Notice;
  } catch {
    return {};
  }
}
