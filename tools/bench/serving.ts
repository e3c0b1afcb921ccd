import { copyFile, mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DataFolder } from '../../host/data-folder';
import { startHost } from '../../host/host';
import { startLibrary } from '../../library/server';
import { categoryKeys } from '../../src/services/content-address';
import { install } from '../../tests/stand-ins/installed-modules';

export const settings = ['web', 'desktop'] as const;
export type ServedSetting = (typeof settings)[number];

export interface Served {
  /** To be followed by a fragment. */
  address: string;
  /** Where the module files and, on the desktop, the user's databases lie. */
  folder: string;
  /** On the desktop a new run of the app, with another address. */
  restart(): Promise<void>;
  close(): Promise<void>;
}

type Fill = (folder: string) => unknown;

/** Serves pages as a setting does, with the King James Version and whatever else is written into the folder of modules. */
export async function serve(setting: ServedSetting, writePages: Fill, writeModules: Fill = () => {}): Promise<Served> {
  const temporary = await mkdtemp(join(tmpdir(), 'reader-bench-'));
  const pages = join(temporary, 'pages');
  await mkdir(pages);
  await writePages(pages);
  const data = new DataFolder('desktop', join(temporary, 'data'));
  data.make();
  // The library reads the very files that are installed in the app.
  const folder = dirname(data.database('bible.db'));
  await copyFile('.data/library/bible1.db', data.database('bible1.db'));
  await writeModules(folder);
  const library = await startLibrary({ port: 0, data: folder, pages });
  const online = new URL(library.url).host;
  if (setting === 'desktop') for (const category of categoryKeys) await install(folder, category);
  const start = async () => (setting === 'desktop' ? startHost({ setting, folder: data, pages, online }) : undefined);
  let host = await start();
  return {
    get address() {
      return host?.address ?? `${library.url}/`;
    },
    folder,
    async restart() {
      await host?.close();
      host = await start();
    },
    async close() {
      await host?.close();
      await library.close();
      await rm(temporary, { recursive: true });
    },
  };
}
