// @vitest-environment happy-dom
import { describe, expect, it, test } from 'vitest';
import { isBookAdmin, mayUseBook } from '../shared/access';
import { weighing } from '../shared/points';
import { shortDay } from '../shared/recordDates';
import type { ConductRecord, LatenessEntry } from '../shared/records';
import { archivedConductOf } from './archive';
import { isReferralAdvised, urgencyOf } from './detail/referral';
import { clockOf, feedOf } from './feed';
import { type ConductRankingEntry, rankedEntries } from './ranking';
import { categoriesOf, findRule, offeredKind, rulesFor } from './record/recordForm';
import { recapOf } from './reports/classRecap';
import {
  dailyMessage,
  dailyRows,
  formatRincianKejadian,
  kindAndCategory,
  pointsText,
} from './reports/dailyReport';

/**
 * Builds a complete late arrival from the few fields a test cares about. The defaults agree with
 * each other: 00:12 UTC is 07.12 at UTC+7.
 */
const late = (fields: Partial<LatenessEntry>): LatenessEntry => ({
  id: 'T',
  tanggal: '2027-01-04',
  jam_kedatangan: '07.12',
  nis: '1',
  nama_siswa: 'Adi',
  kelas: 'X-1',
  alasan: '-',
  petugas_piket: 'Tono',
  created_at: '2027-01-04T00:12:00Z',
  ...fields,
});
/**
 * The same for conduct. The null tipe counts as a violation in the tests below, and the student is
 * the same as in late, so records from both builders belong to one person unless a test says
 * otherwise.
 */
const conduct = (fields: Partial<ConductRecord>): ConductRecord => ({
  id: 'P',
  tanggal: '2027-01-04',
  nis: '1',
  nama_siswa: 'Adi',
  kelas: 'X-1',
  kategori: 'Kerapian',
  bentuk_pelanggaran: 'Seragam',
  poin: 10,
  tipe: null,
  tindak_lanjut: null,
  pelapor: 'Tono',
  created_at: '2027-01-04T01:00:00Z',
  hasPhoto: false,
  ...fields,
});

// A role may be a list separated by commas, and capitals don't matter. Whole names are compared:
// admin gets in, admin_akademik doesn't. The last two columns are separate rights, since tatib and
// bk may use the book but not choose its paradigm.
test.each([
  ['guru, tatib', true, false],
  ['kepsek', true, true],
  ['Guru, Kepala Sekolah', true, true],
  ['admin', true, true],
  ['bk', true, false],
  ['guru_piket', false, false],
  ['admin_akademik', false, false],
])('%s: may use the book %s, chooses the paradigm %s', (role, uses, chooses) => {
  expect([mayUseBook(role), isBookAdmin(role)]).toEqual([uses, chooses]);
});

// Either number can raise the urgency alone: one incident with 50 points is high, and three
// incidents without points are medium. One incident with 24 points stays low.
test.each([
  [5, 25, 'tinggi'],
  [2, 30, 'sedang'],
  [1, 50, 'tinggi'],
  [1, 24, 'rendah'],
  [3, 0, 'sedang'],
])('%i incidents with %i points are of urgency %s', (incidents, points, expected) => {
  expect(urgencyOf(incidents, points)).toBe(expected);
  // Checks the advice only from three incidents up; nothing is asserted about fewer.
  if (incidents >= 3) expect(isReferralAdvised(incidents)).toBe(true);
});

// Slashes and dashes are read day first, so 5-1-2025 is in January and not in May. The two long
// numbers are the same moment, 03:00 UTC on 5 January 2025, once in seconds and once in
// milliseconds. Text that is no date comes back unchanged, and null becomes a dash.
test.each([
  ['05/01/2025', '5 Jan 2025'],
  ['5-1-2025', '5 Jan 2025'],
  ['2025-01-05', '5 Jan 2025'],
  ['2025-01-05T03:00:00Z', '5 Jan 2025'],
  ['1736046000', '5 Jan 2025'],
  ['1736046000000', '5 Jan 2025'],
  ['kemarin', 'kemarin'],
  [null, '-'],
])('the day %s reads %s', (stored, shown) => expect(shortDay(stored)).toBe(shown));

describe('rankings', () => {
  // Everything is zero unless given, so each entry below qualifies for a list only through the
  // fields it names.
  const entry = (nis: string, fields: Partial<ConductRankingEntry>): ConductRankingEntry => ({
    nis,
    nama: `Siswa ${nis}`,
    kelas: 'X-1',
    totalTelat: 0,
    poinPenghargaan: 0,
    totalPoin: 0,
    pelanggaran: 0,
    penghargaan: 0,
    restitusi: 0,
    poinTelat: 0,
    poinMurniPelanggaran: 0,
    ...fields,
  });
  // Student 1012 has violations but no points left, which separates pembinaan from sanksi. 1011
  // has nothing but an award, and 0123 shows that a leading zero survives.
  const entries = [
    entry('1002', { totalPoin: 15, totalTelat: 3 }),
    entry('1010', { totalPoin: 15, pelanggaran: 1, kelas: 'X-2' }),
    entry('1011', { poinPenghargaan: 10, penghargaan: 1, nama: 'Hani' }),
    entry('1012', { pelanggaran: 2, restitusi: 1 }),
    entry('0123', { totalPoin: 40 }),
  ];
  // The columns are list, search text, class and expected order. Searching for 10 would match four
  // numbers, but only 1002 and 1010 have sanction points. HAN finds Hani regardless of capitals.
  // The const assertion keeps the list names as literal types.
  it.each([
    ['pembinaan', '', 'all', '0123 1002 1010 1012'],
    ['sanksi', '', 'all', '0123 1002 1010'],
    ['teladan', '', 'all', '1011'],
    ['sanksi', '10', 'all', '1002 1010'],
    ['sanksi', '', 'X-2', '1010'],
    ['teladan', 'HAN', 'all', '1011'],
  ] as const)('%s with "%s" in %s: %s', (list, search, kelas, expected) => {
    // Joined into one string, so a wrong order fails as surely as a missing student.
    expect(
      rankedEntries(entries, list, search, kelas)
        .map(({ nis }) => nis)
        .join(' '),
    ).toBe(expected);
  });
});

test('a rule is found within its category, and conventional schools record violations alone', () => {
  const rule = (kategori: string, jenis_pelanggaran: string, poin: number, tipe: string | null) => ({
    id: `${kategori}${poin}`,
    kategori,
    jenis_pelanggaran,
    poin,
    tipe,
  });
  // Terlambat stands in two categories with different points, so a lookup by name alone could
  // return 5 where 10 is meant. The rule with a null tipe still counts as a violation, while the
  // award is filtered out of the categories.
  const rules = [
    rule('Kelas', 'Terlambat', 5, null),
    rule('Upacara', 'Terlambat', 10, 'pelanggaran'),
    rule('Karakter', 'Jujur', 10, 'penghargaan'),
  ];
  const violations = rulesFor('pelanggaran', rules);
  expect(categoriesOf(violations)).toEqual(['Kelas', 'Upacara']);
  expect(findRule(violations, 'Upacara', 'Terlambat')?.poin).toBe(10);
  // A kind that the paradigm doesn't offer falls back to telat.
  expect([offeredKind('restitusi', 'konvensional'), offeredKind('restitusi', 'sra')]).toEqual([
    'telat',
    'restitusi',
  ]);
});

// Each row gives records in order and the change each one makes to the running points. In the last
// case the points start at 0, so the first 5 take nothing off; a violation adds 5, restitution of
// 30 can remove only those 5, and the next violation adds its full 10. Awards yield no row at all.
test.each<[string, [tipe: string | null, poin: number][], changes: number[]]>([
  ['an award stands apart', [['penghargaan', 25]], []],
  [
    'restitution lowers the points',
    [
      ['pelanggaran', 15],
      ['restitusi', 10],
    ],
    [15, -10],
  ],
  [
    'what was made good is no credit',
    [
      ['restitusi', 5],
      [null, 5],
      ['restitusi', 30],
      ['pelanggaran', 10],
    ],
    [0, 5, -5, 10],
  ],
])('%s', (_, records, changes) => {
  const rows = records.map(([tipe, poin]) => conduct({ tipe, poin }));
  expect(weighing(rows).map(({ poin }) => poin)).toEqual(changes);
});

// Student 1 has two violations of 10 and leads with 20; three others have one late arrival of 5
// each. Student 7 has only an award and gets no letter. Among equals 0123 comes last, just as
// JavaScript lists integer-like object keys in ascending order before others, and a leading zero
// makes a key not integer-like.
test('letters go to whoever has a case; numbers come before other keys of equal points', () => {
  const members = ['0123', '1', '1010', '1002', '7'].map(nis => ({ nis, nama: 'Adi', kelas: 'X-1' }));
  const recap = recapOf(
    members,
    [late({ nis: '0123' }), late({ nis: '1010' }), late({ nis: '1002' })],
    [
      conduct({ tanggal: '05/01/2027' }),
      conduct({ id: 'Q', tanggal: '2027-01-06' }),
      conduct({ nis: '7', tipe: 'penghargaan' }),
    ],
  );
  expect(recap.map(({ nis, totalPoin }) => `${nis} ${totalPoin}`)).toEqual([
    '1 20',
    '1002 5',
    '1010 5',
    '0123 5',
  ]);
  // Newest first, although one date is written day first and the other year first: 6 January comes
  // before 5 January.
  expect(recap[0]!.riwayat.map(({ id }) => id)).toEqual(['Q', 'P']);
});

test('a closed semester counts by its archive once its records are gone', () => {
  // Spreading false adds nothing, so an entry that isn't wiped lacks the date altogether.
  const entry = (wiped: boolean, jumlah_kasus: number) => ({
    ...(wiped && { dibersihkan_pada: '2027-01-02' }),
    kedisiplinan: { total_poin: 25, jumlah_kasus },
  });
  // Only the first two entries survive. The draft has no cases, 2025-2026_Ganjil was never wiped,
  // and 2024-2025_Genap was wiped with 0 cases. Keys sort as text in descending order, which also
  // puts Genap ahead of Ganjil within one year.
  const archive = {
    '2025-2026_Genap': entry(true, 3),
    '2026-2027_Ganjil': entry(true, 2),
    __estafet_draft: {},
    '2025-2026_Ganjil': entry(false, 3),
    '2024-2025_Genap': entry(true, 0),
  };
  expect(archivedConductOf(JSON.stringify(archive))).toEqual([
    { periode: 'Semester Ganjil 2026/2027', kasus: 2, poin: 25 },
    { periode: 'Semester Genap 2025/2026', kasus: 3, poin: 25 },
  ]);
});

test.each([
  ['07.12', '07.12'],
  [null, '09.40'],
])('a late arrival noted at %s and stored at 09.40 stands at %s', (jam_kedatangan, shown) => {
  // Built from local time parts, so the clock reads 09.40 in whatever time zone the test runs.
  // Months count from 0.
  const created_at = new Date(2027, 0, 4, 9, 40).toISOString();
  expect(feedOf([late({ jam_kedatangan, created_at })], []).map(({ wkt }) => clockOf(wkt))).toEqual([shown]);
});

// Two records of one student must count as one in the heading. The dot in the final pattern
// doesn't cross a line break, so the award has to stand on the very next line.
test('the day’s report names praise as such, and a student once', () => {
  const items = feedOf(
    [],
    [
      conduct({ tipe: 'penghargaan', bentuk_pelanggaran: 'Juara 1', poin: 10 }),
      conduct({ tipe: 'restitusi', poin: 5 }),
    ],
  );
  expect(items.map(kindAndCategory)).toEqual(['Kerapian (Penghargaan)', 'Kerapian (Restitusi)']);
  expect(items.map(pointsText)).toEqual(['+10', '-5']);
  const facts = { rows: items, kelas: 'all', school: '', officer: '', appName: '', now: new Date() };
  expect(dailyMessage(facts)).toMatch(/\(1 Siswa\):\n.* - Penghargaan: Juara 1 \(/);
});

// The conduct record begins with the same word as a late arrival but must keep its own text. A
// reason of just a dash is treated as none, so only Macet is printed.
test('the day’s report tells what happened, class by class', () => {
  const items = feedOf(
    [late({ alasan: 'Macet', kelas: 'X-10' }), late({ id: 'U', nama_siswa: 'Budi', kelas: 'X-2' })],
    [conduct({ bentuk_pelanggaran: 'Terlambat masuk kelas', kelas: null })],
  );
  const rows = dailyRows(items, 'all');
  expect(rows.map(formatRincianKejadian)).toEqual([
    'Terlambat masuk kelas',
    'Terlambat',
    'Terlambat (Alasan: Macet)',
  ]);
  // Local time again, with a single-digit hour and minute to show the padding. Classes sort by
  // number, X-2 before X-10, where plain text order would reverse them; the student without a
  // class comes first.
  const now = new Date(2027, 0, 4, 9, 5);
  const text = dailyMessage({ rows, kelas: 'all', school: 'SMA A', officer: '', appName: 'TaviNelo', now });
  const heads = text.split('\n').filter(line => line.startsWith('*KELAS'));
  expect(heads).toEqual([
    '*KELAS TANPA KELAS* (1 Siswa):',
    '*KELAS X-2* (1 Siswa):',
    '*KELAS X-10* (1 Siswa):',
  ]);
  // The pattern after this has no multiline flag, so its closing $ demands that the signature be
  // the very end of the message.
  expect(text).toContain('Hari/Tanggal: Senin, 4 Januari 2027 (09.05 WIB)');
  expect(text).toMatch(/Petugas: \*Tim Ketertiban\*\n_Sistem Informasi TaviNelo_$/);
});
