// Notices for browsers while no page of the application is in front. The messaging client looks for this name.
// The click handler comes first: the messaging scripts add one of their own, which would otherwise win.
importScripts('/notice-click.js', '/installation.js');

const settings = self.INSTALLATION;
importScripts(
  `${settings.FCM_SCRIPT_URL}/firebase-app-compat.js`,
  `${settings.FCM_SCRIPT_URL}/firebase-messaging-compat.js`,
);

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
  return self.registration.showNotification(message.notification?.title || 'TaviNelo', {
    body: message.notification?.body,
    icon: '/pwa-192x192.png',
    data: message.data ?? {},
  });
});
