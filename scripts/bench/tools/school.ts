import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BackendOptions } from '../../../backend/server.ts';
import { todayWib } from '../../../src/core/lib/dates.ts';
import { sampleSchools, topUpSampleSchools } from '../../../supabase/seed/sampleSchools.ts';
import type { SampleSize } from '../../../supabase/seed/schools.ts';
import { startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { timed } from './lines.ts';

export const SCHOOL = 'SMA_NUSANTARA';

/**
 * Opens the sample schools on a disk of their own, and leaves nothing behind. `large` has 1,500 students and a year
 * behind it; the first time it takes some minutes to make.
 */
export async function withSchool(
  size: SampleSize,
  work: (school: TestBackend) => Promise<void>,
  options: BackendOptions = {},
): Promise<void> {
  const dataDir = await mkdtemp(join(tmpdir(), 'tavinelo-bench-'));
  const today = todayWib();
  try {
    const school = await timed('open the school', () =>
      startTestBackend({ ...options, dataDir, prepare: sampleSchools(today, size) }),
    );
    await topUpSampleSchools(school.db.pg, { today });
    await work(school);
    await school.close();
  } finally {
    await rm(dataDir, { recursive: true, force: true });
  }
}
