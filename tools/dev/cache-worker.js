// Takes the place of the worker that keeps a release, and with it what that one kept.
self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => {
  const leave = async () => {
    for (const name of await caches.keys()) await caches.delete(name);
    await self.registration.unregister();
    for (const window of await self.clients.matchAll()) await window.navigate(window.url);
  };
  event.waitUntil(leave());
});
