// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { CURRENT_VERSION } from '@/core/app/version';
import { releaseNotes, resolveChangelogModule } from './changelog';
import type { ChangelogEntry } from './changelogEntries';
import { isNewsDue } from './ReleaseNotesOpener';

/**
 * A valid entry with a title made from its version; fields go last so that a case can override any
 * default.
 */
const entry = (version: string, fields: Partial<ChangelogEntry> = {}): ChangelogEntry => ({
  version,
  date: '2027-01-01',
  type: 'feature',
  title: `Catatan ${version}`,
  desc: '',
  ...fields,
});

// Nine older entries run from 1.9.0 down to 1.1.0, so the seven kept are 1.9.0 to 1.3.0.
it('parts the notes of a version from the last seven before it', () => {
  const older = Array.from({ length: 9 }, (_, i) => entry(`1.${9 - i}.0`));
  const notes = releaseNotes('2.0.0', [
    ...['feature', 'fix', 'fix', 'security', 'feature'].map(type =>
      entry('2.0.0', { type: type as ChangelogEntry['type'] }),
    ),
    ...older,
  ]);
  // All five notes are kept, though the counts add up to four: the security note has no counter.
  expect(notes.current).toHaveLength(5);
  expect(notes.highlights).toHaveLength(4);
  expect(notes.counts).toEqual({ feature: 2, improvement: 0, fix: 2 });
  expect(notes.previous.map(({ version }) => version)).toEqual(
    older.slice(0, 7).map(({ version }) => version),
  );
});

it('has notes for the running version', () => {
  expect(releaseNotes(CURRENT_VERSION).current).not.toHaveLength(0);
});

// In turn: a given module beats the words in the title, the earlier row wins when 'rapor' and
// 'presensi' both fit, and text without a known word falls to Sistem.
it.each([
  [{ module: 'Keuangan', title: 'Rapor' }, 'Keuangan'],
  [{ title: 'Rapor dan presensi' }, 'E-Raport'],
  [{ title: 'Lebih rapi' }, 'Sistem'],
])('the note %j belongs to %s', (fields, module) =>
  expect(resolveChangelogModule(entry('1.0.0', fields))).toBe(module),
);

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal('navigator', { webdriver: false });
});

// Seen '9.9.9' is still due because versions are compared for equality, not for order. The users
// 'null' and '{' stand for an empty and a broken record.
it.each([
  ['/', { user: '{"id_sekolah":"S1"}' }, true],
  ['/', { user: '{"id_sekolah":"S1"}', seen: CURRENT_VERSION }, false],
  ['/', { user: '{"id_sekolah":"S1"}', seen: '9.9.9' }, true],
  ['/', { user: '{"id_sekolah":"DEMO_99"}' }, false],
  ['/', { user: 'null' }, false],
  ['/', { user: '{' }, false],
  ['/gate-pass', { user: '{"id_sekolah":"S1"}' }, false],
])('on %s with %j the news are due: %s', (path, { user, seen }: { user: string; seen?: string }, due) => {
  localStorage.setItem('TaviNeloUser', user);
  if (seen) localStorage.setItem('last_seen_version', seen);
  expect(isNewsDue(path)).toBe(due);
});
