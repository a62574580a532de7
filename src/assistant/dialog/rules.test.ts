/*
 * Pins down the dialog's pure helpers: cutting a narrative into sections, telling lists of names
 * from sentences, offering routes by role, sorting action items and writing the shareable report.
 * The tests call the functions directly with literal input and need no rendering, backend or
 * shared state.
 */
import { expect, test } from 'vitest';
import type { NeloDigest } from './digest';
import { namesIn, parseBriefingSections } from './parseBriefingSections';
import { briefingReport } from './report';
import { canOpenNeloRoute, classifyActionItem, shortcutsFor } from './shortcuts';

test('a narrative falls into its sections', () => {
  // The gap between the blocks holds a line with a single space, so the cut must accept whitespace
  // between line breaks and still yield two sections.
  const text = `📌  RINGKASAN
Semua berjalan.
• Presensi Siswa: 30 Hadir
- Pukul (07:00): mulai
1) Pertama
2. Kedua

 

Tanpa judul
-`;
  // "Pukul (07:00): mulai" keeps its whole text because a bracket comes before the colon. The lone
  // "-" still counts as a bullet, with empty text.
  expect(parseBriefingSections(text)).toEqual([
    {
      type: 'pin',
      title: 'RINGKASAN',
      paragraphs: ['Semua berjalan.'],
      bullets: [{ label: 'Presensi Siswa', text: '30 Hadir' }, { text: 'Pukul (07:00): mulai' }],
      numbered: ['Pertama', 'Kedua'],
    },
    { type: 'default', title: '', paragraphs: ['Tanpa judul'], bullets: [{ text: '' }], numbered: [] },
  ]);
  // A label may hold 49 characters at most; with 50 before the colon the bullet stays whole.
  const long = 'a'.repeat(50);
  expect(parseBriefingSections(`• ${long}: b`)[0]!.bullets).toEqual([{ text: `${long}: b` }]);
  expect(parseBriefingSections(null)).toEqual([]);
});

// Each part must begin with a capital, which "20 Hadir" fails. A single name gives null as well,
// since a list needs two parts or more.
test.each([
  [
    "Ani Putri (Sakit), Nur'aini (Alpha) (+3 lainnya)",
    ['Ani Putri (Sakit)', "Nur'aini (Alpha) (+3 lainnya)"],
  ],
  ['Terdata 2 siswa, yang perlu didampingi', null],
  ['20 Hadir, 2 Sakit', null],
  ['Ani Putri', null],
])('only a list of names becomes chips: "%s"', (text, names) => {
  expect(namesIn(text)).toEqual(names);
});

// Paths match by their beginning, and those without an entry, such as "/absensi", are open to
// every role. An empty path is refused before roles are looked at, even for `superadmin`.
test.each<[string, string, boolean]>([
  ['kepsek', '/keuangan', true],
  ['bendahara', '/keuangan', true],
  ['guru', '/keuangan', false],
  ['tu', '/surat', true],
  ['guru', '/tugas', false],
  ['piket', '/piket', true],
  ['guru', '/piket', false],
  ['guru_bk', '/tatib', false],
  ['guru', '/jurnal', true],
  ['kasir', '/absensi', true],
  ['superadmin', '', false],
])('whether %s is offered a way to "%s"', (role, path, isOffered) => {
  expect(canOpenNeloRoute(path, { role })).toBe(isOffered);
});

// The order of the categories decides. "Hubungi wali kelas X-1." also holds "hubungi", but the
// attendance entry is tried first; "guru" likewise wins over "terlambat".
test.each([
  ['Hubungi wali kelas X-1.', 'Presensi & Kehadiran'],
  ['Hubungi orang tua ananda.', 'Komunikasi Ortu'],
  ['Instruksikan guru inval.', 'Piket & Inval'],
  ['Prioritaskan kasus konseling.', 'Bimbingan Konseling'],
  ['Evaluasi kehadiran 1 guru yang terlambat.', 'Akademik & KBM'],
  ['Tindak lanjuti laporan pelanggaran.', 'Kedisiplinan'],
  ['Cek agenda kegiatan.', 'Tindak Lanjut'],
])('"%s" belongs to %s', (item, label) => {
  expect(classifyActionItem(item).label).toBe(label);
});

test('an item leads to the pages that help, for those who may open them', () => {
  // No shortcut belongs to the `kepala_sekolah` lens, so the words of the item alone choose the
  // pages here.
  const paths = (item: string, role: string) =>
    shortcutsFor(item, 'kepala_sekolah', { role }).map(({ path }) => path);
  expect(paths('Koordinasikan siswa alpa dengan tim piket & BK.', 'kepsek')).toEqual([
    '/piket',
    '/bk',
    '/tu',
  ]);
  // One role string can hold several roles. The same three pages match, but "guru, piket" may open
  // just the first.
  expect(paths('Koordinasikan siswa alpa dengan tim piket & BK.', 'guru, piket')).toEqual(['/piket']);
});

test('the report reads well in a parents’ group', () => {
  // The cast lets the sample leave out the fields that the report doesn't read.
  const digest = {
    tipe: 'wali_kelas',
    target_kelas: 'X-1',
    tanggal: '2024-07-01',
    status_mood: 'perhatian',
    headline: 'Kelas X-1: 27/30 Hadir',
    ringkasan_narasi: '📌 RAPOR',
    action_items: ['Bagikan.'],
  } as NeloDigest;
  expect(briefingReport(digest)).toBe(`📊 *RAPOR HARIAN KELAS X-1 (Nelo AI)*
📅 *Tanggal:* Senin, 1 Juli 2024
⚠\u{fe0f} *Status:* Kelas X-1: 27/30 Hadir

📝 *Ringkasan Nelo AI:*
📌 RAPOR

⚡ *Rekomendasi Tindak Lanjut:*
• Bagikan.

_Dianalisis secara otomatis oleh Nelo AI - TaviNelo Platform_`);
  const other = briefingReport({ ...digest, tipe: 'waka_kesiswaan', action_items: [] });
  expect(other).toMatch(/^🛡\u{fe0f} \*LAPORAN KEDISIPLINAN & KESISWAAN \(Nelo AI\)\*\n/u);
  expect(other).not.toContain('⚡');
});
