/*
 * Previews the answer sheets of an exam and prints that same preview. The panel mounts Desk only
 * while it is open, so the chosen form starts anew at each opening. Desk turns the form into a
 * list of students, or of nulls for spare sheets, cuts the list into pages and draws each place
 * with LjkSheet. Named sheets wait for the student and result lists, and printing in any form
 * waits for the letterhead.
 */
import { UsersRound } from 'lucide-react';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useBranding } from '@/core/branding/BrandingProvider';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { PrintDesk } from '@/core/documents/PrintDesk';
import { A4 } from '@/core/documents/paper';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { messageOf } from '@/core/lib/text';
import { DEMO_SCHOOL } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { SkeletonRows } from '@/ui/Skeleton';
import type { SheetStudent } from '../engine/attribution';
import { HALF_PAGE_QUESTIONS } from '../engine/sheetForm';
import { answerDrawing } from '../sheet/answerDrawing';
import { LjkSheet } from '../sheet/LjkSheet';
import { type AnswerSheetExam, TEST_PARTICIPANT } from './exam';
import { ALL_CLASSES } from './roster';
import type { ExamResults } from './useResults';

/**
 * One named sheet on a page, two named sheets on a page, or four nameless ones on a page each.
 */
type Form = 'full_a4' | 'half_a4' | 'blank_4';

/**
 * Links the preview to the print call: PaperView carries this id and hybridPrintElement is given
 * it, so both must use the same one.
 */
const SHEETS_ID = 'ljk-sheets';
// The sheet places everything itself, to the edge of the paper.
const BARE_A4 = { ...A4, margin: [0, 0, 0] } as const;
/**
 * Spare sheets go one to a page, so this is also the number of pages.
 */
const SPARE_SHEETS = 4;

/** The name that heads the sheets: the letterhead's, the session's, or what the school's id says. */
function schoolNameOf(kop: string, session: string, idSekolah: string, brand: string): string {
  // Underscores and hyphens become spaces, a run of them just one: "smp_negeri-2" ends up as "SMP
  // NEGERI 2". The demo school's id is never turned into a name this way.
  const fromId = idSekolah === DEMO_SCHOOL ? '' : idSekolah.replace(/[_-]+/g, ' ').trim();
  // Trimmed before the choice, so that a name made of blanks falls through to the next source
  // instead of heading the sheets.
  return (kop.trim() || session.trim() || fromId || `SATUAN PENDIDIKAN ${brand}`).toUpperCase();
}

interface LjkPrintDeskProps {
  isOpen: boolean;
  onClose: () => void;
  exam: AnswerSheetExam;
  results: ExamResults;
}

/** Results name students who have left the class: without either list sheets would be missing. */
const isRollKnown = ({ studentQuery, resultQuery }: ExamResults) =>
  studentQuery.data !== undefined && !resultQuery.isLoading;

/** Shows the sheets of an exam as they leave the printer, and prints them. */
export function LjkPrintDesk(props: LjkPrintDeskProps) {
  const { isOpen, onClose, exam, results } = props;
  const { roster, kelas, targetClasses } = results;
  // A chosen class is named, several target classes are counted, as in " (3 kelas)", and a single
  // target class under "all" adds nothing.
  const part =
    kelas !== ALL_CLASSES
      ? ` (${kelas})`
      : targetClasses.length > 1
        ? ` (${targetClasses.length} kelas)`
        : '';
  // The number of students is left out until both lists are there; before that it could be too
  // low.
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="full"
      title="Cetak Lembar LJK"
      note={isRollKnown(results) ? `${exam.judul} • ${roster.length} siswa${part}` : exam.judul}
    >
      {isOpen && <Desk {...props} />}
    </Panel>
  );
}

function Desk({ exam, results }: LjkPrintDeskProps) {
  const session = useSession();
  const brandName = useBranding().appName || 'TaviNelo';
  const kop = useLetterhead(exam.id_sekolah);
  const [form, setForm] = useState<Form>('full_a4');
  const [isPrinting, setPrinting] = useState(false);
  const { jumlah_soal: questionCount, opsi_jawaban: optionCount } = exam;
  // On half a page the bubbles of a longer exam would overlap, so the radio button for that form
  // is disabled.
  const isTooLong = questionCount > HALF_PAGE_QUESTIONS;
  const halfPage = form === 'half_a4';
  const isSpare = form === 'blank_4';
  // The drawing depends on the exam and the form but on no student, so one is shared by all
  // sheets. It is kept between renders, such as those that the busy state causes.
  const drawing = useMemo(
    () => answerDrawing({ questionCount, optionCount, halfPage, isSpare }),
    [questionCount, optionCount, halfPage, isSpare],
  );
  const isKnown = isRollKnown(results);
  // Empty as long as the lists aren't known, which is not the same as a class without students;
  // the view below tells the two apart by isKnown. The test participant is recognised by name and
  // gets no sheet.
  const named = isKnown ? results.roster.filter(({ nama }) => nama !== TEST_PARTICIPANT) : [];
  // A null stands for a sheet without a student. Spare sheets don't look at the roster, so they
  // can be printed even when it is empty or can't be loaded.
  const sheets: (SheetStudent | null)[] = isSpare ? Array(SPARE_SHEETS).fill(null) : named;
  const perPage = halfPage ? 2 : 1;
  // Rounded up so that an odd student isn't lost: 31 students at two to a page make 16 pages, the
  // last with a single sheet and therefore without a cutting line.
  const pages = Array.from({ length: Math.ceil(sheets.length / perPage) }, (_, at) =>
    sheets.slice(at * perPage, (at + 1) * perPage),
  );
  // While the letterhead is loading the preview may already show a name from a later source; the
  // print button stays disabled until the letterhead has come.
  const schoolName = schoolNameOf(
    kop.data?.namaSekolah ?? '',
    session?.nama_sekolah ?? '',
    exam.id_sekolah,
    brandName,
  );

  async function printLjkSheets() {
    setPrinting(true);
    try {
      // The file is named after subject and class.
      await hybridPrintElement(SHEETS_ID, `LJK_${exam.mapel}_${exam.kelas}`);
    } catch (error) {
      void dialogService.fire(
        'Gagal Mencetak',
        messageOf(error) || 'Terjadi kesalahan saat menyiapkan lembar cetak LJK.',
        'error',
      );
    } finally {
      // Released after a failure too; otherwise the button would stay busy and no second try would
      // be possible.
      setPrinting(false);
    }
  }

  // The step at 25 questions changes only the wording: 25 reads as ideal, 26 as dense with a
  // remark on smaller bubbles. What really closes the half-page form is HALF_PAGE_QUESTIONS.
  const choices: { form: Form; title: string; badge: string; text: string; disabled?: boolean }[] = [
    {
      form: 'full_a4',
      title: 'A4 Penuh (Pre-Filled)',
      badge: '1 / Hal A4',
      text: `1 siswa per kertas A4, lengkap dengan Kop Sekolah, Nama, NIS, dan QR otomatis${isKnown ? ` (${named.length} lembar)` : ''}.`,
    },
    {
      form: 'half_a4',
      title: 'Hemat Kertas A4 Bagi 2',
      badge: questionCount <= 25 ? 'Ideal ≤25 Soal' : 'Padat (2 / Hal)',
      text: isTooLong
        ? `Hanya untuk paket sampai ${HALF_PAGE_QUESTIONS} soal: bulatan selebihnya akan bertumpuk.`
        : `2 lembar LJK dalam 1 kertas A4 untuk menghemat kertas & biaya cetak${questionCount > 25 ? ' (catatan: bulatan agak kecil di >25 soal)' : ''}.`,
      disabled: isTooLong,
    },
    {
      form: 'blank_4',
      title: '4 LJK Kosong / Cadangan',
      badge: '4 Lembar',
      text: '4 lembar kosong dengan blok bulatan NIS untuk siswa susulan atau cadangan kertas rusak.',
    },
  ];

  // Loading is checked before emptiness, or a list on its way would be reported as a class without
  // students. When the students are there but the results aren't, AsyncView goes on showing the
  // skeleton. Sheets off the screen are skipped by content-visibility, with the size of an A4 page
  // reserved for scrolling; the print variant lifts this, so that pages never scrolled to are
  // drawn on paper as well.
  return (
    <PrintDesk
      action={isPrinting ? 'Siapkan...' : pages.length > 0 ? `Cetak ${pages.length} Halaman` : 'Cetak LJK'}
      onPrint={printLjkSheets}
      busy={isPrinting}
      // The heading comes from the letterhead.
      disabled={pages.length === 0 || !kop.data}
      first={
        <fieldset className="grid gap-2">
          <legend className="sr-only">Bentuk lembar</legend>
          {choices.map(choice => (
            <label
              key={choice.form}
              className={cx(
                'relative flex gap-3 rounded-card border border-line p-3 transition-colors hover:border-edge',
                'has-checked:border-accent has-checked:bg-accent-soft has-focus-visible:outline-2 has-focus-visible:outline-accent',
                choice.disabled && 'opacity-55',
              )}
            >
              <input
                type="radio"
                name="ljk-form"
                className="absolute inset-0 size-full appearance-none opacity-0"
                checked={choice.form === form}
                disabled={choice.disabled}
                onChange={() => setForm(choice.form)}
              />
              <PageSketch form={choice.form} />
              <span className="min-w-0">
                <span className="flex flex-wrap items-center gap-x-2 font-semibold text-sm">
                  {choice.title} <Badge>{choice.badge}</Badge>
                </span>
                <span className="mt-0.5 block text-muted text-sm max-lg:line-clamp-2">{choice.text}</span>
              </span>
            </label>
          ))}
        </fieldset>
      }
    >
      {!isKnown && !isSpare ? (
        <AsyncView query={results.studentQuery} errorTitle="Daftar siswa belum bisa dimuat">
          {() => <SkeletonRows />}
        </AsyncView>
      ) : pages.length === 0 ? (
        <EmptyState
          icon={UsersRound}
          title="Daftar Siswa Kosong"
          text={
            'Belum ada siswa terdaftar di kelas target paket ini. Anda tetap dapat mencetak "4 LJK Kosong / Cadangan".'
          }
        />
      ) : (
        <PaperView id={SHEETS_ID} paper={BARE_A4}>
          {pages.map((page, at) => (
            <Sheet
              key={page[0]?.nis ?? at}
              className="overflow-hidden [contain-intrinsic-size:210mm_297mm] [content-visibility:auto] print:[content-visibility:visible]"
            >
              {page.map((student, place) => (
                <LjkSheet
                  key={student?.nis ?? at}
                  exam={exam}
                  student={student}
                  halfPage={halfPage}
                  isSecond={place === 1}
                  drawing={drawing}
                  schoolName={schoolName}
                  brandName={brandName}
                />
              ))}
              {page.length === 2 && <CutLine />}
            </Sheet>
          ))}
        </PaperView>
      )}
    </PrintDesk>
  );
}

/**
 * 148.5 mm is half the height of an A4 page of 297 mm, and the shift by half its own height
 * centres the line on it.
 */
const CutLine = () => (
  <p className="absolute inset-x-[6mm] top-[148.5mm] flex -translate-y-1/2 items-center gap-2 text-[#94a3b8] text-[7.5px] uppercase">
    <span className="flex-1 border-[#94a3b8] border-t border-dashed" />✂ Gunting di garis ini
    <span className="flex-1 border-[#94a3b8] border-t border-dashed" />
  </p>
);

/** How the page is divided, at a glance. */
function PageSketch({ form }: { form: Form }) {
  // Upper edges of the sketched sheets on a page 48 units high. Two halves of height 20 run from 2
  // to 22 and from 26 to 46; a single sheet of height 44 runs from 2 to 46.
  const halves = form === 'half_a4' ? [2, 26] : [2];
  const height = form === 'half_a4' ? 20 : 44;
  // The coloured square is left out for the spare form, whose sheets belong to no student.
  return (
    <svg viewBox="0 0 36 48" className="h-12 w-9 shrink-0" aria-hidden>
      <rect x=".5" y=".5" width="35" height="47" rx="2" fill="#fff" stroke="#94a0b1" />
      {halves.map(top => (
        <g key={top} fill="#152033">
          <rect x="3" y={top} width="3" height="3" />
          <rect x="30" y={top} width="3" height="3" />
          <rect x="3" y={top + height - 3} width="3" height="3" />
          <rect x="30" y={top + height - 3} width="3" height="3" />
          {form !== 'blank_4' && <rect x="23" y={top + 4} width="5" height="5" fill="#4f46e5" />}
          <path
            d={`M8 ${top + 12}h20M8 ${top + 15}h20`}
            stroke="#94a0b1"
            strokeWidth="2"
            strokeDasharray="2 1.5"
          />
        </g>
      ))}
    </svg>
  );
}
