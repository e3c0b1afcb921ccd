import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { unfinished } from '../src/platform/files';
import type { Setting } from '../src/platform/runtime';
import { buildSettings } from '../src/services/build-settings';

export type AppSetting = Exclude<Setting, 'web'>;

/** Where each setting keeps its databases. */
const databaseFolders: Record<AppSetting, string> = {
  desktop: '.',
  android: 'databases',
  ios: 'Library/LocalDatabase',
};
export const appSettings = Object.keys(databaseFolders) as AppSetting[];

/** Where the system keeps an application's files for its user. */
export function desktopDataPath(fileName: string): string {
  const { productName } = buildSettings;
  const { APPDATA, XDG_DATA_HOME } = process.env;
  if (process.platform === 'win32') {
    return join(APPDATA ?? join(homedir(), 'AppData', 'Roaming'), productName.replace(':', ''), fileName);
  }
  if (process.platform === 'darwin') {
    return join(homedir(), 'Library', 'Application Support', productName, fileName);
  }
  return join(XDG_DATA_HOME || join(homedir(), '.local', 'share'), productName, fileName);
}

/** The app's files. Names come from the page: none leads out of the folder, or to what the host keeps there for itself. */
export class DataFolder {
  /** Stored values, the log and the browser's profile. */
  readonly own: string;
  private readonly databases: string;

  constructor(
    setting: AppSetting,
    readonly root = setting === 'desktop' ? desktopDataPath('') : desktopDataPath(join('phone', setting)),
  ) {
    this.own = join(root, '.host');
    this.databases = join(root, databaseFolders[setting]);
  }

  /** Nobody but the user may look inside. */
  make(): void {
    for (const folder of [this.own, this.databases]) mkdirSync(folder, { recursive: true, mode: 0o700 });
  }

  /** Removes what was unfinished when a process ended, with what SQLite keeps beside a database. */
  removeParts(): void {
    const removeIn = (folder: string, recursive: boolean) => {
      // Older versions brought in every backup under the same name.
      const isPart = (name: string) => name.includes(unfinished) || name.startsWith('restore.db');
      const parts = readdirSync(folder, { recursive, encoding: 'utf8' }).filter(isPart);
      for (const name of parts) rmSync(join(folder, name), { force: true });
    };
    removeIn(this.databases, false);
    const media = join(this.root, 'media');
    if (existsSync(media)) removeIn(media, true);
  }

  database(name: string): string {
    return join(this.databases, plain(name));
  }

  /** The place of a path as the page writes it, with databases under "databases/". */
  file(path: string): string {
    const names = path.split('/').map(plain);
    return names.length === 2 && names[0] === 'databases' ? this.database(names[1]) : join(this.root, ...names);
  }
}

/** Letters and digits, with single or repeated dots and blanks only between them. */
function plain(name: string): string {
  if (!/^[\p{L}\p{N}_-]+([ .]+[\p{L}\p{N}_-]+)*$/u.test(name)) throw new Error(`Not a file name: "${name}"`);
  return name;
}
