import { build } from 'esbuild';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll } from 'vitest';
import { findBrowser } from '../../host/app-window';

/** A page with the note editor in it, as `lib`, until the tests of the file are over. */
export async function openEditorPage(): Promise<Page> {
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, 'editor-page.ts')],
    bundle: true,
    write: false,
    globalName: 'lib',
  });
  const browser = await chromium.launch({ executablePath: findBrowser() });
  afterAll(() => browser.close());
  const page = await browser.newPage();
  await page.setContent('<page-notes-edit></page-notes-edit>');
  await page.addStyleTag({ path: join(import.meta.dirname, '../../src/pages/notes/edit/notes-edit.page.css') });
  await page.addScriptTag({ content: outputFiles[0].text });
  return page;
}

/** Opens a note in two windows, as `one` and `two`, in place of the one before. */
export const openInTwoWindows = (page: Page, html: string): Promise<void> =>
  page.evaluate(async (html) => {
    const { lib } = window as any;
    (window as any).note?.close();
    const note = ((window as any).note = lib.shareNote(html));
    (window as any).one = await note.open();
    (window as any).two = await note.open();
  }, html);
