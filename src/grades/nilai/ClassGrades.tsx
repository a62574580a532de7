import { Trash2, UsersRound } from 'lucide-react';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { RetryLine } from '@/ui/RetryLine';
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
  isTourOpen: boolean;
  onTour: () => void;
}

function NameState({ book }: { book: GradeBook }) {
  const existing = findSavedEvaluation(book.evaluations, book.typedName);
  if (!book.typedName.trim()) return <Badge>Belum Diisi</Badge>;
  return existing ? (
    <Badge tone="info">Sudah Ada ({existing.count} Siswa)</Badge>
  ) : (
    <Badge tone="good">Evaluasi Baru</Badge>
  );
}

/** One evaluation of a whole class: what it is at the left, the scores to fill in at the right. */
export function ClassGrades({ book, imports, care, isTourOpen, onTour }: ClassGradesProps) {
  const { scope, roll, existing, changed, isReadOnly } = book;
  const { summary } = imports;

  async function save() {
    if (await saveGradeGrid(book)) imports.close();
  }

  return (
    <div className="items-start gap-5 max-lg:space-y-4 lg:grid lg:grid-cols-[21.25rem_minmax(0,40rem)]">
      <div className="space-y-4 lg:sticky lg:top-4">
        <Card>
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
                  <b className="text-ink tabular-nums">{roll.data?.length ?? 0} Siswa</b>
                </>
              }
            />
            <div id="tour-nilai-col-evaluasi">
              <EvaluationName
                label="Informasi Evaluasi / Tugas"
                value={book.typedName}
                onChange={book.setTypedName}
                onDone={() => {
                  const moved = book.finishName();
                  if (moved) imports.follow(moved.from, moved.to);
                }}
                names={book.names}
                onPick={book.openEvaluation}
                hint={<NameState book={book} />}
              />
            </div>
          </div>
        </Card>
        <TemplatePanel book={book} imports={imports} isTourOpen={isTourOpen} onTour={onTour} />
      </div>

      <div className="min-w-0 space-y-4">
        {summary && <ImportCard book={book} imports={imports} summary={summary} onSave={() => void save()} />}
        {existing && !isReadOnly && (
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
        )}
        {book.saved.isError && (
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
