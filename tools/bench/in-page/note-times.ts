import { find, framesUntil, painted, tap, visible } from './frames';
import { longestTask } from './work-times';

const quotation = (n: number) =>
  `<q-b data-link="1 43 ${1 + (n % 21)} - John ${1 + (n % 21)}">` +
  Array.from({ length: 3 }, (_, verse) => `<div><qv>${verse + 1}</qv><p>${sentence.repeat(4)}</p></div>`).join('') +
  `<qr>John ${1 + (n % 21)}</qr></q-b><br>`;
const sentence = 'For God so loved the world, that he gave his only begotten Son, that whosoever believeth. ';

/** 200 pages: 500,000 characters and 300 quotations. */
const markup = Array.from({ length: 300 }, (_, n) => {
  const line = `${sentence}<b>He slept</b>, and <hl-1>an angel touched him</hl-1>. ${n}<br>`;
  return `<h1>Section ${n}</h1>${line.repeat(4)}${quotation(n)}`;
}).join('');

const editor = 'page-notes-edit .editor';

async function typeAt(field: HTMLElement, place: Node, offset: number): Promise<number> {
  field.focus();
  getSelection()!.collapse(place, offset);
  await new Promise((resolve) => setTimeout(resolve, 100));
  const start = await painted();
  document.execCommand('insertText', false, 'x');
  return (await painted()) - start;
}

export const noteTimes = {
  /** Writes the note into the store of the browser, and gives the number of its characters. */
  async writeLongNote(): Promise<number> {
    const text = new DOMParser().parseFromString(markup, 'text/html').body.textContent;
    const note = { id: '1', category: 0, title: 'Long', text, html: markup, scroll: 0, deleted: 0, timestamp: 1 };
    await new Promise((resolve, reject) => {
      const opening = indexedDB.open('notes');
      opening.onerror = reject;
      opening.onsuccess = () => {
        const transaction = opening.result.transaction('notes', 'readwrite');
        transaction.objectStore('notes').put(note);
        transaction.oncomplete = resolve;
      };
    });
    return text.length;
  },

  /** The same markup as a page would show it, in ms. */
  async setPlainNote(): Promise<number> {
    const place = find('page-notes-category ion-content')!.appendChild(document.createElement('div'));
    place.className = 'editor';
    const start = await painted();
    place.innerHTML = markup;
    const time = (await painted()) - start;
    place.remove();
    return time;
  },

  async openNotes(): Promise<void> {
    await framesUntil(() => visible('page-notes .entry'));
    tap('page-notes .entry', 'All notes');
    await framesUntil(() => visible('page-notes-category .entry'));
  },

  /** From the tap on the note to its text, in ms. */
  async openNote(): Promise<number> {
    const start = await painted();
    tap('page-notes-category .entry', 'Long');
    return (await framesUntil(() => visible(`${editor} [data-link]`))).time - start;
  },

  async closeNote(): Promise<void> {
    find('page-notes-edit ion-button')!.click();
    await framesUntil(() => !find('page-notes-edit'));
  },

  /** From a key in the middle of the note to its letter on the screen, in ms. */
  async typeInNote(): Promise<number> {
    const text = document.querySelectorAll(`${editor} b`)[600].firstChild!;
    text.parentElement!.scrollIntoView({ block: 'center' });
    return typeAt(find(editor)!, text, 2);
  },

  /** The same in an empty field: the next frame. */
  async typeInField(): Promise<number> {
    const field = document.body.appendChild(document.createElement('div'));
    field.contentEditable = 'true';
    field.style.cssText = 'position: fixed; inset: 0 auto auto 0; z-index: 9';
    const time = await typeAt(field, field, 0);
    field.remove();
    return time;
  },

  /** The longest time in ms for which the note stands still while it is stored. */
  storeNote: () => longestTask(() => new Promise((resolve) => setTimeout(resolve, 2500))),
};
