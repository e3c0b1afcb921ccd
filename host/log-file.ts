/*
 * Writes errors to the console and to a file of limited size; a failure to write is only reported,
 * so logging never stops its caller.
 */
import { appendFileSync, renameSync, statSync } from 'node:fs';

const largest = 1_000_000; // bytes; one full file is kept beside the present one

export class LogFile {
  constructor(private readonly file: string) {}

  error(text: string): void {
    console.error(text);
    try {
      appendFileSync(this.file, `${new Date().toISOString()} Error\n${text}\n`, { mode: 0o600 });
      // The rename replaces the former `.old`, and the next error starts a new file.
      if (statSync(this.file).size > largest) renameSync(this.file, `${this.file}.old`);
    } catch (e) {
      console.error('The log file takes nothing:', e);
    }
  }
}
