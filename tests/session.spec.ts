/*
 * Drives the running app in a real browser and checks what a user meets: signing in and out, page
 * permissions, the school period, work without a connection, old browsers, download sizes and the
 * back button. Tests act through the visible Indonesian texts, then often look into localStorage,
 * where the user record lies under TaviNeloUser and the login token under a key ending in
 * -auth-token. Failures are staged by intercepting requests, and facts about the school are
 * changed straight in the database. Interceptions, init scripts and event waits must be in place
 * before the step that triggers them, or the test misses what it looks for.
 */
import type { Route } from '@playwright/test';
import { PAGES, type PagePath } from '../src/core/app/pageTable.ts';
import { DESKTOP, expect, goOffline, hasDrawn, PHONE, test } from './journey.ts';

test('a teacher signs in and finds the launcher', async ({ page, signIn }) => {
  await signIn('guru');
  await expect(page.getByText('Siti').first()).toBeVisible();
});

/** Takes from a page what the oldest browsers that we let in don't know. */
function becomeOld() {
  // The function is sent to the browser as text and runs there, so it may use nothing from this
  // module; the list has to stay inside. Each row pairs an owner with names parted by spaces:
  // 'canParse parse' takes two functions from URL.
  const newer = [
    [Response, 'json'],
    [URL, 'canParse parse'],
    [AbortSignal, 'any timeout'],
    [Promise, 'withResolvers try'],
    [Object, 'groupBy'],
    [Map, 'groupBy'],
    [Array, 'fromAsync'],
    [Array.prototype, 'toSorted toReversed toSpliced with'],
    [Set.prototype, 'union intersection difference isSubsetOf isSupersetOf isDisjointFrom'],
    [HTMLScriptElement, 'supports'],
    [Document.prototype, 'adoptedStyleSheets'],
    [
      window,
      'CSSContainerRule requestIdleCallback OffscreenCanvas CompressionStream Notification PushManager',
    ],
  ] as const;
  // Reflect.deleteProperty answers false for what can't be removed, where the delete operator
  // would throw in strict mode and end the script halfway.
  for (const [owner, names] of newer)
    for (const name of names.split(' ')) Reflect.deleteProperty(owner, name);
  // The native function is kept before it is replaced, or the replacement would call itself. It is
  // bound because matchMedia needs window as its receiver.
  const ask = window.matchMedia.bind(window);
  // A media query in range syntax, such as (width >= 600px), becomes 'not all' and never matches;
  // (min-width: 600px) has no < or > and is asked unchanged.
  window.matchMedia = query => ask(/[<>]/.test(query) ? 'not all' : query);
  // The document itself is observed because an init script runs before the page's markup is there.
  // Once the type has changed the selector finds nothing, so later calls do nothing.
  new MutationObserver(() => {
    document.querySelector('script[type=importmap]')?.setAttribute('type', 'text/plain');
  }).observe(document, { childList: true, subtree: true });
}

test('a phone without updates since 2022 signs in, keeps its session, and opens without a connection', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize(PHONE);
  // An init script runs again at each navigation, so the reload and the offline visit below also
  // happen in the old browser.
  await page.addInitScript(becomeOld);
  // Collects uncaught page errors over the whole test. They are compared with an empty list at the
  // end, so that a failure shows their messages.
  const failures: string[] = [];
  page.on('pageerror', error => failures.push(error.message));
  await signIn('guru');
  const greeting = page.getByRole('heading', { name: 'Siti Rahmawati' });
  await expect(greeting).toBeVisible();

  // The token has ended and is renewed.
  const session = () =>
    page.evaluate(() => {
      // Only the end of the key is relied on. Without a stored token the search gives undefined,
      // and parsing null then fails on the index below.
      const key = Object.keys(localStorage).find(name => name.endsWith('-auth-token'))!;
      return [key, JSON.parse(localStorage.getItem(key)!)] as const;
    });
  const [key, kept] = await session();
  // An expiry of 1 lies far in the past, while the rest of the session stays as it was. The reload
  // makes the app start from this stored state.
  await page.evaluate(([name, text]) => localStorage.setItem(name, text), [
    key,
    JSON.stringify({ ...kept, expires_at: 1 }),
  ] as const);
  await page.reload();
  // Renewal happens some time after the load, hence the polling. Any value above 1 proves that a
  // new session was written over the altered one.
  await expect.poll(async () => (await session())[1].expires_at).toBeGreaterThan(1);
  await expect(greeting).toBeVisible();

  await goOffline(page);
  // This is a full page load, not a move inside the app, so document and code must come from the
  // device.
  await page.goto('/presensi');
  await expect(page.getByRole('heading', { name: 'Presensi' }).first()).toBeVisible();
  expect(failures).toEqual([]);
});

test('a browser that can draw no screen says so', async ({ page }) => {
  await page.addInitScript(becomeOld);
  // Comes on top of becomeOld, with which the test above still signs in. The one further missing
  // feature decides between a working page and the notice.
  await page.addInitScript(() => Reflect.deleteProperty(window, 'CSSLayerBlockRule'));
  await page.goto('/');
  await expect(page.getByText('Browser di perangkat ini terlalu lama')).toBeVisible();
});

test('a wrong password, a blocked account and a student who has left are told why', async ({
  page,
  school,
}) => {
  await page.goto('/login');
  // Filling replaces what the fields held, so attempts can follow each other on the same page
  // without a reload.
  const enter = async (username: string, password: string) => {
    await page.getByPlaceholder('Nama Pengguna').fill(username);
    await page.getByPlaceholder('Kata Sandi').fill(password);
    await page.getByRole('button', { name: 'Masuk ke Portal' }).click();
  };
  await enter('guru', 'salah');
  await expect(page.getByRole('alert')).toHaveText(
    'Username atau kata sandi salah, atau akun belum dimigrasi.',
  );
  await enter('nonaktif', 'belajar123');
  await expect(page.getByRole('alert')).toHaveText('Akses Diblokir');
  // Joins pupils to their accounts by username = nis, marks the matches as having left, and
  // returns their numbers. The first one serves as a login below.
  const { rows } = await school.db.pg.query<{ nis: string }>(
    `update siswa set status = 'Mutasi Keluar' from akun where role = 'siswa' and username = nis returning nis`,
  );
  // The alert already reads 'Akses Diblokir' from the blocked account. This wrong password changes
  // it first, so the same text afterwards can only come from the pupil's own attempt.
  await enter('guru', 'salah');
  await expect(page.getByRole('alert')).toContainText('kata sandi salah');
  await enter(rows[0]!.nis, 'belajar123');
  await expect(page.getByRole('alert')).toHaveText('Akses Diblokir');

  // Nobody is sent to the administrator for what the server couldn't say.
  await page.route('**/rest/v1/akun?*', route => route.fulfill({ status: 500, json: { message: 'busy' } }));
  // The password is right this time, so the message can only stem from the failed reading of the
  // account.
  await enter('guru', 'belajar123');
  await expect(page.getByRole('alert')).toContainText('Server tidak dapat dihubungi');

  // A whole school behind one address, on its first morning.
  await page.route('**/auth/v1/token*', route =>
    route.fulfill({
      status: 429,
      json: { code: 'over_request_rate_limit', msg: 'Request rate limit reached' },
    }),
  );
  // The failing account route still stands, yet another message is expected: the refusal of the
  // token request has to be told as such.
  await enter('guru', 'belajar123');
  await expect(page.getByRole('alert')).toContainText('Tunggu beberapa menit');
});

test('visitors without a session open the public pages, and only those', async ({ page }) => {
  for (const path of [
    '/gate',
    '/gate/12',
    '/gate-pass',
    '/validasi/abcd',
    '/public/peminjaman/SMA_NUSANTARA',
  ]) {
    // Three things are checked for each path: something is drawn, the address has not been
    // redirected, and no sign-in field shows.
    await page.goto(path);
    await expect(page.getByRole('heading').first()).toBeVisible();
    await expect(page).toHaveURL(path);
    await expect(page.getByPlaceholder('Nama Pengguna')).toBeHidden();
  }
  await page.goto('/presensi?kelas=X-1&otoken=abc');
  // The redirect to sign-in keeps the kelas parameter and drops otoken from the address.
  await expect(page).toHaveURL('/login?kelas=X-1');
});

test('an open page follows the school into its next period, also after a time without a line', async ({
  page,
  signIn,
  school,
}) => {
  const setPeriod = (year: string, semester: string) =>
    school.db.pg.query(
      "update config set tahun_ajaran = $1, semester = $2 where id_sekolah = 'SMA_NUSANTARA'",
      [year, semester],
    );
  // Reads the period from the stored user record. With no record it gives 'undefined undefined'
  // instead of throwing, so a poll can go on.
  const period = () =>
    page.evaluate(() => {
      const { tahun_ajaran, semester } = JSON.parse(localStorage.getItem('TaviNeloUser') ?? '{}');
      return `${tahun_ajaran} ${semester}`;
    });
  // The first answer about the period is lost: it's asked for again, not guessed from the calendar.
  await setPeriod('2030/2031', 'Genap');
  let lost = 0;
  // The counter is compared before it rises: the first request sees 0 and is aborted, the second
  // sees 1 and passes on to the usual handling.
  await page.route('**/rest/v1/config?*', route => (lost++ === 0 ? route.abort() : route.fallback()));
  await signIn('guru');
  // Read once, without polling: the period must already be in the record when signIn returns. The
  // year 2030/2031 comes from the database row set above, so a match shows where it was learnt.
  expect(await period()).toBe('2030/2031 Genap');

  await setPeriod('2031/2032', 'Ganjil');
  // Nothing reloads or navigates here; the open page has to notice the change by itself.
  await expect.poll(period).toBe('2031/2032 Ganjil');
  await goOffline(page);
  // Changed while the page has no connection, so it can learn of this semester only after the line
  // is back.
  await setPeriod('2031/2032', 'Genap');
  await page.context().setOffline(false);
  await expect.poll(period).toBe('2031/2032 Genap');
});

test('a sign-in that cannot learn the period says that the line was lost', async ({ page }) => {
  // Here each request for the period fails, unlike the test above where only the first is lost, so
  // asking again can't help.
  await page.route('**/rest/v1/config?*', route => route.abort());
  await page.goto('/login');
  await page.getByPlaceholder('Nama Pengguna').fill('guru');
  await page.getByPlaceholder('Kata Sandi').fill('belajar123');
  await page.getByRole('button', { name: 'Masuk ke Portal' }).click();
  await expect(page.getByRole('alert')).toContainText('Server tidak dapat dihubungi.');
  // A failed sign-in must not leave a user record behind, even though username and password were
  // right.
  expect(await page.evaluate(() => localStorage.getItem('TaviNeloUser'))).toBeNull();
});

test("a shared device keeps each user's answers apart", async ({ page, signIn }) => {
  await signIn('guru');
  // Returns the entries of the browser's key-value store as pairs of key and text.
  const kept = () =>
    page.evaluate(
      () =>
        new Promise<[string, string][]>(resolve => {
          const opening = indexedDB.open('keyval-store');
          opening.onsuccess = () => {
            const store = opening.result.transaction('keyval').objectStore('keyval');
            // Both requests belong to one transaction and return in key order, so equal positions
            // belong together. The keys were asked for first, so they are ready when the values
            // arrive.
            const keys = store.getAllKeys();
            const values = store.getAll();
            values.onsuccess = () =>
              resolve(keys.result.map((key, index) => [String(key), String(values.result[index])]));
          };
        }),
    );
  const owner = await page.evaluate(() => JSON.parse(localStorage.getItem('TaviNeloUser') ?? '{}').auth_id);
  // Of the entries that contain 'akun-self', exactly one may exist, and its key must carry the
  // auth_id of the signed-in user.
  await expect
    .poll(async () => (await kept()).filter(([, text]) => text.includes('akun-self')).map(([key]) => key))
    .toEqual([`query-cache-user-${owner}`]);
});

test('whoever signs in next in another tab stays who he is, whatever the first tab hears late', async ({
  page,
  signIn,
  context,
}) => {
  await signIn('guru');
  const first = await context.newPage();
  // The promise runs its function at once, so answer already holds the real resolver when the next
  // statement starts. Calling it later lets the held response go.
  let answer = () => {};
  const left = new Promise<void>(resolve => {
    answer = resolve;
  });
  // Fetches the real answer at once, while the former user is still signed in, and holds it back
  // until answer() is called. What arrives late is therefore truly the former user's account.
  const ofFormer = async (route: Route) => {
    const response = await route.fetch();
    const body = await response.text();
    await left;
    await route.fulfill({ response, body });
  };
  // Only the first such request is held; later ones from this tab go through normally.
  await first.route('**/rest/v1/akun?*auth_id=eq.*', ofFormer, { times: 1 });
  // The wait starts before the navigation and is awaited after it, or a quick request would be
  // missed. The same order holds for the response further down.
  const asked = first.waitForRequest(/akun\?.*auth_id=eq/);
  await first.goto('/e-office');
  await asked;

  await page.getByRole('button', { name: 'Keluar' }).click();
  await page.getByRole('button', { name: 'Ya, Keluar' }).click();
  await page.waitForURL(url => url.pathname === '/login');
  await signIn('tu');
  const heard = first.waitForResponse(/akun\?.*auth_id=eq/);
  answer();
  await heard;
  // A tab that slept is told of the sign-out only now.
  await page.evaluate(() => {
    const key = Object.keys(localStorage).find(name => name.endsWith('-auth-token'))!;
    // Other channel objects of the same name receive the message, in either tab, but not the one
    // that sends it. Both tabs must therefore cope with a sign-out that belongs to the former
    // session.
    new BroadcastChannel(key).postMessage({ event: 'SIGNED_OUT', session: null });
  });
  await hasDrawn(first);
  // Storage is shared by both tabs, so if the first tab had written the late account or cleared
  // the record, it would show here.
  expect(await page.evaluate(() => JSON.parse(localStorage.getItem('TaviNeloUser') ?? '{}').username)).toBe(
    'tu',
  );
});

/**
 * For each username, the pages that must be turned down. Each entry becomes a test of its own
 * below, so a new user needs only a line here.
 */
const REFUSED: Record<string, PagePath[]> = {
  guru: ['/tu', '/akun', '/keuangan', '/command-center', '/walikelas'],
  tu: ['/presensi', '/akun', '/bk'],
  siswa: ['/presensi', '/e-office', '/tatib'],
  kasir: ['/jurnal', '/pengumuman'],
};

for (const [username, refused] of Object.entries(REFUSED)) {
  test(`pages admit and refuse ${username}`, async ({ page, signIn }) => {
    await signIn(username);
    for (const path of refused) {
      await page.goto(path);
      await expect(page.getByText('Akses Modul Ditolak')).toBeVisible();
    }
    // An empty roles list means that the page is open to everyone signed in, so each of these
    // users must get into all such pages. The list follows the page table without changes here.
    const open = Object.entries(PAGES).filter(([, { roles }]) => roles.length === 0);
    for (const [path] of open) {
      await page.goto(path);
      // The loading text has to go first, so that the missing refusal is not judged while the
      // module is still loading.
      await expect(page.getByText('Memuat modul...')).toHaveCount(0);
      await expect(page.getByText('Akses Modul Ditolak')).toHaveCount(0);
    }
  });
}

test('an administrator acts as a teacher and comes back', async ({ page, signIn }) => {
  await signIn('pemilik');
  // A missing key is parsed as 'null' and gives null, which the last check of this test expects
  // after the return.
  const stored = (key: string) =>
    page.evaluate(name => JSON.parse(localStorage.getItem(name) ?? 'null'), key);
  const owner = await stored('TaviNeloUser');
  // The accounts screen will offer this; until then the session carries it.
  await page.evaluate(record => {
    localStorage.setItem('TaviNeloAdminOriginal', JSON.stringify(record));
    localStorage.setItem(
      'TaviNeloUser',
      JSON.stringify({ ...record, username: 'guru', nama: 'Siti', role: 'guru', auth_id: undefined }),
    );
  }, owner);
  await page.goto('/dashboard-guru');
  await expect(page.getByText('Mode Impersonate')).toBeVisible();
  await page.getByRole('button', { name: 'Kembali ke Admin' }).click();
  await page.waitForURL(url => url.pathname === '/');
  expect((await stored('TaviNeloUser')).username).toBe('pemilik');
  expect(await stored('TaviNeloAdminOriginal')).toBeNull();
});

test('a new semester reaches those who are still signed in', async ({ page, signIn, school }) => {
  await signIn('guru');
  const period = () => page.evaluate(() => JSON.parse(localStorage.getItem('TaviNeloUser') ?? '{}').semester);
  // Picks the semester that the record doesn't hold, so the update is a real change whatever the
  // test starts with.
  const next = (await period()) === 'Ganjil' ? 'Genap' : 'Ganjil';
  await school.db.pg.query("update config set semester = $1 where id_sekolah = 'SMA_NUSANTARA'", [next]);
  await page.goto('/e-office');
  await expect(page.getByText(`• ${next}`)).toBeVisible();
  // The new semester must have reached the stored record too, not just the screen.
  expect(await period()).toBe(next);
});

test('signing out without a connection leaves nothing of the session', async ({ page, signIn }) => {
  await signIn('guru');
  await expect(page.getByText('Siti').first()).toBeVisible();
  await goOffline(page);
  await page
    .getByRole('button', { name: /keluar/i })
    .first()
    .click();
  await page.getByRole('button', { name: 'Ya, Keluar' }).click();
  await page.waitForURL(url => url.pathname === '/login');
  // Looks for the login token, the user record and keys containing TaviNelo_id. Other keys may
  // stay on the device.
  const kept = await page.evaluate(() =>
    Object.keys(localStorage).filter(key => /auth|TaviNelo(User|_id)/.test(key)),
  );
  expect(kept).toEqual([]);
});

test('the sign-in page stays light', async ({ page }) => {
  const sizes: number[] = [];
  // Registered before the visit, so the first scripts count too. The size is that of the body as
  // sent, so compression counts in favour; the service worker's own script is left out.
  page.on('response', async response => {
    if (!response.url().endsWith('.js') || response.url().includes('sw.js')) return;
    sizes.push((await response.request().sizes()).responseBodySize);
  });
  await page.goto('/login');
  await expect(page.getByRole('button', { name: 'Masuk ke Portal' })).toBeVisible();
  // Scripts requested after the button is drawn belong to the sum as well. The limit is 200 * 1024
  // = 204800 bytes.
  await page.waitForLoadState('networkidle');
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThan(200 * 1024);
});

test('a first visit fetches no more than it must, and a changed screen changes no other', async ({
  school,
}) => {
  // Asks for brotli, so content-length gives the compressed size, while text() still returns
  // readable code to search.
  const get = (path: string) =>
    fetch(`${school.backend.url}/${path}`, { headers: { 'accept-encoding': 'br' } });
  const worker = await (await get('sw.js')).text();
  // Serves as both queue and memory: a loop over a Set also visits what is added meanwhile, and a
  // name added twice is visited once. Files that import each other therefore can't keep it
  // running.
  const wanted = new Set(['index.html']);
  let size = 0;
  for (const path of wanted) {
    // The writers of documents wait for their first use.
    if (!worker.includes(`"${path}"`)) continue;
    const answer = await get(path);
    const text = await answer.text();
    size += Number(answer.headers.get('content-length'));
    // Both './a.js' and 'assets/a.js' yield the name a.js and are stored as assets/a.js, the form
    // in which they are fetched.
    for (const [, name] of text.matchAll(/(?:\.|assets)\/([\w.~-]+\.(?:js|css))/g))
      wanted.add(`assets/${name}`);
    // What the list of screens is imported by gets a new name with every screen.
    if (path !== 'index.html') expect(text, path).not.toMatch(/from\s*["']\.\/index-/);
  }
  expect([...wanted].some(path => path.includes('document~'))).toBe(true);
  // Guards the size limit: if the search for names stopped finding files, the sum would be small
  // and the limit would pass without proving anything.
  expect(wanted.size).toBeGreaterThan(50);
  expect(size).toBeLessThan(700 * 1024);
});

test.describe('before anything lies on the device', () => {
  // What the device holds already can't be missing.
  test.use({ serviceWorkers: 'block' });

  test('missing code reloads the page for a screen that is opened, not for what is fetched ahead', async ({
    page,
    signIn,
  }) => {
    let loads = 0;
    page.on('load', () => loads++);
    const ahead = /assets\/dialogs-[^/]+\.js/;
    await page.route(ahead, route => route.abort());
    await page.route(/assets\/(Presensi|office)-[^/]+\.js/, route => route.abort());
    const missed = page.waitForEvent('requestfailed', request => request.url().includes('/dialogs-'));
    // Leaves a mark on the current document named after the kind of navigation, so a reload sets
    // self.reload. It shows a reload that has begun, before any load event could be counted.
    await page.addInitScript(() =>
      navigation.addEventListener('navigate', ({ navigationType }) =>
        Object.assign(self, { [navigationType]: true }),
      ),
    );
    await page.goto('/login');
    await page.getByPlaceholder('Nama Pengguna').fill('guru');
    // Asked for once more, the same code fails after everybody who waited for it has heard.
    await page.evaluate(code => import(code).catch(() => undefined), (await missed).url());
    await hasDrawn(page);
    expect(await page.evaluate(() => 'reload' in self)).toBe(false);
    // Typed text would be lost in a reload, so the kept value is a second proof that none took
    // place.
    await expect(page.getByPlaceholder('Nama Pengguna')).toHaveValue('guru');

    // The dialogs code may load again, while the two screens stay blocked for the click below.
    await page.unroute(ahead);
    await signIn('guru');
    // Sign-in loads pages of its own, so counting starts afresh. Exactly one load after the click
    // means one attempt at a reload, then the message instead of a loop.
    loads = 0;
    await page
      .getByRole('link', { name: /E-Office/i })
      .first()
      .click();
    await expect(page.getByText('Modul Tidak Tersedia')).toBeVisible();
    expect(loads).toBe(1);
  });

  test('a button whose code is gone offers the new version', async ({ page, signIn }) => {
    await signIn('tu');
    await page.goto('/pegawai');
    const button = page.getByRole('button', { name: 'Unduh Data' });
    await button.waitFor();
    // Lets the page finish its own requests before assets are blocked, so the failure falls on
    // what the click asks for.
    await page.waitForLoadState('networkidle');
    await page.route('**/assets/**', route => route.abort());
    await button.click();
    await expect(page.getByText('Aplikasi Sudah Diperbarui')).toBeVisible();
  });

  test('a browser that blocks site data shows public pages, and says what signing in needs', async ({
    page,
  }) => {
    await page.addInitScript(() => {
      const refuse = () => {
        throw new DOMException('Access is denied for this document.', 'SecurityError');
      };
      // Merely reading one of these properties throws, as in a browser that denies storage. A page
      // that touches them unguarded breaks before it draws anything.
      for (const name of ['localStorage', 'sessionStorage', 'indexedDB'])
        Object.defineProperty(window, name, { get: refuse, configurable: true });
    });
    await page.goto('/validasi/xyz');
    await expect(page.getByRole('heading').first()).toBeVisible();
    await page.goto('/login');
    await expect(page.getByRole('alert')).toContainText('memblokir data situs');
  });
});

test('a static game finds the backend with one script, and keeps what the device knows', async ({
  page,
  school,
}) => {
  await page.route('**/GAME/kuis.html', route =>
    route.fulfill({
      contentType: 'text/html',
      body: `<script>self.supabase = { createClient: (url, key) => [url, key] }</script><script src="/game-backend.js"></script>`,
    }),
  );
  // Gives three values: the address stored on the device, then the address and the key handed to
  // createClient.
  const known = () =>
    page.evaluate(() => [
      localStorage.supabaseUrl,
      ...(self as unknown as { _supabase: string[] })._supabase,
    ]);
  await page.goto('/GAME/kuis.html');
  const { url, tokens } = school.backend;
  expect(await known()).toEqual([url, url, tokens.keys.publishable]);
  await page.evaluate(() => localStorage.setItem('supabaseUrl', 'https://lama.test'));
  await page.reload();
  // The address already stored wins over the backend's own and is not overwritten, while the key
  // still comes from the script.
  expect(await known()).toEqual(['https://lama.test', 'https://lama.test', tokens.keys.publishable]);
});

test('the browser’s own way back closes an open form, after a question, and leaves the page only then', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('tu');
  // Puts an entry for the calendar beneath the announcements page, so that leaving by the back
  // button has a known target.
  await page.goto('/kalender');
  await page.goto('/pengumuman');
  const title = page.getByLabel('Judul Pengumuman');
  // The second round shows that closing the first form left the history in order: a new form must
  // again catch the back button.
  for (const times of [1, 2]) {
    await page.getByRole('button', { name: 'Buat Pengumuman' }).click();
    await title.fill(`Gladi bersih ${times}`);
    // Going back with a filled form brings up a question instead of leaving. One answer keeps form
    // and text; the other closes the form but stays on the page.
    await page.goBack();
    await page.getByRole('button', { name: 'Lanjut Mengisi' }).click();
    await expect(title).toHaveValue(`Gladi bersih ${times}`);
    await page.goBack();
    await page.getByRole('button', { name: 'Ya, Tutup' }).click();
    await expect(title).toHaveCount(0);
    await expect(page).toHaveURL(/pengumuman/);
  }
  // One press must be enough after two opened and closed forms, so neither may leave an extra
  // entry in the history.
  await page.goBack();
  await expect(page).toHaveURL(/kalender/);

  // What lay above the page is gone after a reload, and costs no press of its own.
  await page.goForward();
  await page.getByRole('button', { name: 'Buat Pengumuman' }).click();
  await expect(title).toBeVisible();
  await page.reload();
  await page.goBack();
  await expect(page).toHaveURL(/kalender/);
});
