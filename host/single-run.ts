import Sqlite from 'better-sqlite3';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { DataFolder } from './data-folder';

const longestWait = 5_000; // ms

/** What a run tells those that are started after it. */
interface Notice {
  address: string;
  process: number;
}

/** The one run that has the data folder: a second would overwrite its stored values. */
export class SingleRun {
  private constructor(
    private readonly lock: Sqlite.Database,
    private readonly notice: string,
  ) {
    // Left by a run that was killed.
    rmSync(notice, { force: true });
  }

  /** Takes the folder, or answers the address of the run that has it. */
  static async takeOrFind({ own }: DataFolder): Promise<SingleRun | string> {
    const notice = join(own, 'running.json');
    const patience = AbortSignal.timeout(longestWait);
    // The other one may be about to start or to end.
    while (!patience.aborted) {
      const lock = locked(join(own, 'lock'));
      if (lock) return new SingleRun(lock, notice);
      const address = await answering(notice, patience);
      if (address) return address;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    const { process } = readNotice(notice);
    const name = process ? `Its process, ${process},` : 'Its process';
    throw new Error(
      `The app is running already but does not answer. ${name} has to be ended before it can start again.`,
    );
  }

  announce(address: string): void {
    const notice: Notice = { address, process: process.pid };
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

async function answering(notice: string, signal: AbortSignal): Promise<string | undefined> {
  const { address } = readNotice(notice);
  const answer = address && (await fetch(address, { signal }).catch(() => undefined));
  return answer && answer.ok ? address : undefined;
}

/** Empty while the run hasn't written it whole. */
function readNotice(file: string): Partial<Notice> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Notice;
  } catch {
    return {};
  }
}
