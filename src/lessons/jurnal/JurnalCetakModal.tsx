/*
 * Previews the journals to be printed and writes them to a PDF or a workbook. It works on either
 * one entry handed in or all that a filter finds, and brings both into the same query shape so
 * that preview, count and download needn't tell them apart. A download reads the lesson marks into
 * rows, builds the file from these and then hands it over. The choice travels separately from the
 * entries and only words the headings and file names.
 */
import { FileSpreadsheet, FileText } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewest } from '@/core/backend/useNewest';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { SkeletonRows } from '@/ui/Skeleton';
import { useLast } from '@/ui/useLast';
import { parseMateriKegiatan } from '../shared/journalBody';
import { ALL, type JournalFilter, journalDate, NO_FILTER } from './journalList';
import { type ReportChoice, reportFileName, reportRows, reportSheet } from './journalReport';
import { readLessonMarks, type TeachingJournalEntry, useJournalsToPrint } from './queries';

/** What is to be printed, and how it was chosen. */
export interface JournalPrint {
  /** One entry alone, or all that a filter lets through. */
  entry?: TeachingJournalEntry;
  /**
   * Journals are asked for only when this is given; with an entry alone it stays out.
   */
  filter?: JournalFilter;
  choice: ReportChoice;
}

interface JurnalCetakModalProps {
  /** Null while the panel is closed. */
  print: JournalPrint | null;
  /** What the list behind it says of the one entry by now. */
  listed: () => unknown;
  teacher: SessionUser;
  onClose: () => void;
}

/**
 * Also the number of placeholder rows while loading. Ten entries show three and the line "... DAN
 * 7 DATA LAINNYA".
 */
const PREVIEWED = 3;

/** Shows what is about to be printed and writes it as a PDF or a workbook. */
export function JurnalCetakModal({ print, listed, teacher, onClose }: JurnalCetakModalProps) {
  // Asked for only while the panel is open. The PDF button waits for it, but the workbook doesn't
  // use it and can be had earlier.
  const kop = useLetterhead(teacher.id_sekolah, print !== null);
  // `print` is null while the panel is closed, yet the panel is still rendered, so the last value
  // is used. Before there has been one, the fallback gives the headings below a choice to read.
  const { entry, filter = NO_FILTER, choice } = useLast(print) ?? { choice: NO_FILTER };
  // Looks at `print` itself, not at the kept filter, so a closed panel passes false here.
  const chosen = useJournalsToPrint(teacher, filter, Boolean(print?.filter));
  // A single entry is already at hand, so it takes the place of the data and clears the error,
  // whatever the state of the query under it.
  const query = entry ? { ...chosen, data: [entry], isError: false } : chosen;
  const entries = query.data ?? [];
  const newest = useNewest(entries);
  const [isBusy, setBusy] = useState(false);
  // `||` also passes over empty strings, not just missing names.
  const name = teacher.nama || teacher.username || 'Guru';

  async function download(ending: 'pdf' | 'xlsx') {
    setBusy(true);
    try {
      // The marks are read at the click, not for the preview. If that fails no file is made, and
      // the dialog below tells why.
      const rows = await reportRows(entries, readLessonMarks);
      // The PDF code is loaded when the first PDF is asked for, so it doesn't weigh on those who
      // only look or take a workbook. A failed load ends in the same catch.
      const file =
        ending === 'xlsx'
          ? await generateExcelInWorker(reportSheet(rows))
          : await (await import('./journalPdf')).journalPdf({
              rows,
              choice,
              teacher: name,
              schoolName: teacher.nama_sekolah || 'NAMA SEKOLAH',
              kop: kop.data,
            });
      // The last argument tells what the data is by now: for one entry what the list behind says,
      // for a filter the newest query result. It must fit the case, as a single entry isn't part
      // of the query.
      const isKept = await hybridDownloadBlob(
        file,
        `${reportFileName(choice, name)}.${ending}`,
        entry ? listed : newest,
      );
      // The list behind it shows the entry as it is by now.
      if (!isKept && entry) onClose();
    } catch (error) {
      console.error('Gagal membuat berkas jurnal:', error);
      void dialogService.fire({
        title: 'Gagal',
        text: `File jurnal gagal dibuat: ${messageOf(error)}`,
        icon: 'error',
      });
    } finally {
      setBusy(false);
    }
  }
  // Being busy turns off both buttons, so a second file can't be started while one is being made.
  const isDisabled = entries.length === 0 || isBusy;

  return (
    <Panel
      open={print !== null}
      onClose={onClose}
      title="Cetak Jurnal"
      note={[
        query.data ? `${entries.length} Data` : 'Memuat data',
        choice.kelas === ALL ? 'S. Kelas' : choice.kelas,
        choice.mapel === ALL ? 'S. Mapel' : choice.mapel,
      ].join(' • ')}
      footer={
        <>
          <Button icon={FileSpreadsheet} disabled={isDisabled} onClick={() => download('xlsx')}>
            {isBusy ? 'MEMPROSES...' : 'UNDUH FORMAT EXCEL'}
          </Button>
          <Button
            variant="primary"
            icon={FileText}
            disabled={isDisabled || !kop.data}
            onClick={() => download('pdf')}
          >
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
        <AsyncView
          query={query}
          errorTitle="Jurnal belum bisa dimuat"
          loading={<SkeletonRows rows={PREVIEWED} picture={false} />}
          empty={
            <p className="mt-4 text-center text-muted text-sm">
              Tidak ada data jurnal untuk ditampilkan pada filter ini.
            </p>
          }
        >
          {() => (
            <ul className="mt-4 space-y-2">
              {entries.slice(0, PREVIEWED).map(each => (
                <Preview key={each.id_jurnal} entry={each} />
              ))}
            </ul>
          )}
        </AsyncView>
        {entries.length > PREVIEWED && (
          <p className="mt-3 text-center text-muted text-xs">
            ... DAN {entries.length - PREVIEWED} DATA LAINNYA
          </p>
        )}
      </div>
    </Panel>
  );
}

/**
 * An entry without a topic simply lacks that line, while a missing description shows as '-'.
 */
function Preview({ entry }: { entry: TeachingJournalEntry }) {
  const { topik, uraian } = parseMateriKegiatan(entry.materi_kegiatan);
  return (
    <li className="rounded-control border border-line bg-card p-3 text-sm">
      <p className="font-medium">
        {entry.kelas} · {entry.mata_pelajaran}
      </p>
      <p className="text-muted text-xs">{journalDate(entry)}</p>
      {topik && <p>{topik}</p>}
      <p className="line-clamp-2 text-muted">{uraian || '-'}</p>
    </li>
  );
}
