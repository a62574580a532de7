/*
 * Runs the exam, result and grade functions against a test backend, while the tests control the
 * device's connection, storage and queue. The usual path is to create an exam, go offline or lose
 * one request, scan sheets, reconnect, and then compare the database rows with what the device
 * lists. All tests share one backend and one signed-in teacher, which have to be ready before the
 * first of them. Between tests the queue, the local storage, the exams and the grades are emptied.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { entries } from '@/core/offline/__mocks__/deviceStore';
import { flushOfflineQueue } from '@/core/offline/flush';
import { refusalOf } from '@/core/offline/flushRules';
import { keepMarks, sendAgain } from '@/core/offline/queue';
import type { OfflineQueueItem } from '@/core/offline/queueStore';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { type AnswerSheetExam, scoredAnew, TEST_PARTICIPANT } from './exam';
import { planHandOver } from './handOver';
import {
  applyUjianPatch,
  createLjkUjian,
  deleteLjkUjian,
  type ExamDraft,
  type ResultDraft,
  saveLjkHasil,
  saveLjkUjian,
  syncHasilToNilai,
} from './mutations';
import { examMarks, fetchLjkHasilList, fetchLjkUjianList, storedBefore } from './queries';
import { resultsByNis } from './roster';

/**
 * Mock factories are moved above the imports, so what they refer to has to be hoisted as well. The
 * fields stay empty until the backend has started.
 */
const device = vi.hoisted(() => ({
  client: null as unknown,
  userId: '',
}));

vi.mock('@/core/backend/client', () => ({
  storedSession: () => ({ user: { id: device.userId } }),
  // A getter, because the client doesn't exist yet when the mock is set up; a plain property would
  // keep the null.
  get supabase() {
    return device.client;
  },
}));
vi.mock('@/core/app/stores', () => ({
  useOfflineStore: { getState: () => ({ setQueueCount: () => undefined }) },
}));
// Replaced by the module in the neighbouring __mocks__ folder, whose entries are imported above:
// the tests look straight into what the queue has stored.
vi.mock('@/core/offline/deviceStore');

/**
 * The stubbed navigator is this very object, so setting onLine takes effect at the next read.
 */
const online = { onLine: true };
const local = new Map<string, string>();
vi.stubGlobal('navigator', online);
// A write that is queued with a connection is sent by a timer: on a busy machine that came in between the steps of a test.
vi.useFakeTimers({ toFake: ['setTimeout'] });
vi.stubGlobal('localStorage', {
  // Null for a missing key, as a browser answers; an empty string stays one.
  getItem: (key: string) => local.get(key) ?? null,
  setItem: (key: string, value: string) => void local.set(key, value),
  removeItem: (key: string) => void local.delete(key),
});

let school: TestBackend;
/** Requests that never arrive, by method and table. */
let lost: string | null = null;

beforeAll(async () => {
  school = await startTestBackend();
  // A bare EventTarget takes listeners and dispatches events, and offers nothing else of a browser
  // window.
  vi.stubGlobal('window', new EventTarget());
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMP A');
    insert into akun (username, id_sekolah, role) values ('budi', 'A', 'guru');`);
  const client: Client = await school.as('budi');
  device.client = client;
  // The stored session has to name the same user as the one the client is signed in as.
  device.userId = (await client.auth.getSession()).data.session!.user.id;
  // The real answer is kept, since the replacement passes on every request but the lost one.
  const answer = school.backend.fetch;
  school.backend.fetch = async request => {
    // Method and last part of the path, without the query: "POST ljk_ujian".
    const name = `${request.method} ${new URL(request.url).pathname.split('/').pop()}`;
    // A TypeError is what fetch throws when the network fails, so this looks like a broken
    // connection and not like a refusal by the backend.
    if (name === lost) throw new TypeError('Failed to fetch');
    return answer(request);
  };
});
afterAll(() => school.close());
beforeEach(async () => {
  entries.clear();
  local.clear();
  online.onLine = true;
  lost = null;
  await school.db.pg.exec('delete from ljk_ujian; delete from nilai');
});

/**
 * Gives the stored items themselves, not copies: reconnect relies on that when it changes their
 * retry time.
 */
const queue = () => [...entries.values()].flat() as OfflineQueueItem[];

async function reconnect(): Promise<void> {
  online.onLine = true;
  lost = null;
  // An item that has failed before may be due only later; zero makes it due now.
  for (const item of queue()) item.nextRetryTimestamp = 0;
  await flushOfflineQueue();
}

const rowsOf = async (sql: string) => (await school.db.pg.query(sql)).rows;
/**
 * The casts give whole numbers to compare with; "masuk" tells whether the score counts as handed
 * over to the grades.
 */
const RESULTS = 'select nis, skor_akhir::int as skor, is_synced_nilai as masuk from ljk_hasil order by nis';
/**
 * Joined by student alone, so it fits only tests with a single exam: with two, each grade would be
 * paired with both results.
 */
const RESULTS_AND_GRADES = `select nis, skor::int, is_synced_nilai as masuk from nilai join ljk_hasil using (nis) order by nis`;
/**
 * Ends with its order, so that a test can append another column to sort by.
 */
const GRADES = 'select nis, skor::int, kelas, jenis from nilai order by nis';

/**
 * The base for all exams here; a test that needs something else spreads it and overrides single
 * fields.
 */
const draft: ExamDraft = {
  id_sekolah: 'A',
  judul: 'UH 1',
  pembuat_username: 'budi',
  kelas: 'X-1',
  mapel: 'IPA',
  jenis_evaluasi: 'UH',
  tahun_ajaran: '2026/2027',
  semester: 'Ganjil',
  nama_guru: 'Budi',
  jumlah_soal: 20,
  opsi_jawaban: 4,
  kunci_jawaban: { 1: 'A' },
  bobot_benar: 1,
  bobot_salah: 0,
  bobot_kosong: 0,
  skala_maksimal: 100,
  template_mode: 'tavinelo_qr',
  grid_config: null,
};

/**
 * The score is simply given: answers are empty and the counts zero whatever it is. A test that
 * scores anew has to bring its own answers.
 */
const result = (exam: AnswerSheetExam, nis: string, skor_akhir: number): ResultDraft => ({
  ujian_id: exam.id,
  id_sekolah: 'A',
  nis,
  nama_siswa: `Siswa ${nis}`,
  kelas: 'X-1',
  jawaban_siswa: {},
  jumlah_benar: 0,
  jumlah_salah: 0,
  jumlah_kosong: 0,
  skor_akhir,
  is_synced_nilai: false,
  metode_scan: 'auto_camera',
});

/**
 * Saves the sheet first, because the hand-over works on the stored row. Without "hands" the score
 * stays a mere result. If the hand-over is refused, the call rejects although the result has been
 * saved.
 */
async function scan(exam: AnswerSheetExam, nis: string, skor: number, hands = true) {
  const stored = await saveLjkHasil('budi', result(exam, nis, skor));
  if (hands) await syncHasilToNilai({ ujian: exam, hasilList: [stored], namaGuru: 'Budi' });
  return stored;
}

it('keeps an exam made without a connection, its corrections and grades, and stores all of them later', async () => {
  online.onLine = false;
  const exam = await createLjkUjian(draft);
  // The device gives the exam an id of its own, which the results refer to until the backend knows
  // the exam.
  expect(exam.id).toMatch(/^local-/);
  await scan(exam, '1', 70);
  // The same student again: 80 has to replace 70, in the result as well as in the grade.
  await scan(exam, '1', 80);
  await scan(exam, '2', 60, false);
  expect(await fetchLjkUjianList('A', 'budi')).toMatchObject([{ id: exam.id }]);

  // The exam itself fails at first: its results have to wait, since the backend would refuse them.
  online.onLine = true;
  lost = 'POST ljk_ujian';
  await flushOfflineQueue();
  const results = queue().filter(({ table }) => table === 'ljk_hasil');
  // Zero retries: the results weren't even tried while their exam was missing, so its failure
  // costs them no attempt.
  expect(results.map(({ retryCount }) => retryCount)).toEqual([0, 0, 0]);
  expect(await fetchLjkUjianList('A', 'budi')).toMatchObject([{ id: exam.id }]);
  // Three scans but two students, and the list shows one result for each.
  expect(await fetchLjkHasilList(exam.id, 'A', 'budi')).toHaveLength(2);

  await reconnect();
  expect(queue()).toEqual([]);
  expect(await rowsOf(RESULTS)).toEqual([
    { nis: '1', skor: 80, masuk: true },
    { nis: '2', skor: 60, masuk: false },
  ]);
  expect(await rowsOf(GRADES)).toEqual([{ nis: '1', skor: 80, kelas: 'X-1', jenis: 'UH' }]);
});

it('keeps the sheets of two exams that one class wrote in a room without a connection', async () => {
  const exams = [await createLjkUjian(draft), await createLjkUjian({ ...draft, jenis_evaluasi: 'UH 2' })];
  online.onLine = false;
  // The first exam gives 70 and the second 80, so a sheet filed under the wrong exam would show by
  // its mark.
  for (const [at, exam] of exams.entries()) for (const nis of ['1', '2']) await scan(exam, nis, 70 + 10 * at);
  await reconnect();
  expect(await rowsOf(RESULTS)).toHaveLength(4);
  expect(await rowsOf(`${GRADES}, jenis`)).toMatchObject([
    { nis: '1', skor: 70, jenis: 'UH' },
    { nis: '1', skor: 80, jenis: 'UH 2' },
    { nis: '2', skor: 70, jenis: 'UH' },
    { nis: '2', skor: 80, jenis: 'UH 2' },
  ]);
});

it.each([true, false])('sends only what was changed in an exam, with a connection: %j', async isOnline => {
  const seen = await createLjkUjian({
    ...draft,
    kunci_jawaban: { 1: 'A', 2: 'B' },
    grid_config: { columns: 2, targetClasses: ['X-1'] },
  });
  // The desk corrects the key and adds a class, while the phone still shows the exam as it was.
  await saveLjkUjian(seen, {
    ...seen,
    kunci_jawaban: { 1: 'C', 3: 'D' },
    grid_config: { columns: 2, targetClasses: ['X-1', 'X-2'] },
  });
  online.onLine = isOnline;
  await applyUjianPatch(seen, { template_mode: 'external_grid' });
  // Only the columns are named here; the classes in the same object have to survive.
  await applyUjianPatch(seen, { jumlah_soal: 40, grid_config: { columns: 4 } });
  // Template, number of questions and columns come from the phone, the key and the second class
  // from the desk. Sending the phone's whole exam would have undone the desk's changes.
  const after = {
    template_mode: 'external_grid',
    jumlah_soal: 40,
    judul: 'UH 1',
    kunci_jawaban: { 1: 'C', 3: 'D' },
    grid_config: { columns: 4, targetClasses: ['X-1', 'X-2'] },
  };
  // Not sent yet, and the application may be closed: the next start finds it on the device.
  expect(queue()).toHaveLength(2);
  expect(await fetchLjkUjianList('A', 'budi')).toMatchObject([after]);
  await reconnect();
  expect(queue()).toEqual([]);
  expect(await rowsOf('select * from ljk_ujian')).toMatchObject([after]);
});

it('says that a score is a grade only when it is one, and writes no second one for a correction', async () => {
  const exam = await createLjkUjian(draft);
  const { db } = school;
  // Refuses every new grade while results are still accepted, so that the hand-over fails halfway.
  await db.pg.exec(`create function tolak() returns trigger language plpgsql as $$ begin raise 'penuh'; end $$;
    create trigger tolak before insert on nilai for each row execute function tolak()`);
  await expect(scan(exam, '1', 70)).rejects.toMatchObject({ message: 'penuh' });
  // The database is shared with the tests that follow, so the trigger has to go.
  await db.pg.exec('drop trigger tolak on nilai');
  // The result is kept, but isn't marked as a grade, since none was written.
  expect(await rowsOf(RESULTS)).toEqual([{ nis: '1', skor: 70, masuk: false }]);
  expect(await fetchLjkHasilList(exam.id, 'A', 'budi')).toMatchObject([{ is_synced_nilai: false }]);

  await scan(exam, '1', 75);
  await scan(exam, '1', 90);
  expect(await rowsOf(RESULTS)).toEqual([{ nis: '1', skor: 90, masuk: true }]);
  // Two more scans, 75 and then 90, leave one row with the last score.
  expect(await rowsOf(GRADES)).toMatchObject([{ nis: '1', skor: 90 }]);
});

it('takes its marks along when its evaluation is corrected, but not onto others', async () => {
  const exam = await createLjkUjian({ ...draft, jenis_evaluasi: 'Kuis' });
  // The fourth student's sheet is saved but not handed over.
  for (const nis of ['1', '2', '3', '4']) await scan(exam, nis, 70, nis !== '4');
  // The second has a mark in the right evaluation, and the third one's may be that of another test.
  await school.db.pg.exec(`update nilai set skor = 80 where nis = '3';
    insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
      values ('A', '2', 'X-1', 'IPA', 'UH', 90, '2026/2027', 'Ganjil')`);
  // Given in small letters, yet the moved mark has to stand under "UH", as the second student's
  // other one does.
  await saveLjkUjian(exam, { ...exam, jenis_evaluasi: 'uh' });
  // Only the first mark moves. The second would collide with the 90 already there, and the third,
  // 80, no longer equals the score of 70, so both stay under the old name.
  expect(await rowsOf(`${GRADES}, skor`)).toMatchObject([
    { nis: '1', skor: 70, jenis: 'UH' },
    { nis: '2', skor: 70, jenis: 'Kuis' },
    { nis: '2', skor: 90, jenis: 'UH' },
    { nis: '3', skor: 80, jenis: 'Kuis' },
  ]);
  // A result counts as handed over only if its mark came along; the others have none of their own
  // in the new evaluation.
  expect((await rowsOf(RESULTS)).map(row => (row as { masuk: boolean }).masuk)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

it('scores anew what was scanned with another key, and says what that changes in the book of grades', async () => {
  const before = await createLjkUjian({
    ...draft,
    jumlah_soal: 4,
    kunci_jawaban: { 1: 'A', 2: 'B', 3: 'C', 4: 'D' },
  });
  // Three of four are right by the old key, hence 75. The corrected key has A for question 4,
  // which makes it 100.
  const answers = { 1: 'A', 2: 'B', 3: 'C', 4: 'A' };
  for (const nis of ['1', '2', '3']) {
    const stored = await saveLjkHasil('budi', { ...result(before, nis, 75), jawaban_siswa: answers });
    if (nis !== '3') await syncHasilToNilai({ ujian: before, hasilList: [stored], namaGuru: 'Budi' });
  }
  // The second student's mark was raised after an oral test.
  await school.db.pg.exec("update nilai set skor = 90 where nis = '2'");
  const exam = await saveLjkUjian(before, { ...before, kunci_jawaban: { 1: 'A', 2: 'B', 3: 'C', 4: 'A' } });

  // A function, because the same question is asked again after the hand-over.
  const plan = async () => {
    const stored = await fetchLjkHasilList(exam.id, 'A', 'budi');
    const marks = await queryClient.fetchQuery(examMarks(exam, ['1', '2', '3']));
    return planHandOver(scoredAnew(exam, stored), resultsByNis(stored), marks);
  };
  // The third student has no mark yet. The first one's 75 equals the old score, so it came from
  // the scan and may be corrected; the second one's 90 doesn't, so somebody else has set it.
  const { added, corrected, foreign } = await plan();
  expect(added).toMatchObject([{ nis: '3', skor_akhir: 100 }]);
  expect(corrected).toMatchObject([
    { mark: 75, result: { nis: '1', skor_akhir: 100, is_synced_nilai: false } },
  ]);
  expect(foreign).toMatchObject([{ mark: 90, result: { nis: '2', skor_akhir: 100 } }]);

  // "kept" holds results whose existing mark is to stay: they are stored with the new score and
  // count as handed over, but the grade isn't written.
  await syncHasilToNilai({
    ujian: exam,
    hasilList: [...added, corrected[0]!.result],
    kept: [foreign[0]!.result],
    namaGuru: 'Budi',
  });
  // The second student's result says 100 while the grade below stays 90.
  expect(await rowsOf(RESULTS)).toEqual(['1', '2', '3'].map(nis => ({ nis, skor: 100, masuk: true })));
  expect(await rowsOf('select nis, skor::int from nilai order by nis')).toEqual([
    { nis: '1', skor: 100 },
    { nis: '2', skor: 90 },
    { nis: '3', skor: 100 },
  ]);
  // A mark that somebody keeps is asked about again, but never replaced by itself.
  expect(await plan()).toMatchObject({ added: [], corrected: [], foreign: [{ mark: 90 }] });
});

it('knows before a sheet is saved what another device has stored since, and when nobody can know', async () => {
  const exam = await createLjkUjian(draft);
  const seen = () => storedBefore(exam, 'budi', '1', examMarks(exam, ['1']));
  // Known and empty is an answer too: the backend was asked and has neither result nor mark.
  expect(await seen()).toEqual({ isKnown: true, result: undefined, mark: undefined });
  // Taken before the scan and put back after it, so the device looks as if another one had scanned
  // the sheet.
  const copies = new Map(local);
  await scan(exam, '1', 70);
  // This device still shows the lists from before.
  local.clear();
  for (const [key, copy] of copies) local.set(key, copy);
  // Marks the cached lists as out of date, so that they are fetched again.
  await queryClient.invalidateQueries();
  expect(await seen()).toMatchObject({ isKnown: true, result: { nis: '1' }, mark: 70 });

  // An exam that is opened here for the first time, in a room without a connection.
  local.clear();
  // With the saved copies and the cache both gone, nothing is left to answer from offline.
  queryClient.clear();
  online.onLine = false;
  expect(await seen()).toMatchObject({ isKnown: false });
  await scan(exam, '2', 80);
  // One result of its own isn't the whole list.
  expect(await seen()).toMatchObject({ isKnown: false });
});

it('replaces without a connection only the marks that the sender knew', async () => {
  const before = await createLjkUjian(draft);
  const stored = await Promise.all(['1', '2', '3'].map(nis => saveLjkHasil('budi', result(before, nis, 60))));
  // Only the first two are handed over, so the sender knows a mark of 60 for each of them and none
  // for the third.
  await syncHasilToNilai({ ujian: before, hasilList: stored.slice(0, 2), namaGuru: 'Budi' });
  // Since then the second student's mark was corrected by hand, and the third has sat an oral test.
  await school.db.pg.exec(`
    update nilai set skor = 90 where nis = '2';
    insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
    values ('A', '3', 'X-1', 'Ilmu Pengetahuan Alam', 'uh', 85, '2026/2027', 'Ganjil')`);
  online.onLine = false;
  // Sheet by sheet, as a pile is scanned.
  for (const nis of ['1', '2', '3', '4']) await scan(before, nis, 70);
  // Offline no score counts as a grade yet, not even for students without a conflict.
  expect(await fetchLjkHasilList(before.id, 'A', 'budi')).toMatchObject(
    Array(4).fill({ is_synced_nilai: false }),
  );
  await reconnect();
  const marks = async () =>
    (await rowsOf(RESULTS_AND_GRADES)).map(row => Object.values(row as object).join(' '));
  // The first mark is still the 60 that the sender knew, and the fourth student has none, so both
  // get 70. The 90 and the 85 were unknown to the sender and stay, with their results not handed
  // over.
  expect(await marks()).toEqual(['1 70 true', '2 90 false', '3 85 false', '4 70 true']);

  // What was kept is there to be decided, once for the pile.
  const [undecided, ...others] = queue();
  expect(others).toEqual([]);
  // The message names the school's mark first and the scanned score in brackets, so the teacher
  // can decide.
  expect(refusalOf(undecided!)).toContain('Siswa 2 90 (LJK 70), Siswa 3 85 (LJK 70)');
  await reconnect();
  // Another flush decides nothing: the mark stays until somebody chooses.
  expect(await marks()).toContain('2 90 false');
  // Sending again by hand is the decision to replace, and it settles both students at once.
  expect(await sendAgain(undecided!.id)).toBe(true);
  expect(await marks()).toEqual(['1 70 true', '2 70 true', '3 70 true', '4 70 true']);
  expect(queue()).toEqual([]);
});

it.each(['in the queue', 'on the page'])(
  'leaves the school’s mark when its teacher says so %s',
  async place => {
    const exam = await createLjkUjian(draft);
    await school.db.pg.exec(`insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
    values ('A', '1', 'X-1', 'IPA', 'UH', 85, '2026/2027', 'Ganjil')`);
    online.onLine = false;
    const stored = await scan(exam, '1', 70);
    await reconnect();
    const [undecided] = queue();
    // Either way settles the matter: the waiting item disappears, the 85 stays, and the result
    // counts as handed over.
    if (place === 'in the queue') await keepMarks(undecided!.id);
    else await syncHasilToNilai({ ujian: exam, hasilList: [], kept: [stored], namaGuru: 'Budi' });
    expect(queue()).toEqual([]);
    expect(await rowsOf(RESULTS_AND_GRADES)).toEqual([{ nis: '1', skor: 85, masuk: true }]);
  },
);

it('keeps the sheet when the connection breaks while it is saved', async () => {
  const exam = await createLjkUjian(draft);
  // The device still believes it is online here, so the failure shows only in the request itself;
  // the save has to queue the sheet instead of rejecting.
  lost = 'POST ljk_hasil';
  await scan(exam, '1', 70, false);
  lost = null;
  // A newer form must not be overtaken by the older one that still waits.
  await scan(exam, '1', 85, false);
  await reconnect();
  expect(await rowsOf(RESULTS)).toEqual([{ nis: '1', skor: 85, masuk: false }]);
});

it('never makes a grade of a sheet that was only tried out', async () => {
  const exam = await createLjkUjian(draft);
  // Two signs of a trial, each enough by itself: the scan method, or the name of the test
  // participant.
  const tried = [
    { ...result(exam, '1', 80), metode_scan: 'omr_simulation' },
    { ...result(exam, '1001', 80), nama_siswa: TEST_PARTICIPANT },
  ];
  for (const each of tried) {
    const stored = await saveLjkHasil('budi', each);
    const reply = await syncHasilToNilai({ ujian: exam, hasilList: [stored], namaGuru: '' });
    // The sheet may be stored as a result, but the hand-over passes it by.
    expect(reply.syncedCount).toBe(0);
  }
  expect(await rowsOf(GRADES)).toEqual([]);
});

it('deletes an exam with its results, wherever they are', async () => {
  const exam = await createLjkUjian(draft);
  await scan(exam, '1', 70, false);
  online.onLine = false;
  // The backend holds this exam, so it can't be deleted offline, and the list has to keep showing
  // it.
  await expect(deleteLjkUjian(exam, 1)).rejects.toThrow();
  expect(await fetchLjkUjianList('A', 'budi')).toHaveLength(1);

  const made = await createLjkUjian(draft);
  await scan(made, '1', 70, false);
  // An exam that exists only on this device can go without a connection, and takes its waiting
  // items with it.
  await deleteLjkUjian(made, 1);
  expect(queue()).toEqual([]);
  expect(await fetchLjkUjianList('A', 'budi')).toMatchObject([{ id: exam.id }]);

  online.onLine = true;
  // The phone has scanned one since the desk read them.
  await expect(deleteLjkUjian(exam, 0)).rejects.toThrow('baru saja diubah');
  expect(await rowsOf(RESULTS)).toHaveLength(1);
  await deleteLjkUjian(exam, 1);
  expect(await rowsOf(RESULTS)).toEqual([]);
  expect(await fetchLjkUjianList('A', 'budi')).toEqual([]);
});
