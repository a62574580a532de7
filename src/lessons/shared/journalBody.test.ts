/*
 * Pins down how a journal entry is stored as tagged text and read back, and how its day is found.
 * The first group sends texts through the parser and the builder, in both directions, so that a
 * change to one that the other does not follow shows up. The second covers date forms, the days on
 * which an entry can be edited, and entries whose stored day is one too early.
 */
import { describe, expect, test, vi } from 'vitest';
import { localDate } from '@/core/lib/dates';
import {
  buildMateriKegiatan,
  isJurnalEditable,
  journalAttendance,
  jurnalDateVariants,
  lessonDay,
  parseJurnalTanggal,
  parseMateriKegiatan,
} from './journalBody';

const empty = { topik: '', uraian: '', tindakLanjut: '', kehadiran: '', absensiDetail: '' };
/**
 * Holds a typed line break and each tag but the one for `tindakLanjut`, so it also shows that an
 * empty section leaves no tag behind.
 */
const ROLL_CALL =
  '[TOPIK] Sel\n[URAIAN] Mengamati\nbawang merah\n[KEHADIRAN] Hadir: 28, Sakit: 1, Izin: 0, Alpha: 1, Terlambat: 2\n[ABSENSI_DETAIL] Sakit: Ani. Alpha: Budi. Terlambat: Citra, Dedi.';

describe('the stored text', () => {
  test.each([
    ['nothing', null, empty],
    [
      'an old text without tags, kept as it is',
      ' Bab 1\n[catatan] ',
      { ...empty, uraian: ' Bab 1\n[catatan] ' },
    ],
    ['a closing line feed', '[TOPIK] Sel\n[URAIAN] Praktik\n', { ...empty, topik: 'Sel', uraian: 'Praktik' }],
    [
      'sections in another order',
      '[URAIAN] Praktik\n[TOPIK] Sel',
      { ...empty, topik: 'Sel', uraian: 'Praktik' },
    ],
    ['the first of a repeated tag', '[TOPIK] Sel\n[TOPIK] Gen', { ...empty, topik: 'Sel' }],
    [
      'a typed line that looks like a tag',
      '[URAIAN] A\n[Kelompok 1] B\nC\n[TOPIK] T',
      { ...empty, topik: 'T', uraian: 'A\n[Kelompok 1] B\nC' },
    ],
  ])('reads %s', (_, text, body) => expect(parseMateriKegiatan(text)).toEqual(body));

  // The first save puts a blank before each typed bracket at the start of a line. The second finds
  // no bracket right after a line feed and adds nothing, so the blanks do not pile up.
  test('keeps typed lines that begin with a bracket, however often it is saved', () => {
    const uraian = 'Diskusi:\n[Kelompok 1] Sel hewan\n[Kelompok 2] Sel tumbuhan';
    const first = parseMateriKegiatan(buildMateriKegiatan({ topik: 'Sel', uraian }));
    expect(first.uraian).toBe('Diskusi:\n [Kelompok 1] Sel hewan\n [Kelompok 2] Sel tumbuhan');
    expect(parseMateriKegiatan(buildMateriKegiatan(first))).toEqual(first);
  });

  test('loses nothing of an older entry when it is edited', () => {
    const older =
      '[URAIAN] Diskusi\n[Kelompok 1] Sel hewan\n[KEHADIRAN] Hadir: 3, Sakit: 0, Izin: 0, Alpha: 0';
    const body = parseMateriKegiatan(older);
    expect(body.uraian).toBe('Diskusi\n[Kelompok 1] Sel hewan');
    // A `tindakLanjut` of blanks is trimmed to nothing and gets no tag. The only difference from
    // the old text is the blank before "[Kelompok 1]".
    expect(buildMateriKegiatan({ ...body, tindakLanjut: ' ' })).toBe(older.replace('\n[Kel', '\n [Kel'));
  });

  test('comes back unchanged, the attendance word for word', () => {
    expect(buildMateriKegiatan(parseMateriKegiatan(ROLL_CALL))).toBe(ROLL_CALL);
  });

  test('tells the attendance as the roll call ended', () => {
    // Fajar has no mark and must be missing from both texts. Citra and Dedi are apart here to show
    // that names are gathered by status in the order of the roll.
    const marks = [
      ['Ani', 'Sakit'],
      ['Budi', 'Alpha'],
      ['Citra', 'Terlambat'],
      ['Eka', 'Hadir'],
      ['Fajar', null],
      ['Dedi', 'Terlambat'],
    ].map(([nama, status]) => ({ nama: nama!, status: status! }));
    expect(journalAttendance(marks)).toEqual({
      kehadiran: 'Hadir: 1, Sakit: 1, Izin: 0, Alpha: 1, Terlambat: 2',
      absensiDetail: 'Sakit: Ani. Alpha: Budi. Terlambat: Citra, Dedi.',
    });
    // "Terlambat" is named only when somebody was late, while the other four are given even at 0.
    expect(journalAttendance([{ nama: 'Eka', status: 'Hadir' }])).toEqual({
      kehadiran: 'Hadir: 1, Sakit: 0, Izin: 0, Alpha: 0',
      absensiDetail: '',
    });
  });
});

describe('the day', () => {
  // Months count from 0 in this constructor, so 4 is May.
  const may6 = new Date(2024, 4, 6);

  // A readable day wins over the moment of writing, and its time of day is dropped. 32 May rolls
  // over to 1 June instead of being refused, and "Senin" falls back to the moment of writing.
  test.each([
    ['2024-5-6', null, may6],
    ['06/05/2024', null, may6],
    ['6-5-2024', null, may6],
    ['2024-05-06 23:59', '2020-01-01', may6],
    ['32/05/2024', null, new Date(2024, 5, 1)],
    ['Senin', '2024-05-06T12:00:00Z', may6],
    ['', undefined, null],
  ])('of %j, written %j', (tanggal, createdAt, day) => {
    expect(parseJurnalTanggal(tanggal, createdAt)).toEqual(day);
  });

  // 29 April is exactly seven days before 6 May and still open; 28 April is eight days before and
  // closed. Tomorrow is closed too.
  test.each([
    ['2024-05-07', false],
    ['2024-05-06', true],
    ['2024-04-29', true],
    ['2024-04-28', false],
    ['Senin', false],
  ])('%s can be edited on 6 May: %s', (tanggal, editable) => {
    // Late in the evening on purpose: whole days count, not hours.
    const now = new Date(2024, 4, 6, 23, 30);
    expect(isJurnalEditable({ tanggal }, now)).toBe(editable);
    expect(isJurnalEditable({ tanggal, isPendingSync: true }, now)).toBe(false);
  });

  test('is looked up in every form in which a lesson may carry it', () => {
    const forms = ['2024-05-06', '06/05/2024', '6/5/2024'];
    // `sort` changes the fresh result, `toSorted` copies, so `forms` keeps its order while the
    // loop runs over it.
    for (const tanggal of forms) expect(jurnalDateVariants({ tanggal }).sort()).toEqual(forms.toSorted());
    expect(jurnalDateVariants({ tanggal: 'Senin' })).toEqual(['Senin']);
  });

  test.each([
    [
      'an older entry from before seven in the morning',
      '2024-05-10T06:30:00+07:00',
      '2024-05-09',
      '2024-05-10',
    ],
    ['a new one', '2024-05-10T06:30:00+07:00', '2024-05-10', '2024-05-10'],
    ['one of the late morning', '2024-05-10T10:30:00+07:00', '2024-05-10', '2024-05-10'],
  ])('%s belongs to its lesson', (_, written, tanggal, day) => {
    // The cases need a zone ahead of universal time: 06:30 in Jakarta is 23:30 of 9 May there. A
    // stored 9 May therefore moves to the 10th, while a stored 10 May differs from that day and
    // stays. At 10:30 both calendars say 10 May.
    vi.stubEnv('TZ', 'Asia/Jakarta');
    // The key takes the 13 digits of the moment in milliseconds; the 7 after them shows that
    // further digits are ignored.
    const found = lessonDay({ id_jurnal: `JRN_${Date.parse(written)}7`, tanggal });
    expect(found && localDate(found)).toBe(day);
    vi.unstubAllEnvs();
  });
});
