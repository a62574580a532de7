// A worker gives way to the next version only when it rests. Whoever has asked for the new version would wait for every
// file that any tab still wants, so that the earlier one then drops what it fetches, and leaves further files to the browser.
const STEPS_ASIDE_MS = 10_000;
let asideUntil = 0;
self.handOver = new AbortController();
self.addEventListener('message', ({ data }) => {
  if (data?.type !== 'HAND_OVER') return;
  asideUntil = Date.now() + STEPS_ASIDE_MS;
  self.handOver.abort();
  self.handOver = new AbortController();
});
// Pages still come from the device: the line may be gone.
self.addEventListener('fetch', event => {
  if (Date.now() < asideUntil && event.request.mode !== 'navigate') event.stopImmediatePropagation();
});
