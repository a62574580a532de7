/*
 * Checks that families and homeroom teachers are told what is true when a notice goes out, not
 * what was true when it was queued. The tests queue notices through the server functions, change
 * the records underneath with plain SQL, and then collect what the outbox hands over. One backend
 * serves all of them, and its records and outbox are reset before each test, so the fixed ids in
 * the request bodies keep pointing at existing rows. The first table changes records while a
 * notice waits, the second after it was delivered; the tests after them cover repeated reminders,
 * changed recipients, the handover itself and its key.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { spokenDay, todayWib } from '../src/core/lib/dates.ts';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';

let school: TestBackend;

/**
 * Fixed ids let the seed and the request bodies name the same rows without reading anything back.
 */
const PR = '00000000-0000-4000-8000-000000000001';
const HAFALAN = '00000000-0000-4000-8000-000000000002';
const QRIS = '00000000-0000-4000-8000-000000000003';
/**
 * The outbox is in this list too, so no test receives a notice that another left waiting. One
 * truncate takes all the tables together, as PostgreSQL requires where listed tables refer to one
 * another.
 */
const TABLES = [
  'absensi, nilai, izin_siswa, pelanggaran, keterlambatan, log_sholat, setoran_hafalan, tugas_pr',
  'tugas_konfirmasi_ortu, jurnal_akademik, log_transaksi, qris_mandiri_invoices, layanan.notifikasi_keluar',
];

beforeAll(async () => {
  school = await startTestBackend();
  // Accounts are made once and stay. 'guru' leads class X-1, while 'pengganti' leads none until a
  // later test hands the class over.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Genap');
    insert into akun (username, id_sekolah, nama, role, wali_kelas) values
      ('guru', 'A', 'Sari', 'guru', 'X-1'), ('pengganti', 'A', 'Pia', 'guru', null), ('tatib', 'A', 'Tono', 'tatib', null),
      ('kasir', 'A', 'Tuti', 'kasir', null)`);
});
afterAll(() => school.close());
// The case has no else, so everybody but 'guru' loses the class again, which undoes a handover.
// The homework confirmation is only updated here, not inserted: its row comes about when the
// homework is stored, so that update has to follow the insert. Attendance and journal days are
// written day first, 04/01/2027 being 4 January, while the other tables take 2027-01-04.
beforeEach(() =>
  school.db.pg.exec(`
    truncate ${TABLES.join()};
    delete from siswa;
    update akun set wali_kelas = case username when 'guru' then 'X-1' end;
    insert into siswa (id_sekolah, nis, nama, kelas, status, wa_ortu) values ('A', '1', 'Adi', 'X-1', 'Aktif', '0811');
    insert into absensi (id_sekolah, id, nis, nama, kelas, mapel, tanggal, jam, status) values
      ('A', 'F', '1', 'Adi', 'X-1', 'Fisika', '04/01/2027', '07.10', 'Sakit');
    insert into nilai (id_sekolah, id, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester) values
      ('A', 'N', '1', 'X-1', 'Fisika', 'UH 1', 88, '2026/2027', 'Genap');
    insert into izin_siswa (id_sekolah, id, nis, nama_siswa, kelas, tanggal, kategori_izin, status) values
      ('A', 'I', '1', 'Adi', 'X-1', '2027-01-05', 'Izin', 'Disetujui');
    insert into pelanggaran (id_sekolah, id, nis, tanggal, bentuk_pelanggaran, poin, tipe) values
      ('A', 'P', '1', '2027-01-04', 'Atribut tidak lengkap', 5, 'pelanggaran');
    insert into keterlambatan (id_sekolah, nis, tanggal, jam_kedatangan) values ('A', '1', '2027-01-05', '07.05');
    insert into log_sholat (id_sekolah, nis, tanggal, sesi, status) values ('A', '1', '2027-01-04', 'Dhuha', 'Hadir');
    insert into setoran_hafalan (id_sekolah, id, nis, tanggal, jenis_setoran, surah, nilai) values
      ('A', '${HAFALAN}', '1', '2027-01-04', 'Hafalan Baru', 'An-Nas', 'Lancar');
    insert into tugas_pr (id_sekolah, id, kelas_id, mapel, judul) values ('A', '${PR}', 'X-1', 'Fisika', 'Halaman 12');
    update tugas_konfirmasi_ortu set status_guru = 'tidak_mengerjakan';
    insert into jurnal_akademik (id_sekolah, id_jurnal, tanggal, kelas, mata_pelajaran, materi_kegiatan) values
      ('A', 'J', '05/01/2027', 'X-1', 'Fisika', '[TOPIK] Gaya');
    insert into qris_mandiri_invoices
      (id_sekolah, id, reference, nis, nama_siswa, kelas, amount_pokok, kode_unik, total_bayar, status, allocations)
      values ('A', '${QRIS}', 'QRIS-1', '1', 'Adi', 'X-1', 100, 1, 101, 'waiting_verification', '[]')`),
);

/**
 * Being a tuple, the result can be spread after a sender's name and still fill the three places
 * that tell() takes apart. A record may override the school, since its own fields are spread last.
 */
const row = (table: string, record: object, type = 'INSERT') =>
  ['notify-ortu', { type, table, record: { id_sekolah: 'A', ...record } }] as const;

/** Who tells each kind of notice, and how. */
const TOLD = {
  presensi: ['guru', ...row('absensi', { id: 'F' })],
  nilai: ['guru', ...row('nilai', { id: 'N' })],
  izin: ['guru', ...row('izin_siswa', { id: 'I' })],
  tatib: ['tatib', ...row('pelanggaran', { id: 'P' })],
  terlambat: ['tatib', ...row('keterlambatan', { nis: '1', tanggal: '2027-01-05' })],
  ibadah: ['guru', ...row('ibadah', { nis: '1', sesi: 'Dhuha', tanggal: '2027-01-04' })],
  hafalan: ['guru', ...row('setoran_hafalan', { nis: '1', id: HAFALAN })],
  pr: ['guru', ...row('tugas_pr', { id: PR })],
  paraf: ['guru', 'notify-ortu', { type: 'PENGINGAT_PR_MALAM', id_sekolah: 'A', tugas_id: PR }],
  hasil: ['guru', ...row('tugas_konfirmasi_ortu', { tugas_id: PR, siswa_nis: '1' }, 'UPDATE')],
  tagihan: ['kasir', ...row('keuangan', { nis: '1', keterangan: 'Tagihan sebesar Rp 100.' })],
  qris: [
    'kasir',
    'qris-mandiri',
    {
      action: 'verify_invoice',
      idSekolah: 'A',
      invoiceId: QRIS,
      decision: 'reject',
      catatanBendahara: 'Buram',
    },
  ],
  catatan: [
    'guru',
    'cron-laporan-nelo',
    { mode: 'broadcast_class_parents', id_sekolah: 'A', kelas: 'X-1', tanggal: '2027-01-05' },
  ],
  rekap: [
    'guru',
    'kirim-notif-wali',
    { table: 'absensi', record: { id: 'x', id_sekolah: 'A', kelas: 'X-1', tanggal: '04/01/2027' } },
  ],
  izinKelas: [
    'guru',
    'kirim-notif-wali',
    { table: 'izin_siswa', record: { id: 'I', id_sekolah: 'A', kelas: 'X-1' } },
  ],
} as const satisfies Record<string, readonly [who: string, name: string, body: object]>;

type Kind = keyof typeof TOLD;

/**
 * Fails on an HTTP error and also on an answer that says success: false. Otherwise a notice that
 * was refused at once would look like one that was rightly withdrawn, wherever a test expects
 * nothing to go out.
 */
async function tell([who, name, body]: readonly [who: string, name: string, body: object]) {
  const { data, error } = await (await school.as(who)).functions.invoke(name, { body });
  if (error || data.success === false) throw new Error(data?.error ?? (await error.context.text()));
}

/**
 * Each text that comes back starts with its recipient, the student's nis for a family or the
 * username for a teacher, followed by title and message: "1 Nilai Fisika: ..." or "guru Izin Siswa
 * Kelas X-1: ...".
 */
async function deliver() {
  await tell(['guru', 'notify-ortu', { type: 'PROCESS_PENDING_NOTIFICATIONS', id_sekolah: 'A' }]);
  return school.sendNotices();
}

/**
 * The class summary speaks of "hari ini" when the record's day is the day of the run, so the
 * expected words must follow the calendar.
 */
const thatDay = todayWib() === '2027-01-04' ? 'hari ini' : 'pada 4 Januari 2027';
const homework = 'PR Fisika ananda Adi, "Halaman 12"';
/**
 * A bill carries the day on which it is told, unlike the notices that take their day from a seeded
 * record.
 */
const arrears = `Ananda Adi, ${spokenDay(todayWib())}. Tagihan sebesar Rp 100.`;
/**
 * The payment is booked at now(), after the bill was told, which is what makes a waiting bill out
 * of date.
 */
const pay = `insert into log_transaksi (id_sekolah, nis, waktu, kategori, nominal_masuk) values ('A', '1', now(), 'SPP', 50)`;
/**
 * With another id this stands for a mark that was deleted and typed in again: same student,
 * subject and test, but a new row.
 */
const enterMark = (id: string, skor: number) =>
  `insert into nilai (id_sekolah, id, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
   values ('A', '${id}', '1', 'X-1', 'Fisika', 'UH 1', ${skor}, '2026/2027', 'Genap')`;
/**
 * No where clause is needed in these updates, since the seed leaves one confirmation and one
 * permit.
 */
const judge = (status: string) => `update tugas_konfirmasi_ortu set status_guru = '${status}'`;
const answer = (status: string) => `update izin_siswa set status = '${status}'`;

// A row without a third entry expects silence, because the rest parameter then collects an empty
// list. Some changes withdraw a notice without deleting its record: a permit back at Diajukan
// Ortu, a student moved to X-2, homework already confirmed, or a prayer status that is free text.
// Others must not withdraw it: a mark entered again as N2 is found by what it is about, a student
// marked Mutasi still gets the new mark, and a permit at Sudah Kembali still reads as approved.
it.each<[Kind, change: string, text?: string]>([
  ['presensi', '', '1 Presensi Siswa: Ananda Adi tercatat sakit, 4 Januari 2027.'],
  [
    'presensi',
    "update absensi set status = 'Izin'",
    '1 Presensi Siswa: Ananda Adi tercatat izin, 4 Januari 2027.',
  ],
  ['presensi', "update absensi set status = 'Alpha'"],
  ['presensi', 'delete from absensi'],
  ['nilai', '', '1 Nilai Fisika: Ananda Adi memperoleh nilai 88 untuk UH 1 Fisika.'],
  [
    'nilai',
    'update nilai set skor = 80',
    '1 Nilai Fisika: Ananda Adi memperoleh nilai 80 untuk UH 1 Fisika.',
  ],
  [
    'nilai',
    "update nilai set jenis = 'UH 2', skor = 80",
    '1 Nilai Fisika: Ananda Adi memperoleh nilai 80 untuk UH 2 Fisika.',
  ],
  ['nilai', "update nilai set jenis = 'UH 2'; delete from nilai"],
  [
    'nilai',
    `delete from nilai; ${enterMark('N2', 44)}`,
    '1 Nilai Fisika: Ananda Adi memperoleh nilai 44 untuk UH 1 Fisika.',
  ],
  [
    'nilai',
    "update siswa set status = 'Mutasi'; update nilai set skor = 80",
    '1 Nilai Fisika: Ananda Adi memperoleh nilai 80 untuk UH 1 Fisika.',
  ],
  ['izin', '', '1 Izin Siswa: Izin ananda Adi untuk 5 Januari 2027 disetujui.'],
  ['izin', answer('Ditolak'), '1 Izin Siswa: Izin ananda Adi untuk 5 Januari 2027 ditolak.'],
  ['izin', answer('Sudah Kembali'), '1 Izin Siswa: Izin ananda Adi untuk 5 Januari 2027 disetujui.'],
  ['izin', answer('Diajukan Ortu')],
  ['izin', 'delete from izin_siswa'],
  ['tatib', '', '1 Tata Tertib: Ananda Adi, 4 Januari 2027. Atribut tidak lengkap (5 poin).'],
  [
    'tatib',
    'update pelanggaran set poin = 2',
    '1 Tata Tertib: Ananda Adi, 4 Januari 2027. Atribut tidak lengkap (2 poin).',
  ],
  ['tatib', 'delete from pelanggaran'],
  ['terlambat', '', '1 Keterlambatan: Ananda Adi terlambat datang ke sekolah, 5 Januari 2027 pukul 07.05.'],
  [
    'terlambat',
    "update keterlambatan set alasan = 'Ban bocor'",
    '1 Keterlambatan: Ananda Adi terlambat datang ke sekolah, 5 Januari 2027 pukul 07.05. Alasan: Ban bocor.',
  ],
  ['terlambat', 'delete from keterlambatan'],
  ['ibadah', '', '1 Bina Ibadah: Sholat Dhuha ananda Adi, 4 Januari 2027: Hadir.'],
  [
    'ibadah',
    "update log_sholat set status = 'Sakit'",
    '1 Bina Ibadah: Sholat Dhuha ananda Adi, 4 Januari 2027: Sakit.',
  ],
  ['ibadah', "update log_sholat set status = 'Segera transfer uang'"],
  ['ibadah', 'delete from log_sholat'],
  ['hafalan', '', '1 Setoran Hafalan: Setoran Hafalan Baru An-Nas ananda Adi, 4 Januari 2027: Lancar.'],
  ['hafalan', 'delete from setoran_hafalan'],
  ['pr', '', `1 PR Baru: Fisika: ${homework}.`],
  ['pr', "update siswa set kelas = 'X-2'"],
  ['pr', 'delete from tugas_pr'],
  ['paraf', '', `1 Pengingat PR: ${homework}, menunggu paraf Anda.`],
  ['paraf', 'update tugas_konfirmasi_ortu set is_confirmed = true'],
  ['paraf', 'delete from tugas_pr'],
  ['hasil', '', `1 Hasil Pemeriksaan PR: ${homework}, tidak dikerjakan.`],
  ['hasil', judge('lengkap'), `1 Hasil Pemeriksaan PR: ${homework}, sudah lengkap.`],
  ['hasil', judge('belum_diperiksa')],
  ['hasil', 'delete from tugas_pr'],
  ['tagihan', '', `1 Informasi Tagihan: ${arrears}`],
  ['tagihan', pay],
  [
    'qris',
    '',
    '1 Konfirmasi QRIS Ditolak: Pembayaran QRIS-1 untuk ananda Adi belum dapat diterima. Alasan: Buram.',
  ],
  ['qris', "update qris_mandiri_invoices set status = 'paid'"],
  [
    'catatan',
    '',
    '1 Catatan Belajar Kelas X-1: Ananda Adi pada 5 Januari 2027 belajar:\n• Fisika: Gaya\nBahan obrolan: minta ananda menceritakan satu hal dari pelajaran Fisika.',
  ],
  [
    'catatan',
    `update jurnal_akademik set materi_kegiatan = '[TOPIK] Usaha';
     insert into absensi (id_sekolah, nis, kelas, mapel, tanggal, status) values ('A', '1', 'X-1', 'Fisika', '05/01/2027', 'Izin')`,
    '1 Catatan Belajar Kelas X-1: Pelajaran yang terlewat oleh ananda Adi pada 5 Januari 2027:\n• Fisika: Usaha',
  ],
  ['catatan', 'delete from jurnal_akademik'],
  [
    'rekap',
    '',
    `guru Catatan Presensi Kelas X-1 📋: Presensi Kelas X-1: 1 siswa tidak masuk ${thatDay} (Adi (Sakit)).`,
  ],
  [
    'rekap',
    "update absensi set status = 'Hadir'",
    `guru Kehadiran Kelas X-1 Lengkap 🎉: Alhamdulillah, seluruh siswa Kelas X-1 (1 siswa) hadir lengkap ${thatDay}.`,
  ],
  ['rekap', 'delete from absensi'],
  ['izinKelas', '', 'guru Izin Siswa Kelas X-1: Izin Adi untuk 5 Januari 2027 disetujui.'],
  ['izinKelas', answer('Ditolak'), 'guru Izin Siswa Kelas X-1: Izin Adi untuk 5 Januari 2027 ditolak.'],
  ['izinKelas', 'delete from izin_siswa'],
])('what waits is true when it goes out: %s, %s', async (kind, change, ...texts) => {
  // The order is the point: the notice is queued from the old record, and the text compared below
  // has to come from the changed one.
  await tell(TOLD[kind]);
  await school.db.pg.exec(change);
  expect(await deliver()).toEqual(texts);
});

/**
 * Announces an update of the homework itself, not of one student's confirmation. A family that was
 * told a result hears the new one, while a family that was only told of the homework hears nothing
 * more.
 */
const bookJudgedWithOthers = ['guru', ...row('tugas_pr', { id: PR }, 'UPDATE')] as const;

// Here the first notice has already been delivered. Telling an unchanged mark again yields
// nothing; a mark that went from 88 for UH 1 to 80 for UH 2 is sent with "Ralat:" before its
// title. Homework results and bills are sent anew without that word. The mark entered again as N2
// counts as a correction too, although its row id was never told.
it.each<[Kind, change: string, again: (typeof TOLD)[Kind] | typeof bookJudgedWithOthers, text?: string]>([
  [
    'presensi',
    "update absensi set status = 'Hadir'",
    ['guru', ...row('absensi', { id: 'F' }, 'UPDATE')],
    '1 Ralat: Presensi Siswa: Ananda Adi hadir di pelajaran Fisika, 4 Januari 2027 pukul 07.10.',
  ],
  ['nilai', '', TOLD.nilai],
  [
    'nilai',
    "update nilai set jenis = 'UH 2', skor = 80",
    TOLD.nilai,
    '1 Ralat: Nilai Fisika: Ananda Adi memperoleh nilai 80 untuk UH 2 Fisika.',
  ],
  [
    'nilai',
    `delete from nilai; ${enterMark('N2', 44)}`,
    ['guru', ...row('nilai', { id: 'N2' }, 'UPDATE')],
    '1 Ralat: Nilai Fisika: Ananda Adi memperoleh nilai 44 untuk UH 1 Fisika.',
  ],
  [
    'izin',
    answer('Ditolak'),
    TOLD.izin,
    '1 Ralat: Izin Siswa: Izin ananda Adi untuk 5 Januari 2027 ditolak.',
  ],
  ['hasil', judge('lengkap'), bookJudgedWithOthers, `1 Hasil Pemeriksaan PR: ${homework}, sudah lengkap.`],
  ['pr', judge('lengkap'), bookJudgedWithOthers],
  [
    'tagihan',
    pay,
    ['kasir', ...row('keuangan', { nis: '1', keterangan: 'Tagihan sebesar Rp 50.' })],
    `1 Informasi Tagihan: ${arrears.replace('100', '50')}`,
  ],
])('who has read the old one hears of it: %s, %s', async (kind, change, again, ...texts) => {
  await tell(TOLD[kind]);
  // Makes sure that the family has really received the old notice; without it, an empty second
  // delivery would prove nothing.
  expect(await deliver()).toHaveLength(1);
  await school.db.pg.exec(change);
  await tell(again);
  expect(await deliver()).toEqual(texts);
});

it('reminds once of what was reminded of on two days, while nothing went out', async () => {
  for (const kind of ['paraf', 'tagihan'] as const) await tell(TOLD[kind]);
  // Moves the waiting reminders to an earlier day, both in the id, which contains the day of
  // telling, and in the stored hari. Telling them again today then no longer meets the same id, so
  // the two days have to be recognised as one matter.
  await school.db.pg.exec(`
    update layanan.notifikasi_keluar set id = replace(id, '${todayWib()}', '2020-01-02'), tentang = tentang || '{"hari": "2020-01-02"}'`);
  for (const kind of ['paraf', 'tagihan'] as const) await tell(TOLD[kind]);
  // One of each goes out, and the bill names today instead of the earlier day.
  expect(await deliver()).toEqual([
    `1 Informasi Tagihan: ${arrears}`,
    `1 Pengingat PR: ${homework}, menunggu paraf Anda.`,
  ]);
});

it('reaches those whom it concerns by then', async () => {
  // Everything is queued while the family still has its old number and 'guru' still leads the
  // class.
  for (const told of Object.values(TOLD)) await tell(told);
  await school.db.pg.exec(`
    update siswa set wa_ortu = '0822';
    update akun set wali_kelas = case username when 'pengganti' then 'X-1' end`);
  // The raw notices are needed for their recipients, so this does not go through deliver(). 'guru'
  // may still start the delivery after losing the class.
  await tell(['guru', 'notify-ortu', { type: 'PROCESS_PENDING_NOTIFICATIONS', id_sekolah: 'A' }]);
  // A family's recipient has a nis and a phone number, a class notice has a list of teachers
  // instead.
  const reached = (await school.takeNotices()).map(({ penerima }) =>
    'nis' in penerima ? penerima.telepon : penerima.wali.join(),
  );
  // Thirteen kinds in TOLD go to the family and two, rekap and izinKelas, to the homeroom teacher.
  // Sorting keeps the order of handover out of the comparison.
  expect(reached.sort()).toEqual([...Array(13).fill('0822'), 'pengganti', 'pengganti']);
});

it('hands each notice out once, and again only while nobody says that it has gone out', async () => {
  for (const kind of ['nilai', 'tatib'] as const) await tell(TOLD[kind]);
  // Both calls run at once and may share the notices in any way, but a notice given to both would
  // raise the total above two.
  const both = (await Promise.all([school.takeNotices(), school.takeNotices()])).flat();
  // Sorted by title, "Nilai Fisika" comes before "Tata Tertib", whichever call received it.
  const [mark, conduct] = both.sort((a, b) => a.judul.localeCompare(b.judul));
  expect(both).toHaveLength(2);
  // One is put right on its way, and of the other the service is heard of no more.
  await school.db.pg.exec('update nilai set skor = 44');
  await tell(TOLD.nilai);
  // The correction waits while the first mark notice is still on its way, and the conduct notice
  // is not offered again so soon.
  expect(await school.takeNotices()).toEqual([]);
  // Handing back the tanda reports the first mark notice as gone out. That releases the
  // correction, which is marked as one because the family was sent 88.
  expect(await school.takeNotices([mark!.tanda])).toMatchObject([
    {
      judul: 'Ralat: Nilai Fisika',
      pesan: 'Ananda Adi memperoleh nilai 44 untuk UH 1 Fisika.',
    },
  ]);
  // Sets the handover back instead of waiting: sixteen minutes without word are enough for the
  // conduct notice to be offered again.
  await school.db.pg.exec(
    "update layanan.notifikasi_keluar set diserahkan = diserahkan - interval '16 minutes' where id like 'tatib%'",
  );
  const [again] = await school.takeNotices();
  // The content is the same but the tanda is new, so the two handovers can be told apart.
  expect(again).toEqual({ ...conduct, tanda: expect.not.stringMatching(conduct!.tanda) });
});

// The three cases are a key left out, an empty one and a guess.
it.each([undefined, '', 'tebakan'])('hands nothing to a stranger with the key %j', async kunci => {
  await tell(TOLD.nilai);
  // Gives the server a key where the environment has none, so the refusals are measured against a
  // key that is set. One that is already there is kept.
  process.env.NOTICE_SERVICE_KEY ??= 'rahasia layanan';
  // A teacher's login must open this no more than no login at all.
  for (const client of [school.anonymous(), await school.as('guru')]) {
    const { response } = await client.functions.invoke('ambil-notifikasi', { body: { kunci } });
    expect(response!.status).toBe(403);
  }
  // The refused calls must not have used the notice up: it is still delivered, once.
  expect(await deliver()).toHaveLength(1);
});
