import { FileText, Printer, Send } from 'lucide-react';
import { hybridDownloadPdf } from '@/core/documents/hybridDownload';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Panel } from '@/ui/Panel';
import { exportPdf } from '../documents/exports';
import { financeKop, resolveFinanceLetterhead } from '../documents/financeLetterhead';
import { detailHtml } from './detailHtml';
import { detailMessage } from './detailMessage';
import { type AuditDetailRecord, detailRows } from './detailRows';

interface DetailInformasiModalProps {
  record: AuditDetailRecord;
  idSekolah: string;
  onClose: () => void;
}

/** One row of a report in full, to be passed on. */
export function DetailInformasiModal({ record, idSekolah, onClose }: DetailInformasiModalProps) {
  const letterhead = () => financeKop(idSekolah);

  const handleKirimWaDetail = () =>
    void sendWhatsApp(detailMessage(record, resolveFinanceLetterhead(idSekolah).namaSekolah));
  const handleUnduhPdfDetail = () =>
    exportPdf(
      'Memproses PDF...',
      async () => ({
        pdf: await (await import('./detailPaper')).detailPdf(record, letterhead()),
        name: `Dokumen_${record.type}_${Date.now()}.pdf`,
      }),
      ({ file, name }) => void hybridDownloadPdf(file, name),
    );
  // At once: browsers block a window that opens long after the tap.
  const handleCetakDetail = () =>
    void hybridPrintHtml(detailHtml(record, letterhead()), `Detail_Laporan_${record.type}`);

  return (
    <Panel
      open
      onClose={onClose}
      title="Detail Informasi"
      footer={
        <>
          <Button icon={Send} onClick={handleKirimWaDetail}>
            Kirim WA
          </Button>
          <Button icon={FileText} onClick={() => void handleUnduhPdfDetail()}>
            PDF
          </Button>
          <Button icon={Printer} onClick={handleCetakDetail}>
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
    </Panel>
  );
}
