/** Times what a person sees in the page in which it runs, from before the app begins. */

import { atRest, find, framesUntil, painted, tap, type, visible } from './frames';
import { noteTimes } from './note-times';
import { sermonTimes } from './sermon-times';
import { songTimes } from './song-times';

const title = () => find('page-bible-read h1')!.textContent;
let chapterBefore = '';

/** The cards of the reader's own material have been read. */
const cardsRead = () => {
  const cards = [...document.querySelectorAll('latest-card')];
  const read = (card: Element) => card.querySelector('.entry') ?? card.querySelector('.none small')?.textContent.trim();
  return visible('latest-card') && cards.length === 6 && cards.every(read);
};

const times = {
  /** In ms since the page was asked for. */
  usable: framesUntil(() => visible('#main ion-content, ion-app > ion-content')).then(({ time }) => time),
  readable: framesUntil(() => visible('[data-verse]')).then(({ time }) => time),

  /** The home page, with all that it tells of the reader's own material. */
  home: location.hash ? undefined : framesUntil(cardsRead).then(({ time }) => time),

  /** From the tap on "next" to the next chapter on the screen, in ms. */
  async turn(): Promise<number> {
    const before = title();
    const start = await painted();
    find('page-bible-read [aria-label="Next text"]')!.click();
    return (await framesUntil(() => title() !== before)).time - start;
  },

  /** The same for the chapter that is open, as one piece of markup in the place of the one before. */
  async setPlainMarkup(): Promise<number> {
    const article = find('page-bible-read article')!;
    const copy = article.cloneNode(true) as HTMLElement;
    const verses = copy.querySelector('.verses')!;
    const markup = verses.innerHTML.replace(/<!--.*?-->/g, '');
    verses.innerHTML = chapterBefore;
    chapterBefore = markup;
    article.replaceWith(copy);
    await painted();
    const start = await painted();
    verses.innerHTML = markup;
    const time = (await painted()) - start;
    copy.replaceWith(article);
    return time;
  },

  /** Frames from the tap on a colour to the coloured verse. */
  async highlight(verse: number): Promise<number> {
    const text = `page-bible-read [data-verse="${verse}"] .text`;
    find(text)!.click();
    await framesUntil(() => visible('[aria-label="Yellow"]'));
    find('[aria-label="Yellow"]')!.click();
    return (await framesUntil(() => visible(`${text} hl-1`))).frames;
  },
};

const searches = {
  bible: { field: 'page-bible input', button: 'page-bible search-section .main', results: 'page-bible-fulltext' },
  home: { field: 'home-search input', button: 'home-search .main', results: 'page-home-fulltext' },
};

const searchTimes = {
  async openSearch(): Promise<void> {
    await framesUntil(() => visible('page-bible ion-segment-button'));
    tap('page-bible ion-segment-button', 'Search');
    await framesUntil(() => visible('page-bible search-section'));
  },

  /** From the tap on "Search" to the page of results, and to its hits, in ms; and the longest task on the way. */
  async search({ text, from }: { text: string; from: keyof typeof searches }) {
    const { field, button, results } = searches[from];
    type(field, text);
    let longestTask = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longestTask = Math.max(longestTask, duration);
    });
    observer.observe({ type: 'longtask' });
    const start = await painted();
    find(button)!.click();
    const [page, hits] = await Promise.all([
      framesUntil(() => atRest(results)),
      framesUntil(() => visible(`${results} .hit`)),
    ]);
    // The browser tells of a task after its end.
    await new Promise((resolve) => setTimeout(resolve, 100));
    observer.disconnect();
    find(`${results} back-button ion-button`)!.click();
    await framesUntil(() => !find(results));
    return { page: page.time - start, hits: hits.time - start, longestTask };
  },

  async openInlineSearch(): Promise<void> {
    find('page-bible-read read-quick-access ion-button:last-of-type')!.click();
    await framesUntil(() => visible('page-popover-more ion-item'));
    tap('page-popover-more ion-item', 'Search');
    await framesUntil(() => visible('read-inline-search input') && !find('ion-popover'));
  },

  /** From a change of the sought text to its marks, in ms. */
  async mark(text: string): Promise<number> {
    const start = await painted();
    type('read-inline-search input', text);
    const marked = () => find('page-bible-read hl-s')?.textContent.toLowerCase() === text;
    return (await framesUntil(marked)).time - start;
  },
};

export type AppTimes = typeof times & typeof searchTimes & typeof noteTimes & typeof sermonTimes & typeof songTimes;
declare global {
  interface Window {
    times: AppTimes;
  }
}
window.times = Object.assign(times, searchTimes, noteTimes, sermonTimes, songTimes);
