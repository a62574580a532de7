// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { draftOf } from '../src/administration/akun/accountForm';
import { saveAccount, saveAccountRoles } from '../src/administration/akun/mutations';
import { ALL_ACCOUNTS, accountPage } from '../src/administration/akun/queries';
import { saveAcademicSettings, saveSchoolConfig } from '../src/administration/pengaturan/mutations';
import { schoolSettings } from '../src/administration/pengaturan/queries';
import { deleteTemplate, saveLetterSettings } from '../src/administration/surat/mutations';
import { loadLetterSettings } from '../src/administration/surat/queries';
import { dialogService } from '../src/core/app/dialogService';
import { rowsOf } from '../src/core/backend/paged';
import { queryClient } from '../src/core/backend/queryClient';
import { loadMasterKopConfig, saveMasterKopConfig } from '../src/core/documents/masterKop';
import { localDate, todayWib } from '../src/core/lib/dates';
import type { SessionUser } from '../src/core/session/sessionRecord';
import { bkApi } from '../src/discipline/bk/bkApi';
import { storeRules } from '../src/discipline/tatib/rules/importTatibExcel';
import { simpanKondisiKelas } from '../src/duty-desk/piket/mutations';
import { bankSoalService } from '../src/exams/bankSoal/bankSoalService';
import { editorLine } from '../src/finance/budget/editor';
import { deleteBudgetLine, ontoNewest, saveBudget } from '../src/finance/budget/mutations';
import { readBudget } from '../src/finance/budget/queries';
import { saveTariff } from '../src/finance/payroll/mutations';
import { allStaff } from '../src/finance/payroll/queries';
import { saveFinanceSettings, settingsForm } from '../src/finance/settings/settingsForm';
import { getActiveKodeTahunAjaran } from '../src/finance/shared/keuanganUtils';
import { normalizeBobotConfig } from '../src/grades/shared/bobotUtils';
import { deleteNilaiRowsByIds, renameNilaiRowsByIds } from '../src/grades/shared/gradeRows';
import { saveAgenda } from '../src/home/kalender/mutations';
import {
  type Announcement,
  draftOf as announcementDraft,
  newAnnouncement,
} from '../src/home/pengumuman/announcement';
import { deleteAnnouncement, saveAnnouncement } from '../src/home/pengumuman/mutations';
import { storeDecision } from '../src/homeroom/izin/decidePermit';
import { draftOf as assetDraft } from '../src/inventory/katalog/assetDraft';
import { foundAssets, NO_FILTER } from '../src/inventory/katalog/catalogue';
import { deleteAsset, saveAsset } from '../src/inventory/katalog/mutations';
import { updateJournal } from '../src/lessons/jurnal/mutations';
import { saveAttendance } from '../src/lessons/rekap/mutations';
import { FilledMeanwhile, saveScores } from '../src/lessons/scoreEdits';
import { parseMateriKegiatan } from '../src/lessons/shared/journalBody';
import { deleteProject, saveProject } from '../src/p5/projects';
import { projectMarks, projects } from '../src/p5/queries';
import {
  fillEmpty,
  type MarkChange,
  markCell,
  OLDEST,
  type P5Project,
  writeNote,
} from '../src/p5/rules/capaian';
import { saveCapaian } from '../src/p5/saveCapaian';
import { groupOf, withWeights } from '../src/reportcards/bobot/weights';
import { readRecaps } from '../src/reportcards/periodReads';
import { saveRecap } from '../src/reportcards/recaps';
import { loadEraportConfig } from '../src/reportcards/reportSettings';
import { recapForm } from '../src/reportcards/rules/recap';
import { storeChanges } from '../src/reportcards/settingWrites';
import { saveStudent } from '../src/students/bukuinduk/mutations';
import { studentRecord } from '../src/students/bukuinduk/queries';
import { deleteStudentPermanently } from '../src/students/deleteStudentPermanently';
import { changeScore, deleteGrade } from '../src/students/portal/mutations';
import {
  attendanceForm,
  saveAbsensiSettings,
  withDefaults,
} from '../src/teacher-attendance/pengaturan/queries';
import { addReminder } from '../src/timetable/jadwal/mutations';
import {
  addSlots,
  deleteSlot,
  saveMoves,
  savePeriodSettings,
  updateSlot,
} from '../src/timetable/jadwalMaster/mutations';
import { periodSettings, timetableSlots } from '../src/timetable/jadwalMaster/queries';
import { deleteHomework, publishHomework, saveVerifikasi } from '../src/timetable/penugasan/mutations';
import { signOffsOf } from '../src/timetable/penugasan/queries';
import type { DaySlot } from '../src/timetable/shared/daySlots';
import type { HomeworkTask } from '../src/timetable/shared/homework';
import { DEFAULT_JADWAL_SETTINGS } from '../src/timetable/shared/periods';
import type { TimetableSlot } from '../src/timetable/slots';
import { removeRecord, saveRoll } from '../src/worship/mutations';
import type { PrayerAttendance } from '../src/worship/prayers';
import { todaysPrayers } from '../src/worship/queries';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

/**
 * One backend serves all tests of this file: beforeAll starts it, afterAll closes it, and
 * beforeEach puts most of the tables back. Some tests replace school.backend.fetch for a while and
 * restore it themselves, so the tests have to run one after another.
 */
let school: TestBackend;
/**
 * Assigned in beforeAll, which is after the modules under test have been loaded. They reach it
 * through the mock below.
 */
let client: Client;

vi.mock('@/core/backend/client', () => ({
  // A getter, because Vitest hoists vi.mock above the imports: a plain property would be evaluated
  // when the module is first loaded, before beforeAll has assigned the client. Read at each
  // access, it hands out the client that exists by then.
  get supabase() {
    return client;
  },
  storedSession: () => null,
}));
// Both resolve at once, so a save that goes on to call a server function or to notify parents
// doesn't fail here for want of one.
vi.mock('@/core/backend/functions', () => ({
  callFunction: async () => ({}),
  notifyParents: async () => {},
}));
vi.mock('../src/core/offline/deviceStore');

/**
 * Reads by plain SQL, past the client and the query cache, so that the assertions see what is
 * really in the tables. The type parameter is the caller's word; nothing checks it.
 */
const rows = async <Row = object>(sql: string) => (await school.db.pg.query<Row>(sql)).rows;

// What is inserted here is not restored between tests, apart from the config row. A test that
// changes the student's number or the school's address leaves it changed for those after it, which
// is why the cases about the student look up the id first and don't rely on the number.
beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah, alamat) values ('A', 'SMA A', 'Jl. Lama');
    insert into config (id_sekolah) values ('A');
    insert into akun (username, id_sekolah, nama, role) values ('admin', 'A', 'Ani', 'system_owner');
    insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '1', 'Adi', 'X-1')`);
  // Comes after the insert of the account it acts as. All saves below run with the rights of this
  // account, whose role is system_owner except for a moment in the test of the refused recap.
  client = await school.as('admin');
});
afterAll(() => school.close());

// Puts the rows that the cases change back to a known state, mostly one row for each table. That
// is what lets a case update without a where clause and take [0] or single() of the answer.
// PROJECT, PACKAGE and budgetYear are declared further down, which works because this callback
// runs after the whole module has been evaluated.
beforeEach(async () => {
  // fetchQuery answers from the cache while an entry counts as fresh. Without this line a form
  // could be filled with the rows of the previous test.
  queryClient.clear();
  // A complete set of weights is needed in the seed: jsonb_set creates at most the last key of a
  // path, so a colleague's change to 'bobot_nilai,semester,k13' would have no effect if the group
  // 'semester' weren't there.
  const weights = JSON.stringify(normalizeBobotConfig(null));
  await school.db.pg.exec(`
    truncate kategori_keuangan, tarif_gaji; delete from pegawai;
    insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default) values ('A', 'SPP', 100);
    insert into pegawai (id_sekolah, nip_nik, nama) values ('A', '1', 'Siti');
    insert into tarif_gaji (id_sekolah, nip_nik, nama_guru, gaji_pokok) values ('A', '1', 'Siti', 4000);
    truncate master_tatib, bk_kasus, log_sholat, izin_siswa cascade;
    insert into master_tatib (id_sekolah, kategori, jenis_pelanggaran, tipe, poin)
      values ('A', 'Kerapian', 'Seragam', 'pelanggaran', 5);
    insert into izin_siswa (id, id_sekolah, tanggal, nis, kelas, status)
      values ('izin', 'A', '2027-01-04', '1', 'X-1', 'Diajukan Ortu');
    delete from akun where username = 'budi'; delete from rekap_rapor_semester;
    delete from pengumuman; delete from pengaturan_gaji; delete from inventaris_aset; delete from game_bank_soal;
    insert into game_bank_soal (id, id_sekolah, id_guru, title, game_type, content)
      values ('${PACKAGE}', 'A', 'admin', 'Zat', 'TRUE_FALSE',
        '[{"t": "Es padat", "a": true}, {"t": "Uap cair", "a": true}]');
    insert into inventaris_aset (id_sekolah, nama_barang, kode_inventaris, nama_lokasi, jumlah, kondisi, harga_satuan)
      values ('A', 'Kursi', 'MBL-1', 'Gudang', 10, 'baik', 100);
    delete from rapbs;
    insert into rapbs (id_sekolah, tahun_ajaran, sumber_dana, kategori_utama, anggaran)
      values ('A', '${budgetYear}', 'BOS', 'Sarana', 500);
    delete from jadwal_master; delete from jadwal_settings; delete from jurnal_akademik;
    insert into jurnal_akademik (id_sekolah, id_jurnal, username_guru, materi_kegiatan)
      values ('A', 'J1', 'admin', '[TOPIK] Sel');
    insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, jam_mulai, kelas)
      values ('A', '2026/2027', 'Ganjil', 'Senin', 1, '07:00', 'X-1');
    insert into pengumuman (id_sekolah, judul, isi) values ('A', 'Upacara', 'Pukul 07.00');
    insert into akun (username, id_sekolah, nama, role, mapel, kelas, wali_kelas)
      values ('budi', 'A', 'Budi', 'guru', 'IPA', '{"IPA": ["X-1"]}', '-');
    insert into rekap_rapor_semester (id_sekolah, nis, semester, tahun_ajaran, detail_mapel)
      values ('A', '1', 'Ganjil', '2026/2027', '{"sakit": 1, "catatan_pts": "Rajin"}'),
        ('A', '1', 'Genap', '2026/2027', '{"sakit": 9, "catatan_pts": "Pindah"}');
    delete from p5_projek;
    insert into p5_projek (id, id_sekolah, tahun_ajaran, semester, nama_projek, tema, kelas_target)
      values ('${PROJECT}', 'A', '2026/2027', 'Ganjil', 'Kebun', 'Kearifan Lokal', '["X-1"]');
    insert into p5_nilai (id_sekolah, tahun_ajaran, semester, nis, projek_id, dimensi, capaian, updated_at)
      values ('A', '2026/2027', 'Ganjil', '1', '${PROJECT}', 'kreatif', '', '2026-08-01');
    update config set tahun_ajaran = '2026/2027', semester = 'Ganjil', master_evaluasi = null,
      pengaturan_persuratan = '{"kodeSuratTugas": "800"}', pengaturan_keuangan = '{"dompet": ["BOS"]}',
      pengaturan_akademik = '{"kkm": {"default": 70, "X": 72}, "kop_rapor": {"baris1": "Yayasan", "kota": "Bogor"},
        "absensi": {"jam_masuk": "07:00", "radius_meter": 50}, "rapor_pts": {"format": "standar"},
        "bobot_nilai": ${weights}}'`);
});

/** A form that is open in one browser while a colleague stores something of the same record in another. */
interface Case<Filled> {
  /** What the form is filled from. */
  open: () => Promise<Filled>;
  /** What the colleague stores. */
  meanwhile: string;
  /**
   * Gets the very value that open returned, however old it is by then. Most cases pass it on
   * beside the edited version, so that the code under test can tell what this user changed from
   * what merely stood in the form.
   */
  save: (filled: Filled) => Promise<unknown>;
  /** Where to find both changes in the end. */
  stored: string;
  /**
   * Compared with toMatchObject: columns and keys left out here aren't checked, while arrays have
   * to agree in length and order. The last table of forms uses it differently, as a pair of the
   * colleague's text and the slower writer's.
   */
  both: object;
}

/**
 * Within one case, open and save are checked against each other by Filled; the cast then drops
 * that type, so that cases with different forms fit in one table. The tuple gives test.each the
 * name for %s and the case as the second argument.
 */
const form = <Filled>(name: string, of: Case<Filled>) => [name, of as Case<unknown>] as const;

/** As another screen would change one key of the academic settings. */
const setting = (path: string, value: unknown) =>
  `update config set pengaturan_akademik = jsonb_set(pengaturan_akademik, '{${path}}', '${JSON.stringify(value)}')`;
/**
 * The value comes back under the alias isi, which the expectations name.
 */
const settings = (key: string) => `select pengaturan_akademik -> '${key}' as isi from config`;

/**
 * The seed has one member of staff, so the first entry is the one whose salary is stored. The pay
 * row comes along as tarif, which the cases spread into their edited version.
 */
const tariffOf = async () => (await queryClient.fetchQuery(allStaff('A')))[0]!;

const period = { idSekolah: 'A', semester: 'Ganjil', tahunAjaran: '2026/2027' };
const recapStudent = { student: { nis: '1', nama: 'Adi', kelas: 'X-1' }, rataRata: 80 };
const absences = { sakit: 0, izin: 0, alpha: 0, waliKelasNotes: [] } as never;
const p5 = { id_sekolah: 'A', tahun_ajaran: '2026/2027', semester: 'Ganjil' };
/**
 * Fixed ids here and in the next line, so that the seed and the cases name the same rows without
 * looking them up.
 */
const PROJECT = '00000000-0000-4000-8000-000000000005';
const PACKAGE = '00000000-0000-4000-8000-000000000006';
/**
 * The draft goes without the id, which saveProject takes as an argument of its own, and without
 * target_ppra. The other fields stay as they were opened, so a field nobody touched is equal in
 * draft and original.
 */
const draftOfProject = ({ id: _, target_ppra: __, ...draft }: P5Project) => draft;
/**
 * Sends a change to one cell, student 1 in 'kreatif', and not a finished row. Whatever the change
 * doesn't mention has to come from the database, which is what the two cases about marks and notes
 * check.
 */
const markNow = (change: MarkChange) =>
  saveCapaian(p5, PROJECT, [{ nis: '1', dimensi: 'kreatif', change }], { isUrgent: true })!;
/**
 * Worked out once from the clock and used by both the seed and readBudget, so the line is found in
 * whatever year the tests run.
 */
const budgetYear = getActiveKodeTahunAjaran();
const author = { id_sekolah: 'A', username: 'admin', nama: 'Ani' } as SessionUser;
const timetable = { id_sekolah: 'A', tahun_ajaran: '2026/2027', semester: 'Ganjil' };
/**
 * single() gives an error unless exactly one row matches, and beforeEach leaves exactly one
 * announcement.
 */
const announcement = async () => announcementDraft((await client.from('pengumuman').select().single()).data!);
/**
 * The search narrows the page to the seeded teacher; without it the account 'admin' could stand
 * first.
 */
const account = async () =>
  (await queryClient.fetchQuery(accountPage('A', { ...ALL_ACCOUNTS, search: 'budi' }))).rows[0]!;

const referral = {
  id_sekolah: 'A',
  kategori: 'Tatib',
  tingkat_urgensi: 'tinggi',
  status: 'baru',
  sumber_laporan: 'Rujukan Tatib',
  tanggal_lapor: '2027-01-04',
} as const;
const counselling = {
  idSekolah: 'A',
  siswaId: '1',
  guruBkId: 'bk',
  tanggal: '2027-01-04T09:30',
  tempat: 'Ruang BK',
  komponenProgram: 'Layanan Dasar',
  bidangLayanan: 'Pribadi',
  bentukLayanan: 'Konseling',
  kondisi: 'K',
  hasil: 'H',
  tindakLanjut: 'T',
};
/**
 * Dated today, like the query and the colleague's insert in the case that uses it: with a fixed
 * date the three would speak of different days.
 */
const prayer = (nis: string, status: string): PrayerAttendance => ({
  id_sekolah: 'A',
  tanggal: todayWib(),
  nis,
  nama_siswa: 'Adi',
  kelas: 'X-1',
  sesi: 'Dhuha',
  status,
  jam_scan: '07.05',
  petugas: 'Budi',
});

test.each([
  form('a bill’s price, a wallet and a pay component, while a colleague changes others of them', {
    // The form shows the wallets as one text with commas. It was filled with BOS alone, before the
    // colleague added Komite and before any row of pengaturan_gaji existed.
    open: async () => (await queryClient.fetchQuery(settingsForm('A'))).form,
    meanwhile: `update config set pengaturan_keuangan = '{"dompet": ["BOS", "Komite"], "budgetLock": true}';
      update kategori_keuangan set target_kelas = '["X"]';
      insert into pengaturan_gaji (id_sekolah, master_pendapatan) values ('A', '["Lembur"]')`,
    // The texts sent here know nothing of Komite or Lembur. The expected lists hold them all the
    // same, so a list is saved as what was added to it: BOS and Komite are stored, Kas Kecil is
    // new, and all three remain. Of the categories only the price differs from the opened form,
    // which leaves the colleague's target_kelas alone.
    save: filled => {
      const categories = filled.categories.map(category => ({ ...category, nominal_default: 200 }));
      const lists = {
        dompet: `${filled.dompet}, Kas Kecil`,
        master_pendapatan: ['Wali Kelas'],
        sebutanSpp: 'Syahriyah',
      };
      return saveFinanceSettings('A', filled, { ...filled, ...lists, categories });
    },
    stored: `select nominal_default::int, target_kelas, pengaturan_keuangan, master_pendapatan
      from kategori_keuangan, config, pengaturan_gaji`,
    both: {
      nominal_default: 200,
      target_kelas: '["X"]',
      pengaturan_keuangan: {
        dompet: ['BOS', 'Komite', 'Kas Kecil'],
        budgetLock: true,
        sebutanSpp: 'Syahriyah',
      },
      master_pendapatan: ['Lembur', 'Wali Kelas'],
    },
  }),
  form('a deduction, while a colleague raises the salary', {
    open: tariffOf,
    meanwhile: 'update tarif_gaji set gaji_pokok = 5000',
    // The edited version still carries the old salary of 4000. It equals the opened one, so it
    // must not be written over the 5000.
    save: filled => saveTariff('A', filled, { ...filled.tarif!, potongan_bpjs: 30 }),
    stored: 'select gaji_pokok::int, potongan_bpjs::int from tarif_gaji',
    both: { gaji_pokok: 5000, potongan_bpjs: 30 },
  }),
  form('a budget line’s ceiling, while a colleague renames it', {
    // Read directly and not through the query cache, and so is the second reading in save.
    open: () => readBudget('A', budgetYear),
    meanwhile: "update rapbs set kategori_utama = 'Sarana dan Prasarana'",
    // The edited line still has the name 'Sarana'. ontoNewest lays it over the budget as it is
    // read again at that moment, so the new name comes from the database and the 900 from the
    // editor. Saving the edited line without this step would bring the old name back.
    save: async ([line]) => {
      const edited = { ...editorLine(line!), anggaran: 900, isTouched: true };
      await saveBudget('A', await ontoNewest([edited], await readBudget('A', budgetYear)), 'Rapat');
    },
    stored: 'select kategori_utama, anggaran::int from rapbs',
    both: { kategori_utama: 'Sarana dan Prasarana', anggaran: 900 },
  }),
  form('the school’s identity', {
    open: () => queryClient.fetchQuery(schoolSettings('A')),
    meanwhile: "update config set semester = 'Genap'",
    // Sends the address and nothing else. The semester stands in config while the address stands
    // in sekolah, so a save of the identity that also wrote the settings it was opened with would
    // set the semester back to Ganjil.
    save: () => saveSchoolConfig('A', { alamat: 'Jl. Baru' }),
    stored: 'select alamat, tahun_ajaran, semester from sekolah join config using (id_sekolah)',
    both: { alamat: 'Jl. Baru', tahun_ajaran: '2026/2027', semester: 'Genap' },
  }),
  form('the pass marks', {
    open: () => queryClient.fetchQuery(schoolSettings('A')),
    meanwhile: `update config set master_evaluasi = '["UH 1"]'; ${setting('kkm,default', 75)}`,
    // Sends one level, XI, beside the settings as they were opened. The three marks in the result
    // come from three sources: 75 from the colleague, 72 from the seed, 80 from this save. With
    // nothing added or removed, the colleague's list of evaluations stays too.
    save: filled => saveAcademicSettings('A', { XI: 80 }, filled, { added: [], removed: [] }),
    stored: "select master_evaluasi, pengaturan_akademik -> 'kkm' as kkm from config",
    both: { master_evaluasi: '["UH 1"]', kkm: { default: 75, X: 72, XI: 80 } },
  }),
  form('the letterhead', {
    open: () => loadMasterKopConfig('A'),
    meanwhile: setting('kop_rapor,kota', 'Depok'),
    // The edited letterhead comes second and the opened one third. The city is Bogor in both, so
    // it counts as untouched and Depok survives.
    save: kop => saveMasterKopConfig('A', { ...kop, baris1: 'Dinas' }, kop),
    stored: settings('kop_rapor'),
    both: { isi: { baris1: 'Dinas', kota: 'Depok' } },
  }),
  form('the letters’ settings', {
    open: () => queryClient.fetchQuery(loadLetterSettings('A')),
    meanwhile: `update config set pengaturan_persuratan = '{"kodeSuratTugas": "801"}'`,
    // The edited settings repeat the old 800 for kodeSuratTugas, which must not undo the 801.
    save: letters => saveLetterSettings('A', letters, { ...letters.settings, kodeSuratAktif: '422' }),
    // Nothing of the letterhead: letters are to follow a new principal.
    stored: "select pengaturan_persuratan as isi, pengaturan_persuratan ->> 'namaKepsek' as nama from config",
    both: { isi: { kodeSuratTugas: '801', kodeSuratAktif: '422' }, nama: null },
  }),
  form('the letters’ templates', {
    // The seed has no templates, so this case stores one before it hands it out as what the form
    // showed. It replaces the whole column, and the expectation therefore names templates alone.
    open: async () => {
      const template = { name: 'Undangan', data: 'data:,', type: '' };
      await school.db.pg.query(
        "update config set pengaturan_persuratan = jsonb_build_object('templates', $1::jsonb)",
        [{ custom_1: template }],
      );
      return template;
    },
    meanwhile: `update config set pengaturan_persuratan = jsonb_set(pengaturan_persuratan, '{templates,custom_2}', '{"name": "Izin"}')`,
    // Names one template by its key. Writing back the list as it was opened, less this entry,
    // would lose custom_2, which came later.
    save: template => deleteTemplate('A', 'custom_1', template),
    stored: "select pengaturan_persuratan -> 'templates' as isi from config",
    both: { isi: { custom_2: { name: 'Izin' } } },
  }),
  form('the grade weights', {
    open: () => queryClient.fetchQuery(loadEraportConfig('A')),
    meanwhile: `${setting('bobot_nilai,semester,k13', { uh: 40, pts: 30, pas: 30 })};
      ${setting('bobot_nilai,pts,k13', { uh: 70, pts: 30 })}`,
    // withWeights builds the edited weights from the opened ones and replaces a single group, and
    // storeChanges gets both versions. The colleague changed the k13 weights, once in the same
    // 'pts' part, so the comparison has to go deeper than the first level: merging 'pts' as a
    // whole would lose the 70.
    save: ({ schoolBobot }) =>
      storeChanges(
        'A',
        'bobot_nilai',
        schoolBobot,
        withWeights(schoolBobot!, groupOf('MERDEKA', 'PTS'), { formatif: 50, sumatif: 50 }),
      ),
    stored: settings('bobot_nilai'),
    both: { isi: { pts: { merdeka: { formatif: 50 }, k13: { uh: 70 } }, semester: { k13: { uh: 40 } } } },
  }),
  form('the report card’s format', {
    open: () => queryClient.fetchQuery(loadEraportConfig('A')),
    meanwhile: setting('rapor_pts,urutanMapel', 'alfabetis'),
    // urutanMapel isn't in the opened settings at all. A key that neither version knows has to be
    // left in place and not be taken for removed.
    save: ({ schoolPts }) => storeChanges('A', 'rapor_pts', schoolPts, { ...schoolPts!, format: 'ringkas' }),
    stored: settings('rapor_pts'),
    both: { isi: { urutanMapel: 'alfabetis', format: 'ringkas' } },
  }),
  form('a student’s recap', {
    // The seed has a second recap of the same student for Genap, with 9 for sakit and another
    // note. It would show up here if reading or saving mixed up the semesters.
    open: async () => recapForm((await readRecaps(period, ['1'])).get('1'), absences),
    meanwhile: `update rekap_rapor_semester set detail_mapel = '{"sakit": 3, "catatan_pts": "Rajin"}' where semester = 'Ganjil'`,
    // The form holds the old 1 for sakit and the colleague has stored 3. Both stand in the one
    // column detail_mapel, so the save has to merge its keys and can't replace the column.
    save: filled => saveRecap(period, 'Budi', recapStudent, filled, { ...filled, catatan_pts: 'Tekun' }),
    stored: "select detail_mapel as isi from rekap_rapor_semester where semester = 'Ganjil'",
    both: { isi: { sakit: 3, catatan_pts: 'Tekun' } },
  }),
  form('a P5 project’s description, while a colleague adds a class', {
    open: async () => (await queryClient.fetchQuery(projects(p5)))[0]!,
    meanwhile: `update p5_projek set kelas_target = '["X-1", "X-2"]'`,
    // The draft still lists X-1 alone. As this equals the opened project, the class that was added
    // meanwhile stays.
    save: project => saveProject(p5, { ...draftOfProject(project), deskripsi: 'Kompos' }, project, PROJECT),
    stored: 'select deskripsi, kelas_target from p5_projek',
    both: { deskripsi: 'Kompos', kelas_target: ['X-1', 'X-2'] },
  }),
  form('the classes of a P5 project', {
    open: async () => (await queryClient.fetchQuery(projects(p5)))[0]!,
    meanwhile: `update p5_projek set kelas_target = '["X-1", "X-2"]', target_elemen = '{"kreatif": ["Karya"]}'`,
    // Here both sides changed the same list. From X-1 to X-3 means that X-1 was taken out and X-3
    // put in; applied to the stored X-1 and X-2 this leaves X-2 and X-3. target_elemen is merged
    // by key in the same way, so both elements remain.
    save: project =>
      saveProject(
        p5,
        { ...draftOfProject(project), kelas_target: ['X-3'], target_elemen: { mandiri: ['Refleksi'] } },
        project,
        PROJECT,
      ),
    stored: 'select kelas_target, target_elemen from p5_projek',
    both: { kelas_target: ['X-2', 'X-3'], target_elemen: { kreatif: ['Karya'], mandiri: ['Refleksi'] } },
  }),
  form('the element of a P5 mark, while a colleague marks another and writes a note', {
    // There is no opened form to compare with: a mark is sent as a change, and the stored row
    // supplies the rest.
    open: async () => undefined,
    meanwhile: `update p5_nilai set capaian_detail = '{"Gagasan": "SB"}', catatan = 'Rajin'`,
    // Touches the element Karya and the mark itself. The colleague's Gagasan and the note belong
    // to the same row and would be gone if the whole row were written.
    save: () => markNow(markCell('MB', 'Karya')),
    stored: 'select capaian, capaian_detail, catatan from p5_nilai',
    both: { capaian: 'MB', capaian_detail: { Gagasan: 'SB', Karya: 'MB' }, catatan: 'Rajin' },
  }),
  form('the note beside a P5 mark', {
    open: async () => undefined,
    meanwhile: `update p5_nilai set capaian = 'SB'`,
    // The other way round: the note is written, and the mark that a colleague gave stays.
    save: () => markNow(writeNote('Tekun')),
    stored: 'select capaian, catatan from p5_nilai',
    both: { capaian: 'SB', catatan: 'Tekun' },
  }),
  form('the quick fill of a P5 grid', {
    // Read while the cell has no mark yet, so the filling below counts it among the empty ones.
    open: () => queryClient.fetchQuery(projectMarks(p5, PROJECT)),
    meanwhile: `update p5_nilai set capaian = 'SB'`,
    // The cells were worked out from the old grid and would put a mark where SB stands by now.
    // They are sent with OLDEST as their time, and the expected SB shows that such a filling
    // yields to a mark somebody has entered.
    save: marks => {
      const cells = fillEmpty(marks, [{ nis: '1' }], { target_elemen: {} });
      return saveCapaian(p5, PROJECT, cells, { isUrgent: true, updated_at: OLDEST })!;
    },
    stored: "select capaian from p5_nilai where dimensi = 'kreatif'",
    both: { capaian: 'SB' },
  }),
  form('the rules of attendance', {
    open: () => queryClient.fetchQuery(attendanceForm('A')),
    meanwhile: setting('absensi,radius_meter', 90),
    // withDefaults completes the rules for display, while the raw ones are passed as the original.
    // The comparison between the two is what gets a default that was shown into the database,
    // along with the changed time; the radius is 50 in both and stays at the colleague's 90.
    save: rules => saveAbsensiSettings('A', rules, { ...withDefaults(rules), jam_masuk: '06:45' }),
    stored: settings('absensi'),
    // The tolerance was shown, and nobody had stored it.
    both: { isi: { jam_masuk: '06:45', radius_meter: 90, toleransi_menit: 15 } },
  }),
  form('a student’s phone number, while the office corrects number and name', {
    // Finds the record by its id, since the number itself changes in this case.
    open: async () => {
      const { id } = (await rows<{ id: string }>('select id from siswa'))[0]!;
      return queryClient.fetchQuery(studentRecord('A', id));
    },
    meanwhile: "update siswa set nis = '7', nama = 'Adi Putra'",
    // The form sends number and name too, as they were when it was opened. Being equal to the
    // opened record, they count as unchanged, and the office's corrections stay.
    save: student => saveStudent('A', student, { nis: '1', nama: 'Adi', no_hp: '0812' }, null),
    stored: 'select nis, nama, no_hp from siswa',
    both: { nis: '7', nama: 'Adi Putra', no_hp: '0812' },
  }),
  form('a lesson’s room, while the lesson moves to another day', {
    open: async () => (await queryClient.fetchQuery(timetableSlots(timetable)))[0]!,
    meanwhile: "update jadwal_master set hari = 'Rabu', jam_ke = 4, jam_mulai = '10:00'",
    // The spread carries the old day and hour. Only the room differs from the opened lesson, so
    // the lesson stays on Rabu in the fourth hour and isn't pulled back to Senin.
    save: slot => updateSlot(timetable, slot, { ...slot, ruang: 'Lab' }),
    stored: 'select hari, jam_ke, jam_mulai, ruang from jadwal_master',
    both: { hari: 'Rabu', jam_ke: 4, jam_mulai: '10:00', ruang: 'Lab' },
  }),
  form('the times of Fridays', {
    // No times are stored for this semester when the form opens; the row appears only with the
    // colleague's insert. The save therefore has to cope with a row that wasn't there at first.
    open: () => queryClient.fetchQuery(periodSettings(timetable)),
    meanwhile: `insert into jadwal_settings (id_sekolah, tahun_ajaran, semester, settings)
      values ('A', '2026/2027', 'Ganjil', '{"default": {"maxJam": 9}, "jumat": {"durasiJam": 30}, "sabtu": {"maxJam": 5}}')`,
    // One value of the Friday changes. The colleague's 30 stands beside it in the same object and
    // the Saturday is another key, so the merge has to work inside a day as well as between days.
    save: filled =>
      savePeriodSettings(timetable, filled, { ...filled, jumat: { ...filled.jumat, maxJam: 4 } }, new Map()),
    stored: "select settings -> 'sabtu' as sabtu, settings -> 'jumat' as jumat from jadwal_settings",
    both: { sabtu: { maxJam: 5 }, jumat: { maxJam: 4, durasiJam: 30 } },
  }),
  form('an entry of the journal', {
    open: async () => (await client.from('jurnal_akademik').select().single()).data!,
    meanwhile: "update jurnal_akademik set materi_kegiatan = '[TOPIK] Sel\n[URAIAN] Diskusi'",
    // Topic and description share one text column, marked by tags. The entry is split into its
    // parts, of which only the topic changes, so the save can put the colleague's description back
    // behind the new topic. Writing the text as a whole would lose it.
    save: entry => updateJournal(entry, { ...parseMateriKegiatan(entry.materi_kegiatan), topik: 'Jaringan' }),
    stored: 'select materi_kegiatan from jurnal_akademik',
    both: { materi_kegiatan: '[TOPIK] Jaringan\n[URAIAN] Diskusi' },
  }),
  form('an announcement', {
    open: announcement,
    meanwhile: "update pengumuman set isi = 'Pukul 08.00', is_for_siswa = true",
    // The edited version repeats the old text and the old audience; the title is the only field
    // that differs from the opened announcement.
    save: filled => saveAnnouncement({ ...filled, judul: 'Upacara Senin' }, filled, author),
    stored: 'select judul, isi, is_for_siswa from pengumuman',
    both: { judul: 'Upacara Senin', isi: 'Pukul 08.00', is_for_siswa: true },
  }),
  form('an asset’s price, while a colleague moves and recounts it', {
    open: async () => (await queryClient.fetchQuery(foundAssets('A', NO_FILTER)))[0]!,
    meanwhile: "update inventaris_aset set nama_lokasi = 'Aula', jumlah = 12, kondisi = 'rusak_ringan'",
    // The total has to be reckoned from the stored count and the new price: 12 times 200 is 2400.
    // With the count of the form it would be 2000, and with the old price 1200, so the sum proves
    // that both changes went into it.
    save: asset => saveAsset(author, { ...assetDraft(asset), harga_satuan: 200 }, asset),
    stored: 'select nama_lokasi, jumlah, kondisi, nilai_total::int from inventaris_aset',
    both: { nama_lokasi: 'Aula', jumlah: 12, kondisi: 'rusak_ringan', nilai_total: 2400 },
  }),
  form('a question package’s title, while its questions are changed on another device', {
    open: () => bankSoalService.getBankSoal({ id_sekolah: 'A', id_guru: 'admin' }, PACKAGE),
    meanwhile: `update game_bank_soal set content = '[{"t": "Air mengalir", "a": true}]'`,
    // The spread still contains the two old questions. Their equality with the opened package
    // keeps them from replacing the colleague's single one.
    save: stored => bankSoalService.changeBankSoal(stored, { ...stored, title: 'Zat cair' }),
    stored: 'select title, content from game_bank_soal',
    both: { title: 'Zat cair', content: [{ t: 'Air mengalir', a: true }] },
  }),
  form('a question of a package, while another one is corrected on the phone', {
    open: () => bankSoalService.getBankSoal({ id_sekolah: 'A', id_guru: 'admin' }, PACKAGE),
    meanwhile: `update game_bank_soal set content = jsonb_set(content, '{1,a}', 'false')`,
    // The second question is handed back just as it was opened, with a still true, while the
    // colleague has set it to false. The result takes the first question from here and the second
    // from the database, so the comparison has to be made question by question.
    save: stored => {
      const [, second] = stored.content as unknown[];
      return bankSoalService.changeBankSoal(stored, {
        ...stored,
        content: [{ t: 'Es keras', a: true }, second],
      });
    },
    stored: 'select content from game_bank_soal',
    both: {
      content: [
        { t: 'Es keras', a: true },
        { t: 'Uap cair', a: false },
      ],
    },
  }),
  form('an account', {
    open: account,
    meanwhile: "update akun set role = 'guru, nonaktif' where username = 'budi'",
    // The draft carries the role as it was opened, without 'nonaktif'. Left untouched in the form,
    // it must not bring a deactivated account back while a class is assigned.
    save: stored => saveAccount('A', { ...draftOf(stored), wali_kelas: 'X-1' }, stored),
    stored: "select role, wali_kelas, kelas from akun where username = 'budi'",
    both: { role: 'guru, nonaktif', wali_kelas: 'X-1', kelas: '{"IPA": ["X-1"]}' },
  }),
  form('a conduct rule’s points, from a workbook', {
    open: async () => null,
    meanwhile: "update master_tatib set tipe = 'restitusi'",
    // The row names the same kategori and jenis_pelanggaran as the seeded rule. Its tipe is null,
    // which leaves the stored value alone, while the points go from 5 to 10.
    save: () =>
      storeRules('A', [{ kategori: 'Kerapian', jenis_pelanggaran: 'Seragam', tipe: null, poin: 10 }]),
    stored: 'select tipe, poin from master_tatib',
    both: { tipe: 'restitusi', poin: 10 },
  }),
  form('a counselling note in a referral that a colleague has answered too', {
    // Stores a referral with the status 'baru' and notes where a counselling entry would go,
    // before the colleague has written theirs.
    open: async () => {
      await bkApi.createKasus({ ...referral, siswa_id: '1' });
      return bkApi.noteTarget('1', 'A');
    },
    meanwhile: `insert into bk_kronologis (kasus_id, tanggal, catatan, guru_bk_id)
      select id, '2027-01-04', 'Rekan', 'lain' from bk_kasus`,
    // Two notes have to stand in the end, and the referral has to be closed. min(status) is chosen
    // for that: 'baru' sorts before 'selesai', so it would come out if one of the joined rows
    // still belonged to an open case.
    save: target => bkApi.createKonselingCepat(counselling, target),
    stored:
      'select count(*)::int as catatan, min(status) as status from bk_kasus join bk_kronologis on kasus_id = bk_kasus.id',
    both: { catatan: 2, status: 'selesai' },
  }),
  form('a task for a class without its teacher, while a colleague finds a substitute', {
    // This is what the screen showed before anybody had entered anything for the class. The insert
    // below clears jurnal_piket first, as beforeEach doesn't.
    open: async () => ({ status_guru: 'Kosong', guru_inval: '', tugas_pengganti: '' }),
    meanwhile: `delete from jurnal_piket; insert into jurnal_piket (id_sekolah, tanggal, kelas, jam_ke, status_guru, guru_inval)
      values ('A', '${localDate()}', 'X-1', 3, 'Sakit', 'Siti')`,
    // shown is passed twice, as the original and as the base of the edited version, and only the
    // task differs. The status 'Kosong' equals the original and so doesn't replace the colleague's
    // 'Sakit' and the substitute.
    save: shown =>
      simpanKondisiKelas(author, [{ kelas: 'X-1', jam_ke: 3, mapel: 'IPA' } as DaySlot], shown, {
        ...shown,
        tugas_pengganti: 'LKS 4',
      }),
    stored: 'select status_guru, guru_inval, tugas_pengganti from jurnal_piket',
    both: { status_guru: 'Sakit', guru_inval: 'Siti', tugas_pengganti: 'LKS 4' },
  }),
  form('the worship roll of a class, where a student is excused', {
    // The roll is read before the colleague enters the excuse, so student 1 still looks unrecorded
    // to the class.
    open: () => queryClient.fetchQuery(todaysPrayers('A', todayWib())),
    meanwhile: `insert into log_sholat (id_sekolah, tanggal, nis, sesi, status, jam_scan)
      values ('A', '${todayWib()}', '1', 'Dhuha', 'Udzur', '07.01')`,
    // Student 1 is among those entered as 'Hadir', but the 'Udzur' that is already on record
    // stays. Students 2 and 3 have no entry yet and get theirs, so the roll may add rows for a
    // session and not replace one.
    save: () => saveRoll([prayer('2', 'Alpha')], [prayer('1', 'Hadir'), prayer('3', 'Hadir')]),
    stored: 'select jsonb_object_agg(nis, status) as isi from log_sholat',
    both: { isi: { 1: 'Udzur', 2: 'Alpha', 3: 'Hadir' } },
  }),
])('%s: a save keeps what a colleague has stored since the form was opened', async (_, of) => {
  // The order is the whole point of these cases: the form is filled first, then the row changes
  // behind its back, and only then is the old form saved.
  const filled = await of.open();
  // Run as plain SQL, so neither the query cache nor the code under test learns of it. The text
  // may hold several statements.
  await school.db.pg.exec(of.meanwhile);
  await of.save(filled);
  // Looks at the first row alone, which is enough because the queries address one record or an
  // aggregate.
  expect((await rows(of.stored))[0]).toMatchObject(of.both);
});

const agenda = { tgl_mulai: '2026-09-01', tgl_akhir: '', nama_agenda: 'Rapat', kategori: '' };
/**
 * The caller chooses the id, not the database. A repeated save therefore carries the same key, and
 * that is what lets it be recognised as the same entry.
 */
const id = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a11';

// Each save runs twice with identical arguments, the first time without learning that it
// succeeded.
test.each<[table: string, save: () => Promise<unknown>]>([
  ['kalender', () => saveAgenda('A', 'KAL_1', agenda)],
  [
    'pengumuman',
    () => saveAnnouncement({ ...newAnnouncement(), id, judul: 'Libur', isi: '-' }, null, author),
  ],
  ['catatan_guru', () => addReminder(timetable, 'admin', { id, kelas: 'X-1', teks: 'Bawa kamus' })],
  ['tugas_pr', () => publishHomework(id, { id_sekolah: 'A', kelas_id: 'X-1', judul: 'PR' })],
])('what is saved again after a lost answer stands once in %s', async (table, save) => {
  // beforeEach doesn't clear all four tables, and the count at the end is taken without a filter.
  await school.db.pg.exec(`delete from ${table}`);
  const answer = school.backend.fetch;
  // The request reaches the database and is carried out; the error comes only afterwards, in place
  // of the reply. Reads are let through, so a save that looks something up first still gets as far
  // as its write.
  school.backend.fetch = async request => {
    const reply = await answer(request);
    if (request.method === 'GET') return reply;
    throw new TypeError('Failed to fetch');
  };
  // The first save may reject, and its error is of no interest here; the row may be stored all the
  // same.
  await save().catch(() => undefined);
  // Has to be put back before the second attempt, which would lose its answer too.
  school.backend.fetch = answer;
  await save();
  // Two rows would mean that the repetition was taken for a new entry. A second save that failed
  // on the existing key would already have thrown in the line above.
  expect(await rows(`select count(*)::int from ${table}`)).toEqual([{ count: 1 }]);
});

const homework = { id, id_sekolah: 'A', kelas_id: 'X-1', judul: 'PR' } as HomeworkTask;
/**
 * Opens the homework as a teacher would see it. It is called twice in the same test, hence the
 * insert that does nothing if the task is there already.
 */
async function homeworkBook() {
  await school.db.pg.exec(`insert into tugas_pr (id, id_sekolah, kelas_id, judul) values ('${id}', 'A', 'X-1', 'PR')
    on conflict do nothing`);
  // With staleTime 0 the second call asks the database again; the cached answer would still show
  // the state before the colleague's verdict.
  return (await queryClient.fetchQuery({ ...signOffsOf(homework), staleTime: 0 }))[0]!;
}

/** Changes that replace what was shown: a second look comes before them. */
test.each([
  form('an account’s roles', {
    open: account,
    meanwhile: "update akun set role = 'guru, nonaktif' where username = 'budi'",
    // The second attempt replaces the roles with those chosen, yet 'nonaktif' stays at the end: it
    // is not among the roles passed here, and choosing roles must not reactivate the account.
    save: stored => saveAccountRoles('A', stored, ['guru', 'piket']),
    stored: "select role from akun where username = 'budi'",
    both: { role: 'guru, piket, nonaktif' },
  }),
  form('the roles in the account’s form', {
    open: account,
    meanwhile: "update akun set role = 'guru, tatib' where username = 'budi'",
    // The same form as in the first table, where a colleague's change of role passed silently
    // because only the class was edited. Here the roles themselves were edited, so the save has to
    // stop first.
    save: stored => saveAccount('A', { ...draftOf(stored), roles: ['guru', 'tatib', 'piket'] }, stored),
    stored: "select role from akun where username = 'budi'",
    both: { role: 'guru, tatib, piket' },
  }),
  form('a student’s number', {
    open: async () => {
      const { id } = (await rows<{ id: string }>('select id from siswa'))[0]!;
      // staleTime 0 matters for the second opening: with the record from the cache the save would
      // again start from a number that is no longer stored, and would be refused again.
      return queryClient.fetchQuery({ ...studentRecord('A', id), staleTime: 0 });
    },
    meanwhile: "update siswa set nis = '8'",
    // Contrast this with the phone number above: there the number was sent unchanged and yielded,
    // here it is what the user wants to change.
    save: student => saveStudent('A', student, { nis: '9' }, null),
    stored: 'select nis from siswa',
    both: { nis: '9' },
  }),
  form('a parents’ leave request', {
    open: async () => rowsOf(await client.from('izin_siswa').select('*'))[0]!,
    meanwhile: "update izin_siswa set status = 'Ditolak'",
    // The request was open when it was read and has been refused meanwhile. Approving it replaces
    // a decision that this user hasn't seen, so the first attempt has to fail.
    save: permit => storeDecision(permit, { status: 'Disetujui', petugas_piket: 'Budi', alasan: null }),
    stored: 'select status from izin_siswa',
    both: { status: 'Disetujui' },
  }),
  form('a mark in the student’s profile', {
    // beforeEach doesn't touch nilai, and this runs twice in the test. The insert must therefore
    // leave an existing mark alone, or the second opening would put the 70 back over the
    // colleague's 90.
    open: async () => {
      await school.db.pg.exec(`insert into nilai (id_sekolah, id, nis, mapel, skor) values ('A', 'n', '1', 'IPA', 70)
        on conflict (id_sekolah, id) do nothing`);
      return (await rows<{ id: string; skor: number }>('select id, skor::int from nilai'))[0]!;
    },
    meanwhile: 'update nilai set skor = 90',
    // Takes the mark as it was shown together with the new one, so a change from 70 to 75 can be
    // refused while 90 is stored.
    save: mark => changeScore('A', mark, 75),
    stored: 'select skor::int from nilai',
    both: { skor: 75 },
  }),
  form('the evaluation names', {
    open: () => queryClient.fetchQuery({ ...schoolSettings('A'), staleTime: 0 }),
    meanwhile: `update config set master_evaluasi = '["UH 1"]'`,
    // Adding a name is passed as a difference, not as a list. It is still refused at first,
    // because the list was another one; the second time Praktik goes behind the colleague's UH 1.
    save: filled => saveAcademicSettings('A', {}, filled, { added: ['Praktik'], removed: [] }),
    stored: 'select master_evaluasi from config',
    both: { master_evaluasi: '["UH 1","Praktik"]' },
  }),
  form('the verdict on a homework book', {
    open: homeworkBook,
    meanwhile: "update tugas_konfirmasi_ortu set status_guru = 'revisi'",
    // The verdict is given on the book as it was opened, and a colleague's 'revisi' came in
    // between.
    save: book => saveVerifikasi(homework, book, { status: 'lengkap' }),
    stored: 'select status_guru from tugas_konfirmasi_ortu',
    both: { status_guru: 'lengkap' },
  }),
])('%s: whoever was slower sees the new state first, and can go on from it', async (_, of) => {
  const filled = await of.open();
  await school.db.pg.exec(of.meanwhile);
  // The state with the colleague's change in it, read before the save is tried. It serves both as
  // what the error must report and as what must still be stored afterwards.
  const before = await rows(of.stored);
  // The error carries the current values in now, under the same column names that the case
  // selects. This is how the screen can show the new state without another guess at what changed.
  await expect(of.save(filled)).rejects.toMatchObject({ now: before[0] });
  expect(await rows(of.stored)).toEqual(before);
  // Opens anew and saves the same edit. The refusal must not last: once the newer state has been
  // read, the edit goes through.
  await of.save(await of.open());
  expect((await rows(of.stored))[0]).toMatchObject(of.both);
});

/** Entries of which the last one holds: whoever is about to replace a colleague's is asked. */
test.each([
  form('a student’s phone number', {
    open: async () => {
      const { id } = (await rows<{ id: string }>('select id from siswa'))[0]!;
      return queryClient.fetchQuery({ ...studentRecord('A', id), staleTime: 0 });
    },
    meanwhile: "update siswa set no_hp = '0811'",
    // A new phone number against a phone number a colleague has just stored: the same field on
    // both sides, so merging can't settle it. This is what sets these cases apart from the first
    // table.
    save: student => saveStudent('A', student, { no_hp: '0822' }, null),
    stored: 'select no_hp as isi from siswa',
    both: ['0811', '0822'],
  }),
  form('a salary', {
    open: tariffOf,
    meanwhile: 'update tarif_gaji set gaji_pokok = 5000',
    // The figures are cast to text in the query because the test compares and searches for
    // strings. The opened salary was 4000, the colleague made it 5000, and 4500 wins only after
    // consent.
    save: filled => saveTariff('A', filled, { ...filled.tarif!, gaji_pokok: 4500 }),
    stored: 'select gaji_pokok::text as isi from tarif_gaji',
    both: ['5000', '4500'],
  }),
  form('the pass mark of a level', {
    open: () => queryClient.fetchQuery({ ...schoolSettings('A'), staleTime: 0 }),
    meanwhile: setting('kkm,XI', 82),
    // The level XI had no mark of its own when the form was opened, so a value that appeared
    // meanwhile has to count as a colleague's change too.
    save: filled => saveAcademicSettings('A', { XI: 80 }, filled, { added: [], removed: [] }),
    stored: "select pengaturan_akademik -> 'kkm' ->> 'XI' as isi from config",
    both: ['82', '80'],
  }),
  form('the minutes of tolerance', {
    open: () => queryClient.fetchQuery({ ...attendanceForm('A'), staleTime: 0 }),
    meanwhile: setting('absensi,toleransi_menit', 5),
    // The shown tolerance was a default and not a stored value. The colleague's 5 is nevertheless
    // something that would be replaced, and has to be asked about.
    save: rules => saveAbsensiSettings('A', rules, { ...withDefaults(rules), toleransi_menit: 10 }),
    stored: "select pengaturan_akademik -> 'absensi' ->> 'toleransi_menit' as isi from config",
    both: ['5', '10'],
  }),
  form('an announcement', {
    open: announcement,
    meanwhile: "update pengumuman set isi = 'Pukul 08.00'",
    save: filled => saveAnnouncement({ ...filled, isi: 'Pukul 09.00' }, filled, author),
    stored: 'select isi from pengumuman',
    both: ['Pukul 08.00', 'Pukul 09.00'],
  }),
  form('a topic of the journal', {
    open: async () => (await client.from('jurnal_akademik').select().single()).data!,
    meanwhile: "update jurnal_akademik set materi_kegiatan = '[TOPIK] Organ'",
    // The query strips the tag, so the topics alone are compared and looked for in the question.
    save: entry => updateJournal(entry, { ...parseMateriKegiatan(entry.materi_kegiatan), topik: 'Jaringan' }),
    stored: "select replace(materi_kegiatan, '[TOPIK] ', '') as isi from jurnal_akademik",
    both: ['Organ', 'Jaringan'],
  }),
  form('a note on a report card', {
    open: async () => recapForm((await readRecaps(period, ['1'])).get('1'), absences),
    meanwhile: `update rekap_rapor_semester set detail_mapel = '{"catatan_pts": "Tekun"}' where semester = 'Ganjil'`,
    // Saved under another name than in the case of the first table, and with an edit to the very
    // note that the colleague has changed.
    save: filled => saveRecap(period, 'Ani', recapStudent, filled, { ...filled, catatan_pts: 'Cermat' }),
    stored:
      "select detail_mapel ->> 'catatan_pts' as isi from rekap_rapor_semester where semester = 'Ganjil'",
    both: ['Tekun', 'Cermat'],
  }),
  form('a note on homework', {
    open: homeworkBook,
    meanwhile: "update tugas_konfirmasi_ortu set catatan_guru = 'Rapi'",
    // The note travels with the book it was filled from, while the verdict above is sent without
    // such a companion.
    save: book => saveVerifikasi(homework, book, { catatan: 'Kotor', filledFrom: book }),
    stored: 'select catatan_guru as isi from tugas_konfirmasi_ortu',
    both: ['Rapi', 'Kotor'],
  }),
])('%s that a colleague has just changed is replaced only when its second writer says so', async (_, of) => {
  // In this table both is a pair: first what the colleague stored, then what the slower writer
  // wants.
  const [theirs, mine] = of.both as [string, string];
  const filled = await of.open();
  await school.db.pg.exec(of.meanwhile);
  // Who could not look asks nobody, and replaces nothing.
  const online = school.backend.fetch;
  // Reads fail while writes would still go through. A save that wrote without having looked would
  // succeed here and replace the colleague's value, so it has to give up before writing.
  school.backend.fetch = request =>
    request.method === 'GET' ? Promise.reject(new TypeError('Failed to fetch')) : online(request);
  await expect(of.save(filled)).rejects.toThrow();
  school.backend.fetch = online;
  // Confirms that nothing was written, since a rejection alone would also occur if the failure
  // came after the write.
  expect(await rows(of.stored)).toEqual([{ isi: theirs }]);
  const answer = { isDenied: false, isDismissed: false };
  // The first answer is no. The save then has to reject, so that the form doesn't take the entry
  // for stored.
  const ask = vi.spyOn(dialogService, 'fire').mockResolvedValue({ ...answer, isConfirmed: false });
  await expect(of.save(filled)).rejects.toThrow('baru saja diubah');
  // The question has to contain the colleague's value: nobody can consent to replacing what they
  // aren't shown.
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ text: expect.stringContaining(theirs) }));
  expect(await rows(of.stored)).toEqual([{ isi: theirs }]);
  ask.mockResolvedValue({ ...answer, isConfirmed: true });
  // The same old form is saved again, without being reopened. It is the consent alone that makes
  // the difference to the attempt before.
  await of.save(filled);
  expect(await rows(of.stored)).toEqual([{ isi: mine }]);
  // The spy would otherwise go on answering yes in the tests that follow.
  ask.mockRestore();
});

// Removing a category counts as replacing its price, so it takes the same question as an edit of
// that price.
test('a bill category goes with the price that a colleague has just given it only when its remover says so', async () => {
  // staleTime 0 makes sure that the form starts from the seeded price of 100.
  const { form: filled } = await queryClient.fetchQuery({ ...settingsForm('A'), staleTime: 0 });
  await school.db.pg.exec('update kategori_keuangan set nominal_default = 777');
  const answer = { isDenied: false, isDismissed: false };
  const ask = vi.spyOn(dialogService, 'fire').mockResolvedValue({ ...answer, isConfirmed: false });
  // A function, because the same removal is tried twice: an empty list against the opened form,
  // which had one category.
  const remove = () => saveFinanceSettings('A', filled, { ...filled, categories: [] });
  await expect(remove()).rejects.toThrow('baru saja diubah');
  // The price to be lost is named in the question.
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ text: expect.stringContaining('777') }));
  ask.mockResolvedValue({ ...answer, isConfirmed: true });
  await remove();
  ask.mockRestore();
  expect(await rows('select id from kategori_keuangan')).toEqual([]);
});

// Checks that a write the database turns down reaches the caller as a rejection and doesn't end
// quietly.
test('a recap that the school refuses is not taken for saved', async () => {
  const filled = recapForm((await readRecaps(period, ['1'])).get('1'), absences);
  // The account loses its role while the client stays the same, as when rights are withdrawn from
  // somebody who is still signed in.
  await school.db.pg.exec("update akun set role = 'kasir' where username = 'admin'");
  const save = saveRecap(period, 'Ani', recapStudent, filled, { ...filled, catatan_pts: 'Cermat' });
  // allSettled keeps a rejection from ending the test here. The next line has to run in any case,
  // since beforeEach doesn't restore this account and later tests write with it.
  const [answer] = await Promise.allSettled([save]);
  await school.db.pg.exec("update akun set role = 'system_owner' where username = 'admin'");
  expect(answer.status).toBe('rejected');
});

/**
 * Lies in the second hour on Senin in X-1, the place that the colleague fills in the test below.
 */
const lesson = {
  hari: 'Senin',
  jam_ke: 2,
  kelas: 'X-1',
  mapel: 'IPA',
  username_guru: 'budi',
  nama_guru: 'Budi',
};

// Three ways by which a lesson can get to a time: it is new, it is edited, or it is moved on the
// board. All of them aim at the second hour of X-1.
test.each<[string, (first: TimetableSlot) => Promise<unknown>]>([
  ['a new lesson', () => addSlots(timetable, 1_000_000, [lesson])],
  ['a lesson with another time', first => updateSlot(timetable, first, { ...first, jam_ke: 2 })],
  [
    'a moved lesson',
    first => saveMoves(timetable, new Map([[first.id, { ...first, jam_ke: 2 }]]), DEFAULT_JADWAL_SETTINGS),
  ],
])('%s takes no time that a colleague has filled since the page was read', async (_, save) => {
  // The timetable is read while the second hour is still free, so the cached copy can't tell the
  // save about the conflict; it has to ask the database.
  const [first] = await queryClient.fetchQuery(timetableSlots(timetable));
  await school.db.pg.exec(`insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, mapel)
    values ('A', '2026/2027', 'Ganjil', 'Senin', 2, 'X-1', 'Seni')`);
  const before = await rows('select hari, jam_ke, mapel from jadwal_master order by id');
  // The message names the class and the subject that stands there now, and this subject was never
  // on the page that was read.
  await expect(save(first!)).rejects.toThrow('Kelas X-1 sudah ada jadwal Seni');
  // Covers the source as well as the target: a move that was refused must leave the first lesson
  // in its hour, not only spare the colleague's.
  expect(await rows('select hari, jam_ke, mapel from jadwal_master order by id')).toEqual(before);
});

// Marks and absences are saved as single cells, each with the value that the table had shown. It
// is this earlier value that decides whether the change may be stored.
test('the tables of a class undo no mark and no absence that was corrected since they were read', async () => {
  await school.db.pg.exec(`delete from nilai; delete from absensi;
    insert into nilai (id_sekolah, id, nis, mapel, jenis, skor) values ('A', 'n', '1', 'IPA', 'UH 1', 90);
    insert into absensi (id_sekolah, id, nis, kelas, mapel, tanggal, status)
      values ('A', 'a', '1', 'X-1', 'IPA', '04/01/2027', 'Sakit')`);
  // The arguments are what the table showed; what it wants to store is fixed at 60 and 'Izin'.
  const save = async (skor: number, status: string) => {
    const marks = { removed: [], added: [], changed: [{ id: 'n', skor: 60, before: skor }] };
    const days = { added: [], changed: [{ id: 'a', value: 'Izin' as const, before: status }] };
    // Both saves run to their end, so a refusal of the first doesn't hide the outcome of the
    // second. The results keep this order.
    return Promise.allSettled([saveScores('A', marks, '-'), saveAttendance('A', days)]);
  };
  const stored = () => rows('select skor::int, status from nilai join absensi using (nis)');
  // Checks the class of the error and not its text, so that a failure for another reason doesn't
  // pass for a refusal.
  const refused = { status: 'rejected', reason: expect.any(FilledMeanwhile) };
  // The table showed 70 and 'Hadir', but 90 and 'Sakit' are stored. Both changes are refused, and
  // both rows stay as they are.
  expect(await save(70, 'Hadir')).toMatchObject([refused, refused]);
  expect(await stored()).toEqual([{ skor: 90, status: 'Sakit' }]);
  // Now the earlier values agree with the stored ones, and the same changes go through.
  expect(await save(90, 'Sakit')).toMatchObject([{ status: 'fulfilled' }, { status: 'fulfilled' }]);
  expect(await stored()).toEqual([{ skor: 60, status: 'Izin' }]);
});

test('an evaluation takes a mark along that a colleague has entered since, when it gets another name', async () => {
  // One row for the insert below. The defaults describe the usual case, an evaluation 'UH 1' in
  // X-1; the exceptions pass their own values.
  const mark = (id: string, nis: string, jenis = 'UH 1', kelas = 'X-1') =>
    `('A', '${id}', '${nis}', '${kelas}', 'IPA', '${jenis}', 80, '2026/2027', 'Ganjil')`;
  // Somebody has brought one from another class, whose own evaluation keeps its name; so does who has gone there.
  const [brought, elsewhere] = [mark('m5', '5', 'UH 1', 'X-2'), mark('m6', '6', 'UH 1', 'X-2')];
  // Students 2, 3 and 5 sit in X-1, 6 and 7 in X-2. Mark m5 was made in X-2 but its student is now
  // in X-1; with m7 it is the reverse. The array in the template turns into text joined by commas,
  // which is just what a values list needs.
  await school.db.pg.exec(`delete from nilai;
    insert into siswa (id_sekolah, nis, nama, kelas) select 'A', nis, nis, case when nis < '6' then 'X-1' else 'X-2' end
      from unnest($$ {2,3,5,6,7} $$::text[]) as nis;
    update layanan.riwayat_siswa set sejak = '2026-08-01';
    insert into nilai (id_sekolah, id, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester) values
      ${[mark('m1', '1'), mark('m2', '2'), mark('m3', '3'), mark('m4', '1', 'UH 2'), brought, elsewhere, mark('m7', '7')]}`);
  const listed = { id_sekolah: 'A', kelas: 'X-1', tahun_ajaran: '2026/2027', semester: 'Ganjil' };
  // The ids are those the page knew. m3 isn't among them because it was entered later, and it has
  // to follow; m4 belongs to another evaluation, while m6 and m7 belong to students who aren't in
  // X-1.
  await renameNilaiRowsByIds(listed, ['m5', 'm1', 'm2'], 'Kuis', '-');
  expect(await rows('select jenis from nilai order by id')).toEqual(
    ['Kuis', 'Kuis', 'Kuis', 'UH 2', 'Kuis', 'UH 1', 'UH 1'].map(jenis => ({ jenis })),
  );
  // beforeEach leaves siswa alone, so the students added here have to be removed by the test
  // itself.
  await school.db.pg.exec("delete from siswa where nis <> '1'");
});

/**
 * The student as seen before the correction. The id is also used for rows of other tables in the
 * cases below, which do not get in each other's way because each table has its own key.
 */
const student = { id: '00000000-0000-4000-8000-00000000000a', kelas: 'XII-1', status: 'Lulus' };
/**
 * The lesson as it stood on the page, taught by 'guru'. The correction gives it to 'lain', and
 * this old copy must then no longer be enough to delete it.
 */
const slot = { id: 90, hari: 'Jumat', jam_ke: 1, kelas: 'X-9', mapel: 'Seni', username_guru: 'guru' };

/** What is on record, the colleague's correction, and the deletion as somebody had decided it before. */
test.each<[string, stored: string, correction: string, remove: () => Promise<unknown>]>([
  [
    'a former student who sits in a class again',
    `insert into siswa (id, id_sekolah, nis, nama, kelas, status) values ('${student.id}', 'A', '90', 'Ayu', 'XII-1', 'Lulus')`,
    "update siswa set status = 'Aktif', kelas = 'XI-1' where nis = '90'",
    () => deleteStudentPermanently('A', student),
  ],
  [
    'a corrected mark',
    "insert into nilai (id_sekolah, id, nis, skor) values ('A', 'h', '1', 12)",
    "update nilai set skor = 95 where id = 'h'",
    () => deleteNilaiRowsByIds('A', [{ id: 'h', skor: 12 }], '-'),
  ],
  [
    'a corrected mark in the student’s record',
    "insert into nilai (id_sekolah, id, nis, skor) values ('A', 'h', '1', 12)",
    "update nilai set skor = 95 where id = 'h'",
    () => deleteGrade('A', { id: 'h', skor: 12 }),
  ],
  [
    'a prayer that was missed at first',
    `insert into log_sholat (id_sekolah, nis, tanggal, sesi, status) values ('A', '1', '2027-01-04', 'Dhuhur', 'Alpha')`,
    "update log_sholat set status = 'Hadir'",
    () => removeRecord('log_sholat', { id_sekolah: 'A', nis: '1', sesi: 'Dhuhur' }, { status: 'Alpha' }),
  ],
  [
    'an announcement with another hour',
    // Younger than any deletion: older copies of what was deleted aren't taken.
    `insert into pengumuman (id, id_sekolah, judul, isi, updated_at) values ('${student.id}', 'A', 'Rapat', 'Pukul 07.00', '2100-01-04')`,
    `update pengumuman set isi = 'Pukul 08.00' where id = '${student.id}'`,
    () => deleteAnnouncement({ id: student.id, id_sekolah: 'A', updated_at: '2100-01-04' } as Announcement),
  ],
  [
    'a raised budget ceiling',
    `insert into rapbs (id, id_sekolah, tahun_ajaran, kategori_utama, anggaran) values ('${student.id}', 'A', '2627', 'Buku', 100)`,
    'update rapbs set anggaran = 900',
    () => deleteBudgetLine('A', { id: student.id, anggaran: 100 }),
  ],
  [
    'a lesson that somebody else teaches now',
    `insert into jadwal_master (id, id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, mapel, username_guru)
      values (90, 'A', '2026/2027', 'Ganjil', 'Jumat', 1, 'X-9', 'Seni', 'guru')`,
    "update jadwal_master set username_guru = 'lain' where id = 90",
    () => deleteSlot(timetable, { ...slot, jam_mulai: null, jam_selesai: null } as TimetableSlot),
  ],
  [
    'a project in which somebody enters marks',
    `insert into p5_projek (id, id_sekolah, tahun_ajaran, semester, nama_projek, kelas_target)
      values ('${student.id}', 'A', '2026/2027', 'Ganjil', 'Pasar', '[]')`,
    `insert into p5_nilai (id_sekolah, tahun_ajaran, semester, nis, projek_id, dimensi, capaian)
      values ('A', '2026/2027', 'Ganjil', '1', '${student.id}', 'kreatif', 'SB')`,
    () => deleteProject('A', student.id, 0),
  ],
  [
    'homework that a parent has just signed',
    `insert into tugas_pr (id, id_sekolah, kelas_id, judul) values ('${student.id}', 'A', 'X-0', 'PR');
      insert into tugas_konfirmasi_ortu (id_sekolah, tugas_id, siswa_nis) values ('A', '${student.id}', '1')`,
    'update tugas_konfirmasi_ortu set is_confirmed = true',
    () => deleteHomework({ id: student.id, id_sekolah: 'A' } as HomeworkTask, 0),
  ],
  [
    'an asset that has just been lent',
    `insert into inventaris_aset (id, id_sekolah, nama_barang, jumlah) values ('${student.id}', 'A', 'Bola', 3)`,
    `insert into inventaris_peminjaman (id_sekolah, id_aset, jumlah, status) values ('A', '${student.id}', 1, 'dipinjam')`,
    () => deleteAsset('A', { id: student.id, jumlah: 3, kondisi: null, nama_lokasi: null }, 0),
  ],
])('%s is not deleted by whoever saw it as it was', async (_, stored, correction, remove) => {
  // Runs twice in each test, before both stagings. Where the seed has rows of its own that other
  // code relies on, only the row of the case goes; elsewhere the table is emptied.
  const clean = `delete from siswa where nis = '90'; delete from nilai; delete from rapbs; delete from p5_projek;
    delete from tugas_pr; delete from inventaris_aset; delete from log_sholat;
    delete from pengumuman where id = '${student.id}'; delete from jadwal_master where id = 90`;
  // Stages the record with the correction already in it, while remove still holds the values from
  // before. In the case of the mark, 95 is stored and the deletion speaks of 12.
  await school.db.pg.exec(`${clean}; ${stored}; ${correction}`);
  // The deletion has to compare what was seen with what is stored. In the cases of the project,
  // the homework and the asset the row itself stays the same and something attached to it changes:
  // a mark, a signature, a loan.
  await expect(remove()).rejects.toThrow('baru saja diubah oleh orang lain');
  // As it was seen, it goes.
  await school.db.pg.exec(`${clean}; ${stored}`);
  // The same call as above, this time against the uncorrected record. Without this second half, a
  // deletion that refused everything would pass the test.
  await remove();
});
