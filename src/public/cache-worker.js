// Keeps the whole web edition, so that it starts without a network and an open page finds all of its own release.
// The build puts its own name and the digests of its files here; "" is the start page.
const CACHE_VERSION = 1;
const FILES = { '': '' };
const family = 'read-through-cache-v';
const CURRENT_CACHES = { 'read-through': family + CACHE_VERSION };

const folder = self.registration.scope;
const open = () => caches.open(CURRENT_CACHES['read-through']);

const ask = (name, cache) => fetch(new Request(folder + name, { cache, integrity: FILES[name], priority: 'low' }));

/** Keeps a file of this release, and nothing else: a proxy may answer in the server's place, with a page of its own. */
async function keep(name) {
  const cache = await open();
  if (!name) return cache.put(folder, await startPage());
  // What the browser has already is taken from there, unless that is something else.
  const answer = await ask(name, 'default').catch(() => ask(name, 'reload'));
  await cache.put(folder + name, answer);
}

/** Known by the release that it names, not by its digest: programs on the way may add to a page. */
async function startPage() {
  const answer = await ask('', 'reload');
  const page = await answer.text();
  if (!page.includes(`data-release="${CACHE_VERSION}"`))
    throw new Error('The server has no start page of this release');
  return new Response(page, { headers: answer.headers });
}

/**
 * Older workers have kept any answer. Where a proxy's page came for what the app starts with, it is all that a reader gets,
 * however often he loads it anew.
 */
async function isOldOneSpoiled() {
  for (const name of await caches.keys()) {
    if (!name.startsWith(family)) continue;
    const cache = await caches.open(name);
    for (const request of await cache.keys()) {
      if (!/^(main.*)?$/.test(request.url.slice(folder.length))) continue;
      const answer = await cache.match(request);
      const isPage = answer?.headers.get('content-type')?.includes('html');
      if (isPage && !(await answer.text()).includes('<app-root')) return true;
    }
  }
  return false;
}

// All or nothing. The release before goes on until its last window is closed.
self.addEventListener('install', (event) => {
  const fetchRelease = async () => {
    // A server that has a newer one by now no longer has the rest.
    await keep('');
    await Promise.all(Object.keys(FILES).map((name) => name && keep(name)));
    // Never while the app runs: what it still fetches would keep its worker, and the next page could wait without end.
    if (await isOldOneSpoiled()) await self.skipWaiting();
  };
  event.waitUntil(fetchRelease());
});

self.addEventListener('activate', (event) => {
  const expected = Object.values(CURRENT_CACHES);
  const dropOld = async () => {
    // A server that goes back to an older release has its files put there again.
    if (self.registration.installing) return;
    for (const name of await caches.keys()) {
      // The server may have other things as well.
      if (!name.startsWith(family) || expected.includes(name)) continue;
      console.log('Deleting the cache of an older release:', name);
      await caches.delete(name);
    }
  };
  event.waitUntil(dropOld().then(() => self.clients.claim()));
});

// Pages of older releases ask a new one to take over while they start, and wait until they hear that it doesn't.
self.addEventListener('message', (event) => event.ports[0]?.postMessage(false));

// Everything else is the server's to answer: texts, recordings, packages of the apps.
self.addEventListener('fetch', (event) => {
  const { method, url } = event.request;
  const name = url.startsWith(folder) ? url.slice(folder.length).replace(/[?#].*/, '') : undefined;
  if (method === 'GET' && Object.hasOwn(FILES, name)) event.respondWith(answer(event, name));
});

async function answer(event, name) {
  const stored = await (await open()).match(folder + name);
  if (stored) return stored;
  // A full disk costs the copy, not the answer.
  event.waitUntil(keep(name).catch((e) => console.warn('Not cached:', name, e)));
  return fetch(event.request);
}
