const registered = () => ('serviceWorker' in navigator ? navigator.serviceWorker.getRegistration() : undefined);

/** When a newer release has been fetched, lets it take over and loads the page anew. Before anything is shown. */
export async function switchToNewRelease(): Promise<boolean> {
  if (!('serviceWorker' in navigator) || !navigator.serviceWorker.controller) return false;
  const waiting = (await registered())?.waiting;
  if (!waiting) return false;
  const takenOver = new Promise<boolean>((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', () => resolve(true), { once: true });
    // Another window still uses the old one.
    setTimeout(() => resolve(false), 500);
  });
  waiting.postMessage('take over');
  if (!(await takenOver)) return false;
  location.reload();
  return true;
}

/** From the second visit on the web edition starts without a network. */
export async function startCacheWorker(): Promise<void> {
  if ('serviceWorker' in navigator) await navigator.serviceWorker.register('cache-worker.js');
}
