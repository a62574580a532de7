/*
 * Runs the web app in a browser page that takes itself for a Capacitor phone app. An init script
 * puts a fake native bridge on window; it logs the plug-in calls and keeps the listeners that the
 * app registers, so a test can raise a native event and then read what the app asked of the phone.
 * The shell has to be installed before the first navigation, since init scripts take effect at
 * page load. One test follows the back button to the exit, the other an update that is offered by
 * build number.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './journey.ts';

/** Stands in for the phone shell: answers its plug-ins and raises its events. */
async function insideShell(page: Page, build: string) {
  // This function is serialised and runs in the browser, so it can't reach variables of this
  // module; the build number comes in as its argument. It runs anew at each full page load, which
  // starts listeners and calls afresh.
  await page.addInitScript(installed => {
    const listeners: Record<string, (event: unknown) => void> = {};
    const calls: string[] = [];
    const answers: Record<string, unknown> = {
      'App.getInfo': { build: installed, version: '2.1.0' },
      'PushNotifications.checkPermissions': { receive: 'denied' },
      'CapacitorUpdater.current': { bundle: { version: 'builtin' } },
    };
    const methods = [
      'getInfo',
      'exitApp',
      'checkPermissions',
      'createChannel',
      'hide',
      'open',
      'notifyAppReady',
      'clear',
    ];
    const shell = {
      calls,
      // An event without a listener is dropped silently, so a press has an effect only once the
      // app has registered for it.
      raise: (name: string, event: unknown) => listeners[name]?.(event),
      androidBridge: {},
      AndroidInsets: { getSafeInsetsJson: () => '{"top":-5,"bottom":24}' },
      Capacitor: {
        PluginHeaders: [
          'App',
          'Browser',
          'PushNotifications',
          'SplashScreen',
          'CapacitorUpdater',
          'AppShortcuts',
        ].map(name => ({
          name,
          methods: [
            ...methods.map(method => ({ name: method, rtype: 'promise' })),
            { name: 'addListener', rtype: 'callback' },
            { name: 'removeListener', rtype: 'callback' },
          ],
        })),
        nativePromise: async (plugin: string, method: string) => {
          calls.push(`${plugin}.${method}`);
          // Calls without a prepared answer resolve to an empty object instead of failing, which
          // is how App.exitApp and Browser.open succeed here.
          return answers[`${plugin}.${method}`] ?? {};
        },
        nativeCallback: (
          _: string,
          method: string,
          options: { eventName: string },
          callback: (event: unknown) => void,
        ) => {
          // One callback is kept for each event name, whichever plug-in it came from; a later
          // registration replaces the earlier one.
          if (method === 'addListener') listeners[options.eventName] = callback;
          return options.eventName;
        },
      },
    };
    Object.assign(window, shell);
  }, build);
}

const pressBack = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as { raise(name: string, event: unknown): void }).raise('backButton', {
      canGoBack: true,
    }),
  );
const calls = (page: Page) => page.evaluate(() => (window as unknown as { calls: string[] }).calls);

test("the phone's back button closes, steps out and finally leaves", async ({ page, signIn }) => {
  await insideShell(page, '42');
  await signIn('guru');
  await page.goto('/presensi');
  await expect(page.getByText('Presensi Kehadiran')).toBeVisible();
  // The bridge reports a top inset of -5, which must not reach the layout as a negative length.
  expect(await page.evaluate(() => document.documentElement.style.getPropertyValue('--app-inset-top'))).toBe(
    '0px',
  );

  await pressBack(page);
  await page.waitForURL('**/e-office');
  await pressBack(page);
  await expect(page.getByText('Menu Utama?')).toBeVisible();
  // A second press while the question is open must neither answer it nor leave the page.
  await pressBack(page);
  await expect(page.getByText('Menu Utama?')).toBeVisible();
  await page.getByRole('button', { name: 'Kembali ke Launcher' }).click();
  await page.waitForURL(url => url.pathname === '/');

  await pressBack(page);
  await page.getByRole('button', { name: 'Ya, Tutup' }).click();
  await expect.poll(() => calls(page)).toContain('App.exitApp');
});

test('an older package is offered the newer one', async ({ page, school }) => {
  await school.db.pg.query(
    `insert into app_versions (app_id, version_code, version_name, download_url, force_update, release_notes)
     values ('tavinelo-guru', 42, '2.2.0', 'https://contoh.example/app.apk', true, '[{"title":"Cepat","desc":"lebih ringan"}]')`,
  );
  // Build 41 is below the version_code 42 inserted above, so the update is offered. Because
  // force_update is true, there is no button to postpone it and the back button can't dismiss it.
  await insideShell(page, '41');
  await page.goto('/login');
  await expect(page.getByText('Pembaruan Aplikasi Tersedia!')).toBeVisible();
  await expect(page.getByText('Cepat: lebih ringan')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Nanti Saja' })).toHaveCount(0);
  await pressBack(page);
  await expect(page.getByText('Pembaruan Aplikasi Tersedia!')).toBeVisible();
  await page.getByRole('button', { name: /Unduh Pembaruan/ }).click();
  await expect(page.getByText('Membuka Browser...')).toBeVisible();
  expect(await calls(page)).toContain('Browser.open');
});
