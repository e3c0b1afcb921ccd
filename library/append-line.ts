import { open } from 'node:fs/promises';
import { basename } from 'node:path';
import { InTurn } from '../src/services/in-turn';

const writing = new InTurn();
/** Bytes of a file. Anybody may send something, and the modules lie on the same disk. */
const most = 20_000_000;

/** Adds a line to a file. One that was cut off, on a full disk or by a kill, doesn't take the next one with it. */
export const appendLine = (file: string, line: string): Promise<void> =>
  writing.run(async () => {
    const opened = await open(file, 'a+', 0o600);
    try {
      const { size } = await opened.stat();
      if (size > most)
        throw Object.assign(new Error(`${basename(file)} is full. Move it away to receive more`), { statusCode: 507 });
      const { buffer } = await opened.read(Buffer.alloc(1), 0, 1, Math.max(0, size - 1));
      const isTorn = size > 0 && buffer.toString() !== '\n';
      await opened.appendFile(`${isTorn ? '\n' : ''}${line}\n`);
    } finally {
      await opened.close();
    }
  });
