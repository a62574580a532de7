/*
 * Draws the card from which one exam is chosen and worked with. It holds no state of its own:
 * period, exam list and current exam come in as props, and each press goes out through a callback.
 * The period choice stands outside the loading area and stays usable while a list loads or fails.
 * Once the list is there, an exam brings up its selector, summary and scan button, and no exam
 * brings up the first steps. The tools at the foot are present in both cases, but each waits for
 * the data it needs.
 */
import { BookCheck, ChartColumn, FilePlus2, Pencil, Printer, ScanLine, Trash2 } from 'lucide-react';
import type { AcademicPeriod } from '@/core/lib/period';
import { useTahunAjaranOptions } from '@/core/lib/yearOptions';
import type { Loadable } from '@/ui/AsyncView';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import type { Icon } from '@/ui/icon';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonList } from '@/ui/Skeleton';
import type { TemplateMode } from '../engine/types';
import { type AnswerSheetExam, computeGridSize, formatUjianOption, templateModeOf } from './exam';

/**
 * What the page knows and what it lets the user do; the card passes choices on and shows a change
 * only when new props arrive.
 */
interface PackageCardProps {
  exams: Loadable<AnswerSheetExam[]>;
  /**
   * Null shows the first steps, even if the list has exams in it.
   */
  exam: AnswerSheetExam | null;
  /** How many exams other semesters have. */
  elsewhere: number;
  /**
   * Gets the id of the exam picked in the dropdown, not the exam itself.
   */
  onChoose: (id: string) => void;
  /** Whose exams are shown, and stamped on each that is saved. */
  period: AcademicPeriod;
  /**
   * Gets a complete period: changing the year keeps the semester, and the other way round.
   */
  onPeriod: (period: AcademicPeriod) => void;
  idSekolah: string;
  /**
   * Results not yet sent to the grade book, shown as a badge on the send tool; without an exam the
   * badge stays away whatever this number is.
   */
  unsynced: number;
  /**
   * Disables the send tool alone, so that a second press cannot start another sending while one
   * runs.
   */
  isSending: boolean;
  /** The exam's results have been read. */
  hasResults: boolean;
  onCreate: () => void;
  onEdit: () => void;
  onDelete: () => void;
  /**
   * Changes the paper type of the current exam straight from the summary, without opening the
   * form.
   */
  onMode: (mode: TemplateMode) => void;
  onScan: () => void;
  onPrint: () => void;
  onAnalyse: () => void;
  onSend: () => void;
}

/** The exam that everything else on the page is about, and what can be done with it. */
export function PackageCard(props: PackageCardProps) {
  // Analysing and sending wait for the results if there is an exam, and for the list if there is
  // none. In the second case they can be pressed although the row is dimmed, so their callbacks
  // are also called without an exam. Printing waits for the list alone.
  const { exams, exam, onChoose, period, onPeriod, idSekolah, unsynced, isSending } = props;
  // Until the lists are there nobody knows whether something is missing.
  const isLoaded = exam ? props.hasResults : exams.data !== undefined;
  // The chosen year goes in along with the school, and the hook runs on each render, before any
  // choice between exam and first steps.
  const years = useTahunAjaranOptions(idSekolah, period.tahun_ajaran);
  return (
    <Card title="Paket Ujian LJK" className="lg:sticky lg:top-4">
      <div className="space-y-4">
        <div className="grid grid-cols-2 gap-2">
          <CustomDropdown
            aria-label="Tahun Ajaran"
            options={years}
            value={period.tahun_ajaran}
            onChange={tahun_ajaran => onPeriod({ ...period, tahun_ajaran })}
          />
          <CustomDropdown
            aria-label="Semester"
            options={['Ganjil', 'Genap']}
            value={period.semester}
            onChange={semester => onPeriod({ ...period, semester: semester as AcademicPeriod['semester'] })}
          />
        </div>
        <AsyncView
          query={exams}
          isEmpty={() => false}
          loading={<SkeletonList rows={3} />}
          errorTitle="Paket ujian belum bisa dimuat"
        >
          {list =>
            exam ? (
              <>
                <div className="flex items-center gap-1">
                  <CustomDropdown
                    aria-label="Pilih paket ujian LJK aktif"
                    className="flex-1"
                    options={list.map(each => ({ value: each.id, label: formatUjianOption(each) }))}
                    value={exam.id}
                    onChange={onChoose}
                  />
                  <IconButton
                    icon={Pencil}
                    label="Edit paket LJK"
                    title="Edit paket & kunci jawaban"
                    onClick={props.onEdit}
                  />
                  <IconButton
                    icon={Trash2}
                    label="Hapus paket LJK"
                    variant="danger"
                    onClick={props.onDelete}
                  />
                </div>
                <UjianSummaryBar exam={exam} onMode={props.onMode} />
                <div className="grid gap-2 max-lg:grid-cols-2">
                  {/* On phones the round button at the lower edge is the one to press. */}
                  <Button
                    id="tour-ljk-scan"
                    icon={ScanLine}
                    size="lg"
                    onClick={props.onScan}
                    className="whitespace-nowrap max-lg:px-2 md:border-accent md:bg-accent md:text-white md:hover:bg-accent-strong"
                  >
                    Mulai Scan LJK
                  </Button>
                  <Button id="tour-ljk-create" icon={FilePlus2} size="lg" onClick={props.onCreate}>
                    Buat Paket
                  </Button>
                </div>
              </>
            ) : (
              <>
                {props.elsewhere > 0 && (
                  <p className="text-muted text-sm">
                    Semester ini belum punya paket. {props.elsewhere} paket Anda ada di semester lain: pilih
                    tahun ajaran dan semesternya di atas.
                  </p>
                )}
                <FirstSteps onCreate={props.onCreate} onScan={props.onScan} />
              </>
            )
          }
        </AsyncView>
        <div
          className={cx(
            '-mx-4 -mb-4 lg:-mx-5 lg:-mb-5 flex divide-x divide-line border-line border-t',
            !exam && 'opacity-60',
          )}
        >
          <Tool
            id="tour-ljk-print"
            icon={Printer}
            label="Cetak LJK"
            onClick={props.onPrint}
            disabled={!exams.data}
          />
          <Tool
            id="tour-ljk-analisis"
            icon={ChartColumn}
            label="Analisis Soal"
            onClick={props.onAnalyse}
            disabled={!isLoaded}
          />
          <Tool
            id="tour-ljk-sync"
            icon={BookCheck}
            label="Kirim Nilai"
            onClick={props.onSend}
            disabled={isSending || !isLoaded}
            count={exam ? unsynced : 0}
          />
        </div>
      </div>
    </Card>
  );
}

/**
 * One entry in the row at the foot of the card. `id` ends up on the button element and so must be
 * unique on the page.
 */
interface ToolProps {
  id: string;
  icon: Icon;
  label: string;
  onClick: () => void;
  disabled?: boolean;
  /**
   * Zero or nothing means no badge and muted text; a number above zero turns the label green and
   * bold.
   */
  count?: number;
}

/**
 * `icon` is renamed with a capital because JSX takes a lower-case tag for an HTML element. The
 * default of 0 lets tools without a count go through the same comparisons as the send tool.
 */
function Tool({ id, icon: ToolIcon, label, onClick, disabled, count = 0 }: ToolProps) {
  return (
    <button
      id={id}
      type="button"
      disabled={disabled}
      onClick={onClick}
      className={cx(
        'flex min-h-14 flex-1 flex-col items-center justify-center gap-1 text-xs transition-colors hover:bg-sunken focus-visible:-outline-offset-2 disabled:opacity-50',
        count > 0 ? 'font-semibold text-good' : 'text-muted hover:text-ink',
      )}
    >
      <ToolIcon className="size-5" aria-hidden />
      <span className="flex items-center gap-1">
        {label}
        {count > 0 && <Badge tone="good">{count}</Badge>}
      </span>
    </button>
  );
}

/**
 * The paper type shown is read from the exam itself, so after a press the control moves only once
 * the parent hands down the changed exam.
 */
function UjianSummaryBar({ exam, onMode }: { exam: AnswerSheetExam; onMode: (mode: TemplateMode) => void }) {
  // Taken from the shared helper and not from the stored grid directly, so the figures agree with
  // those the edit form starts from.
  const { cols, rows } = computeGridSize(exam);
  // Counts the questions that have an entry in the key; a missing key counts as none. With 18
  // entries for 20 questions the line reads "Kunci 18/20" in the warning colour, and at 20 it
  // turns green.
  const keyed = Object.keys((exam.kunci_jawaban as object | null) ?? {}).length;
  return (
    <div className="space-y-2.5">
      <p className="text-muted text-sm">
        {exam.mapel} • {exam.jenis_evaluasi} • {exam.jumlah_soal} soal ({exam.opsi_jawaban} opsi, {cols}×
        {rows}) •{' '}
        <span className={cx('font-medium', keyed < exam.jumlah_soal ? 'text-attention' : 'text-good')}>
          Kunci {keyed}/{exam.jumlah_soal}
        </span>
      </p>
      <SegmentedControl<TemplateMode>
        label="Kertas"
        wide
        options={[
          { value: 'tavinelo_qr', label: 'QR TaviNelo' },
          { value: 'external_grid', label: 'LJK Luar' },
        ]}
        value={templateModeOf(exam)}
        onChange={onMode}
      />
    </div>
  );
}

/**
 * Takes the place of the exam controls, with an empty, disabled dropdown where the selector would
 * be. Its two buttons carry the same ids as those shown with an exam; that works because only one
 * of the two branches is rendered at a time. The scan button stays active and leaves the case of
 * no exam to `onScan`.
 */
function FirstSteps({ onCreate, onScan }: Pick<PackageCardProps, 'onCreate' | 'onScan'>) {
  return (
    <>
      <CustomDropdown
        aria-label="Pilih paket ujian LJK aktif"
        disabled
        options={[]}
        value={null}
        placeholder="-- Belum ada paket ujian LJK --"
        onChange={() => undefined}
      />
      <div className="rounded-card bg-accent-soft p-4">
        <p className="font-semibold text-sm">Mulai dalam 3 langkah mudah</p>
        <p className="mt-1 text-muted text-sm">
          1. Buat paket & kunci jawaban • 2. Cetak LJK QR atau pakai LJK luar • 3. Arahkan kamera HP & kirim
          ke Buku Nilai.
        </p>
        <div className="mt-3 grid gap-2">
          <Button id="tour-ljk-create" variant="primary" icon={FilePlus2} onClick={onCreate}>
            Buat Paket LJK Pertama
          </Button>
          <Button id="tour-ljk-scan" icon={ScanLine} onClick={onScan}>
            Mulai Scan LJK (buat paket dulu)
          </Button>
        </div>
      </div>
    </>
  );
}
