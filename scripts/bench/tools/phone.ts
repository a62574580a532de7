import { chromium, type LaunchOptions, type Page } from '@playwright/test';
import { PHONE, signInOn } from '../../../tests/journey.ts';
import { findBrowser } from '../../prepare.mjs';

/** A four-year-old phone at the edge of the school yard. */
const SLOW_CPU = { rate: 4 };
const SLOW_LINE = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 90_000 };

export const PHONE_CONTEXT = {
  viewport: PHONE,
  isMobile: true,
  hasTouch: true,
  locale: 'id-ID',
  timezoneId: 'Asia/Jakarta',
};

export async function slowDown(page: Page): Promise<void> {
  const device = await page.context().newCDPSession(page);
  await device.send('Emulation.setCPUThrottlingRate', SLOW_CPU);
  await device.send('Network.enable');
  await device.send('Network.emulateNetworkConditions', SLOW_LINE);
}

export interface Phone {
  page: Page;
  /** Opens a path; answers when the last answer had arrived and the last long script had ended. */
  quietAfter(path: string): Promise<{ seconds: number; requests: number }>;
}

const SILENCE_MS = 2000;

/** The moment when the page was last busy for so long that a tap would have waited. */
const watchScripts = () => {
  Object.assign(window, { busyUntil: 0 });
  new PerformanceObserver(list => {
    for (const { startTime, duration } of list.getEntries())
      Object.assign(window, { busyUntil: performance.timeOrigin + startTime + duration });
  }).observe({ type: 'longtask', buffered: true });
};

/** For `addInitScript`, before `longestWait`. */
export const watchWaits = () => {
  const waits: number[] = [];
  Object.assign(window, { waits });
  new PerformanceObserver(list => {
    for (const { name, duration } of list.getEntries())
      if (/^(click|keydown)$/.test(name)) waits.push(duration);
  }).observe({ type: 'event', buffered: true, durationThreshold: 16 } as PerformanceObserverInit);
};

/** From a tap or key to the next picture, in ms; below 16 the browser says nothing. */
export async function longestWait(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => Object.assign((window as unknown as { waits: number[] }).waits, { length: 0 }));
  await act();
  await page.waitForTimeout(800);
  return page.evaluate(() => Math.max(0, ...(window as unknown as { waits: number[] }).waits));
}

/** Signs in at full speed, and hands over the phone with its slow processor and line; `launch` may give it a camera. */
export async function withPhone(
  baseURL: string,
  username: string,
  work: (phone: Phone) => Promise<void>,
  launch: LaunchOptions = { executablePath: findBrowser() },
): Promise<void> {
  const browser = await chromium.launch(launch);
  try {
    const context = await browser.newContext({
      ...PHONE_CONTEXT,
      baseURL,
      // It would fetch the whole application in the background.
      serviceWorkers: 'block',
    });
    const page = await context.newPage();
    await signInOn(page, username);
    await page.waitForLoadState('networkidle');
    await page.addInitScript(watchScripts);
    await slowDown(page);

    const quietAfter = async (path: string) => {
      const open = new Set<object>();
      let requests = 0;
      let last = Date.now();
      const begun = (request: object) => {
        open.add(request);
        requests += 1;
      };
      const ended = (request: object) => {
        open.delete(request);
        last = Date.now();
      };
      page.on('request', begun).on('requestfinished', ended).on('requestfailed', ended);
      const start = Date.now();
      await page.goto(path);
      const busyUntil = () => page.evaluate(() => (window as unknown as { busyUntil: number }).busyUntil);
      while (open.size > 0 || Date.now() - Math.max(last, await busyUntil()) < SILENCE_MS)
        await page.waitForTimeout(100);
      page.off('request', begun).off('requestfinished', ended).off('requestfailed', ended);
      return { seconds: (Math.max(last, await busyUntil()) - start) / 1000, requests };
    };
    await work({ page, quietAfter });
  } finally {
    await browser.close();
  }
}
