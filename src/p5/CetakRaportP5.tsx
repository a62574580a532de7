/*
 * Prints or previews the P5 report sheets of one student or a whole class, in one of two
 * templates. Students, marks, projects and the letterhead are read separately, and the print and
 * preview buttons on the page stay off until all are there and each chosen student has a project.
 * Printing mounts the sheets in a hidden area and hands over its id, while the dialog gets a
 * function that draws the first chosen student. A class without students shows a sample instead.
 */
import { useQuery } from '@tanstack/react-query';
import { Columns2, Eye, Printer, TableProperties } from 'lucide-react';
import { useMemo, useState } from 'react';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { PaperView } from '@/core/documents/PaperView';
import { useLetterhead } from '@/core/documents/useLetterhead';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { ChooseClass } from './ChooseClass';
import type { P5Tab } from './P5Dashboard';
import { PreviewDialog, type PreviewView } from './PreviewDialog';
import { classMarkKey, sheetStudents, useClassMarks } from './queries';
import { ReportSheet, type SheetContext } from './ReportSheet';
import { type P5Period, type P5Project, projectsOf, projectsOfStudent } from './rules/capaian';
import { P5_DIMENSIONS } from './rules/reference';
import { P5_SAMPLE_PROJECTS, P5_SAMPLE_STUDENT } from './rules/samples';
import type { MarkReader, SheetStudent } from './rules/sheetContent';
import { signerOf, TEMPLATES, type Template } from './rules/templates';
import { TemplateCards } from './TemplateCards';

/**
 * Joins the hidden PaperView with print, which finds both the images and the sheets by this id.
 */
const AREA = 'lembar-raport-p5';
/**
 * ALL and SAMPLE stand among the nis values of the picker, so neither may equal a student's nis.
 */
const ALL = 'ALL';
const SAMPLE = 'SAMPLE';

/**
 * An empty kelas means that no class is chosen. The projects come with their loading state, which
 * PrintDesk weighs together with its own reads.
 */
interface CetakRaportProps {
  user: SessionUser;
  period: P5Period;
  kelas: string;
  projects: Loadable<P5Project[]>;
  template: Template;
  onTemplate: (template: Template) => void;
  onOpen: (tab: P5Tab) => void;
}

/** The report sheets of a class, in the form of schools or of madrasahs. */
export function CetakRaportP5(props: CetakRaportProps) {
  // The check stands outside PrintDesk because hooks can't follow a condition: this way no read
  // starts for an empty class.
  return props.kelas ? (
    <PrintDesk {...props} />
  ) : (
    <ChooseClass text="Pilih kelas pada bilah navigasi atas untuk memuat daftar peserta didik dan mencetak lembar raport P5." />
  );
}

/**
 * A roll of 30 gives 31 choices, the whole class first. An empty roll gives only the sample, also
 * while the students are being read, but then the box is disabled and shows no value.
 */
const choicesOf = (students: readonly SheetStudent[]) =>
  students.length === 0
    ? [{ value: SAMPLE, label: `💡 Siswa Contoh (${P5_SAMPLE_STUDENT.nama})` }]
    : [
        { value: ALL, label: `⭐ CETAK SELURUH KELAS (${students.length} Siswa)` },
        ...students.map(({ nis, nama }) => ({ value: nis, label: `${nama} (${nis})` })),
      ];

/**
 * Resolves in the callback of the next animation frame, which runs before that frame is painted.
 */
const nextFrame = () => new Promise(requestAnimationFrame);

/**
 * Only the pick, the open view and the state of printing are kept. Choice, subjects and readiness
 * are worked out at each render, so a change of class can't leave a student chosen who isn't in
 * it.
 */
function PrintDesk({ user, period, kelas, projects, template, onTemplate, onOpen }: CetakRaportProps) {
  const students = useQuery(sheetStudents(period, kelas));
  const marks = useClassMarks(period, students.data);
  const kop = useLetterhead(period.id_sekolah);
  // A nis, ALL, or empty before the first pick. Read it through choice, which checks it against
  // the roll.
  const [picked, setPicked] = useState('');
  const [view, setView] = useState<PreviewView | null>(null);
  const [isPrinting, setPrinting] = useState(false);
  /** The sheets of a whole class are drawn when they are printed, not while somebody is choosing. */
  const [drawn, setDrawn] = useState('');

  const roll: readonly SheetStudent[] = students.data ?? [];
  // Stays false while the roll is loading, since its data is undefined then; only a roll that was
  // read and is empty brings the sample.
  const isSample = students.data?.length === 0;
  // With 101 and 102 on the roll, a picked 205 left from another class gives 101, while ALL is
  // kept.
  const choice = picked === ALL || roll.some(({ nis }) => nis === picked) ? picked : (roll[0]?.nis ?? SAMPLE);
  const subjects = isSample
    ? [{ ...P5_SAMPLE_STUDENT, kelas }]
    : roll.filter(({ nis }) => choice === ALL || nis === choice);
  // The student whom the preview shows, even when the whole class is chosen. Undefined until the
  // roll is read.
  const first = subjects[0];

  // Gives a lookup from a nis to the projects and marks of that sheet. It goes over the whole
  // roll, so it is kept until the data or the class changes; picking a student doesn't rebuild it.
  const sheets = useMemo(() => {
    const all = projects.data ?? [];
    const own = projectsOf(all, kelas);
    // The sample uses the class's own projects where there are some. Its markOf is null because
    // there are no marks to look up.
    const sample = { projects: own.length === 0 ? P5_SAMPLE_PROJECTS : own, markOf: null };
    const known = new Map(
      (students.data ?? []).map(({ nis, cameLater }) => {
        // Marks lie under a joint key of student, project and dimension. The reader fixes the nis,
        // so a sheet asks with the other two.
        const markOf: MarkReader = (projek, dimensi) => marks.data?.get(classMarkKey(nis, projek, dimensi));
        // One mark in one dimension is enough for a project to count as marked.
        const isMarked = ({ id }: P5Project) => P5_DIMENSIONS.some(({ key }) => markOf(id, key));
        return [nis, { projects: projectsOfStudent(all, kelas, cameLater, isMarked), markOf }] as const;
      }),
    );
    // Everybody on the roll has an entry, even with no projects, so sample content can't reach the
    // sheet of a real student.
    return (nis: string) => known.get(nis) ?? sample;
  }, [students.data, marks.data, projects.data, kelas]);

  // The sample has no marks, so for an empty class that read must neither delay the sheet nor fail
  // it.
  const reads = [students, projects, ...(isSample ? [] : [marks])];
  // Without a connection a read is paused rather than failed. Counting that as a failure brings up
  // the notice with its retry button instead of endless loading.
  const isFailed = isUnread(kop) || reads.some(({ isError, isPaused }) => isError || isPaused);
  // A repeated read counts too, even with earlier data at hand, so no sheet is printed from values
  // that are just being replaced.
  const isReading = !kop.data || reads.some(({ data, isFetching }) => !data || isFetching);
  // Asked only after all reads are done, since projects that aren't read yet look like none. With
  // the whole class chosen, one student without a project holds back every sheet.
  const lacksProject =
    !isFailed && !isReading && subjects.some(({ nis }) => sheets(nis).projects.length === 0);
  // Named students get no sheet with marks that nobody gave or projects that the school never ran.
  const isReady = !isFailed && !isReading && !lacksProject;

  const context: SheetContext | undefined = kop.data && {
    period,
    kop: kop.data,
    schoolName: user.nama_sekolah,
    template,
  };
  const { name, printTitle } = TEMPLATES[template];
  // Names what the hidden sheets show, such as ["101","dinas"]. They are mounted while drawn holds
  // the same text, so another student or template takes them away until the next print.
  const drawing = JSON.stringify([choice, template]);

  // Serves the page's button and the dialog alike. The order matters: mount the sheets, wait for
  // their layout, letters and pictures, then print.
  async function print() {
    if (!first) return;
    setPrinting(true);
    setDrawn(drawing);
    try {
      // One frame may come before the new sheets are painted; the second follows it. Looking for
      // images too early would find none, and nothing would wait for them.
      await nextFrame();
      await nextFrame();
      const images = document.querySelectorAll<HTMLImageElement>(`#${AREA} img`);
      // A picture that can't be decoded is passed over, so a broken logo doesn't stop the print.
      await Promise.all([
        document.fonts.ready,
        ...Array.from(images, image => image.decode().catch(() => undefined)),
      ]);
      // With their letters and pictures the sheets find their pages.
      await nextFrame();
      const subject = choice === ALL ? `Kelas ${kelas}` : first.nama;
      await hybridPrintElement(AREA, `${printTitle} — ${subject}`);
    } finally {
      // Also runs after a failure, so the button doesn't stay busy. The sheets remain mounted for
      // another print of the same choice.
      setPrinting(false);
    }
  }

  let ready = choice === ALL ? `Seluruh Kelas (${roll.length} Siswa)` : first?.nama;
  // Comes last because ALL may still be picked from another class; an empty roll would then read
  // "Seluruh Kelas (0 Siswa)".
  if (isSample) ready = 'Mode Simulasi Contoh';
  // Returns a handler: open('table') runs while rendering, and the view changes at the click.
  const open = (next: PreviewView) => () => setView(next);
  // The print area has no height but stays in the layout, so its sheets can be measured unseen. In
  // the dialog's sheet, template follows the spread context and overrides it, which lets the
  // dialog draw either form whatever is chosen on the page.
  return (
    <>
      <div>
        <p className="text-muted text-sm">Dokumen Rapor Resmi</p>
        <h1 className="text-lg">
          Pratinjau & Cetak Raport {name} — Kelas {kelas}
        </h1>
        <p className="text-muted text-sm">
          {template === 'dinas'
            ? 'Format lembar rapor cetak A4 P5 standar Kemendikbudristek dengan sebutan Kepala Sekolah.'
            : 'Format resmi Rapor P5 & Rahmatan Lil Alamin (P5-PPRA) standar KMA 347 dengan sebutan Kepala Madrasah.'}
        </p>
      </div>
      <Card>
        <div className="flex flex-wrap items-end gap-2">
          <Combobox
            label="Peserta Didik"
            className="min-w-0 flex-1 basis-72"
            disabled={!students.data}
            options={choicesOf(roll)}
            value={students.data ? choice : null}
            onChange={next => next && setPicked(next)}
          />
          <Button icon={Eye} disabled={!isReady} className="max-sm:w-full" onClick={open('preview')}>
            Pratinjau Raport (Modal)
          </Button>
          <Button
            variant="primary"
            icon={Printer}
            className="max-sm:w-full"
            disabled={!isReady}
            busy={isPrinting}
            onClick={print}
          >
            {isPrinting ? 'Menyiapkan Dokumen...' : 'Cetak Raport Sekarang'}
          </Button>
        </div>
        {isFailed && (
          <Notice
            tone="trouble"
            className="mt-4"
            title="Data raport belum terbaca lengkap"
            action={
              <Button size="sm" onClick={() => reads.map(({ refetch }) => refetch())}>
                Coba lagi
              </Button>
            }
          >
            Tidak ada lembar yang dicetak sebelum siswa, projek, dan nilainya terbaca. Periksa koneksi
            internet.
          </Notice>
        )}
        {lacksProject && (
          <Notice
            tone="attention"
            className="mt-4"
            title={`Tidak Ada Projek untuk Kelas ${kelas}`}
            action={
              <Button size="sm" onClick={() => onOpen('projek')}>
                Kelola Projek P5
              </Button>
            }
          >
            Kelas ini belum didaftarkan pada tema projek P5 manapun di semester aktif, jadi belum ada raport
            yang dapat dicetak.
          </Notice>
        )}
        {!isFailed && !lacksProject && (
          <div className="mt-4 border-line border-t pt-4">
            <p className="flex flex-wrap items-center gap-2 text-sm">
              <b className="font-semibold">Dokumen Raport Siap:</b>
              <Badge>
                {template === 'dinas' ? 'Template Dinas (P5 BSKAP)' : 'Template Kemenag (P5-PPRA KMA 347)'}
              </Badge>
              {isReady ? (
                <Badge tone={isSample ? 'attention' : 'good'}>{ready}</Badge>
              ) : (
                <Badge>Memuat data...</Badge>
              )}
            </p>
            <p className="mt-1 max-w-3xl text-muted text-sm">
              Pratinjau lembar A4 disajikan dalam jendela pop-up interaktif agar Anda dapat membandingkan
              format Dinas vs Kemenag secara berdampingan tanpa mengacaukan susunan halaman.
            </p>
            <div className="mt-3 flex flex-wrap gap-2">
              <Button icon={Columns2} disabled={!isReady} onClick={open('compare')}>
                Komparasi Berdampingan
              </Button>
              <Button icon={Eye} disabled={!isReady} onClick={open('preview')}>
                Buka Pratinjau Dokumen (Pop-up)
              </Button>
            </div>
          </div>
        )}
      </Card>
      <Card
        title="PILIHAN FORMAT REGULASI TEMPLATE RAPOR"
        note="Pilih format regulasi instansi Anda atau klik tombol pratinjau untuk melihat dokumen pop-up:"
        actions={
          <Button size="sm" icon={TableProperties} className="max-sm:hidden" onClick={open('table')}>
            Tabel Rincian Perbedaan
          </Button>
        }
      >
        <TemplateCards
          template={template}
          onTemplate={onTemplate}
          onPreview={isReady ? open('preview') : undefined}
        />
        <Button size="sm" icon={TableProperties} className="mt-3 sm:hidden" onClick={open('table')}>
          Tabel Rincian Perbedaan
        </Button>
      </Card>
      <p className="text-muted text-sm">
        Ingin memperbarui skor capaian atau catatan projek?{' '}
        <Button variant="ghost" size="sm" onClick={() => onOpen('input')}>
          Buka Formulir Input Nilai
        </Button>
      </p>
      {context && drawn === drawing && (
        <div aria-hidden className="h-0 overflow-hidden">
          <PaperView id={AREA}>
            {subjects.map(student => (
              <ReportSheet key={student.nis} {...context} {...sheets(student.nis)} student={student} />
            ))}
          </PaperView>
        </div>
      )}
      {view && (
        <PreviewDialog
          view={view}
          onView={setView}
          template={template}
          onTemplate={onTemplate}
          signer={kop.data ? signerOf(template, kop.data) : TEMPLATES[template].signer}
          about={
            first &&
            `${first.nama} (${first.nis}) • Kelas ${kelas} • Semester ${period.semester} ${period.tahun_ajaran}`
          }
          sheet={
            context && isReady && first
              ? form => <ReportSheet {...context} {...sheets(first.nis)} template={form} student={first} />
              : undefined
          }
          isPrinting={isPrinting}
          onPrint={print}
          onClose={() => setView(null)}
        />
      )}
    </>
  );
}
