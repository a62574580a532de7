/**
 * What a cheap phone and a large school should get, beside what they get. Each floor is measured in the same run: what
 * this phone, this line and this server take for an empty page, whatever the application does.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Locator,
  type Page,
} from '@playwright/test';
import { build } from 'vite';
import buildApp from '../../tests/buildApp.ts';
import { DESKTOP, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { longestWait, PHONE_CONTEXT, slowDown, watchWaits } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

const APP = '.cache/app';
const TURNS = 3;
const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]!;

type Unit = 's' | 'ms' | 'KB';
const written = (value: number | undefined, unit: Unit) =>
  value === undefined ? '' : `${value.toFixed(unit === 's' ? 1 : 0)} ${unit}`;

function row(work: string, unit: Unit, goal: number, now: number, floor?: number) {
  const figures = [goal, now, floor].map(value => written(value, unit).padStart(10));
  console.log(work.padEnd(44) + figures.join(''));
}

/* What a changed line costs */

const folder = mkdtempSync(join(tmpdir(), 'tavinelo-goals-'));

/** The application, with one line more in a file. */
async function buildWith(changed: string): Promise<string> {
  const outDir = join(folder, createHash('sha1').update(changed).digest('hex'));
  await build({
    logLevel: 'error',
    plugins: [
      {
        name: 'one-line-more',
        transform: (code, id) =>
          changed && id.endsWith(changed) ? `${code}\nself.more = 'one line';\n` : undefined,
      },
    ],
    build: { outDir },
  });
  return outDir;
}

/** The application's files by name and content, and their size on the way. */
const filesOf = (app: string) =>
  new Map(
    readdirSync(app, { recursive: true, withFileTypes: true })
      .filter(file => file.isFile() && /\.(js|css|html)$/.test(file.name))
      .map(file => {
        const content = readFileSync(join(file.parentPath, file.name));
        const hash = createHash('sha1').update(content).digest('hex');
        return [`${file.name} ${hash}`, gzipSync(content).length];
      }),
  );

async function newKilobytes(before: string, changed: string): Promise<number> {
  const known = filesOf(before);
  const fresh = [...filesOf(await buildWith(changed))].filter(([file]) => !known.has(file));
  return fresh.reduce((sum, [, size]) => sum + size, 0) / 1000;
}

/* How soon a page can be used */

/** Taps its way through a page, each place as soon as it stands, and notes when the last one did. */
const tapThrough = (places: string[]) => {
  const timer = setInterval(() => {
    const found = document.querySelector<HTMLElement>(places[0]!);
    if (!found) return;
    places.shift();
    if (places.length > 0) found.click();
    else {
      clearInterval(timer);
      Object.assign(window, { usableAfter: performance.now() / 1000 });
    }
  }, 10);
};

interface Way {
  path: string;
  /** What is tapped until the page shows what one came for, and that. */
  places: string[];
  /** Somebody who is signed in. */
  user?: BrowserContextOptions['storageState'];
}

const PATIENCE = { timeout: 120_000 };

async function usableAfter(context: BrowserContext, { path, places }: Way): Promise<number> {
  const page = await context.newPage();
  await slowDown(page);
  await page.addInitScript(tapThrough, places);
  await page.goto(path, { waitUntil: 'commit', ...PATIENCE });
  const noted = () => (window as unknown as { usableAfter?: number }).usableAfter;
  const time = await page.waitForFunction(noted, undefined, PATIENCE);
  const seconds = await time.jsonValue();
  await page.close();
  return seconds!;
}

type Open = (way: Way) => Promise<number>;

const openers = (browser: Browser, baseURL: string): Record<'cold' | 'warm', Open> => ({
  /** For the first time on a new phone. */
  async cold(way) {
    const times: number[] = [];
    for (let turn = 0; turn < TURNS; turn++) {
      const context = await browser.newContext({
        ...PHONE_CONTEXT,
        baseURL,
        storageState: way.user,
        // It would fetch the whole application meanwhile, past the slow line.
        serviceWorkers: 'block',
      });
      times.push(await usableAfter(context, way));
      await context.close();
    }
    return median(times);
  },
  /** Once the application lies on the phone. */
  async warm(way) {
    const context = await browser.newContext({ ...PHONE_CONTEXT, baseURL, storageState: way.user });
    const page = await context.newPage();
    await page.goto(way.path === EMPTY ? '/login' : way.path);
    await page.evaluate(() => navigator.serviceWorker.ready);
    await page.waitForLoadState('networkidle');
    await page.close();
    const times: number[] = [];
    for (let turn = 0; turn < TURNS; turn++) times.push(await usableAfter(context, way));
    await context.close();
    return median(times);
  },
});

/** A page that only loads and runs the libraries. The service worker leaves this folder to the server. */
const EMPTY = '/GAME/empty.html';

function placeEmptyPage() {
  const libraries = readdirSync(join(APP, 'assets')).find(name => /^libraries.*\.js$/.test(name));
  mkdirSync(join(APP, 'GAME'), { recursive: true });
  writeFileSync(
    join(APP, EMPTY),
    `<!doctype html><body><script type="module">
      import '/assets/${libraries}';
      document.body.append(document.createElement('button'));
    </script>`,
  );
}

async function measureOpening({ cold, warm }: ReturnType<typeof openers>, user: Way['user']) {
  const empty = { path: EMPTY, places: ['button'] };
  const [coldFloor, warmFloor] = [await cold(empty), await warm(empty)];
  const roll = { path: '/presensi', places: ['fieldset [aria-pressed="false"]', 'article button'], user };
  const launcher = { path: '/', places: ['[data-module]'], user };
  const signIn = { path: '/login', places: ['input'] };
  row('attendance usable, cold', 's', 2, await cold(roll), coldFloor);
  row('launcher usable, cold', 's', 2, await cold(launcher), coldFloor);
  row('launcher usable, warm', 's', 0.5, await warm(launcher), warmFloor);
  row('sign-in usable, cold', 's', 2, await cold(signIn), coldFloor);
  row('sign-in usable, warm', 's', 0.5, await warm(signIn), warmFloor);
}

/* How long a finger waits */

const PLAIN_LIST = `${'<p>Siswa <button>Hadir</button></p>'.repeat(32)}
  <script>onclick = ({ target }) => { target.style.background = 'green' }</script>`;

/** The usual wait of several taps or digits on a slowed page that has come to rest. */
async function usualWait(page: Page, act: (turn: number) => Promise<unknown>): Promise<number> {
  await page.waitForTimeout(3000);
  const waits: number[] = [];
  for (let turn = 0; turn < 9; turn++) waits.push(await longestWait(page, () => act(turn)));
  return median(waits);
}

/** As a finger does it: `tap` looks through the page for what covers the button, and the picture would wait for that. */
async function touch(button: Locator): Promise<void> {
  const { x, y, width, height } = (await button.boundingBox())!;
  await button.page().touchscreen.tap(x + width / 2, y + height / 2);
}

async function measureWaits(browser: Browser, baseURL: string, teacher: Way['user']) {
  const open = async (storageState: Way['user'], path: string) => {
    const context = await browser.newContext({ ...PHONE_CONTEXT, baseURL, storageState });
    const page = await context.newPage();
    await page.addInitScript(watchWaits);
    await page.addInitScript(() => localStorage.setItem('tavinelo-presensi-view', 'list'));
    await page.goto(path);
    return page;
  };
  const plain = await open(undefined, EMPTY);
  await plain.evaluate(html => document.write(html), `${PLAIN_LIST}<input>`);
  await slowDown(plain);
  const plainTap = await usualWait(plain, turn => touch(plain.getByRole('button').nth(turn)));
  await plain.getByRole('textbox').focus();
  const plainDigit = await usualWait(plain, () => plain.keyboard.press('7'));

  const roll = await open(teacher, '/presensi');
  // Whom the duty desk calls stands before the list.
  await roll.route('**/panggilan_siswa*', route => route.fulfill({ json: [] }));
  await roll.locator('fieldset [aria-pressed="false"]').first().click(PATIENCE);
  const present = roll.getByRole('button', { name: 'HADIR', exact: true });
  await present.nth(20).waitFor(PATIENCE);
  await slowDown(roll);
  row('a tap in a list of 32', 'ms', 50, await usualWait(roll, turn => touch(present.nth(turn))), plainTap);
  await roll.close();

  const grades = await open(undefined, '/tests/pages/grid.html?show=grades');
  await grades.getByRole('table').getByRole('textbox').nth(30).focus(PATIENCE);
  await slowDown(grades);
  const digit = await usualWait(grades, turn => grades.keyboard.press(String(turn)));
  row('a digit in a grid of 40 × 60', 'ms', 50, digit, plainDigit);
  await grades.close();
}

/* The ranking for the universities' admission */

async function measureRanking(browser: Browser, baseURL: string, storageState: Way['user']) {
  for (const [place, context] of [
    ['at a desk', { viewport: DESKTOP }],
    ['on the phone', PHONE_CONTEXT],
  ] as const) {
    const page = await (
      await browser.newContext({ ...context, baseURL, storageState, serviceWorkers: 'block' })
    ).newPage();
    await page.goto('/kalender');
    await page.waitForLoadState('networkidle');
    if (place === 'on the phone') await slowDown(page);
    const asked: { url: string; method: string; headers: Record<string, string>; body?: string }[] = [];
    page.on('request', request => {
      if (!request.url().includes('/rest/')) return;
      const [method, body] = [request.method(), request.postData() ?? undefined];
      asked.push({ url: request.url(), method, body, headers: request.headers() });
    });
    const start = performance.now();
    await page.evaluate(() => {
      history.pushState(null, '', '/snbp');
      dispatchEvent(new PopStateEvent('popstate'));
    });
    await page.getByRole('tab', { name: 'Ranking' }).click(PATIENCE);
    await page.getByText('Menampilkan').waitFor(PATIENCE);
    const seconds = (performance.now() - start) / 1000;
    const answers = [...asked];
    await page.goto(EMPTY);
    // The same answers, all asked for at once and by nobody looked at.
    const floor = await page.evaluate(async requests => {
      const begun = performance.now();
      await Promise.all(requests.map(async ({ url, ...rest }) => (await fetch(url, rest)).arrayBuffer()));
      return (performance.now() - begun) / 1000;
    }, answers);
    row(`admission ranking, 1,500 students, ${place}`, 's', 3, seconds, floor);
    await page.close();
  }
}

await buildApp();
console.log(`${''.padEnd(44)}${['goal', 'now', 'floor'].map(name => name.padStart(10)).join('')}`);
try {
  const before = await buildWith('');
  // The page itself names all files.
  const leastNew = gzipSync(readFileSync(join(before, 'index.html'))).length / 1000;
  for (const [place, file] of [
    ['a screen', 'lessons/presensi/Presensi.tsx'],
    ['the core', 'core/lib/text.ts'],
  ] as const) {
    const fresh = await newKilobytes(before, file);
    row(`fetched anew after a new line in ${place}`, 'KB', 220, fresh, leastNew);
  }
} finally {
  rmSync(folder, { recursive: true, force: true });
}
const browser = await chromium.launch({ executablePath: findBrowser() });
await withSchool(
  'large',
  async ({ backend: { url } }) => {
    placeEmptyPage();
    const sessionOf = async (username: string) => {
      const context = await browser.newContext({ baseURL: url, serviceWorkers: 'block' });
      await signInOn(await context.newPage(), username);
      const state = await context.storageState();
      await context.close();
      return state;
    };
    const teacher = await sessionOf('guru');
    await measureOpening(openers(browser, url), teacher);
    await measureWaits(browser, url, teacher);
    await measureRanking(browser, url, await sessionOf('kepsek'));
  },
  { port: 0, staticDir: APP },
);
process.exit(0);
