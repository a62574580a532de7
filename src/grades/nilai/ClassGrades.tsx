/*
 * Draws the screen on which one evaluation of a class is named, filled in or imported, and saved.
 * The scores aren't held here: `book` carries the scope, the roll and the unsaved changes,
 * `imports` the opened workbook, and `care` the deletion, and the parts below work on these same
 * objects. The blocks about the evaluation are built once and then placed in a fold on phones or
 * in a column of their own elsewhere. The save button under the grid and the one for the sheet in
 * sight run the same function.
 */
import { Trash2, UsersRound } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Disclosure } from '@/ui/Disclosure';
import { EmptyState } from '@/ui/EmptyState';
import { isUnread } from '@/ui/isUnread';
import { RetryLine } from '@/ui/RetryLine';
import { useIsPhone } from '@/ui/useMediaQuery';
import { EvaluationName } from './EvaluationName';
import { ImportCard } from './ImportCard';
import { ScoreGrid } from './ScoreGrid';
import { findSavedEvaluation } from './savedEvaluations';
import { saveGradeGrid } from './saveGrid';
import { TemplatePanel } from './TemplatePanel';
import type { EvaluationCare } from './useEvaluationCare';
import type { GradeBook } from './useGradeBook';
import type { GradeImport } from './useGradeImport';

interface ClassGradesProps {
  book: GradeBook;
  imports: GradeImport;
  care: EvaluationCare;
  /** On phones the period and the pass mark fold away with the rest. */
  terms: ReactNode;
  /**
   * Holds the fold on phones open whatever the user toggled, since the evaluation field, which
   * carries a tour id, sits inside it.
   */
  isTourOpen: boolean;
  onTour: () => void;
}

function NameState({ book }: { book: GradeBook }) {
  // Looks up the name as typed, not `book.jenis`, so the badge can already tell of a saved
  // evaluation while the field is being edited.
  const existing = findSavedEvaluation(book.evaluations, book.typedName);
  // Spaces alone count as no name, and that is settled before the result of the lookup matters.
  if (!book.typedName.trim()) return <Badge>Belum Diisi</Badge>;
  return existing ? (
    <Badge tone="info">Sudah Ada ({existing.count} Siswa)</Badge>
  ) : (
    <Badge tone="good">Evaluasi Baru</Badge>
  );
}

/** One evaluation of a whole class: what it is at the left, the scores to fill in at the right. */
export function ClassGrades({ book, imports, care, terms, isTourOpen, onTour }: ClassGradesProps) {
  const { scope, roll, existing, changed, isReadOnly } = book;
  // Set while a workbook is open. It brings in the import card and also turns the lower save
  // button quiet: with 3 unsaved scores and no import that button is primary, with an import the
  // card has the primary one.
  const { summary } = imports;
  const isPhone = useIsPhone();
  // Holds the class the fold was opened for instead of a yes or no. Opened in 7A, the value no
  // longer equals the scope once 7B is chosen, so the fold closes without an effect. Back in 7A it
  // is open again, unless it was toggled or a name was picked meanwhile. The initial null matches
  // no class, so the fold starts closed.
  const [openFor, setOpenFor] = useState<string | null>(null);

  async function save() {
    // The import is closed only after the save reports success. Otherwise the card keeps its
    // summary and the user can press again.
    if (await saveGradeGrid(book)) imports.close();
  }

  // These blocks are elements, not components declared inside this one: such a component would be
  // a new type at each render, and React would mount the name field afresh and lose its focus.
  const about = (
    <div className="space-y-4">
      <CustomDropdown
        label="Mata Pelajaran"
        placeholder="-- Pilih Mapel --"
        options={book.lessons.map(({ mapel }) => mapel)}
        value={scope.mapel}
        onChange={book.setMapel}
        hint={
          <>
            Target Kelas <b className="text-ink">{scope.kelas || '-'}</b> · Populasi{' '}
            <b className="text-ink tabular-nums">{roll.data?.length ?? '–'} Siswa</b>
          </>
        }
      />
      <div id="tour-nilai-col-evaluasi">
        <EvaluationName
          label="Informasi Evaluasi / Tugas"
          value={book.typedName}
          onChange={book.setTypedName}
          onDone={() => {
            // Gives a result only when finishing the name has moved the work from one evaluation
            // to another. The opened workbook is then told both names; without that, it would
            // still go by the old one.
            const moved = book.finishName();
            if (moved) imports.follow(moved.from, moved.to);
          }}
          names={book.names}
          onPick={name => {
            // If the field had focus, clicking a name blurs it first, so `finishName` has already
            // run on the text typed so far when this opens the picked evaluation.
            book.openEvaluation(name);
            setOpenFor(null);
          }}
          hint={<NameState book={book} />}
        />
      </div>
    </div>
  );
  const template = <TemplatePanel book={book} imports={imports} isTourOpen={isTourOpen} onTour={onTour} />;
  // Draws nothing without a saved evaluation or when the book is read-only. It is kept apart from
  // the other blocks because its place differs: inside the fold on phones, above the grid
  // elsewhere.
  const stored = existing && !isReadOnly && (
    <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-1.5 text-muted text-sm">
      <p className="flex-1 basis-64">
        Evaluasi "{existing.jenis}" sudah tersimpan di database untuk {existing.count} siswa.
      </p>
      <Button
        size="sm"
        variant="ghost"
        icon={Trash2}
        disabled={care.isBusy}
        onClick={() => void care.deleteSavedEvaluation(existing)}
        className="hover:text-trouble"
      >
        Hapus Evaluasi Ini
      </Button>
    </div>
  );

  // Two switches shape the layout: `isPhone` decides where the blocks are placed, the `lg` classes
  // whether there are two columns. A screen that is neither a phone nor `lg` wide gets the
  // unfolded blocks stacked above the scores. A failed read of the saved scores adds a retry line
  // but leaves the grid in place, and the save bar needs at least one student on the roll.
  return (
    <div className="items-start gap-5 max-lg:space-y-4 lg:grid lg:grid-cols-[21.25rem_minmax(0,40rem)]">
      {isPhone ? (
        <Disclosure
          title={book.jenis || 'Evaluasi belum diisi'}
          note={
            <span className="block truncate text-xs">
              {scope.mapel} · {scope.semester} {scope.tahun_ajaran}
            </span>
          }
          // Another class folds it, and so does an evaluation in use: what comes next are the scores.
          open={isTourOpen || openFor === scope.kelas}
          onToggle={open => setOpenFor(open ? scope.kelas : null)}
        >
          <div className="space-y-4">
            {terms}
            {about}
            {stored}
            {template}
          </div>
        </Disclosure>
      ) : (
        <div className="space-y-4 lg:sticky lg:top-4">
          <Card>{about}</Card>
          {template}
        </div>
      )}

      <div className="min-w-0 space-y-4">
        {summary && <ImportCard book={book} imports={imports} summary={summary} onSave={() => void save()} />}
        {!isPhone && stored}
        {(book.saved.isError || isUnread(book.saved)) && (
          <RetryLine
            text="Nilai tersimpan belum bisa dimuat."
            busy={book.saved.isFetching}
            onRetry={() => void book.saved.refetch()}
          />
        )}
        <Card flush>
          {scope.kelas ? (
            <AsyncView
              query={roll}
              errorTitle="Daftar siswa belum bisa dimuat"
              empty={
                <EmptyState icon={UsersRound} title="Data Kosong" text="Belum ada siswa di kelas ini." />
              }
            >
              {students => <ScoreGrid book={book} students={students} />}
            </AsyncView>
          ) : (
            <EmptyState
              icon={UsersRound}
              title="Data Kosong"
              text="Belum ada kelas untuk mata pelajaran ini."
            />
          )}
        </Card>
        {!!roll.data?.length && (
          <ActionBar>
            <div id="tour-nilai-btn-save">
              <p className="truncate bg-page pb-1.5 text-center text-muted text-xs">
                {changed.size > 0 && <b>{changed.size} belum disimpan · </b>}
                {scope.kelas} · {scope.mapel} · {book.jenis || '-'}
              </p>
              <Button
                variant={changed.size > 0 && !summary ? 'primary' : 'quiet'}
                size="lg"
                wide
                busy={book.saver.isSaving}
                onClick={() => void save()}
              >
                Simpan Permanen
              </Button>
            </div>
          </ActionBar>
        )}
      </div>
    </div>
  );
}
