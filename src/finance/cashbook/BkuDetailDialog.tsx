/*
 * Shows one cash book line with its facts and the buttons to correct it or print its papers. The
 * line clicked in the list is where it starts; useChosen gets a reader for the same id and returns
 * the row that is shown and handed on. The buttons share closeAnd, which checks, closes and then
 * calls back. The printing and the correction form are the caller's work.
 */
import { Printer, ReceiptText } from 'lucide-react';
import { isStillTrue } from '@/core/app/dialogService';
import { useChosen } from '@/core/backend/useChosen';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { CorrectionButton } from './CorrectionButton';
import { StateBadge } from './LedgerTable';
import { type CashBookLine, categoryName } from './ledger';
import { CASH_BOOK, readBookLine } from './queries';

/**
 * Built once, as creating a formatter costs more than using it. No time zone is given, so the
 * device's own applies.
 */
const longMoment = new Intl.DateTimeFormat('id-ID', {
  day: '2-digit',
  month: 'long',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

interface BkuDetailDialogProps {
  idSekolah: string;
  line: CashBookLine;
  /**
   * Decides whether the correction button is there at all; the cash book sets it only in its BKU
   * view.
   */
  isPosted: boolean;
  onClose: () => void;
  onReceipt: (line: CashBookLine) => void;
  onVoucher: (line: CashBookLine) => void;
  onCorrect: (line: CashBookLine) => void;
}

/** One line of the book with its papers. */
export function BkuDetailDialog({
  idSekolah,
  line: listed,
  isPosted,
  onClose,
  onReceipt,
  onVoucher,
  onCorrect,
}: BkuDetailDialogProps) {
  // The key begins with CASH_BOOK, so whatever refreshes the cash book by that prefix reaches this
  // line too.
  const { row: line, restsOn } = useChosen([CASH_BOOK, idSekolah, listed.id_trx], listed, ({ id_trx }) =>
    readBookLine(idSekolah, id_trx),
  );
  // Has to stay below the hook, which must run on every render. After it, closeAnd and the facts
  // can count on a line.
  if (!line) return null;
  const closeAnd = (action: (line: CashBookLine) => void) => async () => {
    // If the answer is no, the dialog stays open and the action doesn't run.
    if (!(await isStillTrue(undefined, restsOn))) return;
    // Closes first, so that a form or preview opened by the action doesn't share the screen with
    // this dialog. The line is still held by the closure.
    onClose();
    action(line);
  };
  return (
    <Panel
      open
      onClose={onClose}
      title="Detail Mutasi Kas"
      footer={
        <>
          {isPosted && (
            <CorrectionButton
              idSekolah={idSekolah}
              line={listed}
              onClick={closeAnd(onCorrect)}
              className="max-sm:basis-full sm:mr-auto"
            />
          )}
          <Button
            icon={ReceiptText}
            title="Cetak Kwitansi Standar SPJ BOS (lengkap dengan lampiran Nota)"
            onClick={closeAnd(onReceipt)}
          >
            Kwitansi BOS
          </Button>
          <Button
            variant="primary"
            icon={Printer}
            title="Cetak Bukti Transaksi (BKM/BKK) PDF"
            onClick={closeAnd(onVoucher)}
          >
            Cetak Bukti PDF
          </Button>
        </>
      }
    >
      <Facts
        facts={[
          [
            'ID Transaksi',
            <span key="id" className="break-all font-mono font-normal text-xs">
              {line.id_trx}
            </span>,
          ],
          ['Tanggal & Waktu', longMoment.format(new Date(line.waktu))],
          ['Kategori', categoryName(line.kategori, line.sub_kategori)],
          ['Sumber Dana', line.sumber_dana],
          ['Pemasukan', <Money key="in" value={line.masuk} way="in" />],
          ['Pengeluaran', <Money key="out" value={line.keluar} way="out" />],
          ['Keterangan Uraian', line.keterangan],
          ['Status', <StateBadge key="state" status={line.status_approval} />],
        ]}
      />
    </Panel>
  );
}
