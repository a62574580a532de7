// A worker gives way to the next version only when it rests, and each file that any tab asks for keeps it awake. Once
// somebody waits for the new version, the earlier one fetches no more: tabs that fill the device file by file then stop.
const QUIET_MS = 10_000;
let quiet;
self.handOver = new AbortController();
self.addEventListener('message', ({ data }) => {
  if (data?.type !== 'HAND_OVER') return;
  self.handOver.abort();
  clearTimeout(quiet);
  quiet = setTimeout(() => {
    self.handOver = new AbortController();
  }, QUIET_MS);
});
