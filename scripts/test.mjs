// Runs every check and closes with one line: how many passed and failed.
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { bin, findBrowser, installPackages, root, run } from './prepare.mjs';

// A person sees that something goes on; a file gets only what went wrong, in plain letters.
const isWatched = process.stdout.isTTY;

installPackages();
const browser = findBrowser();
const reports = join(root, 'test-results');
// Old reports must go first: `suite` takes a missing file for a runner that broke off, and a file
// left by an earlier run would be counted as this one's.
rmSync(reports, { recursive: true, force: true });
mkdirSync(reports, { recursive: true });

const total = { passed: 0, failed: 0 };
/** Journeys that passed only at their second try. */
let unsteady = [];
const started = Date.now();

/**
 * One tool is one pass or one failure, however many problems it lists. The seconds run from
 * `started`, not from the beginning of this check.
 */
function check(name, passed) {
  total[passed ? 'passed' : 'failed'] += 1;
  console.log(`${passed ? '✓' : '✗'} ${name} (${Math.round((Date.now() - started) / 1000)} s)\n`);
}

/** A runner's own numbers; one that ended without a report counts as one failure. */
function suite(name, passed, file, count) {
  const report = join(reports, file);
  const counts = existsSync(report)
    ? count(JSON.parse(readFileSync(report, 'utf8')))
    : { passed: 0, failed: 1 };
  total.passed += counts.passed;
  // A runner can fail without a failed test, for example when it breaks on its configuration. With
  // 0 failed tests and a bad exit this adds 1, with 3 it adds 3, so the script can't end with code
  // 0.
  total.failed += Math.max(counts.failed, passed ? 0 : 1);
  console.log(`${passed ? '✓' : '✗'} ${name}: ${counts.passed} passed, ${counts.failed} failed\n`);
}

/**
 * Suites nest in Playwright's report, so this calls itself for the inner ones and flattens the
 * result to lines like `login.spec.ts:12 signs in`.
 */
const unsteadyIn = ({ suites = [], specs = [] }) => [
  ...specs
    .filter(({ tests }) => tests.some(({ status }) => status === 'flaky'))
    .map(({ file, line, title }) => `${file}:${line} ${title}`),
  ...suites.flatMap(unsteadyIn),
];

// A failed check doesn't stop the ones after it; only the totals decide the exit code.
check(
  'format, lint and borders between modules',
  run(bin('biome'), ['ci', '--diagnostic-level=warn', ...(isWatched ? [] : ['--colors=off'])]),
);
check('files, exports and packages in use', run(bin('knip'), ['--no-progress']));
check('types', run(bin('tsc'), ['-p', '.']));
check('database types are fresh', run(bin('tsx'), ['scripts/types.ts', '--check']));
suite(
  'rules and data',
  run(bin('vitest'), [
    'run',
    ...(isWatched ? ['--reporter=dot'] : ['--reporter=./scripts/reporters/rules.ts', '--no-color']),
    '--reporter=json',
    `--outputFile.json=${join(reports, 'vitest.json')}`,
  ]),
  'vitest.json',
  report => ({ passed: report.numPassedTests, failed: report.numFailedTests }),
);
if (browser) {
  suite(
    'browser journeys',
    run(
      bin('playwright'),
      ['test', `--reporter=${isWatched ? 'line' : './scripts/reporters/journeys.ts'},json`],
      {
        env: { ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: join(reports, 'journeys.json') },
      },
    ),
    'journeys.json',
    report => {
      // Flaky journeys count as passed, so they are kept apart to be named at the end: 10
      // expected, 2 flaky and 1 unexpected give 12 passed and 1 failed.
      unsteady = unsteadyIn(report);
      const { expected, flaky, unexpected } = report.stats;
      return { passed: expected + flaky, failed: unexpected };
    },
  );
} else {
  // Without a browser the run fails, rather than passing with the journeys left out.
  check(
    'browser journeys: no Chromium found. Install it from your system packages, or name it in CHROMIUM.',
    false,
  );
}

for (const journey of unsteady) console.log(`Passed only at the second try: ${journey}`);
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exit(total.failed === 0 ? 0 : 1);
