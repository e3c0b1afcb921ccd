import { spawn, type ChildProcess } from 'node:child_process';

/** Each holds the machine awake until its input ends, so that none outlives this process. */
const holders: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  linux: ['systemd-inhibit', '--what=idle:sleep', '--who=Reader', '--why=A long operation is running', 'cat'],
  darwin: ['caffeinate', '-i', 'cat'],
  win32: [
    'powershell',
    '-NoProfile',
    '-Command',
    `$power = Add-Type -PassThru -Name Power -MemberDefinition '[DllImport("kernel32.dll")] public static extern uint SetThreadExecutionState(uint state);'
     [void]$power::SetThreadExecutionState([uint32]'0x80000001')
     [void][Console]::In.ReadToEnd()`,
  ],
};

/** Keeps the machine from going to sleep while any page asks for it. */
export class KeepAwake {
  private readonly pages = new Set<unknown>();
  private holder?: ChildProcess;

  set(page: unknown, on: boolean): void {
    if (on) this.pages.add(page);
    else this.pages.delete(page);
    if (this.pages.size && !this.holder) this.holder = hold();
    if (!this.pages.size) {
      this.holder?.stdin?.end();
      this.holder = undefined;
    }
  }
}

function hold(): ChildProcess | undefined {
  const [command, ...args] = holders[process.platform] ?? [];
  if (!command) return undefined;
  const child = spawn(command, args, { stdio: ['pipe', 'ignore', 'ignore'], windowsHide: true });
  child.on('error', () => console.warn(`Without ${command}, the machine may go to sleep during a long operation`));
  // It may have ended by itself, where the system allows nobody to hold it awake.
  child.stdin.on('error', () => undefined);
  return child;
}
