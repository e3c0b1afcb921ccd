import { expect, it } from 'vitest';
import { openEditorPage, openInTwoWindows } from './editor-browser';

/** Writes words at random places of a note in two windows, which store and take in each other's at any time. */
const write = `(async () => {
  let seed = SEED;
  const random = (count) => (seed = (seed * 48271) % 2147483647) % count;
  const note = lib.shareNote('<br>first<br><br>second<br><q-b data-link="1 43 3 - John 3"><div>third</div></q-b><br>');
  const windows = [await note.open(), await note.open()];
  for (let word = 1; word <= 60; word++) {
    const { editor, saving } = windows[random(2)];
    const { tr, doc } = editor.state;
    const ends = [];
    doc.descendants((node, place) => void (node.isTextblock && ends.push(place + node.nodeSize - 1)));
    const end = ends[random(ends.length)];
    editor.view.dispatch(random(3) ? tr.insertText(' w' + word, end) : tr.insertText('w' + word, end).split(end));
    if (!random(3)) void saving.flush();
    if (!random(4)) await saving.refresh();
  }
  await note.settle();
  const texts = windows.map(({ editor }) => editor.text);
  note.close();
  return texts;
})()`;

it('has every word once, however quickly two windows write into the same note', async () => {
  const page = await openEditorPage();
  const written = ['first', 'second', 'third', ...Array.from({ length: 60 }, (_, i) => `w${i + 1}`)].sort();
  for (let seed = 1; seed <= 20; seed++) {
    const [one, other] = await page.evaluate<string[]>(write.replace('SEED', `${seed}`));
    expect(other).toBe(one);
    expect(one.split(/\s+/).filter(Boolean).sort()).toEqual(written);
  }
});

it('has the last words of a closed note that could not be stored at once, also when others have written meanwhile', async () => {
  const page = await openEditorPage();
  await openInTwoWindows(page, '<br>first<br>second<br>');
  const stored = await page.evaluate(`(async () => {
    const later = window.setTimeout;
    window.setTimeout = (step, milliseconds) => later(step, milliseconds / 100);
    const write = ({ editor }, word, place) => editor.view.dispatch(editor.state.tr.insertText(word, place));
    const { notes } = one.saving;
    const { rewriteNote } = notes;
    notes.rewriteNote = async () => {
      notes.rewriteNote = rewriteNote;
      write(two, ' theirs', two.editor.doc.content.size - 1);
      await two.saving.flush();
      throw new Error('The disk is full');
    };
    write(one, 'mine ', 1);
    await one.close();
    return lib.opened(note.html, []).doc.textContent;
  })()`);
  expect(stored).toBe('mine firstsecond theirs');
});
