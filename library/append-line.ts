import { open } from 'node:fs/promises';
import { InTurn } from '../src/services/in-turn';

const writing = new InTurn();

/** Adds a line to a file. One that was cut off, on a full disk or by a kill, doesn't take the next one with it. */
export const appendLine = (file: string, line: string): Promise<void> =>
  writing.run(async () => {
    const opened = await open(file, 'a+', 0o600);
    try {
      const { size } = await opened.stat();
      const { buffer } = await opened.read(Buffer.alloc(1), 0, 1, Math.max(0, size - 1));
      const isTorn = size > 0 && buffer.toString() !== '\n';
      await opened.appendFile(`${isTorn ? '\n' : ''}${line}\n`);
    } finally {
      await opened.close();
    }
  });
