import { type ChildProcess, spawn } from 'node:child_process';
import { once as event } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { afterAll, expect, onTestFinished } from 'vitest';
import { findBrowser } from '../../host/app-window';
import { type Library, startLibrary } from '../../library/server';
import type { Setting } from '../../src/platform/runtime';
import { once } from '../../src/services/once';

/** One for all tests of a file; each has a profile of its own. */
const browser = once(() => chromium.launch({ executablePath: findBrowser() }));
afterAll(async () => (await browser()).close());

const root = join(import.meta.dirname, '../..');
const sizes = { phone: { width: 390, height: 844 }, desktop: { width: 1200, height: 800 } };

export interface ReaderOptions {
  /** The app with the tests' own screens, instead of the real ones. */
  ownScreens?: boolean;
  size?: keyof typeof sizes;
  /** The library's folder, when a test changes what is in it. */
  modules?: string;
  /** The built app, when a test changes it. */
  pages?: string;
  /** Where readers reach the library, when something stands before it. */
  before?: (library: string) => Promise<string>;
  /** Where it opens, instead of the first screen. */
  fragment?: string;
}

/** A browser without a window has no save dialog. This one has the file saved among the downloads. */
function saveIntoDownloads(): void {
  const showSaveFilePicker = async ({ suggestedName }: { suggestedName: string }) => {
    const pieces: Blob[] = [];
    const write = async (piece: Blob) => void pieces.push(piece);
    const close = async () => {
      const link = document.createElement('a');
      link.href = URL.createObjectURL(new Blob(pieces));
      link.download = suggestedName;
      link.click();
    };
    return { createWritable: async () => ({ write, close }) };
  };
  Object.assign(window, { showSaveFilePicker });
}

/** A link that says the language: whoever comes without one is greeted, and asked for it. */
const english = '#/en';

/** The app as a person has it: started, clicked, closed or killed, and started again with what it kept. */
export class Reader {
  page!: Page;
  /** Of the present run; a fragment may follow. */
  address = '';
  /** What the page complained of. A test that provokes something takes it out. */
  readonly errors: string[] = [];
  private context!: BrowserContext;
  private host?: ChildProcess;

  private constructor(
    private readonly setting: Setting,
    private readonly folder: string,
    private readonly pages: string,
    private readonly library: Library,
    private readonly online: string,
    private readonly size: keyof typeof sizes,
  ) {}

  /** For one test, which fails when the page has complained. */
  static async start(
    setting: Setting,
    { ownScreens = false, size, modules, fragment = english, before, ...options }: ReaderOptions = {},
  ): Promise<Reader> {
    const pages = options.pages ?? join(root, ownScreens ? 'dist/journeys/browser' : 'dist/app/browser');
    const library = await startLibrary({ port: 0, data: modules ?? join(root, '.data/library'), pages });
    const usual = setting === 'desktop' || setting === 'web' ? 'desktop' : 'phone';
    const online = (await before?.(library.url)) ?? `${library.url.replace('127.0.0.1', 'localhost')}/`;
    const folder = mkdtempSync(join(tmpdir(), 'reader-test-'));
    const reader = new Reader(setting, folder, pages, library, online, size ?? usual);
    onTestFinished(() => reader.end());
    reader.context = await (
      await browser()
    ).newContext({
      viewport: sizes[reader.size],
      hasTouch: reader.size === 'phone',
      permissions: ['clipboard-read', 'clipboard-write'],
    });
    await reader.context.addInitScript(saveIntoDownloads);
    await reader.open(fragment);
    return reader;
  }

  /** Where the desktop app keeps its files. */
  get data(): string {
    return join(this.folder, 'data');
  }

  /** Ends everything, at once or as a user does, and starts again. */
  async restart({ killed = false, fragment = '' } = {}): Promise<void> {
    if (killed) {
      // The page rightly complains that its host is gone.
      this.page.removeAllListeners('console');
      await this.stopHost('SIGKILL');
    }
    await this.page.close();
    if (!killed) await this.stopHost('SIGTERM');
    await this.open(fragment);
  }

  /** From now on the page may complain: the test takes away what it relies on. */
  expectTrouble(): void {
    this.page.removeAllListeners('console');
  }

  /** The window stays open. */
  async killHost(): Promise<void> {
    await this.stopHost('SIGKILL');
  }

  /** For the apps there is no network from now on; what lies on the device is still there. */
  async endNetwork(): Promise<void> {
    this.expectTrouble();
    await this.library.close();
  }

  async offline(offline: boolean): Promise<void> {
    await this.context.setOffline(offline);
  }

  /** By the bar below the screens where it has the tab, else by the menu. */
  async openTab(name: string): Promise<void> {
    const inBar = this.page.locator(`tab-bar .tab-button:not(.tab-hidden)[aria-label="${name}"]`);
    if (this.setting !== 'web' && (await inBar.count())) return inBar.click();
    const besideScreens = this.setting === 'web' && this.size === 'desktop';
    // As with a stroke from the edge: not every screen has the button.
    if (!besideScreens)
      await this.page
        .locator('ion-menu')
        .first()
        .evaluate((menu: HTMLIonMenuElement) => menu.open());
    await this.page.locator('left-menu').getByRole('button', { name, exact: true }).click();
  }

  /** Opens the tab of a category and gets its first modules; the web edition has all of them. */
  async getModules(tab: string, ...titles: string[]): Promise<void> {
    await this.openTab(tab);
    if (this.setting === 'web') return;
    await this.page.locator('home-frame').getByRole('button', { name: 'Download', exact: true }).click();
    for (const title of titles) {
      await this.page.getByText(title).click();
      await this.page.getByRole('button', { name: `Delete ${title}` }).waitFor();
    }
    await this.page.locator('ion-segment-button:visible').first().click();
  }

  private async open(fragment = ''): Promise<void> {
    this.address = this.setting === 'web' ? this.online : await this.startHost();
    this.page = await this.context.newPage();
    this.page.setDefaultTimeout(20_000);
    this.page.on('pageerror', (e) => this.errors.push(String(e)));
    this.page.on('console', (message) => {
      if (message.type() === 'error') this.errors.push(message.text());
    });
    await this.page.goto(this.address + fragment);
    await this.page.waitForSelector('.splashscreen:not(.is-visible)', { state: 'attached' });
  }

  private async startHost(): Promise<string> {
    const { data } = this;
    mkdirSync(data, { recursive: true });
    const port = new URL(this.library.url).port;
    const args = [
      'host/main.ts',
      this.setting,
      '--no-window',
      '--output-port',
      '0',
      '--online',
      port,
      '--data',
      data,
      '--pages',
      this.pages,
    ];
    this.host = spawn(process.execPath, ['--import', 'tsx', ...args], {
      cwd: root,
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const [address] = (await event(createInterface(this.host.stdout!), 'line')) as [string];
    return address;
  }

  private async stopHost(signal: NodeJS.Signals): Promise<void> {
    const host = this.host;
    if (!host || host.exitCode !== null || host.signalCode !== null) return;
    const ended = event(host, 'exit');
    host.kill(signal);
    await ended;
  }

  private async end(): Promise<void> {
    await this.context?.close();
    await this.stopHost('SIGTERM');
    await this.library.close();
    rmSync(this.folder, { recursive: true, force: true });
    expect(this.errors).toEqual([]);
  }
}
