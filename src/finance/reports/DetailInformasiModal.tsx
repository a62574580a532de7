/*
 * Shows one report row as a list of facts and passes it on by WhatsApp, as a PDF or to the
 * printer. The same record feeds all of these, each through its own builder. Sending, saving and
 * printing wait for the school's letterhead, while the facts can be read at once. A ledger line
 * can also be handed over for correction.
 */
import { FileText, Printer, Send } from 'lucide-react';
import { useNewest } from '@/core/backend/useNewest';
import { hybridDownloadPdf } from '@/core/documents/hybridDownload';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Panel } from '@/ui/Panel';
import { CorrectionButton } from '../cashbook/CorrectionButton';
import type { CashBookLine } from '../cashbook/ledger';
import { exportPdf } from '../documents/exports';
import { useFinanceLetterhead } from '../documents/financeLetterhead';
import { schoolKop } from '../documents/schoolKop';
import { detailHtml } from './detailHtml';
import { detailMessage } from './detailMessage';
import { type AuditDetailRecord, detailRows } from './detailRows';

/**
 * The caller decides whether the panel exists: it is drawn open as long as it is mounted, and
 * `onClose` has to take it away.
 */
interface DetailInformasiModalProps {
  record: AuditDetailRecord;
  idSekolah: string;
  onClose: () => void;
  onCorrect: (line: CashBookLine) => void;
}

/** One row of a report in full, to be passed on. */
export function DetailInformasiModal({ record, idSekolah, onClose, onCorrect }: DetailInformasiModalProps) {
  const letterhead = useFinanceLetterhead(idSekolah);
  // Stays falsy until the letterhead is there. The buttons are disabled by it, and the handlers
  // check again, which also narrows the types.
  const kop = letterhead && schoolKop(letterhead);
  // Goes along with all three ways out, so a new one should take it too.
  const newest = useNewest(record);

  // The message needs just the school's name, not the full heading.
  const handleKirimWaDetail = () =>
    letterhead && void sendWhatsApp(detailMessage(record, letterhead.namaSekolah), null, newest);
  // The code that draws the PDF is loaded on the first click, not with the panel. Milliseconds in
  // the name keep repeated downloads of the same kind apart, as in Dokumen_buku_besar_ followed by
  // the time.
  const handleUnduhPdfDetail = () =>
    kop &&
    exportPdf(
      'Memproses PDF...',
      async () => ({
        pdf: await (await import('./detailPaper')).detailPdf(record, kop),
        name: `Dokumen_${record.type}_${Date.now()}.pdf`,
      }),
      ({ file, name }) => void hybridDownloadPdf(file, name, newest),
    );
  // At once: browsers block a window that opens long after the tap.
  const handleCetakDetail = () =>
    kop &&
    void hybridPrintHtml(detailHtml(record, kop), `Detail_Laporan_${record.type}`, false, true, {
      restsOn: newest,
    });

  // Rows meant for paper alone turn into `false` in the list of facts. The check on 'buku_besar'
  // also narrows the record, so that its data is known to be a cash book line for the correction.
  return (
    <Panel
      open
      onClose={onClose}
      title="Detail Informasi"
      footer={
        <>
          <Button icon={Send} disabled={!kop} onClick={handleKirimWaDetail}>
            Kirim WA
          </Button>
          <Button icon={FileText} disabled={!kop} onClick={() => void handleUnduhPdfDetail()}>
            PDF
          </Button>
          <Button icon={Printer} disabled={!kop} onClick={handleCetakDetail}>
            Cetak
          </Button>
          <Button onClick={onClose} className="max-sm:basis-full sm:order-first sm:mr-auto">
            Tutup
          </Button>
        </>
      }
    >
      <Facts
        facts={detailRows(record).map(
          ({ label, value, isHighlight, onlyPaper }) =>
            !onlyPaper && [
              label,
              isHighlight ? (
                <span key={label} className="font-semibold text-base">
                  {value}
                </span>
              ) : (
                (value ?? '-')
              ),
            ],
        )}
      />
      {record.type === 'buku_besar' && (
        <CorrectionButton
          idSekolah={idSekolah}
          line={record.data}
          onClick={() => {
            // Both calls fall into one click, which React draws as one update: this panel goes and
            // the correction appears together.
            onClose();
            onCorrect(record.data);
          }}
          className="mt-4 max-sm:w-full"
        />
      )}
    </Panel>
  );
}
