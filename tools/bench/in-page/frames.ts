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
  for (let frames = 1; ; frames++) {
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
