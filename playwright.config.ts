import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/prepare.mjs';

export default defineConfig({
  testDir: 'tests',
  globalSetup: './tests/buildApp.ts',
  testMatch: '**/*.spec.ts',
  outputDir: 'test-results/journeys',
  fullyParallel: true,
  workers: 4,
  timeout: 60_000,
  // A hiccup of the machine passes the second time; a fault doesn't.
  retries: process.env.CI ? 1 : 0,
  // A busy machine answers late; what never comes still fails.
  expect: { timeout: 15_000 },
  reporter: [
    ['line'],
    ['json', { outputFile: process.env.PLAYWRIGHT_JSON_OUTPUT_FILE ?? 'test-results/journeys.json' }],
  ],
  use: {
    locale: 'id-ID',
    timezoneId: 'Asia/Jakarta',
    launchOptions: { executablePath: findBrowser() },
    screenshot: 'only-on-failure',
  },
});
