/*
 * Runs the checkout of one student: bills are read, lines are gathered in a cart, and the cart is
 * either posted as one entry or handed to the online picker. The answer of the account query feeds
 * the catalogue, the refusal check and the posting, so nothing can be confirmed before it has
 * arrived. Confirming goes through check, lock and send, and ends in an error that keeps the till
 * open, a notice that an earlier cart was the one booked, or a success toast. The online way runs
 * beside it through the pending payment and also ends in onSuccess.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { ArrowLeft, ArrowRight, History, Printer } from 'lucide-react';
import { Suspense, useEffect, useEffectEvent, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { useHandScanner } from '@/core/scanner/useHandScanner';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { ErrorState } from '@/ui/ErrorState';
import { partChanged } from '@/ui/hurriedPress';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { Skeleton } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import { schoolYearOf } from '../budget/realisation';
import { useFinanceLetterhead } from '../documents/financeLetterhead';
import { formatRupiah, getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import { type PaymentItem, type PendingOnlinePayment, slots } from '../slots';
import {
  PostingRefused,
  refreshAfterPayment,
  type UnansweredCart,
  useProsesPembayaranKasirMutation,
} from '../useKeuanganQueries';
import { BillCardPaper, printBillCard } from './BillCardPaper';
import { priceList, studentBills, sumOfRests } from './bills';
import { CartPane, OnlineRefused, onlineRefusal } from './CartPane';
import { CataloguePane } from './CataloguePane';
import { shortMoment } from './moments';
import { PaymentHistory } from './PaymentHistory';
import {
  buildPosting,
  type CartLine,
  type Customer,
  type PaymentMode,
  refusalOf,
  type Sums,
  spokenSums,
  sumsOf,
} from './posting';
import { tagihanSiswa } from './queries';
import { forgetCart } from './sentCarts';
import { useCart } from './useCart';

interface KasirModalProps {
  /**
   * The student as the caller knew them. Once the account is read, the payer in its answer is used
   * for display and posting, while the query goes on being asked with this one.
   */
  siswa: Customer;
  idSekolah: string;
  namaPetugas: string;
  onClose: () => void;
  /** After a payment; the owner closes the cart. */
  onSuccess: () => void;
}

/**
 * Milliseconds. If this were shorter than the closing of the message, the focus would be moved to
 * the history button first and then taken back to the one that pays.
 */
const FOCUS_RETURNED_MS = 300;

const warn = (text: string) => dialogService.fire('Oops', text, 'warning');

/** The till for one student: pick what is paid, read out the total, confirm. */
export function KasirModal({ siswa: listed, idSekolah, namaPetugas, onClose, onSuccess }: KasirModalProps) {
  // Read once per render, so the query, the bills, the posting and the online items speak of the
  // same school year.
  const activeYear = getActiveKodeTahunAjaran();
  // Asked with `listed` and not with `siswa`, which is itself drawn from this answer. The print
  // button builds its query key from the same three arguments; change both together.
  const account = useQuery(tagihanSiswa(idSekolah, listed, activeYear));
  // An answer kept on the device may be days old.
  const data = account.isFetchedAfterMount && !account.isError ? account.data : undefined;
  // Falls back to the listed student whenever data is undefined, which includes a later refetch
  // that failed.
  const siswa: Customer = data?.payer ?? listed;
  // Set only together with data, which is why branches that have tested bills read data.balance
  // and data.paidDates without asking again.
  const bills = data && studentBills(priceList(data.categories), data.cards, data.payer, activeYear);

  const cart = useCart();
  // Two sums that are reported side by side: with 150000 paid and 50000 handed out, the toast
  // names both amounts and not a difference of 100000.
  const { paid, handedOut } = sumsOf(cart.lines);
  const [mode, setMode] = useState<PaymentMode>('Tunai');
  // Matters on small screens only. The hiding classes are max-sm, so from sm upwards both panes
  // stand next to each other whatever the value is.
  const [pane, setPane] = useState<'katalog' | 'keranjang'>('katalog');
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  // Set while an online payment waits: the picker goes and the waiting panel comes. Expiry and
  // closing put it back to null, and the picker can be offered again for the same cart.
  const [pending, setPending] = useState<PendingOnlinePayment | null>(null);
  const posting = useProsesPembayaranKasirMutation(idSekolah);
  /** Until the outcome has been read: an Enter too many must not confirm again. */
  const [isPosting, setPosting] = useState(false);

  const client = useQueryClient();
  const isPhone = useIsPhone();
  const catalogue = useRef<HTMLDivElement>(null);
  const modes = useRef<HTMLDivElement>(null);
  const history = useRef<HTMLButtonElement>(null);

  // The next in the queue holds out a card: its number is no amount.
  useHandScanner(true, () =>
    dialogService.toast(
      'Keranjang masih terbuka',
      'info',
      `Selesaikan pembayaran ${siswa.nama}, lalu scan kartu berikutnya.`,
    ),
  );

  // A boolean and not the bills themselves, so the effect below runs when loading turns into
  // ready. Bills from an ordinary refetch would otherwise pull the focus back into the catalogue
  // while somebody is typing.
  const isReady = Boolean(bills);
  const letterhead = useFinanceLetterhead(idSekolah);
  // Relies on the catalogue giving tabindex 0 to the input to begin with. If no enabled input
  // matches, the focus stays where it is.
  useEffect(() => {
    // The oldest unpaid item; only now, or the Enter that chose the student would already pick.
    if (isReady) catalogue.current?.querySelector<HTMLElement>('input[tabindex="0"]:enabled')?.focus();
  }, [isReady]);

  // Runs once on opening. A failed load is dropped without a message, because paying at the
  // counter needs neither of these two parts.
  useEffect(() => {
    // A part that can't be fetched any more would take the whole cart away with it.
    for (const part of [slots.OnlinePaymentPicker, slots.PaymentWaitingPanel])
      part.load().catch(() => undefined);
  }, []);

  // Leads from picking to paying by putting the focus on the checked payment mode, so the keyboard
  // can carry on from there. With an empty cart there is nothing to pay and it does nothing.
  const goOn = () => {
    if (cart.lines.length === 0) return;
    if (isPhone) setPane('keranjang');
    // On a phone the pane has to be there first.
    requestAnimationFrame(() => modes.current?.querySelector<HTMLElement>('input:checked')?.focus());
  };

  // Called with the number of refusals so far. A retry after a lost answer therefore passes the
  // same number as before, and a retry after a refusal passes a new one.
  const entryOf = useNewEntry();
  /** Refused carts: the next one is of its own moment. */
  const refused = useRef(0);
  /** What became of the cart before this one, as it was when this one opened. */
  const [earlier, setEarlier] = useState<UnansweredCart | null>();
  // Set during render, and only while still undefined, which keeps the first answer through later
  // refetches and stops the render from repeating itself. null means there was no such cart,
  // undefined that no answer has come yet.
  if (data && earlier === undefined) setEarlier(data.unanswered);
  // Drops the remembered cart once it can no longer arrive. While mayArrive holds it has to stay,
  // as the next confirmation goes out under its entry.
  useEffect(() => {
    if (earlier && !earlier.mayArrive) forgetCart(idSekolah, siswa.nis);
  }, [earlier, idSekolah, siswa.nis]);

  // The lock is taken after the checks, so a cart that was turned down stays open for changes, and
  // before the first await, so a second Enter meets it. Only the error path lifts it again. After
  // a booking it stays, since onSuccess leaves the closing to the owner.
  async function handleKonfirmasiBayar() {
    // Online payments go through the picker and the waiting panel instead. Without data there
    // would be no balance to check against and no cards to build the posting from.
    if (!data || isPosting || mode === 'Online') return;
    const { lines } = cart;
    const refusal = refusalOf(lines, mode, data.balance);
    if (refusal) return void warn(refusal);
    setPosting(true);
    // Sent under the moment of a cart that may still arrive, only one of the two is booked.
    const entry = refused.current === 0 && earlier?.mayArrive ? earlier : entryOf(refused.current);
    // null means that this cart has been booked now. Sums mean that a cart under the same entry
    // was booked before, and they are the sums of that one, which may differ from what is on the
    // screen.
    let booked: Sums | null;
    try {
      booked = await posting.mutateAsync({
        entry,
        nis: siswa.nis,
        cart: { mode, lines },
        posting: buildPosting({
          ...{ lines, mode, siswa, idSekolah, namaPetugas, activeYear, entry },
          cards: data.cards,
        }),
      });
    } catch (error) {
      // Only a refusal settles that nothing was booked. After another error the count must stay,
      // or the retry would go out as a new entry beside one that may have arrived. Raising it also
      // retires the earlier cart: at 0 its entry is reused if it may arrive, at 1 entryOf(1) is
      // asked.
      if (error instanceof PostingRefused) {
        // Nothing was booked; most likely somebody else has taken a payment meanwhile.
        refused.current += 1;
        // Not awaited, so the message appears at once. When the new bills come in, the cart is
        // matched against them.
        void account.refetch();
      }
      await dialogService.fire('Error', messageOf(error), 'error');
      // The closing message first gives the focus back to the button that pays.
      setTimeout(() => {
        // With the focus here, one more Enter opens the history instead of confirming again. The
        // lock is lifted after the focus has moved, not before.
        history.current?.focus();
        setPosting(false);
      }, FOCUS_RETURNED_MS);
      return;
    }
    // Awaited, unlike the toast below: the till closes only after the message was answered,
    // because lines changed since the first attempt are not booked and have to be entered again.
    if (booked !== null) {
      await dialogService.fire(
        'Sudah Tersimpan',
        `${spokenSums(booked)} sudah tercatat saat pertama kali dikonfirmasi. Perubahan sesudahnya belum dicatat: periksa riwayat, lalu buka siswa ini lagi bila masih ada yang dibayar.`,
        'info',
      );
      return onSuccess();
    }
    // Counts the lines that bring money in. Lines of 100000, 50000 and 0 plus a withdrawal
    // ('TARIK') of 20000 give 2. The lines and both sums come from the render in which the button
    // was pressed, so the toast names what was sent even if the cart was matched meanwhile.
    const count = lines.filter(({ nominal, savings }) => nominal > 0 && savings !== 'TARIK').length;
    void dialogService.fire({
      toast: true,
      position: 'top-end',
      icon: 'success',
      title: 'Berhasil',
      text: [
        ...(paid > 0 ? [`Pembayaran ${count} Tagihan senilai ${formatRupiah(paid)} berhasil disimpan!`] : []),
        ...(handedOut > 0
          ? [`Penarikan tabungan senilai ${formatRupiah(handedOut)} tercatat. Serahkan uangnya.`]
          : []),
      ].join(' '),
      showConfirmButton: false,
      timer: 2000,
    });
    onSuccess();
  }

  // Bills that were read again may ask for less than the cart does.
  const match = useEffectEvent(() => {
    // As an effect event this sees the cart and the bills of the latest render, while the effect
    // runs on new data only. With the cart among its dependencies, each pick would start another
    // match. Without bills, as after a failed refetch, the cart is left alone.
    if (bills) cart.match([...bills.months, ...bills.others, ...bills.arrears]);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new answer counts
  useEffect(() => match(), [data]);

  const reason = onlineRefusal(cart.lines);
  // False for an empty cart or while a payment waits, otherwise the reason for a refusal or the
  // picker. The picker gets `paid` as its total and the lines with an amount above 0 as its items.
  const online =
    cart.lines.length > 0 &&
    !pending &&
    (reason ? (
      <OnlineRefused reason={reason} />
    ) : (
      <slots.OnlinePaymentPicker
        idSekolah={idSekolah}
        nis={siswa.nis}
        namaSiswa={siswa.nama}
        kelas={siswa.kelas ?? ''}
        totalAmount={paid}
        items={cart.lines.filter(({ nominal }) => nominal > 0).map(line => paymentItem(line, activeYear))}
        onPaymentCreated={setPending}
        onBack={() => setMode('Tunai')}
      />
    ));

  // The paper for the bill card is rendered under the same condition that enables its print
  // button: bills and letterhead are both there. The amount owed counts months only when
  // bills.isCharged holds, without those marked 'before', and adds the other bills. Arrears are
  // not part of it, though the cart is matched against them.
  return (
    <Panel
      open
      onClose={onClose}
      dismissible={!isPosting}
      size="full"
      flush
      title="Kasir Pembayaran"
      tools={
        <>
          <IconButton
            icon={History}
            label="Riwayat Pembayaran Siswa"
            onClick={() => setHistoryOpen(true)}
            className="sm:hidden"
          />
          <IconButton
            icon={Printer}
            label="Cetak Kartu Tagihan Siswa (PDF)"
            disabled={!isReady || !letterhead}
            onClick={() => void printBillCard(siswa, [tagihanSiswa(idSekolah, listed, activeYear).queryKey])}
          />
        </>
      }
    >
      <div className="flex h-full flex-col">
        {/* Outside of what scrolls: the first open bill takes the focus, however far down it is. */}
        {earlier && (
          <Notice tone={earlier.isBooked ? 'info' : 'attention'} className="mx-4 mb-4 sm:mx-6">
            {spokenSums(earlier.sums)} ({shortMoment(earlier.at)}){' '}
            {earlier.isBooked
              ? 'sudah tercatat, walau tadi tidak ada jawaban. Masukkan hanya yang baru.'
              : 'belum tercatat. Masukkan sekali lagi.'}
          </Notice>
        )}
        {data && data.transfers.length > 0 && (
          <Notice tone="attention" className="mx-4 mb-4 sm:mx-6">
            QRIS untuk {data.transfers.join(', ')} menunggu verifikasi. Periksa dahulu di “Verifikasi QRIS”,
            agar tidak dibayar dua kali.
          </Notice>
        )}
        <div className="flex min-h-0 flex-1 flex-col sm:grid sm:grid-cols-[25rem_minmax(0,1fr)]">
          <div
            className={cx(
              'flex min-h-0 flex-1 flex-col border-line sm:border-r',
              pane === 'katalog' && 'max-sm:hidden',
            )}
          >
            <Button
              variant="ghost"
              icon={ArrowLeft}
              onClick={() => setPane('katalog')}
              className="mx-2 mb-2 shrink-0 self-start sm:hidden"
            >
              Kembali ke Katalog
            </Button>
            <CartPane
              siswa={siswa}
              cart={cart}
              balance={data?.balance}
              owed={
                bills &&
                sumOfRests([
                  ...(bills.isCharged ? bills.months.filter(({ notOwed }) => notOwed !== 'before') : []),
                  ...bills.others,
                ])
              }
              owedLabel={
                !bills || bills.year === activeYear ? 'Sisa tahun ini' : `Sisa ${schoolYearOf(bills.year)}`
              }
              mode={mode}
              onMode={setMode}
              modeRef={modes}
              historyRef={history}
              onHistory={() => setHistoryOpen(true)}
              onGoOn={goOn}
              onConfirm={handleKonfirmasiBayar}
              isPosting={isPosting}
              online={online}
            />
          </div>
          <div className={cx('flex min-h-0 flex-1 flex-col', pane === 'keranjang' && 'max-sm:hidden')}>
            <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
              <p className="px-4 pb-3 sm:hidden">
                <span className="block font-semibold text-base">{siswa.nama}</span>
                <span className="text-muted text-sm tabular-nums">
                  {siswa.nis} • {siswa.kelas || '-'}
                </span>
              </p>
              {bills ? (
                <CataloguePane
                  ref={catalogue}
                  bills={bills}
                  balance={data.balance}
                  cart={cart}
                  onGoOn={goOn}
                  onNothingSaved={() => void warn('Saldo tabungan kosong!')}
                />
              ) : account.isError || account.isPaused ? (
                <ErrorState
                  title="Tagihan siswa belum bisa dimuat"
                  text={messageOf(account.error) || undefined}
                  busy={account.isFetching}
                  onRetry={() => void account.refetch()}
                />
              ) : (
                <CatalogueSkeleton />
              )}
            </div>
            <div className="flex items-center gap-3 border-line border-t bg-card px-4 pt-3 pb-[calc(var(--safe-bottom)+0.75rem)] sm:hidden">
              <p className="min-w-0 flex-1 text-muted text-xs">
                {cart.lines.length} item dipilih
                {(paid > 0 || handedOut === 0) && (
                  <Money value={paid} className="block font-semibold text-base text-ink" />
                )}
                {handedOut > 0 && (
                  <span className="block">
                    Diserahkan <Money value={handedOut} className="font-semibold text-base text-ink" />
                  </span>
                )}
              </p>
              <Button
                variant="primary"
                size="lg"
                onClick={() => {
                  // Set directly and not through goOn, so an empty cart can be looked at too and
                  // the focus is not moved to the payment modes.
                  setPane('keranjang');
                  // The button that pays comes to lie there.
                  partChanged();
                }}
              >
                Checkout <ArrowRight className="size-5" />
              </Button>
            </div>
          </div>
        </div>
      </div>
      {bills && letterhead && (
        <BillCardPaper
          letterhead={letterhead}
          namaPetugas={namaPetugas}
          siswa={siswa}
          bills={bills}
          paidDates={data.paidDates}
        />
      )}
      <PaymentHistory
        idSekolah={idSekolah}
        siswa={siswa}
        open={isHistoryOpen}
        onClose={() => setHistoryOpen(false)}
      />
      {pending && (
        <Suspense>
          <slots.PaymentWaitingPanel
            {...pending}
            idSekolah={idSekolah}
            onPaid={() => {
              refreshAfterPayment(client);
              onSuccess();
            }}
            onExpired={() => setPending(null)}
            onClose={() => setPending(null)}
          />
        </Suspense>
      )}
    </Panel>
  );
}

/**
 * Turns a cart line into what the online picker takes. The quantity is fixed at 1, so the amount
 * is that of the whole line. A line of 75000 without a bill becomes kind 'other', with its own
 * name as key and the active year.
 */
const paymentItem = ({ name, nominal, bill }: CartLine, activeYear: string): PaymentItem => ({
  name,
  amount: nominal,
  quantity: 1,
  kind: bill?.kind ?? 'other',
  key: bill?.key ?? name,
  year: bill?.year ?? activeYear,
});

/**
 * Stands in until the first answer since opening, even if older bills are in the cache. A paused
 * query gets the error view instead; without that, a device with no connection would show this for
 * as long as it stays offline.
 */
const CatalogueSkeleton = () => (
  <div className="px-4 sm:px-6">
    <p className="mb-3 text-muted text-sm">Menyelaraskan data tagihan...</p>
    <div className="grid grid-cols-2 gap-2 sm:grid-cols-6">
      {Array.from({ length: 12 }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
        <Skeleton key={index} className="h-18" />
      ))}
    </div>
  </div>
);
