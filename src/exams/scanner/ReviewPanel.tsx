/*
 * Lays one read sheet before the teacher to be checked, corrected and saved. The marks aren't
 * stored: they are worked out from the review's answers and the exam at each render, so a
 * correction that comes back in the review changes rows, counts and score together. Corrections
 * and the choice of student go out through the scanner, the way of looking goes up through onLook,
 * and the panel itself remembers only which rows were just tapped. The footer stands apart and
 * takes its review from the scanner, where there may be none.
 */
import { RotateCw } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { Notice } from '@/ui/Notice';
import { showNumber } from '@/ui/numbers';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { scoreAnswers } from '../engine/score';
import type { AnswerMap, OptionLetter } from '../engine/types';
import { scanMethodLabel } from '../ljk/exam';
import { AnswerRow } from './AnswerRow';
import { Reread } from './Reread';
import { doubtAbout, type Review } from './review';
import type { Scanner } from './useScanner';
import type { ScanQueue } from './useScanQueue';
import type { ScanSettings } from './useScanSettings';

/** How long a row that was put right stays: the next one must not slide under the thumb. */
const FOLD_MS = 1000;

type AnswerFilter = 'all' | 'issues';

/** How the teacher likes to look at sheets: it stands for the whole pile. */
export interface ReviewLook {
  /**
   * With 'issues' only the rows that aren't correct are listed, blank ones included.
   */
  filter: AnswerFilter;
  isPreviewShown: boolean;
  /**
   * Counts only while the picture is shown, but is kept when it is closed: opened again, it has
   * the same size as before.
   */
  isPreviewLarge: boolean;
}

export const FIRST_LOOK: ReviewLook = { filter: 'all', isPreviewShown: true, isPreviewLarge: false };

interface ReviewPanelProps {
  review: Review;
  scanner: Scanner;
  settings: ScanSettings;
  queue: ScanQueue;
  look: ReviewLook;
  /**
   * Takes the whole look, not a part of it: who changes one field must spread the others along.
   */
  onLook: (look: ReviewLook) => void;
}

/** One read sheet: whose it is, what it scores, and every answer to be put right with a tap. */
export function ReviewPanel({ review, scanner, settings, queue, look, onLook }: ReviewPanelProps) {
  const { reading, answers, student, method, preview } = review;
  const { workingUjian, optionCount } = settings;
  const { details, benar, salah, kosong, skorAkhir } = scoreAnswers(answers, workingUjian);
  const { filter } = look;
  // Questions tapped within the last moment. Each change makes a new Set, because React wouldn't
  // notice one that was altered in place.
  const [touched, setTouched] = useState<ReadonlySet<number>>(new Set());
  // Each tap makes a new Set, so the running timer is cleared and the wait starts afresh for all
  // touched rows: taps at 0 and 600 ms both let go at 1600 ms.
  useEffect(() => {
    // Without this stop the empty Set that the timer puts in would start the next timer, and the
    // panel would render again every second for nothing.
    if (touched.size === 0) return;
    const timer = setTimeout(() => setTouched(new Set()), FOLD_MS);
    return () => clearTimeout(timer);
  }, [touched]);
  // Under 'issues' a row that a tap has just made right would vanish at once; being in touched
  // holds it until the timer empties the Set.
  const shown = details.filter(
    ({ isCorrect, questionNumber }) => filter === 'all' || !isCorrect || touched.has(questionNumber),
  );
  const doubt = doubtAbout(review);
  // A sheet without a code, or whose code names no exam, isn't foreign. Without the first test its
  // undefined id would differ from the exam's and raise the warning.
  const isForeign = Boolean(reading.qrPayload?.ujianId) && reading.qrPayload?.ujianId !== workingUjian.id;

  // Taken out of the scanner so that press depends on this function alone and stays the same while
  // other parts of the scanner change.
  const { correct } = scanner;
  const press = useCallback(
    (question: number, letter: OptionLetter) => {
      correct(question, letter);
      // Builds on the latest Set instead of the one from this render: two quick taps are both
      // kept, and press needn't change with touched.
      setTouched(before => new Set(before).add(question));
    },
    [correct],
  );

  return (
    // What is tapped while the sheet is on its way would be lost.
    <div className="mx-auto max-w-5xl animate-fade space-y-3 px-4 pb-4" inert={scanner.isSaving}>
      <section>
        <p className="text-muted text-xs">Siswa Terpindai</p>
        <StudentChoice review={review} scanner={scanner} queue={queue} />
        <div className="mt-1 flex items-end gap-4">
          <p className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 pb-1 text-muted text-sm tabular-nums">
            NIS {student?.nis ?? '—'}
            {method === 'omr_simulation' ? (
              <Badge tone="attention">{scanMethodLabel(method)}</Badge>
            ) : (
              <span className="text-xs">{scanMethodLabel(method)}</span>
            )}
          </p>
          <p className="pb-1 text-muted text-sm tabular-nums">
            {benar}B / {salah}S / {kosong}K
          </p>
          <p className="flex items-baseline gap-2 text-muted text-xs">
            Skor
            <b id="ljk-review-score" className="font-semibold text-2xl text-ink tabular-nums">
              {showNumber(skorAkhir)}
            </b>
          </p>
        </div>
      </section>
      {isForeign && (
        <div id="ljk-qr-mismatch-warning">
          <Notice tone="attention">
            Peringatan: QR lembar ini berasal dari paket ujian lain. Pastikan tidak salah kunci jawaban
            sebelum menyimpan.
          </Notice>
        </div>
      )}
      {doubt && <Notice tone="attention">{doubt}</Notice>}
      {review.hasImage && <Reread review={review} scanner={scanner} settings={settings} />}
      <div className={cx('grid items-start gap-4', preview && 'md:grid-cols-12')}>
        {preview && <Preview preview={preview} scanner={scanner} look={look} onLook={onLook} />}
        <section className={cx('min-w-0', preview && 'md:col-span-7')}>
          <div className="sticky top-0 z-sticky flex flex-wrap items-center gap-x-3 gap-y-1 bg-card py-1">
            <SegmentedControl<AnswerFilter>
              label="Jawaban yang ditampilkan"
              options={[
                { value: 'all', label: `Semua (${details.length})` },
                { value: 'issues', label: `Salah / Kosong (${salah + kosong})` },
              ]}
              value={filter}
              onChange={next => onLook({ ...look, filter: next })}
            />
            <span className="text-muted text-xs max-sm:hidden">Ketuk bulatan untuk koreksi manual</span>
          </div>
          <ul
            className={cx(
              'grid gap-x-4',
              preview
                ? optionCount < 5 && 'lg:grid-cols-2'
                : optionCount < 5
                  ? 'sm:grid-cols-2 lg:grid-cols-3'
                  : 'md:grid-cols-2',
            )}
          >
            {shown.map(detail => (
              <AnswerRow
                key={detail.questionNumber}
                number={detail.questionNumber}
                selected={detail.selected}
                keyAnswer={detail.keyAnswer}
                isCorrect={detail.isCorrect}
                optionCount={optionCount}
                onPress={press}
              />
            ))}
          </ul>
        </section>
      </div>
    </div>
  );
}

/**
 * With fewer than two students there is nothing to choose, and the name stands as plain text. A
 * sheet without a student gets the dropdown even then, so that it can still be given a name.
 */
function StudentChoice({ review, scanner, queue }: Pick<ReviewPanelProps, 'review' | 'scanner' | 'queue'>) {
  const { student } = review;
  const { queueStudents } = queue;
  if (queueStudents.length < 2 && student) return <h3 className="text-lg">{student.nama}</h3>;
  // The sheet may belong to somebody outside the queue's present list. That student is then put in
  // front without a number, so that the dropdown can show the name it holds.
  const isListed = queueStudents.some(({ nis }) => nis === student?.nis);
  const listed = queueStudents.map((each, at) => ({
    value: each.nis,
    label: `#${at + 1} ${each.nama} (${each.kelas})`,
  }));
  return (
    <CustomDropdown
      aria-label="Pilih siswa untuk hasil scan ini"
      className="[&_button]:font-semibold [&_button]:text-lg"
      placeholder="Pilih nama siswa…"
      options={
        student && !isListed
          ? [{ value: student.nis, label: `${student.nama} (${student.kelas})` }, ...listed]
          : listed
      }
      value={student?.nis ?? null}
      onChange={nis => {
        const chosen = queueStudents.find(each => each.nis === nis);
        // The extra option in front isn't among the queue's students, so picking it ends here and
        // changes nothing.
        if (!chosen) return;
        // Both must hear of it: the queue moves its target to this student, and the scanner puts
        // the name to the sheet. With one call alone the two could point at different students.
        queue.choose(nis);
        scanner.nameStudent(chosen);
      }}
    />
  );
}

interface PreviewProps extends Pick<ReviewPanelProps, 'scanner' | 'look' | 'onLook'> {
  preview: string;
}

/**
 * The large picture keeps its natural size and scrolls inside a box of limited height; the small
 * one is fitted whole into its place. Closing takes away the picture and the size button but
 * leaves the header, from which it can be opened again. The turn button calls the same readAgain
 * as the settings panel, with true for the quarter turn.
 */
function Preview({ preview, scanner, look, onLook }: PreviewProps) {
  const { isPreviewShown: isShown, isPreviewLarge: isLarge } = look;
  return (
    <section className="min-w-0 md:col-span-5">
      <header className="flex items-center gap-1">
        <h3 className="mr-auto font-semibold text-sm">Preview Foto</h3>
        <Button
          size="sm"
          variant="ghost"
          icon={RotateCw}
          title="Putar foto 90° dan baca ulang"
          busy={scanner.isReading}
          onClick={() => void scanner.readAgain(true)}
        >
          90°
        </Button>
        {isShown && (
          <Button size="sm" variant="ghost" onClick={() => onLook({ ...look, isPreviewLarge: !isLarge })}>
            {isLarge ? 'Perkecil' : 'Perbesar'}
          </Button>
        )}
        <Button size="sm" variant="ghost" onClick={() => onLook({ ...look, isPreviewShown: !isShown })}>
          {isShown ? 'Tutup' : 'Lihat'}
        </Button>
      </header>
      {isShown && (
        <div className={cx('overflow-auto rounded-card bg-sunken', isLarge && 'max-h-[56dvh]')}>
          <img
            src={preview}
            alt="Hasil tangkapan LJK"
            className={isLarge ? 'max-w-none' : 'mx-auto max-h-36 object-contain md:max-h-[56dvh]'}
          />
        </div>
      )}
    </section>
  );
}

interface ReviewFooterProps {
  scanner: Scanner;
  /**
   * Changes nothing here but the words on the save button.
   */
  autoSyncNilai: boolean;
}

/** Keeps its place whatever the sheet says: forty times the same spot. */
export function ReviewFooter({ scanner, autoSyncNilai }: ReviewFooterProps) {
  // The review may be missing here, unlike in the panel, hence the empty answers put in its place
  // below.
  const { review, isSaving } = scanner;
  const save = useRef<HTMLButtonElement>(null);
  // At a desk Enter runs the whole pile.
  useEffect(() => {
    // Runs once, when the footer is mounted, and only with a precise pointer such as a mouse. A
    // focused button answers to Enter. Later renders leave the focus alone, so it isn't pulled
    // away from a control in use.
    if (matchMedia('(pointer: fine)').matches) save.current?.focus();
  }, []);
  // A sheet without answers can still be saved, but its button is drawn quiet. A question marked
  // 'DOUBLE' counts as answered here.
  const hasAnswers = Object.keys((review?.answers ?? {}) as AnswerMap).length > 0;
  return (
    <>
      <Button size="lg" className="max-sm:flex-5!" disabled={isSaving} onClick={scanner.rescan}>
        Scan Ulang
      </Button>
      <Button
        ref={save}
        id="ljk-confirm-save-btn"
        size="lg"
        variant={hasAnswers ? 'primary' : 'quiet'}
        busy={isSaving}
        onClick={() => void scanner.confirmAndSave()}
        className="max-sm:flex-7!"
      >
        {isSaving ? 'Menyimpan...' : autoSyncNilai ? 'Simpan & Lanjut' : 'Simpan Hasil & Lanjut'}
      </Button>
    </>
  );
}
