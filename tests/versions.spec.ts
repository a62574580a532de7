/*
 * Plays out what a device keeps: the service worker with its files, and the answers stored from
 * the backend. The first three tests serve their own copy of .cache/app, wait until the page shows
 * that it is set up, and then change that copy on disk, so that the same address gives out another
 * version. The later ones take the application as the fixtures serve it, and cut the connection or
 * spoil a stored answer. Order matters: what a test wants to find offline has to be on the device
 * before the line is cut.
 */
import { appendFileSync, cpSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { build } from 'vite';
import { PAGES, type PageRule } from '../src/core/app/pageTable.ts';
import {
  DESKTOP,
  expect,
  goOffline,
  keptOnDevice,
  PHONE,
  signInOn,
  startSampleSchools,
  test,
} from './journey.ts';

test('each tab takes a new version when its own user says so', async ({ browser }, info) => {
  const staticDir = info.outputPath('app');
  cpSync('.cache/app', staticDir, { recursive: true });
  const school = await startSampleSchools(staticDir);
  const context = await browser.newContext({ baseURL: school.backend.url });
  const [launcher, journal] = [await context.newPage(), await context.newPage()];
  const reload = (page: Page) => page.getByRole('button', { name: 'Muat Ulang Sekarang' });
  // A property set on window lives only as long as its document, so its absence proves a reload.
  // During a navigation evaluate can throw; that counts as "still as before", and the poll asks
  // again.
  const isAsBefore = (page: Page) => page.evaluate(() => 'isAsBefore' in window).catch(() => true);
  await signInOn(launcher, 'guru');
  await journal.goto('/jurnal');
  const typed = journal.getByRole('searchbox').first();
  await typed.fill('setengah');
  for (const page of [launcher, journal]) {
    // Only a page under a worker's control has an earlier version that the next one can replace.
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await page.evaluate(() => Object.assign(window, { isAsBefore: true }));
  }

  // On a slow line the next version takes its time, and the earlier one is still busy with a file for another tab.
  const installsSlowly = 'event => event.waitUntil(new Promise(done => setTimeout(done, 5000)))';
  // The browser finds a new version by comparing the worker script's bytes, so one appended line
  // is enough. The added listener holds the installation for 5 seconds.
  appendFileSync(`${staticDir}/sw.js`, `\naddEventListener('install', ${installsSlowly});`);
  // A request that comes from the service worker is neither continued nor answered here, so it
  // hangs and keeps the earlier worker busy. Requests made by a page itself go through.
  await context.route('**/assets/late.js', route => !route.request().serviceWorker() && route.continue());
  // The void matters: if the promise were returned, evaluate would wait for an answer that never
  // comes.
  await journal.evaluate(() => void fetch('/assets/late.js'));
  await launcher.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    await registration.update();
    // The page's own look may have begun before the next version was there, and the first one here have joined it.
    if (!registration.installing && !registration.waiting) await registration.update();
  });
  // Opened now, a page begins to listen when the new version has long been found.
  await launcher.reload();
  // The reload above took the first mark away with its document, so it is set anew. Without it the
  // poll after the click would pass at once.
  await launcher.evaluate(() => Object.assign(window, { isAsBefore: true }));
  await reload(launcher).click();
  await expect.poll(() => isAsBefore(launcher)).toBe(false);
  await launcher.waitForFunction(() => navigator.serviceWorker.controller);
  // True while a worker still waits its turn, which would mean that the reload brought the
  // launcher back under the earlier version.
  const isOld = () => navigator.serviceWorker.ready.then(({ waiting }) => waiting !== null);
  expect(await launcher.evaluate(isOld)).toBe(false);
  // There is no event for "did not reload", so a fixed second gives an unwanted reload time to
  // show itself. The half-typed search below is what it would have cost.
  await journal.waitForTimeout(1000);
  expect(await isAsBefore(journal)).toBe(true);
  await expect(typed).toHaveValue('setengah');

  // Goes to the launcher without loading a document. pushState fires no event, so popstate is
  // dispatched by hand for the router to notice. A goto would drop the mark itself, and the last
  // poll would then prove nothing about the button.
  await journal.evaluate(() => {
    history.pushState(null, '', '/');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await reload(journal).click();
  await expect.poll(() => isAsBefore(journal)).toBe(false);
  await context.close();
  await school.close();
});

test('a module that the device never opened is there after a new version, and after its return to the old one', async ({
  browser,
}, info) => {
  const [served, next] = [info.outputPath('served'), info.outputPath('next')];
  // No file of the other version is left.
  const names = 'assets/[name]-next-[hash].js';
  // With "-next-" in the names of entries and chunks, a request for a script of one version can't
  // be met by a file of the other.
  const output = { entryFileNames: names, chunkFileNames: names };
  await build({
    logLevel: 'error',
    build: { outDir: next, emptyOutDir: true, rolldownOptions: { output } },
  });
  const publish = (version: string) => {
    // cpSync merges into a folder that exists, so without this removal the earlier version's files
    // would still be served.
    rmSync(served, { recursive: true, force: true });
    cpSync(version, served, { recursive: true });
    // The promise never settles, so a worker that is told "stay" remains occupied, while "rest"
    // passes without effect. The listener is added to whichever version is published, as each of
    // them is the earlier one in some round.
    const staysAwake = 'event => event.data === "stay" && event.waitUntil(new Promise(() => {}))';
    appendFileSync(`${served}/sw.js`, `\naddEventListener('message', ${staysAwake});`);
  };
  publish('.cache/app');
  const school = await startSampleSchools(served);
  // The first round goes from .cache/app to next; the second starts from next, which the first
  // left in place, and goes back. Both share one backend, so the folder names differ: a repeated
  // name would already be visible before it was made.
  for (const [version, folder, told] of [
    [next, 'Kuis Bab 1', 'rest'],
    ['.cache/app', 'Kuis Bab 2', 'stay'],
  ] as const) {
    // A fresh context is a device without caches, so it starts with the version being served at
    // that moment.
    const context = await browser.newContext({ baseURL: school.backend.url, viewport: DESKTOP });
    const page = await context.newPage();
    // The address of the entry script tells which version the open document runs.
    const script = () =>
      page.evaluate(() => document.querySelector<HTMLScriptElement>('script[src*=assets]')!.src);
    await signInOn(page, 'guru');
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    const before = await script();
    // What keeps the earlier worker awake must not keep the page from its new files.
    await page.evaluate(told => navigator.serviceWorker.controller?.postMessage(told), told);
    publish(version);
    // Links, not goto, keep the earlier document in place, so it is that document which asks for a
    // module whose file has just gone from the server.
    await page.getByRole('link', { name: 'Game Hub' }).click();
    await page.getByRole('link', { name: 'Bank Soal' }).click();
    await page.getByRole('button', { name: 'Folder Baru' }).click();
    await page.getByPlaceholder('Nama Folder...').fill(folder);
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(page.getByText(folder)).toBeVisible();
    // Shows that the page moved on to the published version on its way, and didn't merely find the
    // module among its kept files.
    expect(await script()).not.toBe(before);
    await context.close();
  }
  await school.close();
});

test('a version that takes over without a connection opens all that the one before it did', async ({
  browser,
}, info) => {
  const staticDir = info.outputPath('app');
  cpSync('.cache/app', staticDir, { recursive: true });
  const school = await startSampleSchools(staticDir);
  const context = await browser.newContext({ baseURL: school.backend.url });
  const page = await context.newPage();
  await signInOn(page, 'guru');
  await expect(page.getByRole('region', { name: 'Aplikasi Siap Offline' })).toBeVisible();

  // In the next version a module has changed, and so has the list of screens that names it.
  const files = readdirSync(staticDir, { recursive: true, encoding: 'utf8' });
  for (const file of files.filter(name => /\.(js|json|html)$/.test(name))) {
    const text = readFileSync(`${staticDir}/${file}`, 'utf8');
    // The names change inside the text and on disk alike, so the references still fit:
    // index-Ab3dE_9x.js becomes index-nextnext.js in both. The second replacement puts "next"
    // before the revision of index.html, so that the worker's list no longer counts the kept
    // document as current.
    const next = text
      .replace(/(BankSoalDashboard|\bindex)-[\w-]{8}\.js/g, '$1-nextnext.js')
      .replace(/(index\.html",revision:")/, '$1next');
    // Removed before writing, because a renamed file would otherwise stay available under its
    // earlier name too.
    rmSync(`${staticDir}/${file}`);
    writeFileSync(
      `${staticDir}/${file.replace(/(BankSoalDashboard|\bindex)-[\w-]{8}\.js$/, '$1-nextnext.js')}`,
      next,
    );
  }
  await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
  await expect(page.getByText('Versi Baru Tersedia')).toBeVisible();
  await context.setOffline(true);
  // As it does by itself once the application is closed.
  await page.evaluate(async () => {
    const { waiting } = await navigator.serviceWorker.ready;
    waiting?.postMessage({ type: 'SKIP_WAITING' });
    // The page may be opened only after activation, or the earlier worker would answer. The loop
    // ends only if a worker was waiting, which is why the notice of a new version is awaited
    // first.
    while (waiting?.state !== 'activated') await new Promise(resolve => setTimeout(resolve, 100));
  });
  await page.goto('/bank-soal');
  await expect(page.getByRole('button', { name: 'Folder Baru' })).toBeVisible();
  // Ensures that the screen came from the changed version and not from the one before it.
  await expect(page.locator('script[src*=nextnext]')).toBeAttached();
  await context.close();
  await school.close();
});

test('each page of a teacher opens without a connection once the device has rested', async ({
  page,
  signIn,
}) => {
  await signIn('walikelas');
  await expect(page.getByRole('region', { name: 'Aplikasi Siap Offline' })).toBeVisible({ timeout: 60_000 });
  await page.context().setOffline(true);
  // This browser reads no codes by itself.
  const hasReader = async () => {
    const stores = await Promise.all((await caches.keys()).map(name => caches.open(name)));
    const kept = await Promise.all(stores.map(store => store.keys()));
    return kept.flat().some(({ url }) => url.endsWith('.wasm'));
  };
  expect(await page.evaluate(hasReader)).toBe(true);
  // Paths are collected instead of failing at the first, so one run names all that are closed.
  const closed: string[] = [];
  const open = Object.entries<PageRule>(PAGES).filter(([, { roles }]) =>
    ['guru', 'wali_kelas', 'staf'].some(role => roles.includes(role)),
  );
  for (const [path] of open) {
    // The book tells most teachers that it isn't theirs.
    if (path === '/tatib') continue;
    await page.goto(path);
    const heading = page.getByRole('heading').first();
    await heading.waitFor();
    // The first heading decides: a page that renders none fails by the timeout above, and one with
    // an empty heading counts as open.
    if (/Modul Tidak Tersedia|Terjadi Kesalahan/.test((await heading.textContent()) ?? '')) closed.push(path);
  }
  expect(closed).toEqual([]);
});

test('a screen that fails over an answer from an earlier version is whole again by its button', async ({
  page,
  signIn,
}) => {
  await signIn('guru');
  await page.goto('/penugasan');
  await page.getByRole('heading').first().waitFor();
  /** Gives what the device keeps of the teacher's classes another form, once it is kept. */
  const spoil = () =>
    page.evaluate(async () => {
      const wait = <T>(request: IDBRequest<T>) =>
        new Promise<T>((done, fail) => {
          request.onsuccess = () => done(request.result);
          request.onerror = () => fail(request.error);
        });
      const database = await wait(indexedDB.open('keyval-store'));
      // Each call opens a transaction of its own, since IndexedDB ends one by itself as soon as no
      // request is pending, and there are awaits in between.
      const store = () => database.transaction('keyval', 'readwrite').objectStore('keyval');
      for (const key of await wait(store().getAllKeys())) {
        if (!String(key).startsWith('query-cache-user-')) continue;
        const copy = JSON.parse(await wait(store().get(key)));
        const kept = copy.clientState.queries.find(
          ({ queryKey }: { queryKey: string[] }) => queryKey[0] === 'guru-penugasan-schedule',
        );
        if (!kept) continue;
        // Still valid JSON, so reading it back succeeds and only the screen that uses it stumbles.
        kept.state.data = { classes: 2 };
        await wait(store().put(JSON.stringify(copy), key));
        return true;
      }
      // False makes the poll try again, as the answer may not have been stored yet.
      return false;
    });
  await expect.poll(spoil, { timeout: 30_000 }).toBe(true);
  // The running page still holds the good answer in memory; only a new start reads the spoilt one.
  await page.reload();
  await page.getByRole('button', { name: 'Muat Ulang' }).click();
  // A tour may lie over it.
  await expect(page.getByText('Terbitkan PR Baru').first()).toBeVisible();
});

test('a tab that was never opened has its lists without a connection', async ({ page, signIn }) => {
  await page.setViewportSize(PHONE);
  await signIn('tatib');
  // Both pages are opened only as far as their first view. The tabs that show these lists are
  // pressed for the first time after the connection is gone.
  for (const [path, list] of [
    ['/tatib', 'master_tatib'],
    ['/p5', 'p5_nilai'],
  ] as const) {
    await page.goto(path);
    await expect.poll(() => keptOnDevice(page)).toContain(list);
  }
  await goOffline(page);
  await page.getByRole('button', { name: 'Input Capaian Nilai' }).click();
  await expect(page.getByRole('button', { name: /^BSH,/ }).first()).toBeVisible();
  await page.goto('/tatib');
  await page.locator('.frame-bar').getByRole('button').nth(1).click();
  await page.getByText('Binaan', { exact: true }).click();
  await page.getByRole('combobox', { name: 'Kategori Kasus' }).click();
  await expect(page.getByRole('option').first()).toBeVisible();
});
