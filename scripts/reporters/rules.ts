import { MinimalReporter } from 'vitest/node';

/** For output that nobody watches. What a test prints stays in it, also when the test passes: nothing should. */
export default class FailuresOnly extends MinimalReporter {
  override silent = false as const;
}
