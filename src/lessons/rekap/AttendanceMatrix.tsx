/*
 * Shows one month of a class as an editable grid of attendance letters and saves the corrections.
 * Stored lessons come from a query per scope and month, while typed letters wait in a separate map
 * of pending edits. Cells and totals are worked out from both, so unsaved letters show and count
 * at once. Saving splits the edits into added and changed marks, sends them together and then
 * settles them. Student, day and pending edits must be looked up with the same keys throughout, or
 * an edit would not meet its lesson.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { ATTENDANCE_TONES } from '@/core/lib/attendance';
import { localDate } from '@/core/lib/dates';
import { getActiveSemester } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ErrorState } from '@/ui/ErrorState';
import { isUnread } from '@/ui/isUnread';
import { Matrix, type MatrixCell, type MatrixColumn, type MatrixEdit } from '@/ui/Matrix';
import { MonthField } from '@/ui/MonthField';
import { SkeletonList } from '@/ui/Skeleton';
import { cellKey, usePendingEdits } from '../pendingEdits';
import { reportUnsaved } from '../scoreEdits';
import { LetterLegend } from './LetterLegend';
import { MatrixPanel } from './MatrixPanel';
import {
  attendanceRowTotals,
  dayIn,
  daysOfMonth,
  isSunday,
  LETTER_WORDS,
  type Letter,
  type LetterEdit,
  lessonOn,
  lessonsByDay,
  letterChanges,
  shownLetter,
} from './monthGrid';
import { saveAttendance } from './mutations';
import { nameColumns } from './nameColumns';
import { loadMatrixAttendance, type RecapScope } from './queries';
import type { RecapExports } from './recapExports';
import { ALL, type ClassRecapRow } from './recapRows';

interface AttendanceMatrixProps {
  open: boolean;
  onClose: () => void;
  teacher: SessionUser;
  scope: RecapScope;
  /** Of the class; the first takes new marks while all subjects are in view. */
  subjects: readonly string[];
  rows: readonly ClassRecapRow[];
  isReadOnly: boolean;
  exports: RecapExports;
}

/** Also the order in which Space goes through them. */
const KEYS = ['H', 'T', 'I', 'S', 'A'] as const satisfies readonly Letter[];
/**
 * Prefix for the keys of the summary columns, so 'total H' is the count of H. The trailing space
 * belongs to it: `showCell` cuts off the whole prefix to get the letter back.
 */
const TOTAL = 'total ';

const toneOf = (letter: LetterEdit) => {
  const tone = letter && ATTENDANCE_TONES[LETTER_WORDS[letter]];
  // The usual stays quiet.
  return !tone || tone === 'good' ? undefined : tone;
};

/**
 * Each column is keyed by what `dayIn` gives, not by the bare day number. `days` holds the same
 * values, so cells, totals and saved changes all find a lesson under one key.
 */
const dayColumns = (bulan: string): MatrixColumn<ClassRecapRow>[] =>
  daysOfMonth(bulan).map(day => ({
    key: dayIn(bulan, day),
    title: String(day),
    width: 27,
    phoneWidth: 36,
    kind: 'letter',
    letters: KEYS,
    group: `Tanggal (${bulan})`,
    sunken: isSunday(dayIn(bulan, day)),
  }));

/** One month of a class, one letter a day: to put right a day that was marked wrongly. */
export function AttendanceMatrix({
  open,
  onClose,
  teacher,
  scope,
  subjects,
  rows,
  isReadOnly,
  exports,
}: AttendanceMatrixProps) {
  // Keeps the year and month of the local date: 2024-03-15 gives 2024-03.
  const [bulan, setBulan] = useState(() => localDate().slice(0, 7));
  // Nothing is fetched while the panel is closed; each month chosen has its own query.
  const month = useQuery({ ...loadMatrixAttendance(scope, bulan), enabled: open });
  // The key names teacher, scope and month, so edits typed for March do not turn up in April.
  // `since` is blanked because a change in it alone must not part the teacher from edits already
  // typed.
  const { edits, put, settle } = usePendingEdits<LetterEdit>(
    JSON.stringify(['absensi', teacher.username, { ...scope, since: null }, bulan]),
    true,
  );
  const [isSaving, setSaving] = useState(false);
  const lessons = useMemo(() => lessonsByDay(month.data ?? []), [month.data]);
  const days = useMemo(() => daysOfMonth(bulan).map(day => dayIn(bulan, day)), [bulan]);
  // Depends on the rows and the month but not on the edits: the letters reach the grid through
  // `showCell`, so typing does not rebuild the columns.
  const columns = useMemo(
    (): MatrixColumn<ClassRecapRow>[] => [
      ...nameColumns(rows),
      ...dayColumns(bulan),
      ...KEYS.map(letter => ({
        key: TOTAL + letter,
        title: letter,
        width: 30,
        held: 'right' as const,
        group: 'Rekap Total',
      })),
    ],
    [rows, bulan],
  );

  function showCell(
    { nis, nama }: ClassRecapRow,
    { key }: MatrixColumn<ClassRecapRow>,
  ): MatrixCell | string | null {
    if (key === 'nis') return nis;
    if (key === 'nama') return nama;
    if (key.startsWith(TOTAL)) {
      const letter = key.slice(TOTAL.length) as Letter;
      // `totals` is declared further down, which works because the cells are drawn only after this
      // component's body has run. It has an entry for each row, even for a student without a
      // single lesson, so the lookup finds one.
      const count = totals.get(nis)![letter];
      return { value: String(count), tone: count === 0 ? 'faint' : 'strong' };
    }
    const stored = lessonOn(lessons, nis, key);
    const cell = cellKey(edits, stored, nis, key);
    const letter = shownLetter(stored, cell, edits);
    return { value: letter, tone: toneOf(letter), mark: edits.has(cell) ? 'changed' : undefined };
  }
  // The edits are among the inputs, so the totals are counted anew with each typed letter instead
  // of waiting for the save.
  const totals = useMemo(
    () => new Map(rows.map(({ nis }) => [nis, attendanceRowTotals(nis, days, lessons, edits)])),
    [rows, days, lessons, edits],
  );

  function write(typed: MatrixEdit<ClassRecapRow>[]) {
    put(
      typed.map(({ row: { nis }, column, text }) => {
        const stored = lessonOn(lessons, nis, column.key);
        const cell = cellKey(edits, stored, nis, column.key);
        // Three outcomes: a typed 'S' is kept as 'S'; clearing a cell whose key is the id of a
        // stored lesson gives '', an emptied mark; clearing a cell without a stored lesson gives
        // null, as there is nothing to empty.
        return [cell, (text as LetterEdit) || (stored?.id === cell ? '' : null)];
      }),
    );
  }

  async function saveAttendanceEdits() {
    // Emptied cells are counted but not sent, and the teacher is told that they stay as they were.
    // With three cells emptied and nothing else typed, the run ends at the info dialog and the
    // edits remain pending.
    const { added, changed, emptied } = letterChanges(rows, days, lessons, edits);
    const unchanged = emptied > 0 ? ` ${emptied} sel yang dikosongkan tetap seperti semula.` : '';
    if (added.length + changed.length === 0) {
      void dialogService.fire('Info', `Tidak ada perubahan absensi.${unchanged}`, 'info');
      return;
    }
    const { id_sekolah, kelas, tahun_ajaran, semester, mapel } = scope;
    // What a new mark needs besides student, day and letter. With all subjects in view there is no
    // single one to record under, so the first of the class is taken, or null if it has none. All
    // semesters likewise become the active one.
    const lesson = {
      id_sekolah,
      kelas,
      tahun_ajaran,
      mapel: mapel === ALL ? (subjects[0] ?? null) : mapel,
      semester: semester === ALL ? getActiveSemester(teacher) : semester,
    };
    setSaving(true);
    try {
      // The mark is spread last, so its own fields win over the shared ones.
      await saveAttendance(id_sekolah, { changed, added: added.map(mark => ({ ...lesson, ...mark })) });
      // These are the edits this save was built from, since the function holds on to the map of
      // the render it was called in.
      settle(edits);
      dialogService.toast(
        'Tersimpan!',
        unchanged ? 'info' : 'success',
        `Perubahan absensi berhasil disimpan secara permanen.${unchanged}`,
      );
    } catch (error) {
      // Only when `reportUnsaved` returns true is the month read again; null is then put for the
      // cells that hold a lesson by now. If there is no data, the empty default puts nothing.
      if (reportUnsaved(error, 'Gagal menyimpan perubahan absensi.'))
        void month
          .refetch()
          .then(({ data = [] }) => put(Array.from(lessonsByDay(data).keys(), cell => [cell, null])));
    } finally {
      setSaving(false);
    }
  }

  return (
    <MatrixPanel
      open={open}
      onClose={onClose}
      title="Matriks Absensi Interaktif"
      note={
        <>
          Kelas {scope.kelas} • Mapel: {scope.mapel}
          {scope.mapel === ALL && ' • Sel: pelajaran pertama hari itu'}
          <LetterLegend />
        </>
      }
      choice={
        <div className="flex items-center gap-2 font-medium text-muted text-sm max-md:w-full">
          Bulan
          <MonthField
            aria-label="Bulan"
            value={bulan}
            onChange={setBulan}
            className="max-md:flex-1 md:w-44"
          />
        </div>
      }
      onExcel={() => exports.monthWorkbook(bulan, month.data)}
      onPdf={() => exports.monthPrint(bulan, month.data)}
      save={
        isReadOnly
          ? undefined
          : { isEdited: edits.size > 0, isBusy: isSaving, run: () => void saveAttendanceEdits() }
      }
    >
      {month.data ? (
        <Matrix
          label="Matriks Absensi"
          rows={rows}
          rowKey={({ nis }) => nis}
          rowName={({ nama, nis }) => nama ?? nis}
          columns={columns}
          cell={showCell}
          onEdit={isReadOnly ? undefined : write}
          startAt={localDate()}
          className="h-full"
        />
      ) : isUnread(month) ? (
        <ErrorState
          title="Absensi bulan ini belum bisa dimuat"
          busy={month.isFetching}
          onRetry={() => void month.refetch()}
        />
      ) : (
        <div className="p-4">
          <SkeletonList rows={10} />
        </div>
      )}
    </MatrixPanel>
  );
}
