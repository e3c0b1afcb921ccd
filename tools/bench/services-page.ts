import { chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../host/app-window';
import { writeServicesPage } from './pages';
import { serve, type ServedSetting } from './serving';

/** Runs work in a page that has only the services, with the folder of the modules that they read. */
export async function withServices<T>(
  setting: ServedSetting,
  work: (page: Page, folder: string) => Promise<T>,
  writeModules?: (folder: string) => unknown,
): Promise<T> {
  const served = await serve(setting, writeServicesPage, writeModules);
  const browser = await chromium.launch({ executablePath: findBrowser() });
  try {
    const page = await browser.newPage();
    await page.goto(served.address);
    return await work(page, served.folder);
  } finally {
    await browser.close();
    await served.close();
  }
}
