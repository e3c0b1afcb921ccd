import { spawn } from 'node:child_process';

const openers: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  darwin: ['open'],
  // "start" would read a part of some addresses as commands.
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};
/** Some systems run the browser inside the opener, which then doesn't end. */
const failsWithin = 1000; // ms

/** Opens an address as the user's system does. */
export function openAddress(text: string): Promise<void> {
  const { protocol, href } = new URL(text);
  if (!['http:', 'https:', 'mailto:', 'tel:'].includes(protocol)) throw new Error(`Not an address to open: ${text}`);
  return open(href);
}

/** Hands a package of the app to the system's installer. */
export function openPackage(file: string): Promise<void> {
  if (!/\.apk$/.test(file)) throw new Error(`Not a package: ${file}`);
  return open(file);
}

function open(target: string): Promise<void> {
  const [command, ...args] = openers[process.platform] ?? ['xdg-open'];
  const opener = spawn(command, [...args, target], { detached: true, stdio: 'ignore' });
  opener.unref();
  return new Promise((resolve, reject) => {
    opener.on('error', reject);
    opener.on('exit', (code) => (code ? reject(new Error(`${command} failed (${code})`)) : resolve()));
    setTimeout(resolve, failsWithin);
  });
}
