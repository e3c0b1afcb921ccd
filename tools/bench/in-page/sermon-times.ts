import { atRest, find, framesUntil, painted, tap, type, visible } from './frames';

const home = 'page-message';
const text = 'page-message-read';
const results = 'page-message-fulltext';

/** What a reader of sermons waits for, in ms. */
export const sermonTimes = {
  /** From the tap on the section to its list, which takes touches. */
  async openList(): Promise<number> {
    const start = await painted();
    // Wide pages have the menu, the others the bar.
    if (visible('left-menu button')) tap('left-menu button', 'Message');
    else find('tab-bar [aria-label="Message"]')!.click();
    return (await framesUntil(() => visible(`${home} entry-listing .entry`))).time - start;
  },

  /** From a letter in the filter to the list with its marks. */
  async filter(typed: string): Promise<number> {
    const start = await painted();
    type(`${home} input`, typed);
    const marked = () => find(`${home} hl-s`)?.textContent.toLowerCase() === typed;
    return (await framesUntil(marked)).time - start;
  },

  /** Has the paragraphs offered first. */
  async openParagraphs(title: string): Promise<void> {
    await framesUntil(() => visible(`${home} ion-segment-button`));
    tap(`${home} ion-segment-button`, 'Sermons');
    await framesUntil(() => visible(`${home} .filter input`));
    type(`${home} .filter input`, '');
    await framesUntil(() => visible(`${home} entry-listing .entry`));
    find(`${home} ion-button:has([name="nav-settings"])`)!.click();
    await framesUntil(() => visible('ion-popover ion-item'));
    tap('ion-popover ion-item', 'paragraph');
    await framesUntil(() => !find('ion-popover'));
    tap(`${home} .entry`, title);
    await framesUntil(() => visible('page-verses cell-grid button') && atRest('page-verses'));
  },

  /** From the tap on a paragraph's number to the sermon with that paragraph at its top. */
  async openSermon(paragraph: string): Promise<number> {
    const start = await painted();
    [...document.querySelectorAll<HTMLElement>('page-verses cell-grid button')]
      .find(({ textContent }) => textContent.trim() === paragraph)!
      .click();
    const atTop = () => {
      const top = find(`${text} [data-verse="${paragraph}"]`)?.getBoundingClientRect().top;
      return visible(`${text} article`) && top !== undefined && top > 0 && top < innerHeight / 3;
    };
    return (await framesUntil(atTop)).time - start;
  },

  /** The rows of the open sermon as one piece of markup; then the sermon is closed. */
  async setPlainSermon(): Promise<number> {
    await framesUntil(() => atRest(text));
    const verses = find(`${text} .verses`)!;
    const markup = verses.innerHTML.replace(/<!--.*?-->/g, '');
    const copy = verses.cloneNode() as HTMLElement;
    verses.after(copy);
    verses.hidden = true;
    await painted();
    const start = await painted();
    copy.innerHTML = markup;
    const time = (await painted()) - start;
    find(`${text} ion-button`)!.click();
    await framesUntil(() => !find(text) && atRest('page-verses'));
    return time;
  },

  async searchSermons(words: string): Promise<number> {
    tap(`${home} ion-segment-button`, 'Search');
    await framesUntil(() => visible(`${home} search-section`));
    type(`${home} input`, words);
    const start = await painted();
    find(`${home} search-section .main`)!.click();
    return (await framesUntil(() => visible(`${results} .hit`))).time - start;
  },

  async nextHits(): Promise<number> {
    const first = () => find(`${results} .hit b`)?.textContent;
    const before = first();
    const start = await painted();
    find(`${results} pager-bar ion-button:last-of-type`)!.click();
    return (await framesUntil(() => first() !== before)).time - start;
  },

  async closeHits(): Promise<void> {
    find(`${results} back-button ion-button`)!.click();
    await framesUntil(() => !find(results) && atRest(home));
  },
};
