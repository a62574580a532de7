// Notices for browsers while no page of the application is in front. The messaging client looks for this name.
importScripts('/notice-click.js', '/installation.js');

const settings = self.INSTALLATION;
importScripts(
  `${settings.FCM_SCRIPT_URL}/firebase-app-compat.js`,
  `${settings.FCM_SCRIPT_URL}/firebase-messaging-compat.js`,
);

// A message with a notification part is shown by the messaging scripts themselves; it gets our icon and plain data.
const show = self.registration.showNotification.bind(self.registration);
self.registration.showNotification = (title, { data, ...look }) =>
  show(title || 'TaviNelo', {
    icon: '/pwa-192x192.png',
    ...look,
    data: (data?.FCM_MSG ? data.FCM_MSG.data : data) ?? {},
  });

self.firebase.initializeApp({
  apiKey: settings.FCM_API_KEY,
  authDomain: settings.FCM_AUTH_DOMAIN,
  projectId: settings.FCM_PROJECT_ID,
  storageBucket: settings.FCM_STORAGE_BUCKET,
  messagingSenderId: settings.FCM_SENDER_ID,
  appId: settings.FCM_APP_ID,
});

self.firebase.messaging().onBackgroundMessage(message => {
  console.info('[Push] Background message:', message);
  if (!message.notification) return self.registration.showNotification('', { data: message.data });
});
