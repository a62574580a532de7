/*
 * Checks the details behind the briefing's score cards by running the real chain: `scopedData`
 * fills in a day's records, `buildNeloBriefing` makes cards and metrics, and `buildKpiDrilldown`
 * turns each card into a detail. The helper `details` does this for one lens and keeps the card
 * order, so tests pick a detail by its position. The date, clock and user are fixed, which keeps
 * results independent of the day the tests run.
 */
import { expect, test } from 'vitest';
import { buildNeloBriefing } from '../briefing/buildNeloBriefing';
import { type NeloScopedData, scopedData } from '../briefing/scopedData';
import type { NeloRole } from '../shared/neloRoleAccess';
import { buildKpiDrilldown } from './buildKpiDrilldown';

const USER = { username: 'ani', nama: 'Ani Lestari' };

/** Opens the cards of a lens's own briefing, one after the other. */
function details(role: NeloRole, parts: Partial<NeloScopedData> = {}) {
  // One class is expected to report, and it counts as recorded once a test passes `absensiSiswa`.
  // `parts` is spread last, so a test can override this too. The clock stands at 01:00 UTC, which
  // is 08:00 in western Indonesia on the same date.
  const { scorecardCards, liveMetrik } = buildNeloBriefing({
    role,
    data: scopedData({ presensiKelas: { recorded: parts.absensiSiswa ? 1 : 0, expected: 1 }, ...parts }),
    date: '2024-07-01',
    user: USER,
    targetKelas: 'X-1',
    now: new Date('2024-07-01T01:00:00Z'),
  });
  // The briefing gets "X-1" for every lens, but the drilldown gets a class for the homeroom lens
  // alone.
  const kelas = role === 'wali_kelas' ? 'X-1' : null;
  return scorecardCards.map(card => buildKpiDrilldown(card, role, kelas, liveMetrik, USER));
}

/**
 * Finance records with nothing in them; the arrears test spreads this and replaces `tahun`.
 */
const keuangan = { tahun: [], hari: [], tunggakan: [], tabungan: 0, menunggu: 0 };

// The labels stand in card order, so a card that is moved or opens another card's detail fails
// here. Later tests rely on the same positions.
test.each<[NeloRole, string[]]>([
  ['kepala_sekolah', ['Presensi Guru', 'Tingkat Kehadiran', 'Jam Kosong', 'Catatan Tatib']],
  ['admin_keuangan', ['Saldo Bersih', 'Kas Masuk', 'Total Piutang', 'Burn Rate']],
  ['waka_kurikulum', ['Total Sesi KBM', 'Jam Kosong', 'Guru Hadir', 'Jurnal Selesai']],
  ['waka_kesiswaan', ['Tingkat Kehadiran', 'Siswa Terlambat', 'Laporan Tatib', 'Siswa Berjamaah']],
  ['guru_bk', ['Siswa Terindikasi', 'Kasus Berjalan', 'Perlu Penanganan Cepat', 'Total Siswa Binaan']],
  ['wali_kelas', ['Siswa Hadir', 'Sakit & Izin', 'Perlu Konfirmasi Segera', 'Sesi Belajar']],
  ['staf_tu', ['Kehadiran Staf', 'Siswa Aktif', 'Surat Terdata', 'Pegawai Aktif']],
  ['pegawai', ['Status Kehadiran', 'Agenda', 'Bebas KBM', 'Status SDM']],
  ['guru_mapel', ['Jam Pelajaran', 'Jurnal Terisi', 'Status Hadir', 'Ketercapaian']],
])('each card of %s opens its own detail', (role, labels) => {
  expect(details(role, { keuangan }).map(({ badgeLabel }) => badgeLabel)).toEqual(labels);
});

/**
 * Names are stored in capitals; the expected "Siswa 99" below shows that they are recased on the
 * way to the detail.
 */
const row = (nis: string, status: 'Hadir' | 'Alpha') => ({
  nis,
  nama: `SISWA ${nis}`,
  kelas: 'X-1',
  status,
  mapel: [],
});

test('a class shows its first fifty who are here, and asks after those who are not', () => {
  const absensiSiswa = [
    ...Array.from({ length: 60 }, (_, nis) => row(`${nis}`, 'Hadir')),
    row('99', 'Alpha'),
  ];
  // The skipped position is "Sakit & Izin".
  const [present, , absent] = details('wali_kelas', { absensiSiswa });
  expect(present).toMatchObject({
    badgeValue: 60,
    subtitle: '60 siswa tercatat hadir di ruang kelas hari ini.',
  });
  // The badge counts all 60 pupils while the list stops at 50, so the total must not be taken from
  // the length of the list.
  expect(present!.items).toHaveLength(50);
  expect(absent!.items).toEqual([
    {
      title: 'Siswa 99',
      subtitle: 'Kelas X-1 • Belum ada kabar dari orang tua',
      tag: 'Alpa',
      tagColor: 'rose',
      detail: 'Gunakan tombol "Kirim ke HP Ortu" untuk mengonfirmasi keberadaan ananda.',
    },
  ]);
});

test('counselling lists urgent cases whatever their state, and open ones whatever their urgency', () => {
  // The category doubles as the item's title, which is how the checks below tell the cases apart.
  const kase = (kategori: string, status: string, tingkat_urgensi: string) => ({
    siswa_id: '1',
    tanggal_lapor: '2024-06-30',
    kategori,
    status,
    tingkat_urgensi,
  });
  // Case A is closed but "darurat", so it belongs to the urgent list alone; case B is new but
  // "rendah", so it belongs to the open list alone.
  const [, open, urgent] = details('guru_bk', {
    kasusBK: [kase('A', 'selesai', 'darurat'), kase('B', 'baru', 'rendah')],
  });
  expect(open!.items.map(({ title }) => title)).toEqual(['B']);
  expect(urgent!.items).toMatchObject([{ title: 'A', tag: 'DARURAT' }]);
});

test.each([
  ['Buku', 'Belum ada catatan'],
  ['SPP (TA 2324)', 'Alhamdulillah, seluruh kewajiban pembayaran siswa tertib dan lunas.'],
])('praises payers once they have paid a fee, not for "%s"', (kategori, said) => {
  // Both runs have the same single incoming line and no arrears; only the category differs. An
  // empty arrears list is therefore not enough for praise: a fee such as "SPP (TA 2324)" must have
  // been paid.
  const line = { bulan: '2024-01', jenis_transaksi: 'MASUK', kategori, sumber_dana: 'Tunai' };
  const tahun = [{ ...line, status_approval: 'CAIR', jumlah: 1, nominal: 9 }];
  const [, , arrears] = details('admin_keuangan', { keuangan: { ...keuangan, tahun } });
  expect(arrears).toMatchObject({ items: [], emptyMessage: said });
});

test('late arrivals and violations stand apart', () => {
  const [, late, violations] = details('waka_kesiswaan', {
    pelanggaran: [
      { nis: '1', nama_siswa: 'BUDI', kelas: 'X-1', kategori: 'Ringan', bentuk_pelanggaran: 'Rambut' },
    ],
    // As the form stores a reason that was left out.
    keterlambatan: [{ nis: '2', nama_siswa: 'CITRA', kelas: null, alasan: '-' }],
  });
  // A reason stored as "-" gives way to a general sentence instead of being shown as it is.
  expect(late!.items).toMatchObject([{ title: 'Citra', detail: 'Alasan: Terlambat masuk sekolah' }]);
  expect(violations!.items).toMatchObject([{ title: 'Budi', subtitle: 'Kelas: X-1 • Kategori: Ringan' }]);
});

test('a teacher sees the own check-in, and lesson blocks with their journals', () => {
  // Two lessons of the same subject and class, where the first ends at 07:45 just as the second
  // begins.
  const slot = (jam_ke: number, jam_mulai: string, jam_selesai: string) => ({
    hari: 'Senin',
    mapel: 'Fisika',
    kelas: 'X-1',
    nama_guru: null,
    username_guru: 'ani',
    jam_ke,
    jam_mulai,
    jam_selesai,
  });
  // The journal says "x-1" and "fisika" where the timetable says "X-1" and "Fisika", so matching
  // must ignore case. The check-in has no teacher name, and the expected title carries the user's
  // own.
  const [, , presence, lessons] = details('guru_mapel', {
    jadwalMaster: [slot(1, '07:00', '07:45'), slot(2, '07:45', '08:30')],
    jurnalKbm: [{ kelas: 'x-1', mata_pelajaran: 'fisika', nama_guru: null, materi_kegiatan: 'Optik' }],
    absensiGuru: [
      {
        username: 'ani',
        nama_guru: null,
        status: 'Telat',
        keterangan: 'Ban bocor',
        jam_masuk: '07:25',
        jam_pulang: null,
        created_at: '2024-07-01T00:25:00Z',
      },
    ],
  });
  expect(presence!.items[0]).toEqual({
    title: 'Presensi Masuk Hari Ini: Ani Lestari',
    subtitle: 'Jam Masuk: 07:25 WIB',
    tag: 'Terlambat',
    tagColor: 'amber',
    detail: 'Keterangan: Ban bocor',
  });
  // Both lessons merge into one block of 2 JP, from 07:00 to 08:30, and the single journal covers
  // it.
  expect(lessons!.items).toMatchObject([
    { subtitle: 'Jam 1 - 2 (07:00 - 08:30) • 2 JP', tag: 'Jurnal Terisi' },
  ]);
  // Without a check-in the detail still holds an item, tagged "Belum", rather than an empty list.
  expect(details('guru_mapel')[2]!.items[0]).toMatchObject({ tag: 'Belum', tagColor: 'rose' });
});

test('a card that nobody knows still says what it holds', () => {
  // This briefing only supplies valid metrics; the card under test is made by hand.
  const { liveMetrik } = buildNeloBriefing({
    role: 'pegawai',
    data: scopedData({}),
    date: '2024-07-01',
    user: USER,
  });
  const card = { label: 'Cuaca', value: 31, sub: '', color: 'blue' } as const;
  // An unknown label must not throw: the detail takes the card's label as its title and puts its
  // value into the empty message.
  expect(buildKpiDrilldown(card, 'kepala_sekolah', null, liveMetrik, USER)).toMatchObject({
    title: 'Cuaca',
    items: [],
    emptyMessage: 'Informasi metrik Cuaca: 31 (Tercatat).',
  });
});
