/*
 * Lets a treasurer go through a school's QRIS invoices by tab, search and page, and approve or
 * reject each one. A row's button opens a question through approve or reject; only a confirmed
 * answer reaches decide, which runs the mutation and reports the outcome. Once the mutation
 * settles, the invoice queries are invalidated, so the list follows the server and is not edited
 * here. While this happens the row is marked first by asked and then by busyId. Rows pass through
 * useSteadyRows on their way to the screen, so a refetch cannot shift a button under the pointer.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { QrCode } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Facts } from '@/ui/Facts';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { SkeletonRows } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { formatRupiah } from '../shared/keuanganUtils';
import { Freshness } from './Freshness';
import { InvoiceRow } from './InvoiceRow';
import { type Decision, PAGE_SIZE, verifyQrisInvoice } from './invoiceQueries';
import { type InvoiceTab, type QrisInvoice, steadyOrder } from './invoices';
import { ProofPanel } from './ProofPanel';
import { useInvoices } from './useInvoices';

/**
 * The values select the list in useInvoices and are also the keys of counts, and the order here is
 * the order on screen. A count of 0 shows no number, and 100 or more shows as 99+.
 */
const TABS: [value: InvoiceTab, label: string][] = [
  ['waiting_verification', 'Perlu Verifikasi'],
  ['pending', 'Belum Bayar'],
  ['paid', 'Lunas'],
  ['lainnya', 'Ditolak / Batal'],
];

/**
 * Fills the rejection field in advance; the treasurer can overwrite it before it is sent.
 */
const REASON = 'Dana belum ditemukan pada mutasi rekening sekolah';
/** A closing question first gives the focus back to the row's button. */
const FOCUS_RETURNED_MS = 300;

interface VerifikasiQrisMandiriProps {
  idSekolah: string;
  /**
   * Goes to the server as petugas with either decision.
   */
  namaPetugas: string;
  /**
   * Runs once the server has accepted an approval, even if all the money went into savings; not
   * after a rejection or a failure.
   */
  onPaymentApproved: () => void;
}

/** Parents' transfers, to be matched with the bank's statement by their last three digits. */
export function VerifikasiQrisMandiri({
  idSekolah,
  namaPetugas,
  onPaymentApproved,
}: VerifikasiQrisMandiriProps) {
  const client = useQueryClient();
  const [tab, setTab] = useState<InvoiceTab>('waiting_verification');
  const [search, setSearch] = useState('');
  // Counts from 1, as the range in settledInvoices expects.
  const [page, setPage] = useState(1);
  const { invoices, total, counts } = useInvoices(idSekolah, tab, search, page);
  // The invoice whose proof is open, or null. The panel stays mounted and opens and closes by this
  // value.
  const [proof, setProof] = useState<QrisInvoice | null>(null);
  /** The row that a question is about. */
  const [asked, setAsked] = useState<string | null>(null);
  // Takes the focus after a decision. Its tabIndex of -1 lets code focus it without making it a
  // stop for the Tab key.
  const heading = useRef<HTMLHeadingElement>(null);
  // Judged by the pointer: with a mouse the search field takes the focus at once, while on a touch
  // screen that could bring up the on-screen keyboard over the list.
  const hasKeyboard = useMediaQuery('(pointer: fine)');

  // Invalidation matches keys by their beginning, so the first one reaches the open list, the
  // settled pages and their counts together. The waiting count lives under a key of its own and
  // has to be named separately.
  const refresh = () =>
    Promise.all([
      client.invalidateQueries({ queryKey: ['qris-mandiri-invoices', idSekolah] }),
      client.invalidateQueries({ queryKey: ['qris-mandiri-waiting-count', idSekolah] }),
    ]);
  // With networkMode 'always' a decision is attempted even when the browser counts as offline. It
  // then fails visibly, where the default mode would pause it and send it later.
  const verify = useMutation({
    mutationFn: verifyQrisInvoice,
    networkMode: 'always',
    // Runs after failures too, because a request whose answer was lost may still have changed the
    // invoice. The void keeps mutateAsync from waiting for the refetch.
    onSettled: () => void refresh(),
  });

  // Sends one decision and tells the treasurer how it ended. A failure shows a dialog and returns
  // early, so neither the focus moves nor onPaymentApproved runs.
  async function decide(invoice: QrisInvoice, change: Pick<Decision, 'decision' | 'catatanBendahara'>) {
    // The Rupiah that went into savings because bills were already paid; the rest of amount_pokok
    // settled bills. It is assigned outside the try so that the messages below can use it.
    let saved: number;
    try {
      // mutateAsync, unlike mutate, rejects on failure, which is what leads into the catch.
      saved = await verify.mutateAsync({ idSekolah, invoiceId: invoice.id, petugas: namaPetugas, ...change });
    } catch (error) {
      return void dialogService.fire('Gagal Memproses', messageOf(error) || 'Terjadi kesalahan', 'error');
    }
    // Never the next row's button: a second Enter must not approve a neighbour.
    setTimeout(() => heading.current?.focus(), FOCUS_RETURNED_MS);
    const isApproved = change.decision === 'approve';
    if (isApproved) onPaymentApproved();
    const { nama_siswa, amount_pokok, kode_unik } = invoice;
    // For an approval, parts of the text that don't apply turn into false, null or 0, and the
    // filter drops them. With amount_pokok 150000 and saved 50000 the title says Lunas, the text
    // names 100000 for the bills and 50000 for savings, and the toast stays 8 seconds. With saved
    // 150000 the title says it was paid before, and the sentence on bills is gone.
    void dialogService.fire({
      toast: true,
      position: 'top-end',
      showConfirmButton: false,
      ...(isApproved
        ? {
            icon: 'success',
            title: saved < amount_pokok ? 'Pembayaran Lunas!' : 'Sudah Dibayar Sebelumnya',
            text: [
              saved < amount_pokok &&
                `Tagihan ${nama_siswa} (${formatRupiah(amount_pokok - saved)}) telah dilunasi.`,
              saved > 0 &&
                `${formatRupiah(saved)} masuk ke tabungan ${nama_siswa}, karena tagihannya sudah dibayar.`,
              kode_unik &&
                `Kode unik +${formatRupiah(kode_unik)} otomatis dicatat ke BKU (Kode Unik / Infaq Administrasi).`,
            ]
              .filter(Boolean)
              .join(' '),
            timer: saved > 0 ? 8000 : 2600,
          }
        : {
            icon: 'info',
            title: 'Konfirmasi Ditolak',
            text: 'Orang tua telah menerima notifikasi alasan penolakan.',
            timer: 2000,
          }),
    });
  }

  // Asks the treasurer to compare total_bayar with the bank's statement before anything is sent.
  // Cancelling leaves the invoice as it was.
  async function approve(invoice: QrisInvoice) {
    setAsked(invoice.id);
    const { nama_siswa, kelas, amount_pokok, kode_unik, total_bayar } = invoice;
    // A kode_unik of 0 or null makes its entry false, so no fact is given for it.
    const { isConfirmed } = await dialogService.fire({
      icon: 'question',
      title: 'Setujui & Lunasi Tagihan?',
      html: (
        <>
          <Facts
            className="text-left text-ink"
            facts={[
              ['Siswa:', `${nama_siswa ?? '-'} (${kelas || '-'})`],
              ['Nominal Pokok:', formatRupiah(amount_pokok)],
              !!kode_unik && ['Kode Unik (Infaq BKU):', `+${formatRupiah(kode_unik)}`],
              ['Total Masuk Bank:', <b key="total">{formatRupiah(total_bayar)}</b>],
            ]}
          />
          <p className="mt-3 text-sm">
            Pastikan nominal <b>{formatRupiah(total_bayar)}</b> sudah masuk pada mutasi QRIS rekening sekolah.
          </p>
        </>
      ),
      confirmButtonText: 'Ya, Cocok & Lunasi',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Cleared on either answer, and before decide starts, since from then on busyId marks the row.
    setAsked(null);
    if (isConfirmed) await decide(invoice, { decision: 'approve' });
  }

  // Works like approve, but also collects a reason. Cancelling sends nothing, whatever was typed.
  async function reject(invoice: QrisInvoice) {
    setAsked(invoice.id);
    const { isConfirmed, value } = await dialogService.fire<string>({
      icon: 'warning',
      danger: true,
      restsOn: [],
      title: 'Tolak Konfirmasi QRIS?',
      input: 'text',
      inputLabel: 'Alasan Penolakan (dikirim ke Orang Tua)',
      inputPlaceholder: 'Contoh: Nominal tidak sesuai / dana belum masuk mutasi',
      inputValue: REASON,
      confirmButtonText: 'Tolak Konfirmasi',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    setAsked(null);
    // The reason is trimmed, and an emptied field is sent as an empty string; REASON is not put
    // back in its place.
    if (isConfirmed) await decide(invoice, { decision: 'reject', catatanBendahara: (value ?? '').trim() });
  }

  // Tab, search and page together name the list on screen, so a change in one of them releases an
  // order held for the old list. Until data arrives the rows are empty.
  const steady = useSteadyRows(invoices.data ?? [], `${tab} ${search} ${page}`);
  // The mutation's variables outlive the request, so they count only while it is pending;
  // otherwise the last decided row would stay busy.
  const busyId = verify.isPending ? verify.variables.invoiceId : null;

  return (
    <Card flush>
      <header className="space-y-3 px-4 pt-4 lg:px-5">
        <div>
          <h2 ref={heading} tabIndex={-1} className="text-base outline-none">
            Antrean Verifikasi QRIS Mandiri
          </h2>
          <p className="max-w-prose text-muted text-sm">
            Cocokkan <b className="text-ink">3 digit kode unik</b> di mutasi bank sekolah lalu klik{' '}
            <b className="text-ink">Setujui & Lunasi</b>. Pokok melunasi tagihan & kode unik otomatis tercatat
            di BKU.
          </p>
        </div>
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <SearchField
            value={search}
            onChange={text => {
              setSearch(text);
              // The new search may have fewer pages, and an old page number could lie past its
              // end.
              setPage(1);
            }}
            delay={100}
            autoFocus={hasKeyboard}
            placeholder="Cari kode unik (mis. 247), nama, NIS..."
            className="w-full sm:w-80"
          />
          <Freshness
            updatedAt={invoices.dataUpdatedAt}
            isFetching={invoices.isFetching}
            onRefresh={refresh}
          />
        </div>
        <Tabs
          value={tab}
          onChange={next => {
            setTab(next);
            // Each tab has its own length, so paging starts over here as well.
            setPage(1);
          }}
          tabs={TABS.map(([value, label]) => ({
            value,
            label,
            count: counts[value] > 99 ? '99+' : counts[value] || undefined,
            news: value === 'waiting_verification' && counts[value] > 0 ? 'Menunggu diperiksa' : undefined,
          }))}
        />
      </header>
      <AsyncView
        query={invoices}
        errorTitle="Daftar konfirmasi QRIS belum bisa dimuat"
        loading={
          <>
            <p className="px-4 pt-4 text-muted text-sm lg:px-5">Memuat daftar konfirmasi QRIS...</p>
            <SkeletonRows rows={5} />
          </>
        }
        empty={
          <EmptyState
            icon={QrCode}
            title="Tidak ada data pada tab ini"
            text={
              tab === 'waiting_verification'
                ? 'Semua pembayaran QRIS yang sudah dikirim orang tua telah selesai diverifikasi.'
                : 'Belum ada transaksi QRIS Mandiri pada kategori ini.'
            }
          />
        }
      >
        {() => (
          <ul aria-label="Konfirmasi QRIS" className="divide-y divide-line" {...steady.handlers}>
            {steady.rows.map(invoice => (
              <InvoiceRow
                key={invoice.id}
                invoice={invoice}
                isMarked={asked === invoice.id}
                isBusy={busyId === invoice.id}
                onProof={() => setProof(invoice)}
                onApprove={() => void approve(invoice)}
                onReject={() => void reject(invoice)}
              />
            ))}
          </ul>
        )}
      </AsyncView>
      <Pager
        page={page}
        pageSize={PAGE_SIZE}
        total={total}
        onChange={setPage}
        className="border-line border-t px-4 py-2 lg:px-5"
      />
      <ProofPanel invoice={proof} onClose={() => setProof(null)} />
    </Card>
  );
}

/** The rows in their order, which stands still while somebody points at them. */
function useSteadyRows(rows: readonly QrisInvoice[], choice: string) {
  // The order of ids when the pointer came in, with the list it belongs to; null while no pointer
  // is over the rows.
  const [held, setHeld] = useState<{ choice: string; ids: string[] } | null>(null);
  // An order already held is kept, so a repeated enter cannot replace it with a newer one.
  const hold = () => setHeld(held ?? { choice, ids: rows.map(({ id }) => id) });
  // After a change of tab, search or page under the pointer the old ids no longer apply, and rows
  // keep the query's order until the pointer leaves and returns.
  const isHeld = held?.choice === choice;
  // Only the order is frozen. The rows themselves are the latest ones, so changed fields show at
  // once and a row that has left the list disappears even while held.
  return {
    rows: isHeld ? steadyOrder(rows, held.ids) : rows,
    handlers: { onPointerEnter: hold, onPointerLeave: () => setHeld(null) },
  };
}
