/*
 * Keeps the values in memory and writes them all out together shortly after a change. Reads are
 * answered from the map at once, while each change returns the promise of the write that will
 * include it. Writes follow one another and replace the file by a rename, so a crash midway leaves
 * the old one.
 */
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { open, rename } from 'node:fs/promises';
import { InTurn } from '../src/services/in-turn';
import { onceFree } from './once-free';

const writeBehind = 100; // ms

/** The app's small values, in one JSON file that is always whole. */
export class StoredValuesFile {
  private readonly texts: Map<string, string>;
  private readonly removed = new Set<string>();
  private next?: Promise<void>;
  private readonly writing = new InTurn();

  constructor(
    private readonly file: string,
    report: (text: string) => void,
  ) {
    this.texts = read(file, report);
  }

  all(): Record<string, string> {
    return Object.fromEntries(this.texts);
  }

  /** With those that were removed since the start. */
  known(): [key: string, value: string | null][] {
    return [...this.texts, ...[...this.removed].map((key): [string, null] => [key, null])];
  }

  /** Settles when the change is safe on disk. After a failure the value is still here and goes with the next one. */
  set(key: string, value: string | null): Promise<void> {
    if (value === null) {
      this.texts.delete(key);
      this.removed.add(key);
    } else {
      this.texts.set(key, value);
      this.removed.delete(key);
    }
    // Changes made while a write is pending share its promise: three within 100 ms cost one write.
    return (this.next ??= this.writeSoon());
  }

  async flush(): Promise<void> {
    // The pending write comes first, since it only joins the queue once its delay is over.
    await this.next;
    await this.writing.idle();
  }

  private async writeSoon(): Promise<void> {
    await Promise.all([this.writing.idle(), new Promise((resolve) => setTimeout(resolve, writeBehind))]);
    // Cleared before writing, so a change made from here on plans a write of its own, also when
    // this one fails.
    this.next = undefined;
    await this.writing.run(() => this.write());
  }

  private async write(): Promise<void> {
    const beside = `${this.file}.new`;
    const handle = await open(beside, 'w', 0o600);
    try {
      await handle.writeFile(JSON.stringify(this.all(), null, 1));
      // Must come before the rename, or a power cut could leave the new name on a file whose
      // content never reached the disk.
      await handle.sync();
    } finally {
      await handle.close();
    }
    await onceFree(() => rename(beside, this.file));
  }
}

function read(file: string, report: (text: string) => void): Map<string, string> {
  if (!existsSync(file)) return new Map();
  const text = readFileSync(file, 'utf8');
  try {
    return new Map(Object.entries(JSON.parse(text)));
  } catch {
    const aside = `${file}.unreadable`;
    // Moved away before the app can store anything, since the next write would replace it.
    renameSync(file, aside);
    report(`The stored settings are unreadable. The app starts with its defaults; the old file is now ${aside}`);
    return new Map();
  }
}
