import { createHash } from 'node:crypto';
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { copyFile, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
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
interface Installed extends Pick<Release, 'version' | 'files'> {
  replaced: string;
}

const versionText = /^\d+(\.\d+)*$/;
const path = /^(?!.*\.\.)[\w-][\w./-]*$/;
/** The digests come the same way as the files: nobody on that way may change both. */
const safeAddress = /^(https:|http:\/\/(localhost|127\.0\.0\.1)[:/])/;
const patience = 60_000; // ms for a file
const sha256 = (data: Uint8Array) => createHash('sha256').update(data).digest('hex');
const versionOf = (pages: string): string =>
  (JSON.parse(readFileSync(join(pages, 'assets/changelog.json'), 'utf8')) as { currentVersion: string }).currentVersion;
const isWhole = (pages: string, files: Release['files']): boolean =>
  Object.entries(files).every(([name, digest]) => {
    const file = join(pages, name);
    return existsSync(file) && sha256(readFileSync(file)) === digest;
  });

/** Newer versions of the app's pages, from a folder or an address. */
export class Updates {
  private found?: Release;
  private downloading?: Promise<void>;
  private downloaded?: Release;
  private readonly installed: string;
  /** The pages that were shown in this run, the present ones first. */
  private readonly shown: string[];

  constructor(
    private readonly folder: string,
    /** The app that came with this host. */
    private readonly own: string,
    /** A folder or an address; without one there are no updates. */
    private readonly source: string | undefined,
  ) {
    this.installed = join(folder, 'installed.json');
    this.shown = [this.chosen()];
  }

  /** The pages that a window gets when it starts. */
  get pages(): string {
    return this.shown[0];
  }

  /** Where a file of the program lies: a window that was open before an update asks for those of its own version. */
  folderOf(name: string): string {
    return this.shown.find((pages) => existsSync(join(pages, name))) ?? this.pages;
  }

  async check(): Promise<string | undefined> {
    if (!this.source) return undefined;
    const release = JSON.parse((await this.read('latest.json')).toString()) as Release;
    const names = Object.keys(release.files ?? {});
    const whole = names.includes('index.html') && names.every((name) => path.test(name));
    if (!versionText.test(release.version) || !whole) throw new Error('The published update has no form that is known');
    const isNew = release.contract === hostContract && release.version !== versionOf(this.pages);
    this.found = isNew ? release : undefined;
    return this.found?.version;
  }

  /** Once for all windows that ask. */
  download(): Promise<void> {
    this.downloading ??= this.fetchAll().finally(() => (this.downloading = undefined));
    return this.downloading;
  }

  /** All of it or nothing: a file that isn't what was published ends it. */
  private async fetchAll(): Promise<void> {
    if (!this.found) throw new Error('There is no update');
    const release = this.found;
    const { version, files } = release;
    const place = join(this.folder, version);
    // Another window may have fetched it already, and be about to install it.
    if (!isWhole(place, files)) {
      if (this.downloaded?.version === version) this.downloaded = undefined;
      await this.tidy();
      const beside = `${place}.new`;
      for (const [name, digest] of Object.entries(files)) {
        const data = await this.read(`${version}/${name}`);
        if (sha256(data) !== digest) throw new Error(`${name} isn't what was published`);
        await mkdir(dirname(join(beside, name)), { recursive: true });
        await writeFile(join(beside, name), data, { flush: true });
      }
      await rename(beside, place);
    }
    this.downloaded = release;
  }

  async install(): Promise<void> {
    if (!this.downloaded) throw new Error('No update was downloaded');
    const { version, files } = this.downloaded;
    const notice: Installed = { version, files, replaced: versionOf(this.own) };
    // In one go: another window may install it too.
    writeFileSync(`${this.installed}.new`, JSON.stringify(notice), { flush: true });
    renameSync(`${this.installed}.new`, this.installed);
    this.shown.unshift(this.chosen());
  }

  /** A host that was itself replaced since then brings newer pages. */
  private chosen(): string {
    try {
      // Older versions have noted no files.
      const { version, files = {}, replaced } = JSON.parse(readFileSync(this.installed, 'utf8')) as Installed;
      const pages = join(this.folder, version);
      if (replaced !== versionOf(this.own)) return this.own;
      if (versionOf(pages) === version && isWhole(pages, files)) return pages;
      throw new Error(`${pages} isn't whole`);
    } catch (e) {
      if ((e as NodeJS.ErrnoException).code !== 'ENOENT')
        console.error(`The installed update is left out: ${String(e)}`);
    }
    return this.own;
  }

  /** Takes away older versions, and what a download has left that was broken off. */
  private async tidy(): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    const kept = [this.installed, ...this.shown, join(this.folder, this.downloaded?.version ?? '')];
    for (const name of await readdir(this.folder)) {
      const file = join(this.folder, name);
      if (!kept.includes(file)) await rm(file, { recursive: true, force: true });
    }
  }

  private async read(name: string): Promise<Buffer> {
    if (!/^https?:/.test(this.source!)) return readFile(join(this.source!, name));
    if (!safeAddress.test(this.source!)) throw new Error('Updates are taken over a safe connection only');
    const address = `${this.source!.replace(/\/$/, '')}/${name}`;
    const answer = await fetch(address, { signal: AbortSignal.timeout(patience) });
    if (!answer.ok) throw new Error(`${name}: the server answered ${answer.status}`);
    return Buffer.from(await answer.arrayBuffer());
  }
}

/** Puts a built app where `Updates` finds it. The list comes last: whoever looks meanwhile finds a whole release. */
export async function publishUpdate(pages: string, to: string): Promise<void> {
  const version = versionOf(pages);
  const release: Release = { version, contract: hostContract, files: {} };
  for (const entry of await readdir(pages, { recursive: true, withFileTypes: true })) {
    const file = join(entry.parentPath, entry.name);
    const name = relative(pages, file).replaceAll('\\', '/');
    // Compressed copies are for web servers.
    if (!entry.isFile() || !path.test(name) || /\.(br|gz)$/.test(name)) continue;
    const published = join(to, version, name);
    await mkdir(dirname(published), { recursive: true });
    await copyFile(file, published);
    release.files[name] = sha256(await readFile(published));
  }
  await writeFile(join(to, 'latest.json.new'), JSON.stringify(release));
  await rename(join(to, 'latest.json.new'), join(to, 'latest.json'));
}
