import { describe, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { MemoryValues } from '../../../tests/stand-ins/memory-values';
import { nothingStored, startUserContent, userContentForms } from '../../../tests/stand-ins/user-content';
import { versionId } from '../backup/note-versions';
import type { OpenedNote } from './note';
import { type EditedNote, NoteSaving } from './note-saving';
import type { NotesService } from './notes';

const folder = temporaryFolder();

/** An editor whose lines are those of the markup. */
class Editor implements EditedNote {
  title = 'Note';
  /**
   * Joined with a bar in `content` and split at it again in `open` and `merge`, so a bar within a
   * line makes two lines of it.
   */
  lines: string[] = [];
  closed = false;
  readonly failures: unknown[] = [];
  readonly saving: NoteSaving;

  /**
   * Follows from the start, because `refresh` does nothing for an editor that isn't following.
   * Without an id the note counts as new until it is stored.
   */
  constructor(notes: NotesService, id?: string) {
    this.saving = new NoteSaving(notes, this, id);
    this.saving.follow();
  }

  /**
   * Needed before writing into an existing note: it also gives `NoteSaving` the time of the last
   * change, by which a later save is checked. The note must exist.
   */
  async open(): Promise<void> {
    this.lines = (await this.saving.open())!.html.split('|');
  }

  /**
   * The line is added and marked as unsaved before anything is awaited, so of two calls made at
   * once both lines are there before either call waits. A failing store doesn't reject this; it
   * ends up in `failures`.
   */
  async write(line: string): Promise<void> {
    this.lines.push(line);
    this.saving.changed(true);
    await this.saving.flush();
  }

  content() {
    const html = this.lines.join('|');
    return { category: 0, title: this.title, text: html, html, scroll: 0 };
  }

  /**
   * Stored lines come first, then those that only this editor has, each once: 'a|x' merged into
   * the lines a and b gives a, x, b.
   */
  async merge({ html }: OpenedNote): Promise<void> {
    this.lines = [...new Set([...html.split('|'), ...this.lines])];
  }

  written(_note: { id: string }): void {}
  gone = () => void (this.closed = true);
  failed = (e: unknown) => void this.failures.push(e);
}

/**
 * Goes by the prefix of the keys: if they were renamed, the checks for an empty list would pass
 * without testing anything.
 */
const waitingIn = (values: MemoryValues) => values.keys().filter((key) => key.startsWith('unsaved'));

describe.each(userContentForms)('in %s', (form) => {
  const start = () => startUserContent(form, nothingStored(folder));
  const html = async (notes: NotesService) => {
    const ids = await notes.getNoteIds();
    return Promise.all(ids.map(async (id) => (await notes.getNote(id))!.html));
  };

  it('stores a new note once, however quickly it is saved again', async () => {
    const { notes } = start();
    const editor = new Editor(notes);
    // A new note has its id before it is stored, so both saves are meant for the same note.
    await Promise.all([editor.write('a'), editor.write('b')]);
    expect(await html(notes)).toEqual(['a|b']);
  });

  it('counts as unsaved until the store has it, so that the editor keeps a title that was typed last', async () => {
    const { notes } = start();
    const editor = new Editor(notes);
    const stored = vi.spyOn(editor, 'written').mockImplementation(() => {});
    const writing = editor.write('a');
    // Looks once in each turn of the event loop. First `unsaved` keeps `pending` true, then
    // `storing`, which is cleared only after `written` has returned, so a gap between them would
    // show here.
    while (!stored.mock.calls.length) {
      expect(editor.saving.pending).toBe(true);
      await new Promise((resolve) => setTimeout(resolve));
    }
    await writing;
    expect(editor.saving.pending).toBe(false);
  });

  it('keeps what two windows write into the same note', async () => {
    const { notes } = start();
    const { id } = await notes.addNote({ category: 0, title: 'Note', text: '', html: 'begun', scroll: 0 });
    const [one, other] = [new Editor(notes, id), new Editor(notes, id)];
    await Promise.all([one.open(), other.open()]);
    // In each round at least one editor comes with an outdated `lastChange`. `rewriteNote` then
    // gives nothing, `takeIn` merges the stored lines, and the loop in `store` writes again.
    for (const line of ['a', 'b', 'c']) await Promise.all([one.write(`one ${line}`), other.write(`other ${line}`)]);
    const [stored] = await html(notes);
    // Sorted, since the order of the lines depends on which window was first.
    expect(stored.split('|').sort()).toEqual(
      ['begun', 'one a', 'one b', 'one c', 'other a', 'other b', 'other c'].sort(),
    );
  });

  it('takes in a quotation that a text appends meanwhile', async () => {
    const { notes } = start();
    const editor = new Editor(notes);
    await editor.write('a');
    notes.notesUpdated$.subscribe((id) => void editor.saving.noticed(id));
    // The leading bar makes the quotation a line of its own: 'a|quoted<br>' is split into a and
    // quoted<br>.
    await notes.addToNote(editor.saving.id!, -1, '|quoted');
    await expect.poll(() => editor.lines).toContain('quoted<br>');
    await editor.write('b');
    expect((await html(notes))[0].split('|').sort()).toEqual(['a', 'b', 'quoted<br>']);
  });

  it('makes a note of its own from what was typed into a deleted one, and closes when nothing was', async () => {
    const { notes } = start();
    const [one, other] = [new Editor(notes), new Editor(notes)];
    await one.write('one');
    await other.write('other');
    await notes.deleteAllCategoryNotes(0);
    // The rewrite is refused and no note is found, but there is unsaved text: `takeIn` chooses a
    // new id, and the loop in `store` writes both lines there. The other editor has nothing
    // unsaved, so its refresh ends in `gone`.
    await one.write('more');
    await other.saving.refresh();
    expect(await html(notes)).toEqual(['one|more']);
    expect(other.closed).toBe(true);
  });

  it('goes on where a merge has made a note of its own of the text, since the note was deleted elsewhere', async () => {
    const { notes } = start();
    const editor = new Editor(notes);
    await editor.write('a');
    const id = editor.saving.id!;
    const { timestamp } = (await notes.getNote(id))!;
    await notes.deleteNote({ id });
    // The id is derived from the old id and the time of the last change that the editor knows,
    // just as `keptVersion` derives it.
    await notes.writeNewNote({ ...editor.content(), id: versionId({ id, timestamp }) });
    const written = vi.spyOn(editor, 'written');
    await editor.saving.refresh();
    // `refresh` only moves the editor to the new id. `written` is called by the save that
    // `wait(0)` has scheduled, which nobody here can await.
    await expect.poll(() => written.mock.lastCall?.[0].id).toBe(versionId({ id, timestamp }));
    await editor.write('b');
    expect(await html(notes)).toEqual(['a|b']);
    expect(editor.closed).toBe(false);
  });

  it('has the last words of a closed window at the next start, once, however many tabs open then', async () => {
    const { notes, folder: data, values } = start();
    const [written, fresh] = [new Editor(notes), new Editor(notes)];
    await written.write('old');
    for (const editor of [written, fresh]) {
      editor.lines.push('last words');
      editor.saving.changed(true);
      editor.saving.closing();
    }
    notes.keepUnsavedTitle({ title: 'New' });
    const tabs = [1, 2, 3].map(() => startUserContent(form, data, values).notes);
    const [restarted] = tabs;
    // All tabs find the same notes put by and ask at the same moment, yet each text may be stored
    // only once.
    await Promise.all(tabs.map((tab) => tab.getNoteIds()));
    expect((await html(restarted)).sort()).toEqual(['last words', 'old|last words']);
    expect((await restarted.getCategories()).map(({ title }) => title)).toEqual(['New']);
    // Here the store was quick enough after all.
    await restarted.deleteAllCategoryNotes(0);
    const quick = new Editor(restarted);
    quick.lines.push('stored');
    quick.saving.changed(true);
    const storing = quick.saving.flush();
    quick.saving.closing();
    const kept = [...values.texts];
    await storing;
    expect(waitingIn(values)).toEqual([]);
    // Puts back what was forgotten, as if the window had ended between the answer of the store and
    // `forgetUnsaved`. The next start must see that these words are stored already.
    for (const [key, value] of kept) values.texts.set(key, value);
    expect(await html(startUserContent(form, data, values).notes)).toEqual(['stored']);
  });

  it('has the last words of two windows that were closed at once, though each knows only its own', async () => {
    const { notes, folder: data, values } = start();
    const otherValues = new MemoryValues();
    const editors = [notes, startUserContent(form, data, otherValues).notes].map((window) => new Editor(window));
    for (const [window, editor] of editors.entries()) await editor.write(`window ${window}`);
    for (const editor of editors) {
      editor.lines.push('last words');
      editor.saving.changed(true);
      editor.saving.closing();
    }
    // The last words of the first window have no live note to return to and must still be kept,
    // along with its earlier line.
    await notes.deleteNote({ id: editors[0].saving.id! });
    const kept = Object.fromEntries([...values.texts, ...otherValues.texts]);
    // Each window gets its own copy of the values, so neither can see there that the other has
    // dealt with a note. The ids in them were fixed by `closing` and are the same for both.
    const restarted = [1, 2].map(() => startUserContent(form, data, new MemoryValues(kept)).notes);
    await Promise.all(restarted.map((window) => window.getNoteIds()));
    expect((await html(restarted[0])).sort()).toEqual(['window 0|last words', 'window 1|last words']);
  });

  it('keeps what a window has left when the browser has no room for what it leaves later', async () => {
    const { notes, folder: data, values } = start();
    const editor = new Editor(notes);
    await editor.write('a');
    for (const line of ['b', 'c']) {
      editor.lines.push(line);
      editor.saving.changed(true);
      editor.saving.closing();
      // From the second round on nothing can be put by: b was kept, c is not. The entry with b
      // must outlast the failed attempt to replace it, hence 'a|b'.
      vi.spyOn(values, 'set').mockImplementation(() => {});
    }
    expect(await html(startUserContent(form, data, values).notes)).toEqual(['a|b']);
  });

  it('has the titles of new notes without a text whose windows were closed, and of one whose text was on its way', async () => {
    const { notes, folder: data, values } = start();
    const retitle = (editor: Editor, title: string) => {
      editor.title = title;
      editor.saving.changed(true);
    };
    await new Editor(notes).write('');
    const written = new Editor(notes);
    await written.write('a');
    written.lines.push('b');
    retitle(written, 'Note');
    const storing = written.saving.flush();
    // Gives the save its turn to take the title 'Note'. The later title then differs from what is
    // being stored while the markup is the same, so comparing markup alone would lose 'Sunday'.
    await Promise.resolve();
    retitle(written, 'Sunday');
    written.saving.closing();
    for (const title of ['Hymns', 'People to visit']) {
      const fresh = new Editor(notes);
      retitle(fresh, title);
      fresh.saving.closing();
    }
    await storing;
    // Earlier versions kept a new note without an id.
    const older = { category: 0, title: 'Prayer', text: '', html: '', scroll: 0, storing: '' };
    // What was put by above must lie under other keys, or this would overwrite it.
    values.set('unsavedNotes', JSON.stringify([older]));
    const tabs = [1, 2].map(() => startUserContent(form, data, values).notes);
    const [listed] = await Promise.all(tabs.map((tab) => tab.getCategoryNotes(0)));
    const expected = ['Hymns', 'Note', 'People to visit', 'Prayer', 'Sunday'];
    expect(listed.map(({ title }) => title).sort()).toEqual(expected);
  });

  it.each([false, true])(
    'hands the last words of a closed window to the others at once (one just opened: %s)',
    async (isNew) => {
      const { notes, folder: data, values } = start();
      const other = startUserContent(form, data, values).notes;
      const editor = new Editor(notes);
      await editor.write('a');
      const follower = new Editor(other, editor.saving.id);
      await follower.open();
      other.notesUpdated$.subscribe((id) => void follower.saving.noticed(id));
      editor.lines.push('last words');
      editor.saving.changed(true);
      editor.saving.closing();
      // The closed window's own save never settles, so its words can reach the follower only
      // through another window.
      vi.spyOn(notes, 'rewriteNote').mockReturnValue(new Promise(() => {}));
      // In the other case no window is opened, and the one already running has to take the words
      // in.
      if (isNew) await startUserContent(form, data, values).notes.getNoteIds();
      await expect.poll(() => follower.lines).toEqual(['a', 'last words']);
      expect(waitingIn(values)).toEqual([]);
    },
  );

  it('adds the last words of a closed window to a note in which another one is writing', async () => {
    const { notes, folder: data, values } = start();
    const editor = new Editor(notes);
    await editor.write('a');
    const other = new Editor(startUserContent(form, data, values).notes, editor.saving.id);
    await other.open();
    editor.lines.push('last words');
    editor.saving.changed(true);
    editor.saving.closing();
    // The save comes with an outdated time and is refused; merging the stored 'a|last words' into
    // a and b gives the order expected below.
    await other.write('b');
    expect(await html(notes)).toEqual(['a|last words|b']);
  });

  it('has the words that were typed while the store was writing when its window was closed', async () => {
    const { notes, folder: data, values } = start();
    const editor = new Editor(notes);
    await editor.write('a');
    editor.lines.push('b');
    editor.saving.changed(true);
    const storing = editor.saving.flush();
    await Promise.resolve();
    editor.lines.push('c');
    editor.saving.changed(true);
    // Puts by 'a|b|c' and names 'a|b' as `storing`, the markup still on its way. When that is
    // answered, `unsavedText` is still set, so the entry isn't forgotten.
    editor.saving.closing();
    await storing;
    expect(await html(startUserContent(form, data, values).notes)).toEqual(['a|b|c']);
  });

  it.each(['writeNewNote', 'rewriteNote'] as const)(
    'knows its own change when the answer of the store was lost (%s)',
    async (operation) => {
      const { notes } = start();
      const editor = new Editor(notes);
      const store = notes[operation] as (...change: unknown[]) => Promise<never>;
      // The change does reach the store, but the editor sees a failure and keeps its markup in
      // `unanswered`.
      vi.spyOn(notes, operation).mockImplementationOnce(async (...change: unknown[]) => {
        await store.apply(notes, change);
        throw new Error('The connection was lost');
      });
      const merge = vi.spyOn(editor, 'merge');
      // With `writeNewNote`, a is stored but its answer lost. Saving 'a|b' is then refused as the
      // id exists, `takeIn` finds the stored 'a' among the unanswered and adopts its time, and the
      // loop writes 'a|b' without a merge.
      for (const line of ['a', 'b', 'c']) await editor.write(line);
      expect(merge).not.toHaveBeenCalled();
      expect(await html(notes)).toEqual(['a|b|c']);
    },
  );

  it('leaves a note its time when only the caret has moved, or when a closed window had stored its words', async () => {
    const { notes, folder: data, values } = start();
    const editor = new Editor(notes);
    const time = async (of = notes) => (await of.getNote(editor.saving.id!))!.timestamp;
    await editor.write('a');
    const first = await time();
    // No text has changed, so `rewriteNote` is told that somebody only looked, and the time stays.
    editor.saving.changed(false);
    await editor.saving.flush();
    expect(await time()).toBe(first);
    // Leaves the entry of `closing` in place although the store gets the words, so the next start
    // meets text that is no news and must not renew the time.
    vi.spyOn(notes, 'forgetUnsaved').mockImplementation(() => {});
    const writing = editor.write('b');
    editor.saving.closing();
    await writing;
    const last = await time();
    expect(last).toBeGreaterThan(first);
    expect(await time(startUserContent(form, data, values).notes)).toBe(last);
  });

  it('tries again after a failure', async () => {
    // Only these two are faked, so that whatever else the store waits for goes on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const { notes } = start();
    const editor = new Editor(notes);
    const write = vi.spyOn(notes, 'writeNewNote').mockRejectedValueOnce(new Error('The disk is full'));
    await editor.write('a');
    expect(editor.failures).toHaveLength(1);
    // As long as `retryAfter`. The timer starts the save without awaiting it, so the result is
    // polled.
    await vi.advanceTimersByTimeAsync(5000);
    vi.useRealTimers();
    await expect.poll(() => html(notes)).toEqual(['a']);
    write.mockRestore();
  });
});
