/*
 * Builds a bare page around the machine's facilities and opens it in a real browser.
 * `buildMachinePage` must have filled the folder, and something must serve it, before
 * `openMachinePage` gets its address.
 */
import { build } from 'esbuild';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium, type Browser, type Page } from 'playwright-core';
import type { Machine } from '../../src/platform/machine';
import { findBrowser } from '../../host/app-window';

declare global {
  interface Window {
    machine: Machine;
  }
}

/** Builds a page that has nothing but the machine's facilities, for measuring and testing them in a real browser. */
export async function buildMachinePage(folder: string): Promise<void> {
  // Splitting needs the esm format and an output folder. The entry is named `main` because the
  // page below loads `main.js`.
  await build({
    stdin: {
      contents: `import { machine } from './src/platform/machine'; window.machine = machine();`,
      resolveDir: join(import.meta.dirname, '../..'),
    },
    outdir: folder,
    entryNames: 'main',
    bundle: true,
    splitting: true,
    minify: true,
    format: 'esm',
  });
  await writeFile(
    join(folder, 'index.html'),
    `<!doctype html>
     <html>
       <head><base href="./" /><title>Machine</title></head>
       <body><div class="splashscreen is-visible"></div><input /><script type="module" src="main.js"></script></body>
     </html>`,
  );
}

/**
 * Returns once the page's script has set `window.machine`, so it can be used at once. Closing the
 * browser is up to the caller.
 */
export async function openMachinePage(address: string): Promise<{ browser: Browser; page: Page }> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  await page.goto(address);
  await page.waitForFunction(() => 'machine' in window);
  return { browser, page };
}
