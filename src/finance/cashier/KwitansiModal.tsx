/*
 * Shows the receipt of one row of the counter's history and lets it be printed or sent by
 * WhatsApp. The row's _type decides which of two queries fetches the lines; both yield the same
 * form, from which the list, the total and the message are made. No lines after loading means that
 * the payment was given back or the savings movement cancelled: a notice takes the place of the
 * paper and both buttons stay disabled. Printing and sending are also handed the key of the query
 * they rest on.
 */
import { useQuery } from '@tanstack/react-query';
import { MessageCircle, Printer, Undo2 } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { RECEIPT } from '@/core/documents/paper';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { receiptMessage } from '@/core/lib/parentMessages';
import { readSession } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { useFinanceLetterhead } from '../documents/financeLetterhead';
import { LetterheadBlock } from '../documents/LetterheadBlock';
import { formatRupiah } from '../shared/keuanganUtils';
import { paymentLines, savingsLine } from './counterQueries';
import { type CounterHistoryRow, paysBills } from './history';
import { longDay, shortMoment } from './moments';

/**
 * Ties the paper to the print call. Both have to use the same id, or printing has no sheet to
 * find.
 */
const ID = 'print-kwitansi-modal';

interface ReceiptLine {
  id: string;
  kategori: string;
  /**
   * Holds the amount for withdrawals too, as the list, the total and the message read no other
   * field.
   */
  nominal_masuk: number;
  bulan_keterangan: string | null;
}

/**
 * Adds up the lines on the receipt instead of taking a sum from the row, so the total agrees with
 * what stands above it: 100000 and 50000 give 150000, no lines give 0.
 */
const totalOf = (lines: readonly ReceiptLine[]) => lines.reduce((sum, line) => sum + line.nominal_masuk, 0);

/** Savings leave in two ways: handed over, or for bills that were paid with them. */
function wayOf({ _type, nominal_keluar, bulan_keterangan }: CounterHistoryRow) {
  // Payments are sorted out first, together with savings rows from which nothing went out. Only
  // for the rest does the remark decide: 50000 taken out is 'paidBills' if paysBills recognises
  // the remark, otherwise 'handedOut'.
  if (_type === 'trx' || nominal_keluar === 0) return 'received';
  return paysBills(bulan_keterangan) ? 'paidBills' : 'handedOut';
}

/** The receipt as parents get it on their phone. */
const receiptText = (trx: CounterHistoryRow, lines: readonly ReceiptLine[], school: string) =>
  receiptMessage(
    { nama: trx.nama_siswa, kelas: trx.kelas },
    {
      day: longDay(trx.waktu),
      lines: lines.map(line => ({ kategori: line.kategori, amount: formatRupiah(line.nominal_masuk) })),
      total: formatRupiah(totalOf(lines)),
      moved: wayOf(trx),
      cashier: trx.petugas_tu,
      school,
    },
  );

interface KwitansiModalProps {
  trx: CounterHistoryRow;
  idSekolah: string;
  onClose: () => void;
}

/** The receipt of one payment, or of one movement of savings. */
export function KwitansiModal({ trx, idSekolah, onClose }: KwitansiModalProps) {
  const letterhead = useFinanceLetterhead(idSekolah);
  const isPayment = trx._type === 'trx';
  // Hooks can't be called conditionally, so both queries are set up and `enabled` lets one of them
  // run. A payment is looked up by student and moment, because it may have several lines; a
  // savings movement by its own id.
  const payment = useQuery({ ...paymentLines(idSekolah, trx.nis, trx.waktu), enabled: isPayment });
  const saved = useQuery({ ...savingsLine(idSekolah, trx.id), enabled: !isPayment });
  // The view must get the query that runs. The disabled one fetches nothing and would stay at
  // loading.
  const query = isPayment ? payment : saved;
  // The counter's history goes on changing behind it.
  const restsOn = [
    (isPayment ? paymentLines(idSekolah, trx.nis, trx.waktu) : savingsLine(idSekolah, trx.id)).queryKey,
  ];
  // Empty while loading as well as after money was given back, so the buttons are disabled in both
  // cases.
  const lines: readonly ReceiptLine[] = query.data ?? [];

  const print = useRef<HTMLButtonElement>(null);
  const isReady = lines.length > 0;
  // Printing needs the letterhead on top of the lines. The message needs the lines only and can be
  // sent earlier.
  const isPrintable = isReady && !!letterhead;
  // A disabled button can't take the focus, so this waits until printing is possible. From then on
  // Enter prints.
  useEffect(() => {
    if (isPrintable) print.current?.focus();
  }, [isPrintable]);

  // The print code is loaded when it is first needed. In the file name a run of white space
  // becomes one underscore: "A  B" gives "Kwitansi_A_B".
  async function printKwitansi() {
    const { hybridPrintElement } = await import('@/core/documents/hybridPrint');
    await hybridPrintElement(ID, `Kwitansi_${trx.nama_siswa.replace(/\s+/g, '_')}`, false, restsOn);
  }
  // The school's name comes from the session and not from the letterhead, which may not have been
  // read yet.
  const shareKwitansiWhatsApp = () =>
    void sendWhatsApp(receiptText(trx, lines, readSession()?.nama_sekolah ?? ''), null, restsOn);

  // Of the three ways, 'paidBills' and 'handedOut' share the heading for withdrawals; the message
  // is given the exact one. The signature block appears in print only, and without a named cashier
  // a row of 32 dots leaves room to write.
  return (
    <Panel
      open
      onClose={onClose}
      size="sm"
      title="Detail Transaksi"
      footer={
        <>
          <Button icon={MessageCircle} disabled={!isReady} onClick={shareKwitansiWhatsApp}>
            Kirim WA
          </Button>
          <Button
            ref={print}
            variant="primary"
            icon={Printer}
            disabled={!isPrintable}
            onClick={printKwitansi}
          >
            Cetak Struk
          </Button>
        </>
      }
    >
      <AsyncView
        query={query}
        errorTitle="Rincian belum bisa dimuat"
        loading={<p className="py-16 text-center text-muted">Memuat rincian...</p>}
        empty={
          <EmptyState
            icon={Undo2}
            title={
              isPayment ? 'Pembayaran ini sudah dikembalikan' : 'Transaksi tabungan ini sudah dibatalkan'
            }
            text={`Kuitansinya tidak berlaku lagi.${isPayment ? ' Tagihannya terbuka dan dapat dibayar ulang.' : ''}`}
          />
        }
      >
        {() => (
          <PaperView id={ID} paper={RECEIPT}>
            <Sheet className="text-[9pt]">
              {letterhead && <LetterheadBlock letterhead={letterhead} />}
              <Rule />
              <Pair label="Tanggal" value={shortMoment(trx.waktu)} />
              <Pair
                label="Siswa"
                value={
                  <>
                    <b>{trx.nama_siswa}</b>
                    <br />
                    {trx.kelas} • NIS {trx.nis}
                  </>
                }
              />
              <Pair label="Bendahara" value={trx.petugas_tu || '-'} />
              <Rule />
              <p className="mb-[1mm] font-bold">
                {wayOf(trx) === 'received' ? 'Rincian Pembayaran' : 'Rincian Penarikan'}
              </p>
              {lines.map(line => (
                <div key={line.id} className="flex items-baseline justify-between gap-[2mm] py-[0.7mm]">
                  <span className="min-w-0">
                    {line.kategori}
                    {line.bulan_keterangan && (
                      <span className="block break-words text-[8pt]">{line.bulan_keterangan}</span>
                    )}
                  </span>
                  <span className="shrink-0 whitespace-nowrap tabular-nums">
                    {formatRupiah(line.nominal_masuk)}
                  </span>
                </div>
              ))}
              <p className="mt-[1.5mm] flex justify-between border-black border-t-2 pt-[1.5mm] font-bold text-[12pt] tabular-nums">
                <span>Total</span>
                <span className="whitespace-nowrap">{formatRupiah(totalOf(lines))}</span>
              </p>
              <p className="mt-[5mm] hidden text-center print:block">
                Bendahara
                <span className="mt-[12mm] block">{trx.petugas_tu || '.'.repeat(32)}</span>
              </p>
            </Sheet>
          </PaperView>
        )}
      </AsyncView>
    </Panel>
  );
}

const Rule = () => <hr className="my-[2mm] border-black border-t border-dashed" />;

/**
 * The value may be any node, as the student's entry needs a bold name with class and number on a
 * second line.
 */
const Pair = ({ label, value }: { label: string; value: React.ReactNode }) => (
  <p className="flex justify-between gap-[3mm] py-[0.4mm]">
    <span>{label}</span>
    <span className="text-right">{value}</span>
  </p>
);
