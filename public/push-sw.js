// Standard Web Push, for applications on the home screen of iPhone and iPad.
importScripts('/notice-click.js');

self.addEventListener('push', event => {
  if (!event.data) return;
  let message;
  try {
    message = event.data.json();
  } catch {
    message = { title: 'TaviNelo', body: event.data.text() };
  }
  event.waitUntil(
    self.registration.showNotification(message.title || 'TaviNelo', {
      body: message.body,
      icon: '/pwa-192x192.png',
      badge: '/pwa-192x192.png',
      tag: `tavinelo-${Date.now()}`,
      data: message.data ?? message,
    }),
  );
});
