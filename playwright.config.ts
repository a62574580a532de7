import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/prepare.mjs';

/** For each step, not for all together: what never comes still fails, and a long journey on a busy machine does not. */
const PATIENCE = 45_000;

export default defineConfig({
  testDir: 'tests',
  globalSetup: './tests/buildApp.ts',
  testMatch: '**/*.spec.ts',
  outputDir: 'test-results/journeys',
  fullyParallel: true,
  workers: 4,
  timeout: 600_000,
  // A hiccup of the machine passes the second time; a fault doesn't.
  retries: process.env.CI ? 1 : 0,
  expect: { timeout: PATIENCE, toPass: { timeout: PATIENCE } },
  reporter: [
    ['line'],
    ['json', { outputFile: process.env.PLAYWRIGHT_JSON_OUTPUT_FILE ?? 'test-results/journeys.json' }],
  ],
  use: {
    locale: 'id-ID',
    timezoneId: 'Asia/Jakarta',
    actionTimeout: PATIENCE,
    navigationTimeout: PATIENCE,
    launchOptions: { executablePath: findBrowser() },
    screenshot: 'only-on-failure',
  },
});
