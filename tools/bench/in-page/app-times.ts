/** Times what a person sees in the page in which it runs, from before the app begins. */

/** Settles when the next frame is on the screen. */
const painted = () =>
  new Promise<number>((resolve) =>
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now());
      port2.postMessage(undefined);
    }),
  );

/** Counts the frames up to the first one that shows what is asked for, and tells when it was on the screen. */
async function framesUntil(shown: () => boolean): Promise<{ frames: number; time: number }> {
  for (let frames = 1; ; frames++) {
    const thisOne = new Promise<boolean>((resolve) => requestAnimationFrame(() => resolve(shown())));
    const time = await painted();
    if (await thisOne) return { frames, time };
  }
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const visible = (selector: string) =>
  !find('.splashscreen.is-visible') &&
  Boolean(find(selector)?.checkVisibility({ opacityProperty: true, visibilityProperty: true }));

const title = () => find('page-bible-read h1')!.textContent;
let chapterBefore = '';

const times = {
  /** In ms since the page was asked for. */
  usable: framesUntil(() => visible('#main ion-content, ion-app > ion-content')).then(({ time }) => time),
  readable: framesUntil(() => visible('[data-verse]')).then(({ time }) => time),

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

export type AppTimes = typeof times;
declare global {
  interface Window {
    times: AppTimes;
  }
}
window.times = times;
