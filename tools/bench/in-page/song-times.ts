import { find, framesUntil, painted, type, visible } from './frames';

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

export const songTimes = {
  songsHome: () =>
    timeOf(
      () => {
        const entries = [...document.querySelectorAll<HTMLElement>('left-menu button')];
        entries.find(({ textContent }) => textContent.trim() === 'Songs')!.click();
      },
      () => visible(`${home} .entry`),
    ),

  /** Until the listing has only what was typed. */
  filterSongs: (text: string) =>
    timeOf(
      () => type(filter, text),
      () => find(`${home} .entry hl-s`)?.textContent.toLowerCase() === text.toLowerCase(),
    ),

  openFirstSong: () => timeOf(click(`${home} .entry`), () => visible(`${read} .text`)),

  async closeSong(): Promise<void> {
    find(`${read} ion-header ion-button`)!.click();
    await framesUntil(() => !find(read));
  },

  /** From a tap on "next" to another song's sheet, decoded and on the screen. */
  turnSheet(): Promise<number> {
    const sheet = () => find(`${read} song-sheet img`) as HTMLImageElement | null;
    const before = sheet()!.src;
    return timeOf(click(`${read} .steps .next`), () => !!sheet()?.complete && sheet()!.src !== before);
  },

  /** Zooms in and out with a wheel for two seconds; the longest time between two frames. */
  async zoomSheet(): Promise<number> {
    const sheet = find(`${read} song-sheet img`)!;
    const { left, top, width, height } = sheet.getBoundingClientRect();
    const place = { clientX: left + width / 3, clientY: top + height / 2, bubbles: true, cancelable: true };
    const waits: number[] = [];
    const start = await painted();
    for (let last = start; last - start < 2000;) {
      const inwards = Math.sin((last - start) / 300) > 0 ? -40 : 40;
      sheet.dispatchEvent(new WheelEvent('wheel', { ...place, deltaY: inwards }));
      const now = await painted();
      waits.push(now - last);
      last = now;
    }
    return Math.max(...waits);
  },
};
