import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { cp, mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { hostContract } from '../src/platform/host/contract';

/** What stands in "latest.json" where updates are published; the files lie beside it, in a folder named by the version. */
interface Release {
  version: string;
  /** Only a host that speaks the same language as the pages can show them. */
  contract: number;
  /** SHA-256 by path. */
  files: Record<string, string>;
}

/** Which version stands in the place of the one that the host came with. */
interface Installed {
  version: string;
  replaced: string;
}

const versionText = /^\d+(\.\d+)*$/;
const path = /^(?!.*\.\.)[\w-][\w./-]*$/;
const sha256 = (data: Uint8Array) => createHash('sha256').update(data).digest('hex');
const versionOf = (pages: string): string =>
  (JSON.parse(readFileSync(join(pages, 'assets/changelog.json'), 'utf8')) as { currentVersion: string }).currentVersion;

/** Newer versions of the app's pages, from a folder or an address. */
export class Updates {
  private found?: Release;
  private readonly installed: string;
  private running: string;

  constructor(
    private readonly folder: string,
    /** The app that came with this host. */
    private readonly own: string,
    /** A folder or an address; without one there are no updates. */
    private readonly source: string | undefined,
  ) {
    this.installed = join(folder, 'installed.json');
    this.running = this.chosen();
  }

  /** The pages that are shown now. */
  get pages(): string {
    return this.running;
  }

  async check(): Promise<string | undefined> {
    this.found = undefined;
    if (!this.source) return undefined;
    const release = JSON.parse((await this.read('latest.json')).toString()) as Release;
    const usable = versionText.test(release.version) && Object.keys(release.files).every((name) => path.test(name));
    if (!usable) throw new Error('The published update has no form that is known');
    if (release.contract !== hostContract || release.version === versionOf(this.pages)) return undefined;
    this.found = release;
    return release.version;
  }

  /** All of it or nothing: a file that isn't what was published ends it. */
  async download(): Promise<void> {
    if (!this.found) throw new Error('There is no update');
    const { version, files } = this.found;
    const beside = join(this.folder, `${version}.new`);
    await rm(beside, { recursive: true, force: true });
    for (const [name, digest] of Object.entries(files)) {
      const data = await this.read(`${version}/${name}`);
      if (sha256(data) !== digest) throw new Error(`${name} isn't what was published`);
      await mkdir(dirname(join(beside, name)), { recursive: true });
      await writeFile(join(beside, name), data);
    }
    await rm(join(this.folder, version), { recursive: true, force: true });
    await rename(beside, join(this.folder, version));
  }

  async install(): Promise<void> {
    const version = this.found?.version;
    if (!version || !existsSync(join(this.folder, version))) throw new Error('No update was downloaded');
    const notice: Installed = { version, replaced: versionOf(this.own) };
    await writeFile(`${this.installed}.new`, JSON.stringify(notice));
    await rename(`${this.installed}.new`, this.installed);
    this.running = this.chosen();
  }

  /** A host that was itself replaced since then brings newer pages. */
  private chosen(): string {
    try {
      const { version, replaced } = JSON.parse(readFileSync(this.installed, 'utf8')) as Installed;
      const pages = join(this.folder, version);
      if (replaced === versionOf(this.own) && versionOf(pages) === version) return pages;
    } catch (e) {
      if ((e as NodeJS.ErrnoException).code !== 'ENOENT')
        console.error(`The installed update is left out: ${String(e)}`);
    }
    return this.own;
  }

  private async read(name: string): Promise<Buffer> {
    if (!/^https?:/.test(this.source!)) return readFile(join(this.source!, name));
    const answer = await fetch(`${this.source!.replace(/\/$/, '')}/${name}`);
    if (!answer.ok) throw new Error(`${name}: the server answered ${answer.status}`);
    return Buffer.from(await answer.arrayBuffer());
  }
}

/** Puts a built app where `Updates` finds it. */
export async function publishUpdate(pages: string, to: string): Promise<void> {
  const names = readdirSync(pages, { recursive: true }) as string[];
  const files = names.filter((name) => statSync(join(pages, name)).isFile() && path.test(name.replaceAll('\\', '/')));
  const version = versionOf(pages);
  await cp(pages, join(to, version), { recursive: true });
  const digests = files.map((name) => [name.replaceAll('\\', '/'), sha256(readFileSync(join(pages, name)))]);
  const release: Release = { version, contract: hostContract, files: Object.fromEntries(digests) };
  await writeFile(join(to, 'latest.json'), JSON.stringify(release));
}
