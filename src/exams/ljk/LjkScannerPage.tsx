import { useQuery } from '@tanstack/react-query';
import { Compass, Info, ScanLine } from 'lucide-react';
import { lazy, Suspense, useEffect, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { screen } from '@/core/app/screen';
import { escapeHtml } from '@/core/lib/html';
import { activePeriod } from '@/core/lib/period';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useLjkTour } from '@/core/tours/useFeatureTour';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Figures } from '@/ui/Figures';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { AnalisisButirSoalModal } from './AnalisisButirSoalModal';
import { ExamBar } from './ExamBar';
import { useEvaluasi } from './evaluations';
import type { AnswerSheetExam } from './exam';
import { LjkPrintDesk } from './LjkPrintDesk';
import { ModalBuatUjianLjk } from './ModalBuatUjianLjk';
import { ModeInfo } from './ModeInfo';
import {
  deleteLjkUjian,
  type ExamDraft,
  patchLjkUjian,
  refreshExams,
  refreshResults,
  saveLjkUjian,
  syncHasilToNilai,
} from './mutations';
import { PackageCard } from './PackageCard';
import { ljkExams } from './queries';
import { ResultList } from './ResultList';
import { ljkScope } from './scope';
import { scopeOf } from './scopeRules';
import { useResults } from './useResults';

const LjkLiveScannerModal = screen(() => import('../scanner/LjkLiveScannerModal'), 'LjkLiveScannerModal');
const TourLjk = lazy(async () => ({ default: (await import('@/core/tours/TourLjk')).TourLjk }));

const TOUR_DELAY_MS = 750;

const needExam = (text: string) => void dialogService.fire('Buat Paket LJK Dulu', text, 'info');

export function LjkScannerPage() {
  const teacher = useSession();
  return teacher && <TeacherExams key={teacher.username} teacher={teacher} />;
}

type Dialog = 'exam' | 'scanner' | 'analysis' | 'modes' | 'print';

function TeacherExams({ teacher }: { teacher: SessionUser }) {
  const { id_sekolah, username } = teacher;
  const namaGuru = teacher.nama || 'Guru Mapel';
  const [dialog, setDialog] = useState<Dialog | null>(null);
  const [edited, setEdited] = useState<AnswerSheetExam | null>(null);
  const [startNis, setStartNis] = useState<string | null>(null);
  const [period, setPeriod] = useState(activePeriod);
  const [chosenId, setChosenId] = useState('');
  const [isSending, setSending] = useState(false);

  const exams = useQuery(ljkExams(id_sekolah, username));
  const exam = exams.data?.find(({ id }) => id === chosenId) ?? exams.data?.[0] ?? null;
  const scopeQuery = useQuery(ljkScope(teacher));
  const scope = scopeQuery.data ?? { ...scopeOf({ session: teacher }), masterEval: [] };
  const used = exams.data?.map(({ jenis_evaluasi }) => jenis_evaluasi) ?? [];
  const { evaluasiList, addCustomEvaluasi } = useEvaluasi(username, scope.masterEval, used);
  const results = useResults(teacher, exam, scope.classes);
  const { figures, kelas, targetClasses } = results;

  // The first sheet must not wait for the scanner's code.
  const hasExam = exam !== null;
  useEffect(() => {
    if (hasExam) LjkLiveScannerModal.load().catch(() => undefined);
  }, [hasExam]);

  const tour = useLjkTour();
  const { startTour } = tour;
  const startsTour = !tour.isCompleted && !dialog;
  useEffect(() => {
    if (!startsTour) return;
    const timer = setTimeout(startTour, TOUR_DELAY_MS);
    return () => clearTimeout(timer);
  }, [startsTour, startTour]);

  const close = () => setDialog(null);

  function openExam(initial: AnswerSheetExam | null) {
    setEdited(initial);
    setDialog('exam');
  }

  function openScanner(nis: string | null = null) {
    if (!exam) return needExam('Buat paket ujian LJK dan kunci jawabannya sebelum memindai.');
    setStartNis(nis);
    setDialog('scanner');
  }

  function openWith(next: Dialog, refusal: string) {
    if (exam) setDialog(next);
    else needExam(refusal);
  }

  /** Resolves to whether the exam is safe. */
  async function saveExam(draft: ExamDraft): Promise<boolean> {
    if (draft.jenis_evaluasi) addCustomEvaluasi(draft.jenis_evaluasi);
    try {
      const stored = await saveLjkUjian(draft);
      await refreshExams(id_sekolah, username);
      setChosenId(stored.id);
      dialogService.toast(
        'Paket LJK Tersimpan',
        'success',
        `${stored.judul} (${stored.jumlah_soal} soal) siap dipakai.`,
      );
      return true;
    } catch (error) {
      void dialogService.fire(
        'Gagal Menyimpan',
        messageOf(error) || 'Tidak dapat menyimpan paket LJK.',
        'error',
      );
      return false;
    }
  }

  async function removeExam() {
    if (!exam) return;
    const { isConfirmed } = await dialogService.fire({
      title: 'Hapus Paket Ujian LJK?',
      text: `Paket "${exam.judul}" dan seluruh riwayat hasil scan-nya akan dihapus.`,
      icon: 'warning',
      danger: true,
      showCancelButton: true,
      confirmButtonText: 'Ya, Hapus',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    try {
      await deleteLjkUjian(exam);
      setChosenId('');
      await refreshExams(id_sekolah, username);
    } catch (error) {
      void dialogService.fire(
        'Gagal Menghapus',
        messageOf(error) || 'Tidak dapat menghapus paket LJK.',
        'error',
      );
    }
  }

  async function handleKirimNilai() {
    const hasilList = results.gradable;
    if (!exam || hasilList.length === 0) {
      void dialogService.fire(
        'Belum Ada Data Scan',
        'Scan minimal 1 lembar LJK siswa terlebih dahulu.',
        'info',
      );
      return;
    }
    const [mapel, jenis, where] = [exam.mapel, exam.jenis_evaluasi, results.kelasInView].map(
      text => `<b>${escapeHtml(text)}</b>`,
    );
    const { isConfirmed } = await dialogService.fire({
      title: 'Kirim Nilai ke Buku Nilai?',
      html: `Sebanyak <b>${hasilList.length}</b> skor LJK akan dimasukkan ke buku nilai ${mapel} (${jenis}) kelas ${where}.<br><br><small>Nilai otomatis masuk sesuai kelas masing-masing siswa.</small>`,
      icon: 'question',
      showCancelButton: true,
      confirmButtonText: 'Simpan ke Buku Nilai',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    setSending(true);
    try {
      const { syncedCount, offline } = await syncHasilToNilai({ ujian: exam, hasilList, namaGuru });
      await refreshResults(exam);
      dialogService.toast(
        offline ? 'Masuk Antrean Offline' : 'Berhasil Disinkronkan',
        offline ? 'info' : 'success',
        `${syncedCount} nilai siswa telah masuk ke Buku Nilai.`,
      );
    } catch (error) {
      void dialogService.fire(
        'Gagal Sinkron',
        messageOf(error) || 'Tidak dapat menyinkronkan ke tabel nilai.',
        'error',
      );
    } finally {
      setSending(false);
    }
  }

  return (
    <main className="px-4 pt-[calc(var(--safe-top)+1rem)] pb-[calc(var(--safe-bottom)+1.5rem)] has-[.exam-bar]:max-md:pb-[calc(var(--safe-bottom)+7rem)] in-data-demo:max-md:pt-32 sm:px-6">
      <Page>
        <div id="tour-ljk-hero">
          <PageHeader
            module={ScanLine}
            title="Scanner LJK Otomatis"
            note={`${namaGuru.split(' ')[0]} • Pure Local OMR (Offline, tanpa kuota AI)`}
            back="/"
            actions={
              <>
                <Button
                  variant="light"
                  icon={Compass}
                  title="Putar Ulang Panduan Scanner LJK"
                  onClick={startTour}
                >
                  Panduan
                  {!tour.isCompleted && <Badge tone="accent">BARU</Badge>}
                </Button>
                <Button
                  variant="light"
                  icon={Info}
                  title="Dual Fungsi OMR — Lihat perbedaan QR TaviNelo dan LJK Luar"
                  onClick={() => setDialog('modes')}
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
            { key: 'paket', label: 'Paket', value: exams.data?.length ?? 0, note: 'ujian' },
            {
              key: 'scan',
              label: 'Terpindai',
              value: `${figures.scannedCount}/${results.roster.length}`,
              note: 'lembar',
            },
            { key: 'rata', label: 'Rata-Rata', value: figures.avg, note: `${figures.tuntasCount} tuntas` },
          ]}
        />
        <div
          className={cx(
            'grid items-start gap-4 lg:gap-5',
            exam ? 'lg:grid-cols-[22.5rem_minmax(0,1fr)]' : 'mx-auto max-w-xl',
          )}
        >
          <PackageCard
            exams={exams}
            exam={exam}
            onChoose={setChosenId}
            period={period}
            onPeriod={setPeriod}
            idSekolah={id_sekolah}
            unsynced={figures.unsyncedCount}
            isSending={isSending}
            onCreate={() => openExam(null)}
            onEdit={() => openExam(exam)}
            onDelete={removeExam}
            onMode={template_mode => exam && patchLjkUjian(exam, { template_mode })}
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
        onSave={saveExam}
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
                startNis={startNis}
                classOptions={targetClasses}
                initialClassFilter={kelas}
                namaGuru={namaGuru}
                usernameGuru={username}
                onUpdateUjianConfig={patch => patchLjkUjian(exam, patch)}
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
