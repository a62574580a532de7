/*
 * Takes a filled roll to a stored lesson: a dialog sums up the marks and asks for consent, the
 * marks become rows, the rows are written, and after that the notices go out and a closing message
 * appears. `confirmAndSavePresensi` drives the sequence and hands the same rows to saving and
 * reporting. Saving yields either a result or null, and null ends the run before `onSaved`, the
 * log entry and the notices. Whether the result is marked offline decides if notices are sent at
 * all and which message closes the run.
 */
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import type { AttendanceStatus } from '@/core/lib/attendance';
import { dayKey, formatWeekday, parseDay } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { Notice } from '@/ui/Notice';
import { type AttendanceRow, buildAttendanceRows, type Lesson } from './attendanceRows';
import type { Marks, Student } from './marks';
import { AnswerLost, type SaveResult, savePresensiRows, sendPresensiNotices } from './mutations';

/**
 * Statuses whose students the summary lists by name, in display order. Hadir is left out because
 * it appears only as a count. The second entry is the wording on screen, so 'Terlambat' reads
 * 'Telat'.
 */
const NAMED: [status: AttendanceStatus, label: string][] = [
  ['Sakit', 'Sakit'],
  ['Izin', 'Izin'],
  ['Alpha', 'Alpha'],
  ['Terlambat', 'Telat'],
];

interface Presensi {
  lesson: Lesson;
  roll: readonly Student[];
  marks: Marks;
  /** The rows are safe; what follows only tells others about them. */
  onSaved: () => void;
}

function SaveSummary({ lesson, roll, marks }: Omit<Presensi, 'onSaved'>) {
  // Without an argument this compares with undefined and so finds the students who have no entry
  // in `marks`. With 30 on the roll and 28 marked, `namesWith()` gives two names and the warning
  // below speaks of 2.
  const namesWith = (status?: AttendanceStatus) =>
    roll.filter(({ nis }) => marks[nis] === status).map(({ nama }) => nama);
  const missing = namesWith().length;
  return (
    <>
      <p>
        Periksa kembali rincian untuk kelas <b className="whitespace-nowrap text-ink">{lesson.kelas}</b>{' '}
        sebelum menyimpan. Dicatat untuk{' '}
        <b className="whitespace-nowrap text-ink">{formatWeekday(parseDay(dayKey(lesson.tanggal)!))}</b>.
      </p>
      <dl className="mt-4 space-y-2 text-left">
        <div className="flex justify-between gap-3 px-3">
          <dt>Mapel:</dt>
          <dd className="text-right font-semibold text-ink">{lesson.mapel}</dd>
        </div>
        <div className="flex justify-between gap-3 rounded-control bg-good-soft px-3 py-2 text-good">
          <dt>Total Hadir:</dt>
          <dd className="font-semibold tabular-nums">{namesWith('Hadir').length} Siswa</dd>
        </div>
        {NAMED.map(([status, label]) => {
          const names = namesWith(status);
          return (
            names.length > 0 && (
              <div key={status} className="px-3">
                <dt className="font-semibold text-ink">
                  {label} ({names.length}):
                </dt>
                <dd>{names.join(', ')}</dd>
              </div>
            )
          );
        })}
      </dl>
      {missing > 0 && (
        <Notice tone="attention" title="Perhatian!" className="mt-4 text-left">
          Ada {missing} siswa yang belum diisi presensinya. Status mereka tidak akan tersimpan.
        </Notice>
      )}
    </>
  );
}

/** Resolves to whether the teacher wants to try again. */
async function reportFailure(error: unknown): Promise<boolean> {
  const message = messageOf(error);
  const { isConfirmed } = await dialogService.fire(
    error instanceof Error && error.message.includes('pending_notifications')
      ? {
          icon: 'error',
          title: 'Kendala Skema Notifikasi',
          text: 'Terdapat kendala tabel pending_notifications pada database. Silakan jalankan migrasi 021 di Supabase SQL Editor.',
        }
      : {
          icon: 'error',
          title: 'Error',
          text: message || 'Gagal menyimpan presensi',
          ...(error instanceof AnswerLost && {
            confirmButtonText: 'Coba Lagi',
            showCancelButton: true,
            cancelButtonText: 'Nanti',
          }),
        },
  );
  // The plain error dialogs can be confirmed too, so confirmation alone does not mean another try.
  // Only a lost answer offers the retry button and leads to a repeat.
  return isConfirmed && error instanceof AnswerLost;
}

/** Null when the rows could not be saved and the teacher has left it at that. */
async function saveWithRetry(rows: AttendanceRow[]): Promise<SaveResult | null> {
  dialogService.loading('Menyimpan Presensi...');
  try {
    return await savePresensiRows(rows);
  } catch (error) {
    // A retry calls this function again with the same rows, which also brings the loading dialog
    // back. There is no cap on the attempts: the teacher ends them by declining.
    return (await reportFailure(error)) ? saveWithRetry(rows) : null;
  }
}

const NOTICES_PATIENCE_MS = 10_000;
const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));

async function onPresensiSaved(saved: SaveResult, rows: AttendanceRow[], unmarked: number): Promise<void> {
  // Needs at least one row, which the caller's length check provides. All rows belong to one
  // lesson, so the first can speak for class and subject.
  const { kelas, mapel } = rows[0]!;
  void logActivity(
    'CREATE',
    'Presensi Kelas',
    `Menyimpan presensi kelas ${kelas} (${rows.length} siswa, Mapel: ${mapel})${saved.offline ? ' [Offline]' : ''}`,
  );
  if (!saved.offline) {
    // On a weak connection the notices go on by themselves: the lesson has begun.
    const notices = sendPresensiNotices(saved.rows, saved, unmarked);
    // The race ends the waiting, not the sending: if the notices take 14 seconds, the message
    // appears after 10 and the sending carries on behind it.
    await Promise.race([notices, pause(NOTICES_PATIENCE_MS)]);
  }
  await dialogService.fire({
    ...(saved.offline
      ? {
          icon: 'info',
          title: 'Tersimpan Offline',
          text: 'Anda sedang offline. Presensi masuk ke antrean.',
        }
      : { icon: 'success', title: 'Selesai!', text: 'Presensi berhasil disimpan ke server.' }),
    showConfirmButton: false,
    timer: 3500,
  });
}

/** Asks, saves and reports. True once the lesson is saved, here or on the server, and its message has closed. */
export async function confirmAndSavePresensi({ lesson, roll, marks, onSaved }: Presensi): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'info',
    title: 'Konfirmasi Presensi',
    html: <SaveSummary lesson={lesson} roll={roll} marks={marks} />,
    confirmButtonText: 'Ya, Simpan',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Declining gives an empty list, so a cancelled dialog and a roll that yields no rows leave by
  // the same exit, without any save.
  const rows = isConfirmed ? buildAttendanceRows(roll, marks, lesson) : [];
  const saved = rows.length > 0 && (await saveWithRetry(rows));
  if (!saved) return false;
  // Comes before the notices and the closing message, so the caller learns of the save without
  // waiting for either.
  onSaved();
  // The difference is the number of students left without a row: 30 on the roll and 28 rows give
  // 2.
  await onPresensiSaved(saved, rows, roll.length - rows.length);
  return true;
}
