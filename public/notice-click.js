// What both notification workers do with a tapped notice: the open application is brought to the front.
self.addEventListener('notificationclick', event => {
  event.notification.close();
  const data = event.notification.data ?? {};
  const { origin } = self.location;
  let target = '/';
  try {
    const url = new URL(data.url || data.route || '/', `${origin}/`);
    // "/.//host" is a path of ours whose text would be read as another host.
    const path = url.pathname.replace(/^\/+/, '/');
    if (url.origin === origin) target = path + url.search + url.hash;
  } catch {
    // An unreadable address opens the launcher.
  }
  event.waitUntil(
    (async () => {
      const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
      const open = windows.find(client => 'focus' in client);
      if (!open) return self.clients.openWindow(target);
      // The page goes there itself: it is another worker's, which alone could send it, and it keeps what is being typed.
      if (target !== '/') open.postMessage({ openNotice: target });
      return open.focus();
    })(),
  );
});
