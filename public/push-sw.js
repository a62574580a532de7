// Standard Web Push, for applications on the home screen of iPhone and iPad.
importScripts('/notice-click.js');

self.addEventListener('push', event => {
  if (!event.data) return;
  let message = { body: event.data.text() };
  try {
    const parsed = event.data.json();
    if (parsed && typeof parsed === 'object') message = parsed;
  } catch {
    // Plain text.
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
