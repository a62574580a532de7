/*
 * Lets the user pick all classes, one class or one teacher, and prints that pick. The mode and the
 * two pickers reduce to one choice, and that choice feeds a print area portalled into the body,
 * hidden on screen and shown only on paper. Submitting closes the panel, waits, then hands the
 * area's id to the print helper. The browser's own print command takes the same area, so the
 * sheets are also drawn on demand just before printing.
 */
import { useQuery } from '@tanstack/react-query';
import { Download } from 'lucide-react';
import { useEffect, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { masterKop } from '@/core/documents/masterKop';
import { A4_ACROSS } from '@/core/documents/paper';
import { usePrintArea } from '@/core/documents/printArea';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { Combobox } from '@/ui/Combobox';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import type { TimetableScope, TimetableSlot } from '../slots';
import type { Timetable } from './queries';
import { type PrintChoice, TimetablePrintArea } from './TimetablePrintArea';

/**
 * Ties three things together: the page setup from usePrintArea, the portalled div's id and the
 * element that hybridPrintElement is told to print. They have to stay the same id.
 */
const AREA = 'print-area';

const MODES: { value: PrintChoice['mode']; label: string; text: string }[] = [
  { value: 'matriks', label: 'Semua', text: 'Kelas' },
  { value: 'kelas', label: '1 Kelas', text: '(Mingguan)' },
  { value: 'guru', label: '1 Guru', text: '(Mingguan)' },
];

interface PdfExportDialogProps {
  open: boolean;
  onClose: () => void;
  scope: TimetableScope;
  timetable: Timetable;
  /** With the moves that wait to be saved. */
  slots: readonly TimetableSlot[];
  /** The day and class that the screen is narrowed to; null for all. */
  hari: string | null;
  kelas: string | null;
}

/** Chooses what of the timetable goes onto paper. The browser's own print command prints the same choice. */
export function PdfExportDialog({
  open,
  onClose,
  scope,
  timetable,
  slots,
  hari,
  kelas,
}: PdfExportDialogProps) {
  const { accounts, settings, slotClasses } = timetable;
  // Undefined until the query delivers. Until then the submit button is disabled and the print
  // area stays empty, whatever is chosen.
  const kop = useQuery(masterKop(scope.id_sekolah)).data;
  const [mode, setMode] = useState<PrintChoice['mode']>('matriks');
  const [username, setUsername] = useState<string | null>(null);
  // Separate from the kelas prop: the screen's class filter narrows only the matrix and doesn't
  // preselect a class here.
  const [printKelas, setPrintKelas] = useState<string | null>(null);
  const [isPrinting, setPrinting] = useState(false);
  // A large school's sheets are thousands of cells: they are drawn for whoever prints.
  const [isWanted, setWanted] = useState(false);
  // Set during render, so the sheets are mounted along with the opening panel. The isWanted test
  // keeps this from looping. Nothing sets it back, so the sheets outlive the closing of the panel,
  // which the printing after onClose depends on.
  if (open && !isWanted) setWanted(true);
  usePrintArea(AREA, A4_ACROSS);
  useEffect(() => {
    // The browser captures the page once the beforeprint handlers have returned. Without flushSync
    // React could render the sheets after that, and the paper would lack them.
    const draw = () => flushSync(() => setWanted(true));
    window.addEventListener('beforeprint', draw);
    return () => window.removeEventListener('beforeprint', draw);
  }, []);

  const teacher = accounts.find(account => account.username === username);
  // A null marks a mode whose class or teacher hasn't been picked yet; it disables submitting and
  // leaves the area empty. For the matrix, hari 'Senin' with kelas null gives days ['Senin'] and
  // every entry of slotClasses.
  const choices: Record<PrintChoice['mode'], PrintChoice | null> = {
    matriks: {
      mode: 'matriks',
      days: hari ? [hari] : settings.hariAktif,
      classes: kelas ? [kelas] : slotClasses,
    },
    kelas: printKelas ? { mode: 'kelas', kelas: printKelas } : null,
    guru: username ? { mode: 'guru', username, nama: teacher?.nama || username } : null,
  };
  const choice = choices[mode];

  async function printTimetable() {
    // Bars a second submit during the wait below.
    setPrinting(true);
    onClose();
    // The panel has left the screen by then.
    await new Promise(resolve => setTimeout(resolve, 500));
    void hybridPrintElement(AREA, 'Jadwal_Pelajaran', true);
    setPrinting(false);
  }

  return (
    <>
      <Panel
        open={open}
        onClose={onClose}
        title="Ekspor PDF"
        onSubmit={() => choice && kop && !isPrinting && void printTimetable()}
        footer={
          <>
            <Button onClick={onClose}>Batal</Button>
            <Button
              type="submit"
              variant="primary"
              icon={Download}
              disabled={!choice || !kop || isPrinting}
              busy={isPrinting}
            >
              {isPrinting ? 'Memproses...' : 'Unduh Sekarang'}
            </Button>
          </>
        }
      >
        <ChoiceTiles
          label="Bentuk jadwal"
          options={MODES}
          value={mode}
          onChange={setMode}
          className="mb-4 sm:grid-cols-3"
        />
        {mode === 'matriks' && (
          <Notice tone="attention">
            PDF Matriks akan merender sesuai dengan Filter Kelas yang saat ini Anda pilih di layar.
          </Notice>
        )}
        {mode === 'guru' && (
          <Combobox
            label="Pilih Guru"
            placeholder="-- Pilih Nama Guru --"
            options={accounts.map(account => ({
              value: account.username,
              label: account.nama || account.username,
            }))}
            value={username}
            onChange={setUsername}
          />
        )}
        {mode === 'kelas' && (
          <Combobox
            label="Pilih Kelas"
            placeholder="-- Pilih Kelas --"
            options={slotClasses}
            value={printKelas}
            onChange={setPrintKelas}
          />
        )}
      </Panel>
      {createPortal(
        <div id={AREA} className="hidden print:block">
          {isWanted && choice && kop && (
            <TimetablePrintArea scope={scope} kop={kop} slots={slots} settings={settings} choice={choice} />
          )}
        </div>,
        document.body,
      )}
    </>
  );
}
