/** What the user can do about failures of the machine. */
const advice: Record<string, string> = {
  EACCES: 'Choose a folder that you may write to, and a port above 1023.',
  EPERM: 'Choose a folder that you may write to.',
  EROFS: 'The disk is read-only. Choose a folder on another one.',
  ENOSPC: 'The disk is full. Make some room and start again.',
  SQLITE_FULL: 'The disk is full. Make some room and start again.',
  SQLITE_READONLY: 'The disk is read-only. Choose a folder on another one.',
  SQLITE_CANTOPEN: 'Choose a folder that you may write to.',
  ERR_DLOPEN_FAILED:
    'The database module was installed for another Node.js or another machine. "npm start" installs the right one.',
};

/** A failure whose message tells what to do. */
export class Advice extends Error {}

/** Runs a program. A failure that isn't its own fault ends it with one line in place of a stack trace. */
export async function command(name: string, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (e) {
    process.exitCode = 1;
    const { code, message } = e as NodeJS.ErrnoException;
    if (e instanceof Advice) console.error(message);
    else if (code) console.error(`${name} failed: ${message}. ${advice[code] ?? ''}`);
    else console.error(e);
  }
}
