// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { addStaffMember } from '../src/administration/pegawai/mutations';
import { NEW_MEMBER } from '../src/administration/pegawai/staffMember';
import { updateStaff } from '../src/administration/staff/updateStaff';
import { dialogService } from '../src/core/app/dialogService';
import type { NewEntry } from '../src/core/backend/writes';
import { dayKey, localDate, slashDate } from '../src/core/lib/dates';
import type { SessionUser } from '../src/core/session/sessionRecord';
import { planSession } from '../src/discipline/bk/sessions';
import { saveConductRecord, saveLateRecord } from '../src/discipline/tatib/record/saveTatibRecord';
import { callStudent, recordScanExit, savePermits } from '../src/duty-desk/piket/mutations';
import { type PermitForm, permitRows } from '../src/duty-desk/piket/permitForm';
import type { Permit } from '../src/duty-desk/piket/queries';
import { bankSoalService } from '../src/exams/bankSoal/bankSoalService';
import { newJournal, saveJournal } from '../src/lessons/jurnal/mutations';
import { buildAttendanceRows } from '../src/lessons/presensi/attendanceRows';
import { savePresensiRows } from '../src/lessons/presensi/mutations';
import { saveAttendance } from '../src/lessons/rekap/mutations';
import { saveScores } from '../src/lessons/scoreEdits';
import { saveProject } from '../src/p5/projects';
import { saveStudent, transferOut } from '../src/students/bukuinduk/mutations';
import type { StudentRecord } from '../src/students/bukuinduk/queries';
import { newTracer } from '../src/students/mutasi/archive';
import { saveTracerStudy } from '../src/students/mutasi/mutations';
import type { ArchivedStudent } from '../src/students/mutasi/queries';
import { addGrade, addNote } from '../src/students/portal/mutations';
import type { OpenStudent } from '../src/students/portal/queries';
import { addSlots } from '../src/timetable/jadwalMaster/mutations';
import { EMPTY_FORM, memorisationRow } from '../src/worship/memorisation';
import { saveMemorisation } from '../src/worship/mutations';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

/**
 * One backend serves the whole file and its rows outlive each test, so a test has to clear its
 * table or bring an id of its own before it counts rows.
 */
let school: TestBackend;
/**
 * Set with school.as(role) at the start of a test, and again when the role changes halfway.
 * Whatever is saved goes out under the role assigned last.
 */
let client: Client;
/**
 * While this is true a write still reaches the database, but its sender gets a network error
 * instead of the reply. Nothing resets it between tests, so whoever raises it lowers it again.
 */
let losesAnswer = false;

vi.mock('@/core/backend/client', () => ({
  // A getter, because Vitest hoists the mock above the imports: a plain property would be read
  // before `client` is initialised. It also lets a later change of role reach modules that were
  // imported long before.
  get supabase() {
    return client;
  },
  // The stored session stays 'guru' whichever role `client` is signed in with, so it does not
  // follow school.as.
  storedSession: () => ({ user: { id: 'guru' } }),
}));
// These calls succeed at once and do nothing, which leaves the lost replies as the one failure
// these tests stage.
vi.mock('@/core/backend/functions', () => ({
  callFunction: async () => ({}),
  notifyParents: async () => {},
}));

// With no factory given, Vitest takes the replacement from a neighbouring __mocks__ folder if it
// has one, and otherwise automocks the exports.
vi.mock('../src/core/offline/deviceStore');

beforeAll(async () => {
  school = await startTestBackend();
  // The usernames are the ones later handed to school.as. The year and semester in config have to
  // agree with `period` below, which goes into the rows being saved.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Ganjil');
    insert into akun (username, id_sekolah, nama, role) values ('guru', 'A', 'Sari', 'guru'), ('tatib', 'A', 'Tono', 'tatib'),
      ('piket', 'A', 'Rina', 'guru_piket'), ('bk', 'A', 'Beni', 'bk'), ('tu', 'A', 'Tini', 'admin_tu'),
      ('akademik', 'A', 'Ratna', 'admin_akademik');
    insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '1', 'Adi', 'X-1')`);
  // Keeps hold of the real fetch before it is replaced, or the wrapper would end up calling
  // itself.
  const answer = school.backend.fetch;
  school.backend.fetch = async request => {
    // The request is awaited before anything is thrown, so the database has already handled it.
    // Throwing first would stage a request that never arrived, which is a different case.
    const reply = await answer(request);
    // Reads keep their replies even while answers are being lost, so code that looks up the stored
    // row after a failure can still do so.
    if (!losesAnswer || request.method === 'GET') return reply;
    throw new TypeError('Failed to fetch');
  };
});
afterAll(() => school.close());

const ADI = { nis: '1', nama: 'Adi', kelas: 'X-1' };
const period = { tahun_ajaran: '2026/2027', semester: 'Ganjil' } as const;
const user = { id_sekolah: 'A', username: 'x', nama: 'Sari', ...period } as SessionUser;
/**
 * Both sends of a form share this id and time. The id is what marks the second send as the same
 * entry and not a new one.
 */
const entry: NewEntry = { id: '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a11', at: new Date() };
/**
 * An id made of digits, used as text by callStudent and through Number() by addSlots. It lies
 * below 2^53, about 9.007e15, so the conversion loses nothing.
 */
const numbered = { ...entry, id: '1799024700000123' };
const lesson = { id_sekolah: 'A', kelas: 'X-1', mapel: 'IPA', tanggal: slashDate(new Date()), ...period };
/**
 * The date in localDate's form. Rows that are built by hand put it over the slashDate value that
 * `lesson` carries.
 */
const day = localDate();
const score = (skor: number) => ({ ...lesson, tanggal: day, nis: '1', nama: 'Adi', jenis: 'UH 1', skor });

const alumnus = { ...newTracer(), tahun: 2027 };
const timetable = { id_sekolah: 'A', ...period };
const slot = {
  hari: 'Senin',
  jam_ke: 1,
  kelas: 'X-1',
  mapel: 'IPA',
  ruang: 'X-1',
  username_guru: 'guru',
  nama_guru: 'Sari',
  jam_mulai: '07:00',
  jam_selesai: '07:45',
};
const folder = { id: entry.id, id_sekolah: 'A', id_guru: 'guru', parent_id: null };

/**
 * The callback returns the shared entry instead of making a new one, so a permit sent as
 * 'sementara' and then as 'pulang' has the same identity both times.
 */
const permit = (kind: PermitForm['kind'], category: PermitForm['category'] = 'Meninggalkan Kelas') =>
  savePermits(permitRows(user, { students: [ADI], category, kind, reason: 'Buku' }, () => entry));
/**
 * Just the points differ between two sends, 50 and then 25, while pupil, rule and entry stay the
 * same.
 */
const conduct = (poin: number) =>
  saveConductRecord(
    { user, student: ADI, entry },
    {
      kind: 'pelanggaran',
      paradigm: 'sra',
      rule: { id: '1', kategori: 'Kerapian', jenis_pelanggaran: 'Seragam', tipe: null, poin },
      note: '',
      photo: null,
    },
  );
const comeLate = (reason: string) => saveLateRecord({ user, student: ADI, entry }, reason);
const recite = (grade: 'Lancar' | 'Tidak Lancar') =>
  saveMemorisation(memorisationRow(user, ADI, { ...EMPTY_FORM, grade }, entry));

/** Whoever goes on after a failure has seen what went wrong. */
const readMessage = () => void window.dispatchEvent(new Event('pointerdown'));

/** A form is sent and hears nothing, is changed, and sent again: the school has the last word once. */
test.each<
  [
    who: string,
    table: string,
    first: () => Promise<unknown>,
    next: () => Promise<unknown>,
    said: string,
    is: unknown,
  ]
>([
  ['tatib', 'pelanggaran', () => conduct(50), () => conduct(25), 'poin', 25],
  ['tatib', 'keterlambatan', () => comeLate('Macet'), () => comeLate('Ban bocor'), 'alasan', 'Ban bocor'],
  ['piket', 'izin_siswa', () => permit('sementara'), () => permit('pulang'), 'status', 'Pulang'],
  [
    'piket',
    'izin_siswa',
    () => permit('sementara'),
    () => permit('sementara', 'Masuk Kelas'),
    'kategori_izin',
    'Masuk Kelas',
  ],
  [
    'piket',
    'panggilan_siswa',
    () => callStudent(user, numbered, ADI, 'Telepon'),
    () => callStudent(user, numbered, ADI, 'Dijemput'),
    'alasan_panggilan',
    'Dijemput',
  ],
  [
    'bk',
    'bk_sesi',
    () =>
      planSession(user, { id: entry.id, siswa_id: '1', jenis_sesi: 'individu', jadwal: '2027-01-04T09:00' }),
    () =>
      planSession(user, { id: entry.id, siswa_id: '1', jenis_sesi: 'kelompok', jadwal: '2027-01-04T09:00' }),
    'jenis_sesi',
    'kelompok',
  ],
  ['guru', 'setoran_hafalan', () => recite('Lancar'), () => recite('Tidak Lancar'), 'nilai', 'Tidak Lancar'],
  [
    'guru',
    'catatan_siswa',
    () => addNote(user, '1', period, entry, { jenis: 'Catatan Umum', catatan: 'Rajin' }),
    () => addNote(user, '1', period, entry, { jenis: 'Catatan Umum', catatan: 'Tekun' }),
    'catatan',
    'Tekun',
  ],
  [
    'tu',
    'catatan_siswa',
    () => saveTracerStudy(user, ADI as ArchivedStudent, { ...alumnus, instansi: 'UI' }, entry),
    () => saveTracerStudy(user, ADI as ArchivedStudent, { ...alumnus, instansi: 'ITB' }, entry),
    'catatan',
    '[2027] Kuliah di ITB ',
  ],
  [
    'tu',
    'pegawai',
    () => addStaffMember('A', { ...NEW_MEMBER, nip_nik: '9', nama: 'Umar' }, entry.id),
    () => addStaffMember('A', { ...NEW_MEMBER, nip_nik: '9', nama: 'Umar Hakim' }, entry.id),
    'nama',
    'Umar Hakim',
  ],
  [
    'tu',
    'siswa',
    () => saveStudent('A', null, { nis: '9', nama: 'Edi', kelas: 'X-1' }, null, entry.id),
    () => saveStudent('A', null, { nis: '8', nama: 'Edi', kelas: 'X-1' }, null, entry.id),
    'nis',
    '8',
  ],
  [
    'akademik',
    'jadwal_master',
    () => addSlots(timetable, Number(numbered.id), [slot, { ...slot, jam_ke: 2 }]),
    () => addSlots(timetable, Number(numbered.id), [{ ...slot, ruang: 'Lab' }]),
    'ruang',
    'Lab',
  ],
  [
    'guru',
    'game_folders',
    () => bankSoalService.createFolder({ ...folder, name: 'Kuis' }),
    () => bankSoalService.createFolder({ ...folder, name: 'Kuis X' }),
    'name',
    'Kuis X',
  ],
  [
    'guru',
    'nilai',
    () => addGrade(user, ADI as OpenStudent, period, entry, { mapel: 'IPA', jenis: 'UH 1', skor: 70 }),
    () => addGrade(user, ADI as OpenStudent, period, entry, { mapel: 'IPA', jenis: 'UH 1', skor: 80 }),
    'skor',
    80,
  ],
  [
    'guru',
    'nilai',
    () => saveScores('A', { removed: [], added: [score(70)], changed: [] }, '-'),
    () => saveScores('A', { removed: [], added: [score(70)], changed: [] }, '-'),
    'skor',
    70,
  ],
  [
    'guru',
    'absensi',
    () => savePresensiRows(buildAttendanceRows([ADI], { 1: 'Hadir' }, lesson)),
    () => savePresensiRows(buildAttendanceRows([ADI], { 1: 'Sakit' }, lesson)),
    'status',
    'Sakit',
  ],
  [
    'guru',
    'absensi',
    () =>
      saveAttendance('A', {
        changed: [],
        added: [{ ...lesson, tanggal: day, nis: '1', nama: 'Adi', status: 'Izin' }],
      }),
    () =>
      saveAttendance('A', {
        changed: [],
        added: [{ ...lesson, tanggal: day, nis: '1', nama: 'Adi', status: 'Izin' }],
      }),
    'status',
    'Izin',
  ],
])('%s: an entry of %s', async (who, table, first, next, said, is) => {
  // Several cases share a table, and the check at the end expects exactly one row. The siswa case
  // clears the seeded pupil too, so nothing after it may count on his row.
  await school.db.pg.exec(`delete from ${table}`);
  client = await school.as(who);
  losesAnswer = true;
  // The sender sees a failure although the row may already be stored, which is the state the next
  // two sends start from.
  await expect(first()).rejects.toThrow();
  readMessage();
  // A correction's answer gets lost, too; what had arrived unchanged needs none.
  await next().catch(readMessage);
  losesAnswer = false;
  // This send gets its reply and has to succeed. In the cases where `first` and `next` are
  // identical, such as the score of 70, it must not add a second row.
  await next();
  // The cast to text lets one check serve numbers and words alike: 25 points come back as '25' and
  // are compared with String(25).
  const { rows } = await school.db.pg.query(`select ${said}::text as said from ${table}`);
  // The single element matters as much as its value. The timetable case first sends two slots and
  // then one in 'Lab', so the slot for hour 2 has to be gone.
  expect(rows).toEqual([{ said: String(is) }]);
});

test('a mark that was corrected without an answer, and a student let out, are nobody else’s doing', async () => {
  // The permit is read back with single(), which fails unless there is exactly one row, so what
  // earlier cases left behind goes first.
  await school.db.pg.exec(`delete from nilai; delete from izin_siswa;
    insert into nilai (id_sekolah, id, nis, mapel, jenis, skor) values ('A', 'n', '1', 'IPA', 'UH 1', 70);
    insert into izin_siswa (id_sekolah, id, nis, tanggal, status) values ('A', 'i', '1', '${dayKey(day)}', 'Disetujui Piket')`);
  client = await school.as('guru');
  // `before` is the mark the form was opened with. On the second call the stored mark may already
  // be 90 and no longer match 70, and that must not count as somebody else's change.
  const correct = () =>
    saveScores('A', { removed: [], added: [], changed: [{ id: 'n', skor: 90, before: 70 }] }, '-');
  losesAnswer = true;
  await expect(correct()).rejects.toThrow();
  losesAnswer = false;
  // There is no expect here: the test fails if this call rejects.
  await correct();
  client = await school.as('piket');
  // Read before the exit is recorded and never refreshed, so both scans start from the status
  // 'Disetujui Piket'.
  const shown = (await client.from('izin_siswa').select().single()).data as Permit;
  losesAnswer = true;
  await expect(recordScanExit(shown)).rejects.toThrow();
  losesAnswer = false;
  // The repeated scan has to report the pupil as out, although the permit it was given still shows
  // the earlier status.
  expect(await recordScanExit(shown)).toMatchObject({ status: 'Belum Kembali' });
});

test('a student’s number that was changed without an answer is changed again, or back', async () => {
  client = await school.as('tu');
  const id = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a05';
  await school.db.pg.exec(
    `insert into siswa (id_sekolah, id, nis, nama, kelas) values ('A', '${id}', '50', 'Gani', 'X-1')`,
  );
  // The record as the form opened it. It keeps number 50 through the saves of 51, 52 and 53,
  // whatever the database holds by then.
  const shown = { id_sekolah: 'A', id, nis: '50' } as StudentRecord;
  const save = (nis: string) => saveStudent('A', shown, { nis }, null);
  const stored = async () => (await school.db.pg.query(`select nis from siswa where id = '${id}'`)).rows;
  losesAnswer = true;
  await expect(save('51')).rejects.toThrow();
  await expect(save('52')).rejects.toThrow();
  losesAnswer = false;
  // The form still says 50 while the school may hold 51 or 52 from the unanswered saves. Those are
  // the form's own, so 53 has to go through.
  await save('53');
  expect(await stored()).toEqual([{ nis: '53' }]);
  losesAnswer = true;
  await expect(saveStudent('A', { ...shown, nis: '53' }, { nis: '54' }, null)).rejects.toThrow();
  losesAnswer = false;
  // The number sent equals the one shown, so it looks like no change at all. It still has to be
  // written, because the unanswered 54 may be stored.
  await saveStudent('A', { ...shown, nis: '53' }, { nis: '53' }, null);
  expect(await stored()).toEqual([{ nis: '53' }]);
  // The form still shows 50, but the school holds 53 and that save was answered. The difference
  // now counts as another person's change, and the save is refused.
  await expect(save('55')).rejects.toThrow('diubah oleh orang lain');
});

test('a student’s form that is opened again before it has been read leaves what was sent without an answer', async () => {
  client = await school.as('tu');
  const id = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a06';
  await school.db.pg.exec(
    `insert into siswa (id_sekolah, id, nis, nama, kelas, no_hp) values ('A', '${id}', '60', 'Hana', 'X-1', '0811')`,
  );
  const shown = { id_sekolah: 'A', id, nis: '60', no_hp: '0811', nama_ayah: null } as StudentRecord;
  losesAnswer = true;
  await expect(saveStudent('A', shown, { no_hp: '0812' }, null)).rejects.toThrow();
  // A second field is lost from the same outdated record, so two separate changes are waiting, the
  // phone number and the pupil's number.
  await expect(saveStudent('A', shown, { nis: '61' }, null)).rejects.toThrow();
  losesAnswer = false;
  // Sends the father's name alone. The old 60 and 0811 in `shown` must not be written back over
  // what was sent before.
  await saveStudent('A', shown, { nama_ayah: 'Joko' }, null);
  const stored = async () =>
    (await school.db.pg.query(`select nis, no_hp, nama_ayah from siswa where id = '${id}'`)).rows;
  expect(await stored()).toEqual([{ nis: '61', no_hp: '0812', nama_ayah: 'Joko' }]);
  // The transfer starts from the same outdated record, with its own three columns still empty.
  const leaving = { ...shown, tgl_mutasi: null, sekolah_tujuan: null, alasan_mutasi: null };
  await transferOut('A', leaving, {
    tgl_mutasi: '2027-01-04',
    sekolah_tujuan: 'SMA 2',
    alasan_mutasi: 'Pindah',
  });
  expect(await stored()).toEqual([{ nis: '61', no_hp: '0812', nama_ayah: 'Joko' }]);
  // Typed and set back in the same form, it is set back in the school.
  await saveStudent('A', shown, { nis: '60', no_hp: '0811' }, null);
  // The number and phone return to their opening values, while the father's name stays because
  // this form did not send it.
  expect(await stored()).toEqual([{ nis: '60', no_hp: '0811', nama_ayah: 'Joko' }]);
});

/** Saves a form twice without hearing anything, and once more as it was when it opened. */
async function saveAndSetBack(save: (name: string) => Promise<unknown>) {
  losesAnswer = true;
  await expect(save('Baru')).rejects.toThrow();
  await expect(save('Lain')).rejects.toThrow();
  losesAnswer = false;
  // 'Awal' is the name the record was created with, so the form matches what it opened with.
  // Skipping the save as unchanged would leave 'Lain' in the database.
  await save('Awal');
}

test('projects and packages are asked about by nobody, and end as their form does', async () => {
  // A question would reject with 'asked', but the two saves that are expected to fail would hide
  // that. The check that `fire` was never called is what catches it.
  const ask = vi.spyOn(dialogService, 'fire').mockRejectedValue(new Error('asked'));
  client = await school.as('akademik');
  const draft = {
    ...{
      nama_projek: 'Awal',
      tema: '',
      deskripsi: '',
      kelas_target: ['X-1'],
      target_elemen: {},
      target_ppra: [],
    },
  };
  const scope = { id_sekolah: 'A', ...period };
  await saveProject(scope, draft, null, entry.id);
  // The class list changes along with the name: X-2 comes with 'Baru' and X-3 with 'Lain'. Both
  // have to be gone again after 'Awal', which leaves X-1.
  const classes = { Baru: ['X-1', 'X-2'], Lain: ['X-1', 'X-3'], Awal: ['X-1'] };
  await saveAndSetBack(nama_projek =>
    saveProject(
      scope,
      { ...draft, nama_projek, kelas_target: classes[nama_projek as 'Awal'] },
      { ...draft, id: entry.id },
      entry.id,
    ),
  );
  expect((await school.db.pg.query('select nama_projek, kelas_target from p5_projek')).rows).toEqual([
    { nama_projek: 'Awal', kelas_target: ['X-1'] },
  ]);

  client = await school.as('guru');
  const owner = { id_sekolah: 'A', id_guru: 'guru' };
  const made = { ...owner, id: entry.id, folder_id: null, title: 'Awal', game_type: 'quiz', content: [] };
  await bankSoalService.addBankSoal(made);
  // Read back once and passed to all three saves, as a form does that stays open and hears
  // nothing.
  const before = await bankSoalService.getBankSoal(owner, entry.id);
  await saveAndSetBack(title => bankSoalService.changeBankSoal(before, { title, content: before.content }));
  expect((await school.db.pg.query('select title from game_bank_soal')).rows).toEqual([{ title: 'Awal' }]);
  expect(ask).not.toHaveBeenCalled();
  // Puts the real dialog back for the tests that follow.
  ask.mockRestore();
});

test('what was sent of a colleague without an answer stays when the old list pins him', async () => {
  client = await school.as('tu');
  const id = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a07';
  await school.db.pg.exec(
    `insert into pegawai (id_sekolah, id, nama, no_hp) values ('A', '${id}', 'Wati', '0811')`,
  );
  // The old list entry: it still has 0811 and is not refreshed after the phone number is sent.
  const shown = { id_sekolah: 'A', id, no_hp: '0811', is_pinned: false };
  losesAnswer = true;
  await expect(updateStaff(shown, { no_hp: '0812' })).rejects.toThrow();
  losesAnswer = false;
  // Pinning sends is_pinned alone, so the outdated 0811 in the list entry must not replace 0812.
  await updateStaff(shown, { is_pinned: true });
  const { rows } = await school.db.pg.query(`select no_hp, is_pinned from pegawai where id = '${id}'`);
  expect(rows).toEqual([{ no_hp: '0812', is_pinned: true }]);
});

test('a journal that another tab has found waiting here, and sent first, is saved', async () => {
  client = await school.as('guru');
  // The shared `user` has the username 'x', so it is replaced here by the account that is signed
  // in.
  const journal = newJournal({ ...user, username: 'guru' }, lesson, '[TOPIK] Pantun');
  await saveJournal(journal);
  // No answer is lost here. The same journal object arrives a second time, and the result has to
  // be 'online' and not an error about a journal that exists already.
  expect(await saveJournal(journal)).toBe('online');
});
