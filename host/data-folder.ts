import Sqlite from 'better-sqlite3';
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
    // New files of a module had all arrived, but its list doesn't know of them.
    for (const name of readdirSync(this.databases)) {
      const [, list] = /^new-([a-z]+)\d/.exec(name) ?? [];
      if (list && !hasChanges(join(this.databases, `${list}.db`))) rmSync(join(this.databases, name), { force: true });
    }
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

/** Whether a list of modules tells of a change that was begun, for which new files wait. */
function hasChanges(list: string): boolean {
  if (!existsSync(list)) return false;
  try {
    const db = new Sqlite(list, { readonly: true });
    const changes = db.prepare("SELECT name FROM sqlite_master WHERE name = 'changes'").get();
    db.close();
    return changes !== undefined;
  } catch (e) {
    // It may have to be put in order first, which is done when it is next opened.
    console.error(`${list}: ${e}`);
    return true;
  }
}

/** Letters and digits, with single or repeated dots and blanks only between them. */
function plain(name: string): string {
  if (!/^[\p{L}\p{N}_-]+([ .]+[\p{L}\p{N}_-]+)*$/u.test(name)) throw new Error(`Not a file name: "${name}"`);
  return name;
}
