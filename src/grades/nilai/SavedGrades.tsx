/*
 * Lists the evaluations already saved for the chosen class and subject, and offers to edit,
 * inspect, rename or delete them. The list comes from the grade book, while renaming and deleting
 * are left to the care object, whose busy flag locks the buttons of all cards at once. Which card
 * is unfolded is known by evaluation name in the list itself, so a rename has to be reported back
 * up. Editing leaves this view through a callback from the page.
 */
import { Compass, FolderOpen, PencilLine, TextCursorInput, Trash2, UsersRound } from 'lucide-react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { showNumber } from '@/ui/numbers';
import { RowActions } from '@/ui/RowActions';
import { SkeletonCard } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import type { SavedEvaluation } from './savedEvaluations';
import type { EvaluationCare } from './useEvaluationCare';
import type { GradeBook } from './useGradeBook';

interface EvaluationCardProps {
  book: GradeBook;
  care: EvaluationCare;
  evaluation: SavedEvaluation;
  isOpen: boolean;
  onToggle: () => void;
  onEdit: () => void;
  /**
   * Called with the new name after a rename went through, so that the list can keep the card
   * unfolded under it.
   */
  onRenamed: (jenis: string) => void;
}

/**
 * The card keeps no state of its own: whether it is open comes from the list, and its rows and
 * figures come ready-made with the evaluation. It shows its actions as buttons in the heading on a
 * wide screen, and in a row of their own on a phone.
 */
function EvaluationCard({
  book,
  care,
  evaluation,
  isOpen,
  onToggle,
  onEdit,
  onRenamed,
}: EvaluationCardProps) {
  const { jenis, rows, count, avg, lastDate } = evaluation;
  const isPhone = useIsPhone();

  async function rename() {
    // An empty result means that no rename took place, and then the list is told nothing.
    const renamed = await care.renameSavedEvaluation(evaluation);
    if (renamed) onRenamed(renamed);
  }

  // One list serves both layouts, so an action added here appears on phone and desktop alike. In a
  // read-only book only the first two remain, as they change nothing that is stored. The others
  // are disabled while any care task runs, so that a second one cannot be started from here
  // meanwhile.
  const actions = [
    { label: 'Edit Nilai', icon: PencilLine, onClick: onEdit },
    { label: 'Lihat Siswa', icon: UsersRound, onClick: onToggle },
    ...(book.isReadOnly
      ? []
      : [
          { label: 'Ubah Nama', icon: TextCursorInput, disabled: care.isBusy, onClick: () => void rename() },
          {
            label: 'Hapus',
            icon: Trash2,
            danger: true,
            disabled: care.isBusy,
            onClick: () => void care.deleteSavedEvaluation(evaluation),
          },
        ]),
  ];

  // A missing date is filtered out of the summary together with its separator, so the line then
  // begins with the number of students. In the unfolded list a score equal to the pass mark counts
  // as passed: with a mark of 75, a 74 is red and a 75 is green. A null score gets no colour and
  // shows a dash.
  return (
    <Card flush>
      <div className="flex items-center gap-3 px-4 py-3">
        <div className="min-w-0 flex-1">
          <h3 className="truncate text-base">{jenis}</h3>
          <p className="text-muted text-sm tabular-nums">
            {[lastDate, `${count} siswa`, `Rata-rata: ${showNumber(avg)}`].filter(Boolean).join(' · ')}
          </p>
        </div>
        {!isPhone &&
          actions.map(({ label, icon, danger, ...action }) => (
            <Button
              key={label}
              {...action}
              size="sm"
              icon={icon}
              variant="ghost"
              className={cx('-ml-2', danger && 'hover:text-trouble')}
            >
              {label}
            </Button>
          ))}
      </div>
      {isPhone && <RowActions labelled actions={actions} />}
      {isOpen && (
        <ul className="divide-y divide-line border-line border-t">
          {rows.map(row => (
            <li key={row.id} className="flex min-h-control items-center gap-3 px-4 py-1">
              <span className="min-w-0 flex-1 text-sm leading-tight">
                <span className="block truncate font-medium">{row.nama}</span>
                <span className="text-muted text-xs">NIS: {row.nis}</span>
              </span>
              <span
                className={cx(
                  'font-semibold text-sm tabular-nums',
                  row.skor !== null && (row.skor < book.kkm ? 'text-trouble' : 'text-good'),
                )}
              >
                {showNumber(row.skor) || '-'}
              </span>
              {!book.isReadOnly && (
                <IconButton
                  icon={Trash2}
                  label={`Hapus nilai ${row.nama}`}
                  size="sm"
                  variant="danger"
                  disabled={care.isBusy}
                  onClick={() => void care.deleteSingleGrade(row, jenis)}
                />
              )}
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}

interface SavedGradesProps {
  book: GradeBook;
  care: EvaluationCare;
  /**
   * Receives the evaluation's name, which also serves as its key in the list; names must therefore
   * be unique within it.
   */
  onEdit: (jenis: string) => void;
  onTour: () => void;
}

/** The evaluations that a class has scores of, to be put right, renamed or deleted. */
export function SavedGrades({ book, care, onEdit, onTour }: SavedGradesProps) {
  const { kelas, mapel, tahun_ajaran, semester } = book.scope;
  // One name, not a set: unfolding a card folds the one that was open. If "UH 1" is open and
  // becomes "UH 2", this must change as well, because the card is found by name and would
  // otherwise fold up after the rename.
  const [openName, setOpenName] = useState<string | null>(null);
  // Used twice below: when the query brought no evaluations, and when no class is chosen at all,
  // in which case a dash stands for the class.
  const empty = (
    <Card>
      <EmptyState
        icon={FolderOpen}
        title="Belum ada evaluasi tersimpan"
        text={`Nilai yang sudah disimpan di mapel ${mapel} kelas ${kelas || '-'} akan tampil di sini.`}
      />
    </Card>
  );
  // Without a class the saved query is not looked at, so neither a skeleton nor an error can
  // appear for it. The id on the outer element is what the feature tour points at.
  return (
    <div id="tour-nilai-kelola-panel" className="max-w-3xl space-y-4">
      <div className="flex items-end gap-2">
        <CustomDropdown
          label="Mata Pelajaran"
          placeholder="-- Pilih Mapel --"
          options={book.lessons.map(lesson => lesson.mapel)}
          value={mapel}
          onChange={book.setMapel}
          className="flex-1 sm:max-w-72"
        />
        <Button variant="ghost" icon={Compass} title="Lihat Panduan Kelola & Upload Nilai" onClick={onTour}>
          Panduan
        </Button>
      </div>
      <p className="text-muted text-sm">
        Kelola evaluasi tersimpan kelas {kelas || '-'} ({tahun_ajaran} • {semester}).
      </p>
      {kelas ? (
        <AsyncView
          query={book.saved}
          isEmpty={() => book.evaluations.length === 0}
          loading={['a', 'b', 'c'].map(key => <SkeletonCard key={key} />)}
          errorTitle="Evaluasi tersimpan belum bisa dimuat"
          empty={empty}
        >
          {() =>
            book.evaluations.map(evaluation => (
              <EvaluationCard
                key={evaluation.jenis}
                book={book}
                care={care}
                evaluation={evaluation}
                isOpen={openName === evaluation.jenis}
                onToggle={() => setOpenName(openName === evaluation.jenis ? null : evaluation.jenis)}
                onEdit={() => onEdit(evaluation.jenis)}
                onRenamed={jenis => openName === evaluation.jenis && setOpenName(jenis)}
              />
            ))
          }
        </AsyncView>
      ) : (
        empty
      )}
    </div>
  );
}
