/** Tries again while the file is busy: with another window's transaction, or, on Windows, just after it was closed. */
export async function onceFree<T>(work: () => T | Promise<T>, pause = 200, retries = 5): Promise<T> {
  for (let retry = 0; ; retry++) {
    try {
      return await work();
    } catch (e) {
      const { code } = e as { code?: string };
      if (retry === retries || !code?.includes('BUSY')) throw e;
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
}
