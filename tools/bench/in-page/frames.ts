/** Settles when the next frame is on the screen. */
export const painted = () =>
  new Promise<number>((resolve) =>
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now());
      port2.postMessage(undefined);
    }),
  );

/** Counts the frames up to the first one that shows what is asked for, and tells when it was on the screen. */
export async function framesUntil(shown: () => boolean): Promise<{ frames: number; time: number }> {
  const start = performance.now();
  for (let frames = 1; ; frames++) {
    if (performance.now() - start > 30_000) throw new Error(`It never came: ${shown}`);
    const thisOne = new Promise<boolean>((resolve) => requestAnimationFrame(() => resolve(shown())));
    const time = await painted();
    if (await thisOne) return { frames, time };
  }
}

export const find = (selector: string) => document.querySelector<HTMLElement>(selector);
export const visible = (selector: string) =>
  !find('.splashscreen.is-visible') &&
  Boolean(find(selector)?.checkVisibility({ opacityProperty: true, visibilityProperty: true }));

export function tap(selector: string, text: string): void {
  const elements = [...document.querySelectorAll<HTMLElement>(selector)];
  elements.find(({ textContent }) => textContent.includes(text))!.click();
}

/** The page has slid in, and takes touches. */
export const atRest = (page: string) => {
  const moving = document.getAnimations().map(({ effect }) => (effect as KeyframeEffect).target);
  return visible(page) && !moving.some((element) => element?.matches('.ion-page, .ion-page *:not(ion-spinner)'));
};

export function type(field: string, text: string): void {
  const input = find(field) as HTMLInputElement;
  input.value = text;
  input.dispatchEvent(new Event('input'));
}
