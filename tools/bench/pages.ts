import { build } from 'esbuild';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type BrowserContext, type BrowserContextOptions, type Page } from 'playwright-core';
import { findBrowser } from '../../host/app-window';
import { serve, type ServedSetting } from './serving';

const launch = () => chromium.launch({ executablePath: findBrowser() });

/** A browser that has never been anywhere, whose pages time themselves. */
export async function openBrowser(
  options?: BrowserContextOptions,
): Promise<{ context: BrowserContext; close: () => Promise<void> }> {
  const browser = await launch();
  const context = await browser.newContext({ viewport: { width: 1200, height: 800 }, ...options });
  await context.addInitScript(await bundled('app-times.ts'));
  return { context, close: () => browser.close() };
}

/** Runs work in a new page, and fails when the page has. */
export async function visit<T>(context: BrowserContext, address: string, work: (page: Page) => Promise<T>): Promise<T> {
  const page = await context.newPage();
  const errors: Error[] = [];
  page.on('pageerror', (e) => errors.push(e));
  await page.goto(address);
  const result = await work(page);
  await page.close();
  if (errors.length) throw errors[0];
  return result;
}

/** Runs work in a page that has the services without any screen, with the folder of their module files. */
export async function withServices<T>(
  setting: ServedSetting,
  work: (page: Page, folder: string) => Promise<T>,
  fill?: (folder: string) => unknown,
): Promise<T> {
  const pages = await mkdtemp(join(tmpdir(), 'reader-bench-'));
  await writeFile(join(pages, 'services.js'), await bundled('services.ts'));
  await writeFile(
    join(pages, 'index.html'),
    '<!doctype html><head><base href="./" /><title>Services</title></head><script src="services.js"></script>',
  );
  const served = await serve(setting, pages, fill);
  const browser = await launch();
  try {
    const page = await browser.newPage();
    await page.goto(served.address);
    return await work(page, served.folder);
  } finally {
    await browser.close();
    await served.close();
    await rm(pages, { recursive: true });
  }
}

async function bundled(file: string): Promise<string> {
  const entry = join(import.meta.dirname, 'in-page', file);
  const { outputFiles } = await build({ entryPoints: [entry], bundle: true, minify: true, write: false });
  return outputFiles[0].text;
}
