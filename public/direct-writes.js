// What is written goes straight to the school. This worker has no use for it, and would have to wake up first: a page
// that closes sends its last words too late for that.
self.addEventListener('install', event => {
  const methods = ['POST', 'PUT', 'PATCH', 'DELETE'];
  event.addRoutes?.(methods.map(requestMethod => ({ condition: { requestMethod }, source: 'network' })));
});
