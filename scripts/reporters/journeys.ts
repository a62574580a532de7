/*
 * Prints Playwright tests whose outcome differs from the expected one, and errors outside any
 * test, by way of `textOf`, which picks the fullest text of an error, and `tell`, which drops
 * empty parts and strips terminal codes; what tests print is passed on as it is.
 */
import { relative } from 'node:path';
import { stripVTControlCharacters } from 'node:util';
import type { Reporter, TestCase, TestError, TestResult } from '@playwright/test/reporter';

const tell = (...parts: readonly (string | undefined)[]) =>
  console.log(`${stripVTControlCharacters(parts.filter(Boolean).join('\n\n'))}\n`);

const textOf = ({ stack, message, value, snippet }: TestError) =>
  [stack ?? message ?? value, snippet].filter(Boolean).join('\n\n');

/** For output that nobody watches: what failed, in full, and what the journeys themselves print. */
export default class FailuresOnly implements Reporter {
  onTestEnd({ location, title, expectedStatus }: TestCase, result: TestResult) {
    const { status, retry, errors, attachments } = result;
    // A test that is expected to fail is quiet when it fails and printed when it passes.
    if (status === expectedStatus || status === 'skipped') return;
    const place = `${relative('.', location.file)}:${location.line}`;
    tell(
      `✗ ${place} ${title} (${status}${retry ? ', once more' : ''})`,
      ...errors.map(textOf),
      attachments.flatMap(({ path }) => path ?? []).join('\n'),
    );
  }

  onError(error: TestError) {
    tell(textOf(error));
  }

  onStdOut(text: string | Buffer) {
    process.stdout.write(text);
  }

  onStdErr(text: string | Buffer) {
    process.stderr.write(text);
  }
}
