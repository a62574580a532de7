/*
 * Runs the real reads and writes against a test database to check that marks stay findable when a
 * subject goes by a short or a long name and when a class is renamed. One backend serves both
 * tests, through a mocked client module that hands out the client of budi. The second test counts
 * on marks that the first one saved, so it can't run alone or before it.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import type { AnswerSheetExam } from '@/exams/ljk/exam';
import { examMarks } from '@/exams/ljk/queries';
import { loadSavedEvaluations } from '@/grades/nilai/queries';
import { saveGradeRows } from '@/grades/shared/gradeRows';
import { startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { remedialScan } from '../evaluasi/queries';
import { savedLesson } from '../presensi/queries';
import { classRecap } from '../rekap/queries';
import { saveScores } from '../scoreEdits';

/**
 * Mock factories are lifted above the imports, so what they use must be lifted too. The client is
 * filled in by beforeAll.
 */
const device = vi.hoisted(() => ({ client: null as unknown }));
vi.mock('@/core/backend/client', () => ({
  // A getter looks the client up at each access; a plain property would keep the null it started
  // with.
  get supabase() {
    return device.client;
  },
  storedSession: () => null,
}));
vi.mock('@/core/app/stores', () => ({ useOfflineStore: { getState: () => ({}) } }));
vi.stubGlobal('navigator', { onLine: true });
vi.stubGlobal('localStorage', { getItem: () => null });

let school: TestBackend;
beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMP A');
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Ganjil');
    insert into akun (username, id_sekolah, role) values ('budi', 'A', 'guru');
    insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '1', 'Adi', 'VII-A'), ('A', '2', 'Ayu', 'VII-A');`);
  // Comes after the insert because budi's account is one of the rows.
  device.client = await school.as('budi');
});
afterAll(() => school.close());

const PERIOD = { tahun_ajaran: '2026/2027', semester: 'Ganjil' };
const mark = (nis: string, mapel: string, skor: number) => ({
  id_sekolah: 'A',
  nis,
  nama: nis,
  kelas: 'VII-A',
  mapel,
  jenis: 'UH 1',
  skor,
  tanggal: '1/8/2026',
  nama_guru: 'Budi',
  ...PERIOD,
});

it('finds and keeps the marks of a subject under each of its names', async () => {
  const [short, long] = ['PJOK', 'Pendidikan Jasmani, Olahraga, dan Kesehatan'];
  // The IPAS mark has the same student, class and kind; the reads below must leave its 50 out.
  await saveGradeRows([mark('1', short, 70), mark('1', 'IPAS', 50)]);
  const added = (skor: number) =>
    saveScores('A', { removed: [], changed: [], added: [mark('1', long, skor), mark('2', long, 80)] }, '');
  // Student 1 already has 70 under the short name, so 60 under the long one is refused. Both rows
  // go in one insert, so student 2 isn't added either.
  await expect(added(60)).rejects.toThrow('Nilai 1 sudah ada');
  // The same value again is no conflict, and now student 2 gets the 80.
  await added(70);
  // Must correct the one mark from 70 to 75, not add a second beside it.
  await saveGradeRows([mark('1', long, 75)]);

  for (const mapel of [short, long]) {
    const scope = { id_sekolah: 'A', kelas: 'VII-A', mapel, ...PERIOD };
    // The exam says uh 1 where the marks say UH 1, so examMarks has to match them regardless of
    // case.
    const exam = { id: mapel, jenis_evaluasi: 'uh 1', ...scope } as AnswerSheetExam;
    const [book, scan, recap, marks] = await Promise.all([
      queryClient.fetchQuery(loadSavedEvaluations(scope)),
      queryClient.fetchQuery(remedialScan(scope)),
      queryClient.fetchQuery(classRecap({ ...scope, allowed: null, since: null })),
      queryClient.fetchQuery(examMarks(exam, ['1', '2'])),
    ]);
    expect(book.map(({ rows }) => rows.map(({ skor }) => skor))).toEqual([[75, 80]]);
    expect(scan.grades.map(({ skor }) => skor)).toEqual([75, 80]);
    expect(recap.map(({ rataNilai }) => rataNilai)).toEqual([75, 80]);
    expect(marks).toEqual({ 1: 75, 2: 80 });
  }
});

it('keeps the marks and lessons of a class that gets another name', async () => {
  // A second kind with the same 75 leaves the average of student 1 at 75.
  await saveGradeRows([{ ...mark('1', 'PJOK', 75), jenis: 'Susulan' }]);
  // Attendance copies kelas from siswa, so it has to be inserted before the rename.
  await school.db.pg.exec(`
    insert into absensi (id_sekolah, nis, kelas, mapel, tanggal, status)
      select id_sekolah, nis, kelas, 'PJOK', '05/10/2026', 'Hadir' from siswa;
    update siswa set kelas = 'VII-1'; update layanan.riwayat_siswa set sejak = '2026-08-01'`);
  const scope = { id_sekolah: 'A', kelas: 'VII-1', mapel: 'PJOK', ...PERIOD };
  const recap = await queryClient.fetchQuery(classRecap({ ...scope, allowed: null, since: null }));
  expect(recap.map(({ rataNilai }) => rataNilai)).toEqual([75, 80]);
  // Two marks of UH 1 and the one of Susulan.
  expect((await queryClient.fetchQuery(remedialScan(scope))).grades).toHaveLength(3);
  const book = await queryClient.fetchQuery(loadSavedEvaluations(scope));
  expect(book.map(({ jenis, count, isForeign }) => [jenis, count, isForeign])).toEqual([
    ['Susulan', 1, undefined],
    ['UH 1', 2, undefined],
  ]);
  // One entry for each of the two students, found by the new class name and by the old.
  for (const kelas of ['VII-1', 'VII-A']) {
    const lesson = savedLesson({ ...scope, kelas, tanggal: '05/10/2026' });
    expect(await queryClient.fetchQuery(lesson), kelas).toHaveLength(2);
  }
});
