import { spawn, type ChildProcess } from 'node:child_process';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, join } from 'node:path';
import { pathToFileURL } from 'node:url';

export const browserFlags = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  // Compiling while the program arrives would pass over what was compiled in an earlier run.
  '--disable-features=ScriptStreaming',
];

/** Opens the address in a browser window without bars. A browser that is open on this folder takes it over and the process ends. */
export function openWindow(address: string, { phone, folder }: { phone: boolean; folder: string }): ChildProcess {
  const browser = findBrowser();
  const place = reachable(browser, folder);
  mkdirSync(place, { recursive: true, mode: 0o700 });
  // Everybody on the machine can read a command line, but only the user this file.
  const start = join(place, 'start.html');
  writeFileSync(start, `<!doctype html><script>location.replace(${JSON.stringify(address)})</script>`, { mode: 0o600 });
  return spawn(
    browser,
    [
      ...browserFlags,
      ...(phone ? ['--window-size=412,880'] : []),
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      `--user-data-dir=${join(place, 'browser')}`,
      `--app=${pathToFileURL(start)}`,
    ],
    { detached: true, stdio: 'ignore' },
  );
}

/** The installed browser that shows the app. */
export function findBrowser(): string {
  const { BROWSER_PATH } = process.env;
  const found = (BROWSER_PATH ? [BROWSER_PATH] : browserPlaces()).find((place) => isFile(place));
  if (found) return found;
  throw new Error('No browser was found. Install Chromium, Chrome or Edge, or name its program in BROWSER_PATH.');
}

function browserPlaces(): string[] {
  const { PATH = '', ProgramFiles = '', LOCALAPPDATA = '' } = process.env;
  const within = (folders: string[], programs: string[]) =>
    programs.flatMap((program) => folders.filter(Boolean).map((folder) => join(folder, program)));
  switch (process.platform) {
    case 'win32':
      return within(
        [ProgramFiles, process.env['ProgramFiles(x86)'] ?? '', LOCALAPPDATA, ...PATH.split(delimiter)],
        [
          'Google\\Chrome\\Application\\chrome.exe',
          'Chromium\\Application\\chrome.exe',
          'Microsoft\\Edge\\Application\\msedge.exe',
          'chrome.exe',
        ],
      );
    case 'darwin':
      return within(
        ['/Applications', join(homedir(), 'Applications'), ...PATH.split(delimiter)],
        [
          'Google Chrome.app/Contents/MacOS/Google Chrome',
          'Chromium.app/Contents/MacOS/Chromium',
          'Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
          'chromium',
        ],
      );
    default:
      return within(
        [...PATH.split(delimiter), '/usr/bin', '/usr/local/bin', '/snap/bin'],
        [
          'google-chrome',
          'google-chrome-stable',
          'chromium',
          'chromium-browser',
          'microsoft-edge',
          'microsoft-edge-stable',
        ],
      );
  }
}

const isFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile();

/** Chromium from a snap package sees no hidden folder, and of the others only its own. */
function reachable(browser: string, folder: string): string {
  const snap = basename(browser).startsWith('chromium') && existsSync('/snap/bin/chromium');
  return snap ? join(homedir(), 'snap/chromium/common', folder.replace(/\W+/g, '-')) : folder;
}
