// Keeps the whole web edition, so that it starts without a network and an open page finds all of its own release.
// The build puts its own name and its files here; "" is the start page.
const CACHE_VERSION = 1;
const FILES = [''];
const family = 'read-through-cache-v';
const CURRENT_CACHES = { 'read-through': family + CACHE_VERSION };

const folder = self.registration.scope;
const files = new Set(FILES.map((name) => folder + name));
const open = () => caches.open(CURRENT_CACHES['read-through']);

/** What the browser has already is taken from there; a file whose name says nothing about its content may be a new one. */
const fresh = (address) =>
  new Request(address, { cache: /-[\w-]{8}\.\w+$/.test(address) ? 'default' : 'no-cache', priority: 'low' });

// All or nothing: until then the release before goes on.
self.addEventListener('install', (event) => {
  const fetchRelease = async () => {
    const cache = await open();
    // A server that has a newer one by now no longer has the rest.
    await cache.add(fresh(folder));
    await cache.addAll([...files].filter((address) => address !== folder).map(fresh));
  };
  event.waitUntil(fetchRelease());
});

self.addEventListener('activate', (event) => {
  const expected = Object.values(CURRENT_CACHES);
  const dropOld = async () => {
    for (const name of await caches.keys()) {
      // The server may have other things as well.
      if (!name.startsWith(family) || expected.includes(name)) continue;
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
    const alone = windows.length <= 1;
    event.ports[0]?.postMessage(alone);
    if (alone) await self.skipWaiting();
  };
  if (event.data === 'take over') event.waitUntil(takeOver());
});

// Everything else is the server's to answer: texts, recordings, packages of the apps.
self.addEventListener('fetch', (event) => {
  const { method, url } = event.request;
  const address = url.replace(/[?#].*/, '');
  if (method === 'GET' && files.has(address)) event.respondWith(answer(event, address));
});

async function answer(event, address) {
  const cache = await open();
  const stored = await cache.match(address);
  if (stored) return stored;
  const response = await fetch(event.request);
  if (response.ok && response.type === 'basic') {
    const copy = response.clone();
    // A full disk costs the copy, not the answer.
    event.waitUntil(cache.put(address, copy).catch((e) => console.warn('Not cached:', address, e)));
  }
  return response;
}
