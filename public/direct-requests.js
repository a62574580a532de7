// What a page asks the school for, or writes there, goes past this worker. It has no use for it, and would have to wake up
// first: a page that closes sends its last words too late for that, and one that asks without a break would never let the
// next version take over.
self.addEventListener('install', event => {
  event.addRoutes?.([
    { condition: { urlPattern: { search: '*terbaru=*' } }, source: 'network' },
    { condition: { urlPattern: '/assets/*' }, source: 'fetch-event' },
    ...['POST', 'PUT', 'PATCH', 'DELETE'].map(requestMethod => ({
      condition: { requestMethod },
      source: 'network',
    })),
    { condition: { requestDestination: '' }, source: 'network' },
  ]);
});
