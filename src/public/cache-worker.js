// Answers the web edition's requests from a cache, and keeps what the network answers for the next time.
// The build puts its own name here, so that every release begins with an empty cache.
const CACHE_VERSION = 1;
const CURRENT_CACHES = { 'read-through': `read-through-cache-v${CACHE_VERSION}` };

/** Texts, modules and the relay change on the server; a range is only a part of a file. */
const neverCached = /^\/(ext|export|readerserver)\//;
const cacheable = (request) =>
  request.method === 'GET' &&
  !request.headers.has('range') &&
  new URL(request.url).origin === location.origin &&
  !neverCached.test(new URL(request.url).pathname);

self.addEventListener('activate', (event) => {
  const expected = Object.values(CURRENT_CACHES);
  const dropOld = async () => {
    for (const name of await caches.keys()) {
      if (expected.includes(name)) continue;
      console.log('Deleting the cache of an older release:', name);
      await caches.delete(name);
    }
  };
  event.waitUntil(dropOld().then(() => self.clients.claim()));
});

// A new release waits until no other window uses the files of the old one.
self.addEventListener('message', (event) => {
  const takeOver = async () => {
    const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
    if (windows.length <= 1) await self.skipWaiting();
  };
  if (event.data === 'take over') event.waitUntil(takeOver());
});

self.addEventListener('fetch', (event) => {
  if (cacheable(event.request)) event.respondWith(answer(event));
});

async function answer(event) {
  const cache = await caches.open(CURRENT_CACHES['read-through']);
  const stored = await cache.match(event.request);
  if (stored) return stored;
  const response = await fetch(event.request);
  if (response.ok && response.type === 'basic') {
    const copy = response.clone();
    // A full disk costs the copy, not the answer.
    event.waitUntil(cache.put(event.request, copy).catch((e) => console.warn('Not cached:', event.request.url, e)));
  }
  return response;
}
