import { find, framesUntil, painted, tap, type, visible } from './frames';

const home = 'page-songs';
const read = 'page-songs-read';
const filter = `${home} input[type="search"]`;

/** In ms from a tap or key to what it shows. */
async function timeOf(step: () => void, shown: () => boolean): Promise<number> {
  const start = await painted();
  step();
  return (await framesUntil(shown)).time - start;
}

const click = (selector: string) => () => find(selector)!.click();

const sheet = () => find(`${read} song-sheet img`) as HTMLImageElement | null;

export const songTimes = {
  async songsHome(): Promise<number> {
    const entry = () =>
      [...document.querySelectorAll<HTMLElement>('left-menu button')].find(
        ({ textContent }) => textContent.trim() === 'Songs',
      );
    await framesUntil(() => Boolean(entry()));
    return timeOf(
      () => entry()!.click(),
      () => visible(`${home} .entry`),
    );
  },

  /** Until the listing has only what was typed. */
  async filterSongs(text: string): Promise<number> {
    await framesUntil(() => visible(`${home} .entry`));
    return timeOf(
      () => type(filter, text),
      () => find(`${home} .entry hl-s`)?.textContent.toLowerCase() === text.toLowerCase(),
    );
  },

  openFirstSong: () => timeOf(click(`${home} .entry`), () => visible(`${read} .text`)),

  async closeSong(): Promise<void> {
    find(`${read} ion-header ion-button`)!.click();
    await framesUntil(() => !find(read));
  },

  /** From the song's text to its sheet, decoded and on the screen. */
  async showSheet(): Promise<void> {
    await framesUntil(() => visible(`${read} .text`));
    find(`${read} read-quick-access ion-button:last-of-type`)!.click();
    await framesUntil(() => visible('page-popover-more ion-item'));
    tap('page-popover-more ion-item', 'Musicsheet');
    await framesUntil(() => Boolean(sheet()?.complete) && !find('ion-popover'));
  },

  /** From the tap on another key to its sheet. */
  switchKey(): Promise<number> {
    const before = sheet()!.src;
    return timeOf(click(`${read} .chip.key[aria-pressed="false"]`), () => sheet()!.complete && sheet()!.src !== before);
  },

  /**
   * Zooms in and out with a wheel for two seconds, or scales the bare picture; the time in which nine of ten frames come.
   */
  async zoomSheet(bare: boolean): Promise<number> {
    const picture = sheet()!;
    const { left, top, width, height } = picture.getBoundingClientRect();
    const place = { clientX: left + width / 3, clientY: top + height / 2, bubbles: true, cancelable: true };
    const waits: number[] = [];
    const start = await painted();
    for (let last = start; last - start < 2000;) {
      const swing = Math.sin((last - start) / 300);
      if (bare) Object.assign(picture.style, { willChange: 'transform', transform: `scale(${2 + swing})` });
      else picture.dispatchEvent(new WheelEvent('wheel', { ...place, deltaY: swing > 0 ? -40 : 40 }));
      const now = await painted();
      waits.push(now - last);
      last = now;
    }
    return waits.sort((a, b) => a - b)[Math.floor(waits.length * 0.9)];
  },
};
