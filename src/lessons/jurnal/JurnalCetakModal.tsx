import { useQuery } from '@tanstack/react-query';
import { FileSpreadsheet, FileText } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { masterKop } from '@/core/documents/masterKop';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import { parseMateriKegiatan } from './journalBody';
import { ALL, NO_FILTER } from './journalList';
import { type ReportChoice, reportFileName, reportRows, reportSheet } from './journalReport';
import { type Journal, readLessonMarks } from './queries';

/** What is to be printed, and how it was chosen. */
export interface JournalPrint {
  entries: readonly Journal[];
  choice: ReportChoice;
}

interface JurnalCetakModalProps {
  /** Null while the panel is closed. */
  print: JournalPrint | null;
  teacher: SessionUser;
  onClose: () => void;
}

const PREVIEWED = 3;
const NOTHING: JournalPrint = { entries: [], choice: NO_FILTER };

/** Shows what is about to be printed and writes it as a PDF or a workbook. */
export function JurnalCetakModal({ print, teacher, onClose }: JurnalCetakModalProps) {
  const { data: kop } = useQuery(masterKop(teacher.id_sekolah));
  const { entries, choice } = useLast(print) ?? NOTHING;
  const [isBusy, setBusy] = useState(false);
  const name = teacher.nama || teacher.username || 'Guru';

  async function download(ending: 'pdf' | 'xlsx') {
    setBusy(true);
    try {
      const rows = await reportRows(entries, readLessonMarks);
      const file =
        ending === 'xlsx'
          ? await generateExcelInWorker(reportSheet(rows))
          : (await import('./journalPdf')).journalPdf({
              rows,
              choice,
              teacher: name,
              schoolName: teacher.nama_sekolah || 'NAMA SEKOLAH',
              kop,
            });
      await hybridDownloadBlob(file, `${reportFileName(choice, name)}.${ending}`);
    } catch (error) {
      console.error('Gagal membuat berkas jurnal:', error);
      void dialogService.fire({
        title: 'Gagal',
        text: `Berkas jurnal gagal dibuat: ${messageOf(error)}`,
        icon: 'error',
      });
    } finally {
      setBusy(false);
    }
  }
  const isDisabled = entries.length === 0 || isBusy;

  return (
    <Panel
      open={print !== null}
      onClose={onClose}
      title="Cetak Jurnal"
      note={[
        `${entries.length} Data`,
        choice.kelas === ALL ? 'S. Kelas' : choice.kelas,
        choice.mapel === ALL ? 'S. Mapel' : choice.mapel,
      ].join(' • ')}
      footer={
        <>
          <Button icon={FileSpreadsheet} disabled={isDisabled} onClick={() => download('xlsx')}>
            {isBusy ? 'MEMPROSES...' : 'UNDUH FORMAT EXCEL'}
          </Button>
          <Button variant="primary" icon={FileText} disabled={isDisabled} onClick={() => download('pdf')}>
            {isBusy ? 'MEMPROSES...' : 'UNDUH FORMAT PDF'}
          </Button>
        </>
      }
    >
      <div className="rounded-card border border-line bg-sunken p-4">
        <div className="text-center">
          <h3 className="text-base">
            {choice.kelas === ALL
              ? 'JURNAL MENGAJAR GURU'
              : `JURNAL MENGAJAR KELAS ${choice.kelas.toUpperCase()}`}
          </h3>
          <p className="text-muted text-sm">{name}</p>
          <p className="mt-2 flex justify-center gap-1.5 empty:hidden">
            {choice.mapel !== ALL && <Badge tone="accent">{choice.mapel}</Badge>}
            {choice.bulan !== ALL && <Badge tone="accent">{choice.bulan}</Badge>}
          </p>
        </div>
        <ul className="mt-4 space-y-2">
          {entries.slice(0, PREVIEWED).map(entry => (
            <Preview key={entry.id_jurnal} entry={entry} />
          ))}
        </ul>
        {entries.length === 0 && (
          <p className="text-center text-muted text-sm">
            Tidak ada data jurnal untuk ditampilkan pada filter ini.
          </p>
        )}
        {entries.length > PREVIEWED && (
          <p className="mt-3 text-center text-muted text-xs">
            ... DAN {entries.length - PREVIEWED} DATA LAINNYA
          </p>
        )}
      </div>
    </Panel>
  );
}

function Preview({ entry }: { entry: Journal }) {
  const { topik, uraian } = parseMateriKegiatan(entry.materi_kegiatan);
  return (
    <li className="rounded-control border border-line bg-card p-3 text-sm">
      <p className="font-medium">
        {entry.kelas} · {entry.mata_pelajaran}
      </p>
      <p className="text-muted text-xs">{entry.tanggal}</p>
      {topik && <p>{topik}</p>}
      <p className="line-clamp-2 text-muted">{uraian || '-'}</p>
    </li>
  );
}
