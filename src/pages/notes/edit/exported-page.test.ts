/*
 * Checks the exported page against its whole markup, and file names against a table of titles.
 */
import { expect, it } from 'vitest';
import type { CleanMarkup } from '../../../services/mark-text';
import { exportedPage, fileName } from './exported-page';

it('makes a page that shows the note anywhere', () => {
  // The "br" inside the attribute checks that a quoted ">" doesn't end the opening tag of the
  // quotation.
  const note =
    '<br><hl-0>a</hl-0> <c>why</c><span id="noteCaret"></span><br>' +
    '<q-b data-link="1 43 3 - John 3<br>A &amp; B"><div><qv>16</qv><pn>1</pn>For God</div><qr>John 3</qr></q-b><br>';
  expect(exportedPage('A <b> & C', note as CleanMarkup)).toBe(
    '<!DOCTYPE html><html><head><meta charset="utf-8"><title>A &lt;b> &amp; C</title>' +
      '<style>body,h1,p,div,blockquote,li,td{unicode-bidi:plaintext;overflow-wrap:anywhere}</style></head><body>' +
      '<br><span style="background:#A8FFCE">a</span> (why)<br>' +
      '<blockquote style="margin-left:0;border-left:5px solid #D07034;padding-left:15px">' +
      '<div><b>1</b>For God</div><i>John 3</i></blockquote><br></body></html>',
  );
});

// Control characters are replaced before trimming, so the third title leaves a dash, not the
// fallback. The last one shows that whole characters are counted, not halves of surrogate pairs.
it.each([
  ['Plan', 'Plan'],
  ['../a/b:c', '..-a-b-c'],
  [' \u0007 ', '-'],
  ['  ', 'Untitled'],
  ['Säen & <ernten>?', 'Säen & -ernten--'],
  ['😀'.repeat(100), '😀'.repeat(60)],
])('names the file of "%s"', (title, name) => {
  expect(fileName(title, 'Untitled')).toBe(name);
});
