// A worker gives way to the next version only when it rests, and each file that any tab asks for keeps it awake. Once
// somebody waits for the new version, the earlier one fetches no more, and tabs that fill the device file by file stop.
// Told by a message of its own, a worker that is just going to rest would wake up again, and stay.
const QUIET_MS = 10_000;
let quiet;
function fetchAgain() {
  clearTimeout(quiet);
  self.handOver = new AbortController();
}
fetchAgain();
new BroadcastChannel('hand-over').addEventListener('message', () => {
  // The next version hears it as well.
  if (!self.registration.waiting) return;
  self.handOver.abort();
  clearTimeout(quiet);
  quiet = setTimeout(fetchAgain, QUIET_MS);
});
self.addEventListener('activate', fetchAgain);
