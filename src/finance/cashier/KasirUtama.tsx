/*
 * Shows the counter page in one of two modes, taking payments or checking QRIS transfers. At the
 * counter a student is chosen through the finder or a card scan, and both set the same state,
 * which opens the till. A finished payment closes the till, passes the student on to the history
 * and invalidates the transaction queries. A row chosen in the history opens its receipt.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Search } from 'lucide-react';
import { Suspense, useState } from 'react';
import { useOfflineStore } from '@/core/app/stores';
import { parseDay } from '@/core/lib/dates';
import { useToday } from '@/core/lib/useToday';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Figures } from '@/ui/Figures';
import { isUnread } from '@/ui/isUnread';
import { Money } from '@/ui/Money';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { type CounterMode, setCounterMode, useCounterMode } from '../counterMode';
import { MenuInfoButton } from '../MenuInfoButton';
import { waitingInvoices } from '../payments/waitingInvoices';
import { slots } from '../slots';
import type { FinanceTabProps } from '../tabs';
import { useAnimatedNumber } from '../useAnimatedNumber';
import { CardScan } from './CardScan';
import { CounterHistory } from './CounterHistory';
import { todaysIncome } from './counterQueries';
import type { CounterHistoryRow } from './history';
import { KasirModal } from './KasirModal';
import { KwitansiModal } from './KwitansiModal';
import { fullDay } from './moments';
import type { Customer } from './posting';
import { FINDER_HINT, StudentFinder } from './StudentFinder';
import { useTypingOpens } from './useTypingOpens';

/** The counter: find the student, take the money, hand out the receipt. */
export function KasirUtama({ idSekolah, namaPetugas }: FinanceTabProps) {
  const mode = useCounterMode(state => state.mode);
  const waiting = useQuery(waitingInvoices(idSekolah));
  // '?' stands for a number that could not be read, so it isn't taken for none. 7 gives
  // "Verifikasi QRIS 7" and 120 gives "Verifikasi QRIS 99+", while 0 and a number still loading
  // leave the label bare.
  const count = isUnread(waiting) ? '?' : (waiting.data ?? 0) > 99 ? '99+' : waiting.data;
  const client = useQueryClient();
  // Matches by prefix: queries whose key begins with these two parts become stale, and those in
  // use are fetched again.
  const loadCounterData = () => void client.invalidateQueries({ queryKey: ['keuangan', 'transaksi'] });

  // The two modes replace each other, so switching to QRIS unmounts the counter. An open finder,
  // till or receipt is gone on the way back.
  return (
    <Page>
      <PageHeader
        title={
          <>
            Kasir Utama <MenuInfoButton menuId="kasir" />
          </>
        }
        note="Loket Pembayaran Siswa & Cetak Kwitansi"
        actions={
          <SegmentedControl<CounterMode>
            label="Mode kasir"
            options={[
              { value: 'loket', label: 'Loket Kasir' },
              {
                value: 'qris',
                label: `Verifikasi QRIS${count ? ` ${count}` : ''}`,
              },
            ]}
            value={mode}
            onChange={setCounterMode}
          />
        }
      />
      {mode === 'qris' ? (
        <Suspense>
          <slots.VerifikasiQrisMandiri
            idSekolah={idSekolah}
            namaPetugas={namaPetugas}
            onPaymentApproved={loadCounterData}
          />
        </Suspense>
      ) : (
        <Counter idSekolah={idSekolah} namaPetugas={namaPetugas} />
      )}
    </Page>
  );
}

function Counter({ idSekolah, namaPetugas }: Pick<FinanceTabProps, 'idSekolah' | 'namaPetugas'>) {
  // Handed to the query as an argument, so a new day asks for the income of that day.
  const today = useToday();
  const day = useQuery(todaysIncome(idSekolah, today));
  const [isSearching, setSearching] = useState(false);
  // Having a student here is what keeps the till open. Setting null unmounts it together with its
  // local state, so a payment mode or notice can't carry over to the next student.
  const [siswa, setSiswa] = useState<Customer | null>(null);
  const [trx, setTrx] = useState<CounterHistoryRow | null>(null);
  useTypingOpens(() => setSearching(true), FINDER_HINT);

  // The student of the last finished payment, for the history. Closing the till without paying
  // leaves it as it was.
  const [paid, setPaid] = useState<Customer | null>(null);
  const client = useQueryClient();
  // The student is copied before the till is closed. The copy is a new object, so a second payment
  // by the same student still reaches the history as a change; with the same object React would
  // see none.
  const finish = () => {
    setPaid(siswa && { ...siswa });
    setSiswa(null);
    void client.invalidateQueries({ queryKey: ['keuangan', 'transaksi'] });
  };

  // The history's refresh fetches the day's figures as well, since they come from a query of their
  // own.
  return (
    <>
      <DayFigures
        income={day.data?.income}
        receipts={day.data?.receipts}
        failed={isUnread(day)}
        namaPetugas={namaPetugas}
        today={today}
      />
      <div className="grid gap-4 lg:grid-cols-[20rem_minmax(0,1fr)] lg:items-start lg:gap-5">
        <div className="space-y-4 lg:space-y-5">
          <Card title="Cari Siswa">
            <Button variant="primary" size="lg" icon={Search} wide onClick={() => setSearching(true)}>
              KETIK NAMA / NIS
            </Button>
          </Card>
          <CardScan idSekolah={idSekolah} onChoose={setSiswa} />
        </div>
        <CounterHistory
          idSekolah={idSekolah}
          paid={paid}
          onOpen={setTrx}
          onRefresh={() => void day.refetch()}
        />
      </div>
      <StudentFinder
        open={isSearching}
        onClose={() => setSearching(false)}
        idSekolah={idSekolah}
        onChoose={setSiswa}
      />
      {siswa && (
        <KasirModal
          siswa={siswa}
          idSekolah={idSekolah}
          namaPetugas={namaPetugas}
          onClose={() => setSiswa(null)}
          onSuccess={finish}
        />
      )}
      {trx && <KwitansiModal trx={trx} idSekolah={idSekolah} onClose={() => setTrx(null)} />}
    </>
  );
}

interface DayFiguresProps {
  /**
   * undefined means not read yet, which is shown as loading. 0 is a real figure: a day without
   * income.
   */
  income?: number;
  receipts?: number;
  /**
   * Outweighs the numbers: while it is set, dashes are shown even if an older income is at hand.
   */
  failed: boolean;
  namaPetugas: string;
  today: string;
}

function DayFigures({ income, receipts, failed, namaPetugas, today }: DayFiguresProps) {
  const isOnline = useOfflineStore(state => state.isOnline);
  const isDesktop = useIsDesktop();
  // The hook has to run in each render and needs a number, so a missing income counts as 0. That 0
  // is covered by the loading state or the dash.
  const shownIncome = useAnimatedNumber(income ?? 0);
  const shownReceipts = useAnimatedNumber(receipts ?? 0);
  // A failed reading shows a dash, because an amount of 0 would look like a day on which nothing
  // came in.
  const figures = [
    { key: 'masuk', label: 'Masuk Hari Ini', value: failed ? '-' : <Money value={shownIncome} /> },
    { key: 'kuitansi', label: 'Kuitansi', value: failed ? '-' : `${shownReceipts} Struk` },
  ];
  const more = [
    { key: 'petugas', label: 'Petugas', value: namaPetugas, note: fullDay(parseDay(today)) },
    { key: 'cloud', label: 'Cloud', value: isOnline ? 'ONLINE' : 'OFFLINE', note: 'Realtime Sync' },
  ];
  // Without the check on `failed`, a first reading that failed would look like loading and its
  // dashes would not appear.
  return (
    <Figures
      label="Hari ini"
      amounts
      loading={income === undefined && !failed}
      figures={isDesktop ? [...figures, ...more] : figures}
    />
  );
}
