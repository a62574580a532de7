/*
 * Shows the money of one calendar year as four clickable figures and two monthly charts, with a
 * list of transactions below. One query supplies the analysed figures, which go to the cards, the
 * charts and the detail panel alike, so these agree with one another. The id kept in state decides
 * which detail is open: a card sets it and the panel clears it. If the figures can't be read, an
 * error with a retry takes the place of cards and charts, while the transaction list stays because
 * it gets only the school and the year.
 */
import { useQuery } from '@tanstack/react-query';
import { TrendingDown, TrendingUp } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { screen } from '@/core/app/screen';
import { useToday } from '@/core/lib/useToday';
import { ChartFrame } from '@/ui/ChartFrame';
import { cx } from '@/ui/cx';
import { ErrorState } from '@/ui/ErrorState';
import { isUnread } from '@/ui/isUnread';
import { Money } from '@/ui/Money';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Skeleton } from '@/ui/Skeleton';
import type { CashTrendProps, PairBarsProps } from '../charts';
import { MenuInfoButton } from '../MenuInfoButton';
import { analyse, percent } from '../shared/analytics';
import { formatRupiah } from '../shared/keuanganUtils';
import type { FinanceTabProps } from '../tabs';
import { CommandDetail, type DetailId } from './CommandDetail';
import { commandCenterAnalytics } from './queries';
import { TransactionExplorer } from './TransactionExplorer';

/**
 * The charts come through a dynamic import, which lets the bundler split their code from this
 * page. The props of both are imported as types only; a normal import from '../charts' would pull
 * the module back in.
 */
const CashTrend = screen<'CashTrend', CashTrendProps>(() => import('../charts'), 'CashTrend');
const PairBars = screen<'PairBars', PairBarsProps>(() => import('../charts'), 'PairBars');

/**
 * The figures of an empty book, worked out once when the module loads. They stand in until the
 * query has data, so the code below can read every field without checking for undefined.
 */
const NOTHING = analyse([]);

/**
 * Drives both the bars and the legend of the comparison chart, so a colour changed here changes in
 * both places.
 */
const SERIES = [
  { key: 'masuk', name: 'Pemasukan', color: '#14b8a6' },
  { key: 'keluar', name: 'Pengeluaran', color: '#f59e0b' },
];
/**
 * Colours for the legend alone. CashTrend receives nothing but the months, so a change here
 * doesn't recolour its curves and the two have to be kept in step by hand.
 */
const TREND = [
  { label: 'Pemasukan', color: '#10b981' },
  { label: 'Pengeluaran', color: '#f43f5e' },
];

/** Whether there is money: the calendar year's cash book at a glance, and day by day. */
export function CommandCenterKeuangan({ idSekolah }: FinanceTabProps) {
  // The first four characters of the day are the year: '2027-01-05' gives 2027. This is the
  // calendar year, whereas the low balance alert adds up the active school year, so the two
  // balances can differ.
  const year = Number(useToday().slice(0, 4));
  const analytics = useQuery(commandCenterAnalytics(idSekolah, year));
  // Null means that no detail is open.
  const [detail, setDetail] = useState<DetailId | null>(null);
  const figures = analytics.data ?? NOTHING;
  const isLoading = analytics.isPending;
  // A balance of exactly zero counts as a surplus.
  const isSurplus = figures.saldoAktif >= 0;
  const StateIcon = isSurplus ? TrendingUp : TrendingDown;
  // One sentence with the year's totals, given to both charts as their summary.
  const summary = `Pemasukan ${formatRupiah(figures.totalKasMasuk)}, pengeluaran ${formatRupiah(figures.totalKasKeluar)} pada tahun ${year}`;
  // The props that the four cards share. Each card spreads the result for its own id, and that id
  // picks the content of the panel.
  const tile = (id: DetailId) => ({ isLoading, onClick: () => setDetail(id) });

  // CommandDetail stays mounted while nothing is chosen and learns through open whether to show
  // itself. On phones the balance drops to a smaller type from a loss of ten million: -10,000,000
  // is set smaller, -9,999,999 is not.
  return (
    <Page>
      <PageHeader
        title={
          <>
            Command Center <MenuInfoButton menuId="analytics" />
          </>
        }
        note={`Pusat Komando Analitik Keuangan & Proyeksi Sekolah (Tahun ${year})`}
      />
      {isUnread(analytics) ? (
        <ErrorState
          title="Data keuangan belum bisa dimuat"
          busy={analytics.isFetching}
          onRetry={() => void analytics.refetch()}
        />
      ) : (
        <>
          <div className="max-sm:whole-words gap-3 sm:grid sm:grid-cols-2 lg:grid-cols-4 lg:gap-4">
            <KpiCard
              {...tile('saldo')}
              isFilled
              label="Saldo Total (Net)"
              title="Klik untuk melihat rincian Saldo Aktif & Likuiditas Kas"
              // A loss is never shortened: it needs more room.
              value={
                <Money
                  value={figures.saldoAktif}
                  short
                  className={cx(figures.saldoAktif <= -1e7 && 'max-sm:text-base')}
                />
              }
              note={
                <>
                  <StateIcon className="mr-1 inline size-4" aria-hidden />
                  {isSurplus ? 'Surplus' : 'Defisit'} Ops {year}
                </>
              }
            >
              <span className="mt-2 grid gap-x-3 gap-y-1 border-white/25 border-t pt-2 text-xs sm:grid-cols-2">
                {(
                  [
                    ['Tunai / Kas', figures.saldoTunai],
                    ['Transfer / Bank', figures.saldoBank],
                  ] as const
                ).map(([label, value]) => (
                  <span
                    key={label}
                    className="max-sm:flex max-sm:flex-wrap max-sm:justify-between max-sm:gap-x-2"
                  >
                    <span className="block text-white/85">{label}</span>
                    <Money value={value} short strong />
                  </span>
                ))}
              </span>
            </KpiCard>
            <KpiCard
              {...tile('masuk')}
              label="Uang Masuk"
              title="Klik untuk melihat rincian Penerimaan & Kas Masuk"
              value={<Money value={figures.totalKasMasuk} short tone="good" />}
              note="Akumulasi tahun ini"
            />
            <KpiCard
              {...tile('keluar')}
              label="Uang Keluar"
              title="Klik untuk melihat rincian Pengeluaran & Belanja Kas"
              value={<Money value={figures.totalKasKeluar} short tone="trouble" />}
              note="Cair & masih diajukan"
            />
            <KpiCard
              {...tile('burnRate')}
              label="Burn Rate"
              title="Klik untuk melihat analisis Burn Rate & Efisiensi Belanja"
              value={<span className="text-attention">{percent(figures.persentaseBurnRate)}</span>}
              note="Dana yang dibakar"
            />
          </div>
          <div className="grid gap-4 lg:grid-cols-2 lg:gap-5">
            <ChartFrame
              title="Tren Arus Kas Bulanan"
              summary={summary}
              height={288}
              loading={isLoading}
              legend={TREND}
            >
              <CashTrend months={figures.monthlyData} />
            </ChartFrame>
            <ChartFrame
              title="Komparasi Masuk vs Keluar"
              summary={summary}
              height={288}
              loading={isLoading}
              legend={SERIES.map(({ name, color }) => ({ label: name, color }))}
            >
              <PairBars rows={figures.monthlyData} label="month" series={SERIES} />
            </ChartFrame>
          </div>
        </>
      )}
      <TransactionExplorer idSekolah={idSekolah} year={year} />
      <CommandDetail
        idSekolah={idSekolah}
        year={year}
        figures={figures}
        open={detail}
        onClose={() => setDetail(null)}
      />
    </Page>
  );
}

interface KpiCardProps {
  label: string;
  title: string;
  value: ReactNode;
  note: ReactNode;
  /**
   * Puts the card on the accent gradient and turns its texts white, including muted text inside
   * value and children.
   */
  isFilled?: boolean;
  /**
   * Swaps value for a skeleton; label, note and children are rendered either way.
   */
  isLoading: boolean;
  onClick: () => void;
  children?: ReactNode;
}

/** One figure that opens what lies behind it; only the balance stands on colour. */
function KpiCard({ label, title, value, note, isFilled, isLoading, onClick, children }: KpiCardProps) {
  // The whole card is one button, so its contents are spans rather than blocks such as div or p,
  // which HTML doesn't allow inside a button. The minimum height of the value row is larger than
  // the skeleton, which keeps the card from jumping when the figure arrives.
  return (
    <button
      type="button"
      title={title}
      onClick={onClick}
      className={cx(
        'flex flex-col rounded-card border p-3 text-left transition-colors sm:p-4',
        isFilled
          ? 'accent-gradient border-transparent text-white [&_.text-muted]:text-white/85'
          : 'border-line bg-card hover:border-edge',
      )}
    >
      <span className={cx('text-sm leading-snug', isFilled ? 'text-white/90' : 'text-muted')}>{label}</span>
      <span className="mt-1 flex min-h-8 items-center font-semibold text-xl tabular-nums tracking-tight sm:text-2xl">
        {isLoading ? <Skeleton className="h-6 w-24" /> : value}
      </span>
      <span className={cx('text-xs', isFilled ? 'text-white/90' : 'text-muted')}>{note}</span>
      {children}
    </button>
  );
}
