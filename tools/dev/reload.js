// Loads the page anew when there is another build.
let shown;
setInterval(async () => {
  const answer = await fetch('build.txt', { cache: 'no-store' }).catch(() => undefined);
  if (!answer?.ok) return;
  const build = await answer.text();
  shown ??= build;
  if (build !== shown) location.reload();
}, 500);
