import Sqlite from 'better-sqlite3';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { DataFolder } from './data-folder';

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
    // The other one may be about to start or to end.
    for (let tries = 0; tries < 50; tries++) {
      const lock = locked(join(own, 'lock'));
      if (lock) return new SingleRun(lock, notice);
      const address = await answering(notice);
      if (address) return address;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    throw new Error('The app is running already but does not answer. End its process and start again.');
  }

  announce(address: string): void {
    writeFileSync(this.notice, JSON.stringify({ address }), { mode: 0o600 });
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
    if ((e as { code?: string }).code !== 'SQLITE_BUSY') throw e;
    return undefined;
  }
}

async function answering(notice: string): Promise<string | undefined> {
  try {
    const { address } = JSON.parse(readFileSync(notice, 'utf8'));
    return (await fetch(address)).ok ? address : undefined;
  } catch {
    return undefined;
  }
}
