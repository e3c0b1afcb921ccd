/** Milliseconds after which the start goes on without an answer. */
const patience = 5000;

const registered = () => ('serviceWorker' in navigator ? navigator.serviceWorker.getRegistration() : undefined);

/** When a newer release has been fetched, lets it take over and loads the page anew. Before anything is shown. */
export async function switchToNewRelease(): Promise<boolean> {
  if (!('serviceWorker' in navigator) || !navigator.serviceWorker.controller) return false;
  const waiting = (await registered())?.waiting;
  if (!waiting) return false;
  const { port1, port2 } = new MessageChannel();
  const takenOver = new Promise<boolean>((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', () => resolve(true), { once: true });
    // Another window may still use the old one.
    port1.onmessage = ({ data: alone }) => alone || resolve(false);
    setTimeout(() => resolve(false), patience);
  });
  waiting.postMessage('take over', [port2]);
  if (!(await takenOver)) return false;
  location.reload();
  return true;
}

/** From the second visit on the web edition starts without a network. */
export async function startCacheWorker(): Promise<void> {
  if ('serviceWorker' in navigator) await navigator.serviceWorker.register('cache-worker.js');
}
