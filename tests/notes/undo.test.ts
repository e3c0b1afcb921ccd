import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openEditorPage, openInTwoWindows } from './editor-browser';

let page: Page;
beforeAll(async () => void (page = await openEditorPage()));

/** Opens a note in two windows; steps are keys for the first one, or code with `one` and `two` for their notes. */
async function steps(note: string, ...all: string[]): Promise<string[]> {
  await openInTwoWindows(page, note);
  await page.evaluate('one.editor.view.focus()');
  for (const step of all) await (step.includes('(') ? page.evaluate(step) : page.keyboard.type(step));
  return page.evaluate(`[one, two].map(({ editor }) => editor.text)`);
}
const type = (who: string, text: string, at: string) =>
  `${who}.editor.view.dispatch(${who}.editor.state.tr.insertText('${text}', ${at}))`;

const undo = 'one.undoAction()';
const redo = 'one.redoAction()';
const settle = 'note.settle()';
const all = `one.editor.view.dispatch(one.editor.state.tr.setSelection(one.editor.state.selection.constructor.create(one.editor.doc, 1, one.editor.doc.content.size - 1)))`;

it('takes away only what was done in its own window', async () => {
  const end = 'two.editor.doc.content.size - 1';
  const theirs = [type('two', ' theirs', end), settle];
  expect(await steps('<br>a<br>b<br>', 'mine ', ...theirs, undo, settle)).toEqual(['a\nb theirs', 'a\nb theirs']);
  expect(await page.evaluate(`${redo}; note.settle().then(() => two.editor.text)`)).toBe('mine a\nb theirs');
  expect(await page.evaluate('note.html')).toContain('b theirs');
});

it.each([
  ['typed over', ['x']],
  [
    'deleted letter by letter',
    Array.from(
      { length: 26 },
      () =>
        `one.editor.run((state, dispatch) => dispatch(state.tr.delete(state.doc.content.size - 2, state.doc.content.size - 1)))`,
    ),
  ],
])('brings back a text that was %s while it was being written', async (_how, loss) => {
  const [lost] = await steps('<br>a<br>', 'written without a pause ', all, ...loss);
  expect(lost.length).toBeLessThan(2);
  expect(await page.evaluate(`${undo}; one.editor.text`)).toBe('written without a pause a');
  expect(await page.evaluate(`${undo}; one.editor.text`)).toBe('a');
  expect(await page.evaluate(`${redo}; one.editor.text`)).toBe('written without a pause a');
});
