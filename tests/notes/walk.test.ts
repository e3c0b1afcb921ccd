import type { CDPSession, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openEditorPage, openInTwoWindows } from './editor-browser';

let page: Page;
let device: CDPSession;
beforeAll(async () => {
  page = await openEditorPage();
  device = await page.context().newCDPSession(page);
  await page.addScriptTag({ content: [faults, differences, select, offset, writeElsewhere, drag].join('\n') });
});

/** Small letters are the writer's own; each quoted verse has a capital of its own. */
const verses = { '16': 'A', '17': 'B', 'en-1': 'C', 'en-2': 'D', '4': 'E' };
const verse = (label: keyof typeof verses, text: string) =>
  `<div><qv>${label}</qv>${text.replaceAll('*', verses[label])}</div>`;
const note = [
  '<br>one two<br><h1>three</h1>four <b>five</b><br>',
  `<q-b data-link="1 43 3 - John 3">${verse('16', '<p><pn>3</pn> *** **</p>')}${verse('17', '** <i>***</i>')}<qr>3:16</qr></q-b>`,
  'six seven<br><br>eight<br>',
  `<q-s data-link="1 12 - Song">${verse('en-1', '<p><p>** ***<br>**</p></p>')}${verse('en-2', '<p><p>***</p></p>')}</q-s>`,
  `<br><q-m data-link="1 53-0614 1 - Sermon">${verse('4', '<p>* *** **</p>')}</q-m>nine<br>`,
].join('');

/** A repeatable series of numbers below a limit. */
function dice(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) % limit;
  };
}

/** Runs in the page: what is wrong with the note in the first window. */
function faults(labels: Record<string, string>): string[] {
  const { lib, one } = window as any;
  const { editor } = one;
  const found: string[] = [];
  const { view, doc } = editor;
  doc.descendants((node: any) => {
    if (node.type.name !== 'quotation') return true;
    if (!node.attrs.own['data-link']) found.push('a quotation without its source');
    let open: string[] = [];
    let between = '';
    node.descendants((piece: any) => {
      if (piece.type.name === 'verse') {
        if (/[A-Z]/.test(between)) open = [];
        between = '';
        open.push(labels[piece.attrs.label]);
      }
      if (!piece.isText) return;
      const { text } = piece;
      between += text;
      if (/[a-z]/.test(text)) found.push(`own text in a quotation: ${text}`);
      for (const letter of text.match(/[A-Z]/g) ?? [])
        if (!open.includes(letter)) found.push(`${letter} without its label`);
    });
    return false;
  });
  const controls = view.dom.querySelectorAll('qa').length;
  if (controls !== view.dom.querySelectorAll('[data-link]').length) found.push('controls are missing');
  const shown = Array.from(view.dom.childNodes, (line: any) => line.textContent).join('');
  const written = doc.textBetween(0, doc.content.size, '', (leaf: any) => leaf.attrs.label ?? '');
  if (shown !== written) found.push(`shown: ${shown}, written: ${written}`);
  const [now, again] = [doc, lib.opened(editor.html, []).doc].map((one) => lib.linesOf(one).join('/'));
  if (again !== now) found.push(`opened again: ${again}\nbefore: ${now}`);
  return found;
}

/** Runs in the page, when everything is stored: what the two windows and the store don't have alike. */
function differences(): string[] {
  const { lib, one, two, note } = window as any;
  const docs = [one.editor.doc, two.editor.doc, lib.opened(note.html, []).doc];
  const all = docs.map((doc) => lib.linesOf(doc).join('/'));
  return new Set(all).size > 1 ? ['first window, second window, store:', ...all] : [];
}

/** Runs in the page; the ends are thousandths of the note. */
function select(view: any, anchor: number, head: number): void {
  const { doc, tr } = view.state;
  const at = (share: number) => doc.resolve(Math.round((doc.content.size * share) / 1000));
  view.dispatch(tr.setSelection((window as any).lib.between(at(anchor), at(head))));
}

/** Runs in the page: the letters and line ends before the caret. */
function offset(): number {
  const selection = getSelection()!;
  const { focusNode, focusOffset } = selection;
  selection.setBaseAndExtent((window as any).one.editor.view.dom, 0, focusNode!, focusOffset);
  const { length } = selection.toString();
  selection.collapse(focusNode, focusOffset);
  return length;
}

/** Runs in the page. */
function writeElsewhere(text: string, anchor: number, head: number): void {
  const { lib, two } = window as any;
  const { view } = two.editor;
  select(view, anchor, head);
  if (!lib.isQuoted(view.state.selection)) view.dispatch(view.state.tr.insertText(text));
}

/** Runs in the page. */
function drag(to: number): void {
  const { lib, one } = window as any;
  const { view } = one.editor;
  const { doc, selection } = view.state;
  const target = Math.round((doc.content.size * to) / 1000);
  if (lib.depthOfQuotation(doc.resolve(target))) return;
  const event = (name: string, position: number, dataTransfer: DataTransfer) => {
    const { left, top, bottom } = view.coordsAtPos(position);
    const place = { clientX: left + 1, clientY: (top + bottom) / 2 };
    view.dom.dispatchEvent(new DragEvent(name, { ...place, dataTransfer, bubbles: true, cancelable: true }));
  };
  const data = new DataTransfer();
  event('dragstart', selection.from, data);
  event('drop', target, data);
  event('dragend', selection.from, data);
}

/** The editor reads what the browser has changed a moment later. */
const pause = () => page.evaluate(() => new Promise((done) => setTimeout(done, 25)));

const isQuoted = () => page.evaluate('lib.isQuoted(one.editor.state.selection)');

async function walk(seed: number, length: number): Promise<void> {
  const roll = dice(seed);
  await openInTwoWindows(page, note);
  let word = 0;
  const letters = () => `w${(word++).toString(26).replace(/\d/g, (digit) => 'qrstuvwxyz'[Number(digit)])} `;
  for (let step = 0; step < length; step++) {
    const before = await page.evaluate('one.editor.html');
    const anchor = roll(1001);
    const head = roll(3) ? Math.min(1000, anchor + roll(300)) : anchor;
    await page.evaluate(`select(one.editor.view, ${anchor}, ${head}); one.editor.view.focus()`);
    const quoted = await isQuoted();
    const text = quoted ? `${roll(10)}` : letters();
    const elsewhere = roll(900);
    const key = (name: string) => [name, () => page.keyboard.press(name)] as const;
    const run = (code: string) => [code, () => page.evaluate(code)] as const;
    const withoutKey = async (command: string) => {
      const event = { windowsVirtualKeyCode: 229, key: 'Unidentified', commands: [command] };
      await device.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...event });
      await device.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
    };
    /** Chrome on Android takes what stands before the caret, and heeds no answer. */
    const takeBefore = async (letters: number) => {
      const end: number = await page.evaluate('offset()');
      const range = { replacementStart: Math.max(0, end - letters), replacementEnd: end };
      await device.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0, ...range });
    };
    const compose = async (text: string) => {
      await device.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
      await pause();
    };
    const ways = [
      [`type ${text}`, () => page.keyboard.type(text)],
      [`insert ${text}`, () => page.keyboard.insertText(text)],
      [
        `compose ${text}`,
        async () => {
          for (const part of [text[0], text]) await compose(part);
          await device.send('Input.insertText', { text });
        },
      ],
      [
        'compose, and delete more than that',
        async () => {
          for (const part of [text, '']) await compose(part);
          for (let letter = 0; letter < 3; letter++) await withoutKey('deleteBackward');
        },
      ],
      ['delete backward', () => withoutKey('deleteBackward')],
      [
        'delete on a phone',
        async () => {
          await page.evaluate(`select(one.editor.view, ${head}, ${head})`);
          for (let press = 0; press < 4; press++) await takeBefore(1 + roll(2) * roll(5));
        },
      ],
      ['delete forward', () => withoutKey('deleteForward')],
      ['undo by menu', () => withoutKey('undo')],
      ...['Backspace', 'Delete', 'Control+Backspace', 'Shift+Delete', 'Enter', 'Control+x', 'Control+c'].map(key),
      ...(quoted ? [] : [key('Control+v'), key('Control+v')]),
      ...(quoted ? [] : [run(`drag(${roll(1001)})`)]),
      run(`one.change(lib.format(${roll(13) - 2}))`),
      run('one.undoAction()'),
      run('one.undoAction()'),
      run('one.redoAction()'),
      run(`writeElsewhere('${letters()}', ${elsewhere}, ${elsewhere + roll(2) * roll(100)})`),
      run('note.settle()'),
      run('note.settle()'),
    ] as const;
    const [name, act] = ways[roll(ways.length)];
    await act();
    await pause();
    const wrong: string[] = await page.evaluate(`faults(${JSON.stringify(verses)})`);
    const isWritten = !name.endsWith(text) || (await page.evaluate<string>('one.editor.text')).includes(text.trim());
    if (!isWritten) wrong.push('it reads otherwise');
    if (name === 'note.settle()') wrong.push(...(await page.evaluate<string[]>('differences()')));
    if (wrong.length) {
      const after = await page.evaluate('one.editor.html');
      expect.fail(`seed ${seed}, step ${step}: ${anchor}-${head} ${name}\n${wrong.join('\n')}\n${before}\n${after}`);
    }
  }
}

it('keeps apart what is quoted and what is not, whatever is done', async () => {
  // For longer walks: SEEDS=2,3,4 STEPS=1000
  const seeds = process.env['SEEDS']?.split(',').map(Number) ?? [1];
  const failed: string[] = [];
  for (const seed of seeds) await walk(seed, Number(process.env['STEPS'] ?? 150)).catch((e) => failed.push(e.message));
  expect(failed.join('\n\n')).toBe('');
}, 600_000);
