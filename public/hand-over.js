// A worker gives way to the next version only when it has nothing left to fetch. On a slow line one file of any tab would
// keep somebody waiting who has asked for the new version, so that the earlier one drops its files when told to.
self.handOver = new AbortController();
self.addEventListener('message', ({ data }) => {
  if (data?.type !== 'HAND_OVER') return;
  self.handOver.abort();
  self.handOver = new AbortController();
});
