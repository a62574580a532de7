/*
 * Shows a class's scores as an editable grid with one column per evaluation and a running average.
 * Columns and a lookup by student and label are both derived from the same rows, while typed
 * scores wait in a map of pending edits that is laid over them for display. Saving sorts the edits
 * into removed, changed and added scores, asks about removals, stores everything in one call and
 * rereads the rows. Only after that reread are the edits settled. Renaming and deleting whole
 * columns is left to `useColumnCare`, which shares the same reload.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { localDate } from '@/core/lib/dates';
import { getActiveSemester } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CountField } from '@/ui/CountField';
import { IconButton } from '@/ui/IconButton';
import { Matrix, type MatrixCell, type MatrixColumn, type MatrixEdit } from '@/ui/Matrix';
import { showDecimals } from '@/ui/numbers';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { cellKey, emptyKey, filledCells, usePendingEdits } from '../pendingEdits';
import { confirmRemoval, keepScore, reportUnsaved, type ScoreEdit, saveScores } from '../scoreEdits';
import {
  type GradeColumn,
  gradeBook,
  gradeChanges,
  gradeColumns,
  gradeRowAverage,
  shownScore,
} from './gradeColumns';
import { MatrixPanel } from './MatrixPanel';
import { nameColumns } from './nameColumns';
import type { RecapScope } from './queries';
import type { RecapExports } from './recapExports';
import { ALL, type ClassRecapRow } from './recapRows';
import { type ColumnCare, useColumnCare } from './useColumnCare';

interface GradeMatrixProps {
  open: boolean;
  onClose: () => void;
  teacher: SessionUser;
  scope: RecapScope;
  periode: string | null;
  rows: readonly ClassRecapRow[];
  kkm: number;
  onKkm: (kkm: number) => void;
  isReadOnly: boolean;
  exports: RecapExports;
  /**
   * Must resolve with the fresh rows where it can: after a failed save they decide which pending
   * edits give way.
   */
  reload: () => Promise<{ data?: readonly ClassRecapRow[] }>;
}

/**
 * Key of the average column. `showCell` tests for it before it looks for a score, as the column
 * has no entry in the lookup.
 */
const AVERAGE = 'rata';

/**
 * `care` is null for read-only use, which leaves the head without its buttons. While one column
 * operation is running, the buttons of all heads are disabled.
 */
function ColumnHead({ column, care }: { column: GradeColumn; care: ColumnCare | null }) {
  const { label, mapel, jenis } = column;
  return (
    <span className="group/head block">
      {mapel && <span className="line-clamp-2 font-normal">{mapel}</span>}
      <span className="line-clamp-2 text-ink">{jenis}</span>
      {care && (
        <span className="-mr-1 flex justify-end opacity-40 transition-opacity focus-within:opacity-100 group-hover/head:opacity-100">
          <IconButton
            icon={Pencil}
            size="sm"
            label={`Ubah nama evaluasi ${label}`}
            disabled={care.isBusy}
            onClick={() => void care.renameEvaluationColumn(column)}
            className="size-6! [&_svg]:size-3.5"
          />
          <IconButton
            icon={Trash2}
            size="sm"
            variant="danger"
            label={`Hapus seluruh nilai evaluasi ${label}`}
            disabled={care.isBusy}
            onClick={() => void care.deleteEvaluationColumn(column)}
            className="size-6! [&_svg]:size-3.5"
          />
        </span>
      )}
    </span>
  );
}

/** A class's scores, one column for each evaluation: to find the holes and fill them. */
export function GradeMatrix({
  open,
  onClose,
  teacher,
  scope,
  periode,
  rows,
  kkm,
  onKkm,
  isReadOnly,
  exports,
  reload,
}: GradeMatrixProps) {
  // Edits are kept apart by teacher and scope, so scores typed for one class or subject do not
  // show up in another.
  const { edits, put, settle } = usePendingEdits<ScoreEdit>(
    JSON.stringify(['nilai', teacher.username, scope]),
    true,
  );
  const [isSaving, setSaving] = useState(false);
  const isNarrow = useMediaQuery('(width < 48rem)');
  const grades = useMemo(() => gradeColumns(rows), [rows]);
  const book = useMemo(() => gradeBook(rows), [rows]);
  // Without a pass mark 0 is used, so that no score from 0 upwards is coloured as trouble.
  const passMark = kkm ?? 0;

  const care = useColumnCare({
    scope,
    periode,
    columns: grades,
    reload,
    // Scores typed into empty cells of that column have no evaluation to belong to any more, so
    // null is put for every student under its label.
    onGone: label => put(rows.map(({ nis }) => [emptyKey(nis, label), null])),
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: new columns would draw every row again
  const columns = useMemo(
    (): MatrixColumn<ClassRecapRow>[] => [
      ...nameColumns(rows),
      ...grades.map(column => ({
        key: column.label,
        title: <ColumnHead column={column} care={isReadOnly ? null : care} />,
        name: column.label,
        width: 88,
        phoneWidth: 84,
        kind: 'number' as const,
      })),
      { key: AVERAGE, title: 'Rata Rata', width: 72, held: 'right', numeric: true },
    ],
    [rows, grades, isReadOnly, care.isBusy],
  );

  function showCell(row: ClassRecapRow, { key }: MatrixColumn<ClassRecapRow>): MatrixCell | string | null {
    if (key === 'nis') return row.nis;
    if (key === 'nama') return row.nama;
    if (key === AVERAGE) {
      // The pending edits are included, so the average follows the typing before anything is
      // saved.
      const average = gradeRowAverage(row.nis, grades, book, edits);
      // Null means that there is nothing to average, which must stay distinct from a true average
      // of 0.
      if (average === null) return '-';
      // The colour is decided on the unrounded average: with a pass mark of 75, 74.96 counts as
      // trouble however it is displayed.
      return { value: showDecimals(average), tone: average < passMark ? 'trouble' : 'strong' };
    }
    // A student without any score may be missing from the lookup, hence the optional step.
    const stored = book.get(row.nis)?.get(key);
    const cell = cellKey(edits, stored, row.nis, key);
    const value = shownScore(stored, cell, edits);
    // The pass mark itself passes: at 75, a 75 is good and a 74 is trouble. An empty cell gets no
    // colour.
    const tone = value === null ? undefined : value < passMark ? 'trouble' : 'good';
    const edit = edits.get(cell);
    // No edit leaves the cell unmarked, '' marks a stored score as removed, and anything else is a
    // change. The strict comparison matters for a typed 0, which is a change and not a removal.
    return { value, tone, mark: edit === undefined ? undefined : edit === '' ? 'removed' : 'changed' };
  }

  function write(typed: MatrixEdit<ClassRecapRow>[]) {
    put(
      typed.map(({ row, column, number }) => {
        const stored = book.get(row.nis)?.get(column.key);
        const cell = cellKey(edits, stored, row.nis, column.key);
        // Clearing a stored score gives '', which later counts as a removal; clearing a cell that
        // has none gives null, as there is nothing to remove.
        const emptied = stored?.id === cell ? '' : null;
        // Compared with null and not by truthiness, so a typed 0 is kept as a score.
        return [cell, number === null ? emptied : keepScore(number)];
      }),
    );
  }

  async function saveGradeEdits() {
    const { removed, changed, added } = gradeChanges(rows, grades, edits);
    if (removed.length + changed.length + added.length === 0) {
      void dialogService.fire('Info', 'Tidak ada perubahan nilai.', 'info');
      return;
    }
    // Unlike in the attendance matrix, emptied cells are really deleted here, so consent comes
    // before anything is sent. Declining leaves the edits pending.
    if (!(await confirmRemoval(removed.length, 'Ya, Simpan & Hapus'))) return;
    const { id_sekolah, kelas, tahun_ajaran, semester } = scope;
    // Shared by all added scores. Their date is the day of saving, and all semesters in view
    // become the active one, as a score needs a single semester.
    const entry = {
      id_sekolah,
      kelas,
      tahun_ajaran,
      tanggal: localDate(),
      nama_guru: teacher.nama || 'Guru Mapel',
      semester: semester === ALL ? getActiveSemester(teacher) : semester,
    };
    setSaving(true);
    try {
      await saveScores(
        id_sekolah,
        {
          removed,
          changed,
          added: added.map(({ nis, nama, skor, column: { mapel, jenis } }) => ({
            ...entry,
            nis,
            nama,
            skor,
            mapel,
            jenis,
          })),
        },
        `Menghapus ${removed.length} sel nilai kosong pada Matriks Nilai kelas ${kelas}`,
      );
      dialogService.toast('Tersimpan!', 'success', 'Perubahan nilai berhasil disimpan secara permanen.');
      // The reread has to finish before the edits are settled: until `rows` holds the new scores,
      // the edits are what keeps the typed values on screen. The other way round, the old scores
      // would show in between.
      await reload();
      settle(edits);
    } catch (error) {
      // The reread is not awaited, so the grid is released at once. The cells filled by now are
      // handed to `put` only if `reportUnsaved` returned true and the reread brought data;
      // otherwise the edits stay for another try.
      const isTaken = reportUnsaved(error, 'Gagal menyimpan perubahan.');
      // Part of it may be stored. On a dead line reading again would take as long as the save has.
      void reload().then(({ data }) => isTaken && data && put(filledCells(gradeBook(data))));
    } finally {
      // Runs after success and failure alike; the early exits above come before the flag is set
      // and need no reset.
      setSaving(false);
    }
  }

  return (
    <MatrixPanel
      open={open}
      onClose={onClose}
      title="Matriks Nilai Interaktif"
      note={
        <>
          Kelas {scope.kelas} • Mapel: {scope.mapel} • Edit & Koreksi Langsung
          {isNarrow && (
            <span className="block text-xs">
              Sangat disarankan membuka fitur ini di layar lebar (Laptop/PC) untuk kenyamanan optimal.
            </span>
          )}
        </>
      }
      choice={
        <div className="flex items-center gap-2 font-medium text-muted text-sm">
          KKM
          <CountField
            aria-label="KKM"
            min={0}
            max={100}
            value={kkm}
            onChange={onKkm}
            // What is wrong with it hangs below, where it moves neither the field nor the table.
            className="relative w-16 [&>p]:absolute [&>p]:z-10 [&>p]:mt-1 [&>p]:whitespace-nowrap [&>p]:rounded-control [&>p]:bg-card [&>p]:px-2 [&>p]:py-1 [&>p]:shadow-panel"
          />
        </div>
      }
      onExcel={exports.gradeWorkbook}
      onPdf={exports.gradePrint}
      save={
        isReadOnly
          ? undefined
          : { isEdited: edits.size > 0, isBusy: isSaving, run: () => void saveGradeEdits() }
      }
    >
      <Matrix
        label="Matriks Nilai"
        rows={rows}
        rowKey={({ nis }) => nis}
        rowName={({ nama, nis }) => nama ?? nis}
        columns={columns}
        cell={showCell}
        onEdit={isReadOnly ? undefined : write}
        className="h-full"
      />
    </MatrixPanel>
  );
}
