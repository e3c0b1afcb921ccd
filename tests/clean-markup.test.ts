/*
 * Runs the markup cleaner in a real browser and compares what goes in with what comes out. The
 * module is bundled in memory, put on a blank page as one global, and each case sends its HTML
 * there and gets a string back. One page serves all the cases, so the setup has to end before the
 * first of them. The three tables expect markup to come back unchanged, to be written in another
 * way, or to lose a part.
 */
import { build } from 'esbuild';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../host/app-window';
import type { cleanMarkup } from '../src/components/clean-markup';

declare global {
  interface Window {
    cleaner: { cleanMarkup: typeof cleanMarkup };
  }
}

let page: Page;
beforeAll(async () => {
  // With `write: false` the bundle exists only in `outputFiles`, and `globalName` makes the
  // exports of the module properties of `window.cleaner`.
  const { outputFiles } = await build({
    entryPoints: ['src/components/clean-markup.ts'],
    bundle: true,
    write: false,
    globalName: 'cleaner',
  });
  const browser = await chromium.launch({ executablePath: findBrowser() });
  page = await browser.newPage();
  await page.addScriptTag({ content: outputFiles[0].text });
});
afterAll(() => page.context().browser()!.close());

/**
 * The function runs in the page and can't see variables of this file, so the HTML goes along as an
 * argument.
 */
const clean = (html: string) => page.evaluate((html) => window.cleaner.cleanMarkup(html), html);

const picture = '<img src="data:image/png;base64,iVBORw0KGgo=">';

test.each([
  ['plain text', 'In the beginning'],
  [
    "the system's own elements",
    '<p><pn>1</pn> <hl-2 data-id="7">God</hl-2> <g>chord</g> <q-b class="x">John</q-b></p>',
  ],
  ['elements beside doubtful ones', `<g data-key="A">chord</g><h2 id="top" class="x">Title</h2>${picture}`],
  ['links', '<a href="https://example.org/">there</a>'],
])('keeps %s as they are', async (_, html) => expect(await clean(html)).toBe(html));

// `a\r\nb` has four characters and comes back with three. An unknown reference stays as text, so
// its ampersand gets escaped, while `&eacute;` becomes the one letter that it stands for.
test.each([
  ['another line end', 'a\r\nb', 'a\nb'],
  ['a comment', 'a<!-- b -->c', 'ac'],
  ['an unknown reference', 'a &zz; b &eacute;', 'a &amp;zz; b é'],
])('writes %s so that it has as many characters as on the screen', async (_, html, written) =>
  expect(await clean(html)).toBe(written),
);

// What is left differs by element: scripts and style sheets go with their content, a form goes but
// leaves its text, and links and pictures stay without the attribute in question.
test.each([
  ['scripts', 'a<script>alert(1)</script>', 'a'],
  ['what runs on an event', '<b onclick="alert(1)">a</b>', '<b>a</b>'],
  ['an event in disguise', '<p class="a"onclick="alert(1)">a</p>', '<p class="a">a</p>'],
  ['script addresses', '<a href="javascript:alert(1)">a</a>', '<a>a</a>'],
  ['frames', '<iframe src="https://example.org/"></iframe>a', 'a'],
  ['styles that could cover the screen', '<div style="position:fixed;inset:0">a</div>', '<div>a</div>'],
  ['style sheets', 'a<style>p{position:fixed}</style>', 'a'],
  ['forms', '<form action="https://example.org/">Password <input name="p"></form>', 'Password '],
  ['pictures from elsewhere', '<img src="https://example.org/a.png" alt="a">', '<img alt="a">'],
  ['sets of pictures', '<img srcset="https://example.org/a.png 2x">', '<img>'],
  ['recordings from elsewhere', '<audio src="https://example.org/a.mp3" autoplay></audio>a', 'a'],
])('removes %s', async (_, html, left) => expect(await clean(html)).toBe(left));
