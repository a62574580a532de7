/*
 * Mounts widgets that need a host page: a scanner, a date picker, a guided tour, dialogs, a form
 * panel, document headings and a module frame. The address chooses between two pages, the frame
 * alone or the widgets in a column. The sections keep their own state and echo results into output
 * elements with test ids. The query client wraps both pages, and the document section appears just
 * when a session gives a school.
 */
import '@/ui/theme.css';
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { DoorOpen, HandCoins, ScanLine } from 'lucide-react';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { queryClient } from '@/core/backend/queryClient';
import { MasterKopSettings } from '@/core/documents/kopEditor/MasterKopSettings';
import { type MasterKopConfig, masterKop } from '@/core/documents/masterKop';
import { generateMasterKopHtml, generateMasterSignatureHtml } from '@/core/documents/masterKopHtml';
import { previewThenPrint } from '@/core/documents/previewThenPrint';
import { readSession } from '@/core/session/sessionRecord';
import { useLjkTour } from '@/core/tours/useFeatureTour';
import { CustomDateTimePicker } from '@/core/widgets/CustomDateTimePicker';
import { TourLjk } from '@/exams/ljk/TourLjk';
import { QRScannerModal } from '@/inventory/QRScannerModal';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { PageHeader } from '@/ui/PageHeader';
import { SignaturePad } from '@/ui/SignaturePad';

/** Shared pieces that only later screens use, on a page of their own. */
function Widgets() {
  const [isScanning, setScanning] = useState(false);
  // Filled by a successful scan. Closing the scanner is a separate callback that leaves the code
  // as it is.
  const [code, setCode] = useState('');
  const [deadline, setDeadline] = useState('');
  const tour = useLjkTour();
  // The tour flag is turned into text because React draws nothing for a boolean, which would leave
  // the output empty in both cases.
  return (
    <main className="mx-auto max-w-md space-y-4 p-4">
      <Button id="tour-ljk-hero" onClick={() => setScanning(true)}>
        Pindai
      </Button>
      <output data-testid="code">{code}</output>
      <QRScannerModal isOpen={isScanning} onClose={() => setScanning(false)} onScanSuccess={setCode} />
      <CustomDateTimePicker label="Tenggat" value={deadline} onChange={setDeadline} />
      <output data-testid="deadline">{deadline}</output>
      <Button id="tour-ljk-create" onClick={tour.startTour}>
        Panduan
      </Button>
      <output data-testid="tour">{String(tour.isCompleted)}</output>
      <TourLjk isOpen={tour.isOpen} onClose={() => tour.setIsOpen(false)} onComplete={tour.markCompleted} />
    </main>
  );
}

/**
 * Puts a form panel and two dialogs side by side, one that asks for confirmation and one with a
 * select. Both dialogs go through ask and report into the same answer, so the latest result
 * replaces the one before.
 */
function Questions() {
  const [isOpen, setOpen] = useState(false);
  // The flag goes up and nothing lowers it. It lives outside FormPanel, so an added row is there
  // again when the panel is closed and reopened.
  const [hasRow, setRow] = useState(false);
  const [level, setLevel] = useState<string | null>(null);
  const [answer, setAnswer] = useState('');
  // The caller's options are spread last, so a question can override showCancelButton.
  async function ask(options: DialogOptions) {
    // The promise settles once the dialog has ended. Confirming stores the value as text and
    // cancelling stores 'batal'; a dismissal for another reason leaves the earlier answer
    // standing.
    const { isConfirmed, value, dismiss } = await dialogService.fire({ showCancelButton: true, ...options });
    // A held key presses the page's button again, too: the newer question then takes the place of the older.
    if (isConfirmed) setAnswer(String(value));
    else if (dismiss === 'cancel') setAnswer('batal');
  }
  return (
    <section className="space-x-2 p-4">
      <Button onClick={() => setOpen(true)}>Isi Formulir</Button>
      <FormPanel open={isOpen} title="Formulir" onClose={() => setOpen(false)} onSave={async () => undefined}>
        <CustomDropdown label="Tingkat" options={['10', '11', '12']} value={level} onChange={setLevel} />
        <SignaturePad label="Tanda Tangan" onChange={() => undefined} />
        <Button onClick={() => undefined}>Tes Koneksi</Button>
        <Button onClick={() => setRow(true)}>Tambah Baris</Button>
        {hasRow && <input aria-label="Baris" />}
      </FormPanel>
      <Button onClick={() => ask({ title: 'Hapus siswa?', danger: true, confirmButtonText: 'Ya, Hapus' })}>
        Hapus Siswa
      </Button>
      <Button
        onClick={() => ask({ title: 'Jenis', input: 'select', inputOptions: { kuis: 'Kuis', tts: 'TTS' } })}
      >
        Pilih Jenis
      </Button>
      <output data-testid="answer">{answer}</output>
    </section>
  );
}

/**
 * Builds the document as one HTML string, heading, image, table of 40 rows and signature, and
 * hands it to the preview. The heading settings come in as an argument, so they must be loaded
 * before this is called.
 */
function printRecap(kop: MasterKopConfig) {
  // Array.from calls this with undefined and the index, so the first argument goes unused and
  // index 0 becomes row 1, "Siswa 1". The rows are then joined with an empty separator; an array
  // put straight into the template would leave commas between them.
  const row = (_: unknown, index: number) => `<tr><td>${index + 1}</td><td>Siswa ${index + 1}</td></tr>`;
  return previewThenPrint({
    title: 'Pratinjau Rekap',
    confirm: 'Cetak Sekarang',
    printTitle: 'Rekap X-1 (Ganjil)',
    html: `${generateMasterKopHtml(kop, { title: 'Rekap Kelas', subtitle: 'X-1' })}
<img src="/tanda-tangan.png" alt=""><table><tr><th>No</th><th>Nama</th></tr>${Array.from({ length: 40 }, row).join('')}</table>
${generateMasterSignatureHtml(kop, { nama: 'Siti Rahmawati', jabatan: 'Wali Kelas' })}`,
  });
}

function Documents({ idSekolah }: { idSekolah: string }) {
  // Until the settings arrive kop is undefined and the print button is absent, so a test has to
  // wait for the button. The settings editor below does not wait for them here.
  const { data: kop } = useQuery(masterKop(idSekolah));
  return (
    <section className="space-y-4 p-4">
      {kop && <Button onClick={() => printRecap(kop)}>Cetak Rekap</Button>}
      <MasterKopSettings idSekolah={idSekolah} />
    </section>
  );
}

/**
 * The same list feeds the side menu and the bar, so an id names the same place in both. The second
 * entry carries the extra looks, a raised colour and a mark with a count of 3.
 */
const PLACES = [
  { id: 'scan', label: 'Pindai', icon: ScanLine },
  {
    id: 'loans',
    label: 'Pinjaman',
    icon: HandCoins,
    raised: 'bg-accent',
    mark: { count: 3, title: '3 menunggu' },
  },
  { id: 'rooms', label: 'Ruangan', icon: DoorOpen },
];

/** A module whose places are parts of one page. */
function Module() {
  // Has to be the id of an entry in PLACES. The frame reports a choice by id, and the output shows
  // it as the content of the page.
  const [place, setPlace] = useState('scan');
  // The outer height is that of the visible screen, which gives the frame a bounded space to fill.
  // The header is a function because the frame supplies the tabs that go into it.
  return (
    <div className="h-dvh">
      <ModuleFrame
        menu={[{ label: 'Inventaris', places: PLACES }]}
        bar={PLACES}
        chosen={place}
        onChoose={setPlace}
        header={tabs => <PageHeader module={DoorOpen} title="Inventaris" note="Senin" actions={tabs} />}
      >
        <output data-testid="place">{place}</output>
      </ModuleFrame>
    </div>
  );
}

/**
 * Undefined without a session. The widgets and questions are drawn all the same, and just the
 * document section is left out.
 */
const idSekolah = readSession()?.id_sekolah;
// The whole query string is compared, so '?module=1' or '?module&x' shows the widgets instead. The
// router wraps the module page alone.
createRoot(document.getElementById('root')!).render(
  <QueryClientProvider client={queryClient}>
    {location.search === '?module' ? (
      <BrowserRouter>
        <Module />
      </BrowserRouter>
    ) : (
      <>
        <Widgets />
        <Questions />
        {idSekolah && <Documents idSekolah={idSekolah} />}
      </>
    )}
  </QueryClientProvider>,
);
