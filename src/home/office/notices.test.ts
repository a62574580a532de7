/*
 * Pins down which notices a user sees, in which order, and how many of them count as new. The
 * cases go through `buildLayoutNotices` with a fixed reader and a fixed date and mostly compare
 * ids, so that wording can change without breaking them; only the welcome and the texts that
 * contain counts are checked by content.
 */
import { describe, expect, it } from 'vitest';
import { buildLayoutNotices, countUnread, type NoticeFacts } from './notices';

/**
 * Months count from zero: 0 is January, 11 is December.
 */
const january = new Date(2026, 0, 15);
const december = new Date(2026, 11, 30);
const june = new Date(2026, 5, 21);
const july = new Date(2026, 6, 15);
const reader = { nama: 'Siti Aminah, S.Pd.', role: 'guru', tahun_ajaran: '2025/2026', semester: 'Genap' };
const announcement = (id: string, target_level: string | null) => ({
  id,
  judul: id,
  isi: '',
  target_level,
  link_url: null,
  created_at: '',
});

/**
 * The defaults describe a welcomed teacher in a period that fits the date, so a case names only
 * what it changes.
 */
const build = (
  facts: NoticeFacts,
  changes: Partial<typeof reader> = {},
  today = january,
  isWelcomed = true,
) => buildLayoutNotices({ ...reader, ...changes }, facts, { today, isWelcomed });
const ids = (...args: Parameters<typeof build>) => build(...args).map(({ id }) => id);

/**
 * Holds something for each notice except the welcome and the period. `journalEntries` is 0 on
 * purpose, since only a known zero raises the journal's notice.
 */
const everything: NoticeFacts = {
  damageReport: { nama_aset: 'Proyektor', nama_pelapor: 'Slamet' },
  damageReports: 1,
  classesWithoutAttendance: 3,
  leaveRequests: 2,
  journalEntries: 0,
  calls: [{ id: 7, nama_siswa: 'Nilam', kelas: 'X-1', alasan_panggilan: 'Dijemput', waktu: '' }],
  dueHomework: [{ id: 't1', judul: 'Latihan 3', kelas_id: 'X-1' }],
  signOffs: 4,
  announcements: [announcement('baru', 'PENTING'), announcement('lama', null)],
};
/**
 * In the order in which they are built. No period notice is among them because the reader's Genap
 * fits January.
 */
const LEADING = ['admin-laporan-kerusakan', 'admin-presensi', 'admin-izin-guru'];
const TEACHING = ['guru-jurnal', 'panggilan-7', 'guru-tugas-deadline-t1', 'guru-verif-pr'];

describe('buildLayoutNotices', () => {
  it.each([
    ['guru', TEACHING],
    ['kepala_sekolah', LEADING],
    ['guru, kepsek', [...LEADING, ...TEACHING]],
    ['system_owner', []],
    ['Admin_Akademik, Guru', [...LEADING, ...TEACHING]],
    ['staf_tu', []],
    ['', TEACHING],
  ])('shows a user with the role "%s" their side of the open work', (role, expected) => {
    // Announcements come first whatever the role, and an empty role counts as a teacher's.
    expect(ids(everything, { role })).toEqual(['baru', 'lama', ...expected]);
  });

  it('says nothing about what could not be read', () => {
    expect(ids({}, { role: 'admin, guru' })).toEqual([]);
  });

  it('puts the welcome above everything until it has been chosen', () => {
    const [first] = build(everything, {}, january, false);
    expect(first).toMatchObject({ id: 'special-welcome', title: 'Hai, Siti! ✨' });
  });

  // A period that lies ahead is accepted: Ganjil of 2026/2027 in June 2026, and its Genap at the
  // end of December. In July that same Genap is too far off and raises the warning.
  it.each([
    ['2025/2026', 'Ganjil', january, ['admin-sem-transisi']],
    ['2025/2026', 'Genap', january, []],
    ['2025/2026', 'Genap', july, ['admin-sem-transisi-ganjil']],
    ['2025/2026', 'Ganjil', july, []],
    ['2026/2027', 'Ganjil', june, []],
    ['2026/2027', 'Genap', july, ['admin-sem-transisi-ganjil']],
    ['2026/2027', 'Genap', december, []],
    ['', 'Ganjil', july, ['admin-ta-empty']],
    ['2025/2026', '', july, ['admin-ta-empty']],
  ])(
    'tells a leader when the period %s %s does not fit the date',
    (tahun_ajaran, semester, today, expected) => {
      expect(ids({}, { role: 'admin', tahun_ajaran, semester }, today)).toEqual(expected);
    },
  );

  it('counts further damage reports and homework items beside the one it names', () => {
    const damageReport = { nama_aset: 'Kursi', nama_pelapor: 'Slamet' };
    const homework = { id: 't1', judul: 'Esai', kelas_id: null };
    const texts = build(
      { damageReport, damageReports: 8, dueHomework: [homework, { ...homework, id: 't2' }] },
      { role: 'admin_akademik, guru' },
    );
    expect(texts).toMatchObject([
      { message: 'Slamet melaporkan kerusakan pada "Kursi". +7 laporan lain.' },
      {
        title: '2 Tugas Mendekati Tenggat',
        message: 'Tugas "Esai" () segera berakhir. Pantau paraf ortu & pengumpulan.',
      },
    ]);
  });
});

// A marker above the total gives 0 rather than a negative number, and so does one that is not a
// number.
it.each([
  [5, null, 5],
  [5, '3', 2],
  [4, '5', 0],
  [4, 'rusak', 0],
])('with %i notices and the marker %s, %i are new', (total, marker, expected) => {
  expect(countUnread(total, marker)).toBe(expected);
});
