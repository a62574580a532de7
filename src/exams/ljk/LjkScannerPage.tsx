/*
 * Runs the page on which a teacher makes, prints, scans and evaluates exams. The exam shown isn't
 * stored but worked out from the fetched list, the period and a chosen id; useResults then derives
 * the roster and figures that feed the cards and dialogs. One state says which dialog is open, and
 * every opening goes through open(), which first pins the exam. Changes to exams and results go
 * through useExamActions and the mutations, and come back by way of the queries.
 */
import { useQuery } from '@tanstack/react-query';
import { Compass, Info, ScanLine } from 'lucide-react';
import { lazy, Suspense, useEffect, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { screen } from '@/core/app/screen';
import { firstName } from '@/core/lib/greeting';
import { usePeriod, usePeriodHold } from '@/core/lib/usePeriod';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useLjkTour, useTourAtOnce } from '@/core/tours/useFeatureTour';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Figures } from '@/ui/Figures';
import { showNumber } from '@/ui/numbers';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { AnalisisButirSoalModal } from './AnalisisButirSoalModal';
import { ExamBar } from './ExamBar';
import { useEvaluasi } from './evaluations';
import { type AnswerSheetExam, isExamOf } from './exam';
import { LjkPrintDesk } from './LjkPrintDesk';
import { ModalBuatUjianLjk } from './ModalBuatUjianLjk';
import { ModeInfo } from './ModeInfo';
import { applyUjianPatch, refreshExams, refreshResults } from './mutations';
import { PackageCard } from './PackageCard';
import { ljkExams } from './queries';
import { ResultList } from './ResultList';
import { loadLjkScopeMeta } from './scope';
import { scopeOf } from './scopeRules';
import { useExamActions } from './useExamActions';
import { useResults } from './useResults';

/**
 * Besides rendering lazily, this has a load() that fetches the module ahead of its first use.
 */
const LjkLiveScannerModal = screen(() => import('../scanner/LjkLiveScannerModal'), 'LjkLiveScannerModal');
/**
 * React's lazy expects a default export, so the named one is wrapped. Nothing is fetched until the
 * tour opens.
 */
const TourLjk = lazy(async () => ({ default: (await import('./TourLjk')).TourLjk }));

/** The first sheet must not wait for the scanner, which also has to start in a room without a connection. */
async function fetchScanner(): Promise<void> {
  // What is fetched before the device keeps files would be gone with the connection.
  await navigator.serviceWorker?.ready;
  // Without service worker support the optional chain above yields undefined, and loading begins
  // at once.
  await LjkLiveScannerModal.load();
  // Runs after the modal has loaded; a failed load rejects before this point is reached.
  await (await import('../scanner/rehearse')).rehearse();
}

/**
 * Twenty seconds between two fetches of the exams, and only while the scanner is open.
 */
const KEY_PACE_MS = 20_000;

/**
 * Void makes this return undefined, so a handler can leave with it in one statement.
 */
const needExam = (text: string) => void dialogService.fire('Buat Paket LJK Dulu', text, 'info');

export function LjkScannerPage() {
  const teacher = useSession();
  // The key remounts everything when another teacher signs in, so no chosen exam or open dialog
  // passes from one account to the next. Without a session nothing is rendered.
  return teacher && <TeacherExams key={teacher.username} teacher={teacher} />;
}

type Dialog = 'exam' | 'scanner' | 'analysis' | 'modes' | 'print';

function TeacherExams({ teacher }: { teacher: SessionUser }) {
  const { id_sekolah, username } = teacher;
  const namaGuru = teacher.nama || 'Guru Mapel';
  const [dialog, setDialog] = useState<Dialog | null>(null);
  // The exam in the form; null means a new one. It is handed both to the form and to saveExam, so
  // that the two agree on which exam is meant.
  const [edited, setEdited] = useState<AnswerSheetExam | null>(null);
  // The student the scanner is opened for from the result list; null when it is opened without
  // one.
  const [startNis, setStartNis] = useState<string | null>(null);
  const [period, setPeriod] = usePeriod();
  const [chosenId, setChosenId] = useState('');

  // An exam that is being edited or scanned stays in its semester.
  usePeriodHold(dialog !== null);

  // Fetches the exams of all periods and leaves the choice of semester to the filter below, so
  // changing it needs no other query.
  const allExams = useQuery({
    ...ljkExams(id_sekolah, username),
    // The key may be corrected at a desk while its sheets lie under the phone.
    ...(dialog === 'scanner' && { refetchInterval: KEY_PACE_MS }),
  });
  // Only the data is replaced; loading and error state stay those of the query, which PackageCard
  // receives as a whole.
  const exams = { ...allExams, data: allExams.data?.filter(isExamOf(period)) };
  // An open dialog stays with its exam, whatever is made or deleted elsewhere.
  const newest = dialog === null ? exams.data?.[0] : undefined;
  // The chosen exam counts only if it lies in the current period. Otherwise the first of the list
  // steps in, but only with no dialog open. If the exam is deleted elsewhere during a scan, this
  // becomes null and the dialog disappears instead of continuing with a different exam.
  const exam = exams.data?.find(({ id }) => id === chosenId) ?? newest ?? null;
  const scopeQuery = useQuery(loadLjkScopeMeta(teacher));
  // Until the query delivers, or if it fails, the scope rests on the session alone and offers no
  // master evaluations.
  const scope = scopeQuery.data ?? { ...scopeOf({ session: teacher }), masterEval: [] };
  // Taken from the exams of all periods, so a name used in one semester is offered in the other
  // too.
  const used = allExams.data?.map(({ jenis_evaluasi }) => jenis_evaluasi) ?? [];
  const { evaluasiList, addCustomEvaluasi } = useEvaluasi(username, scope.masterEval, used);
  const results = useResults(teacher, exam, scope.classes, period);
  const { figures, kelas, targetClasses } = results;
  // What couldn't be read is no zero.
  const isKnown = exams.data && results.studentQuery.data && (!exam || results.resultQuery.data);
  // The hook can change the selection through onChoose, and its handleKirimNilai serves both the
  // card and the bar on phones.
  const { isSending, saveExam, removeExam, handleKirimNilai } = useExamActions({
    teacher,
    exam,
    results,
    onChoose: setChosenId,
    onEvaluation: addCustomEvaluasi,
  });

  // A boolean on purpose: as a dependency it changes only between no exam and some exam, so
  // neither another choice nor a refetched list starts the loading again.
  const hasExam = exam !== null;
  useEffect(() => {
    // This is only a head start, so a failure is kept silent.
    if (hasExam) fetchScanner().catch(() => undefined);
  }, [hasExam]);

  const tour = useLjkTour();
  // The second argument keeps the tour from starting by itself over an open dialog.
  useTourAtOnce(tour, !dialog);

  const close = () => setDialog(null);

  function open(next: Dialog) {
    // An exam shown merely because it is first in the list has no chosen id yet. Once a dialog is
    // open that fallback is gone, so without this line the exam would turn null and its dialog
    // would never appear.
    if (exam) setChosenId(exam.id);
    setDialog(next);
  }

  function openExam(initial: AnswerSheetExam | null) {
    setEdited(initial);
    open('exam');
  }

  /** Another device may have corrected the key, or begun the pile. */
  function openNewest(next: Dialog, shown: AnswerSheetExam) {
    // Neither refresh is awaited: the dialog opens at once with what is known, and fresher data
    // replaces it on arrival.
    void refreshExams(id_sekolah, username);
    void refreshResults(shown);
    open(next);
  }

  // Takes a student number, so click handlers must wrap it as () => openScanner(). ExamBar passes
  // its onScan straight to onClick, and the click event would otherwise be taken for the number.
  function openScanner(nis: string | null = null) {
    if (!exam) return needExam('Buat paket ujian LJK dan kunci jawabannya sebelum memindai.');
    setStartNis(nis);
    openNewest('scanner', exam);
  }

  // The same guard for printing and analysis, which start with no particular student; the refusal
  // names what the exam is needed for.
  function openWith(next: Dialog, refusal: string) {
    if (exam) openNewest(next, exam);
    else needExam(refusal);
  }

  // Unknown figures show a dash, never a zero. "elsewhere" is the difference of the two lists: 12
  // exams in all and 5 in this period leave 7. The bar gives way to any open dialog. Print and
  // analysis stay mounted and are told whether they are open, while the scanner exists only during
  // a scan. Analysis gets the results in view, the scanner the full list of results and students.
  // A new exam can't belong to "all", so its class defaults to the first target class, or else the
  // first of the scope.
  return (
    <main className="px-4 pt-[calc(var(--safe-top)+1rem)] pb-[calc(var(--safe-bottom)+1.5rem)] has-[.exam-bar]:max-md:pb-[calc(var(--safe-bottom)+7rem)] in-data-demo:max-md:pt-32 sm:px-6">
      <Page>
        <div id="tour-ljk-hero">
          <PageHeader
            module={ScanLine}
            title="Scanner LJK Otomatis"
            note={`${firstName(namaGuru)} • Pure Local OMR (Offline, tanpa kuota AI)`}
            back="/"
            actions={
              <>
                <Button
                  variant="light"
                  icon={Compass}
                  title="Putar Ulang Panduan Scanner LJK"
                  onClick={tour.startTour}
                >
                  Panduan
                  {!tour.isCompleted && <Badge tone="accent">BARU</Badge>}
                </Button>
                <Button
                  variant="light"
                  icon={Info}
                  title="Dual Fungsi OMR — Lihat perbedaan QR TaviNelo dan LJK Luar"
                  onClick={() => open('modes')}
                >
                  <span className="sm:hidden">Info Mode</span>
                  <span className="max-sm:hidden">Dual Fungsi OMR</span>
                </Button>
              </>
            }
          />
        </div>
        <Figures
          label="Ringkasan ujian LJK"
          loading={exams.isLoading}
          figures={[
            { key: 'paket', label: 'Paket', value: exams.data?.length ?? '–', note: 'ujian' },
            {
              key: 'scan',
              label: 'Terpindai',
              value: isKnown ? `${figures.scannedCount}/${results.roster.length}` : '–',
              note: 'lembar',
            },
            {
              key: 'rata',
              label: 'Rata-Rata',
              value: isKnown ? showNumber(figures.avg) : '–',
              note: isKnown ? `${figures.tuntasCount} tuntas` : 'tuntas',
            },
          ]}
        />
        <div
          className={cx(
            'grid items-start gap-4 lg:gap-5',
            exam || exams.isLoading ? 'lg:grid-cols-[22.5rem_minmax(0,1fr)]' : 'mx-auto max-w-xl',
          )}
        >
          <PackageCard
            exams={exams}
            exam={exam}
            elsewhere={(allExams.data?.length ?? 0) - (exams.data?.length ?? 0)}
            onChoose={setChosenId}
            period={period}
            onPeriod={setPeriod}
            idSekolah={id_sekolah}
            unsynced={figures.unsyncedCount}
            isSending={isSending}
            hasResults={results.resultQuery.data !== undefined}
            onCreate={() => openExam(null)}
            onEdit={() => openExam(exam)}
            onDelete={removeExam}
            onMode={template_mode => exam && applyUjianPatch(exam, { template_mode })}
            onScan={() => openScanner()}
            onPrint={() =>
              openWith(
                'print',
                'Buat atau pilih paket ujian LJK terlebih dahulu sebelum mencetak lembar LJK.',
              )
            }
            onAnalyse={() =>
              openWith(
                'analysis',
                'Buat atau pilih paket ujian LJK terlebih dahulu untuk melihat analisis butir soal.',
              )
            }
            onSend={handleKirimNilai}
          />
          {exam && <ResultList results={results} onOpen={openScanner} />}
        </div>
      </Page>
      {exam && !dialog && (
        <ExamBar
          unsynced={figures.unsyncedCount}
          onCreate={() => openExam(null)}
          onScan={() => openScanner()}
          onSend={handleKirimNilai}
        />
      )}
      <ModeInfo open={dialog === 'modes'} onClose={close} />
      <ModalBuatUjianLjk
        isOpen={dialog === 'exam'}
        onClose={close}
        onSave={draft => saveExam(draft, edited)}
        teacher={teacher}
        period={period}
        classes={scope.classes}
        isLoadingClasses={scopeQuery.isLoading}
        mapelList={scope.mapels}
        evaluasiList={evaluasiList}
        onAddEvaluasi={addCustomEvaluasi}
        defaultKelas={kelas === 'all' ? (targetClasses[0] ?? scope.classes[0]) : kelas}
        defaultMapel={exam?.mapel ?? scope.mapels[0]}
        initialData={edited}
      />
      {exam && (
        <>
          <LjkPrintDesk isOpen={dialog === 'print'} onClose={close} exam={exam} results={results} />
          <AnalisisButirSoalModal
            isOpen={dialog === 'analysis'}
            onClose={close}
            ujian={exam}
            hasilList={results.resultsInView}
            kkm={results.kkm}
          />
          {dialog === 'scanner' && (
            <Suspense>
              <LjkLiveScannerModal
                onClose={close}
                ujian={exam}
                students={results.students}
                existingHasil={results.results}
                isKnown={results.isKnown}
                onRetry={results.retry}
                startNis={startNis}
                classOptions={targetClasses}
                initialClassFilter={kelas}
                namaGuru={namaGuru}
                usernameGuru={username}
                onUpdateUjianConfig={patch => applyUjianPatch(exam, patch)}
                onResultSaved={() => void refreshResults(exam)}
              />
            </Suspense>
          )}
        </>
      )}
      {tour.isOpen && (
        <Suspense>
          <TourLjk isOpen onClose={() => tour.setIsOpen(false)} onComplete={tour.markCompleted} />
        </Suspense>
      )}
    </main>
  );
}
