/*
 * Explains one of the four headline figures in a side panel. CommandDetail picks the heading and
 * the body by the id of the chosen figure. The bodies take their totals from the figures passed
 * in, so they repeat what the cards show without a query of their own. The one exception is the
 * list of newest lines for income and spending, which is fetched when that body is shown and again
 * for another search text.
 */
import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { type Figure, Figures } from '@/ui/Figures';
import { Money } from '@/ui/Money';
import { Notice } from '@/ui/Notice';
import { showAmount } from '@/ui/numbers';
import { Panel } from '@/ui/Panel';
import { SearchField } from '@/ui/SearchField';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { useLast } from '@/ui/useLast';
import { type CashBookLine, filled } from '../cashbook/ledger';
import { auditDay } from '../cashier/moments';
import {
  type CategoryTotal,
  type CommandCenterAnalytics,
  healthBand,
  percent,
  shareOf,
  UNTOUCHED,
} from '../shared/analytics';
import { newestLines, type Way } from './queries';

/**
 * Names both the card that was clicked and the body that opens. A new id needs an entry in HEADS,
 * which the compiler demands, and a line in the body of CommandDetail, which it doesn't.
 */
export type DetailId = 'saldo' | 'masuk' | 'keluar' | 'burnRate';

interface DetailProps {
  idSekolah: string;
  year: number;
  /**
   * The same object that the cards read, so panel and cards can't disagree.
   */
  figures: CommandCenterAnalytics;
}

/**
 * The texts at the top of the panel. What beside holds stands next to the badge in place of the
 * year; only burnRate sets it, so the other three show a text such as 'Tahun 2027'.
 */
const HEADS: Record<DetailId, { badge: string; title: string; note: string; beside?: string }> = {
  saldo: {
    badge: 'Likuiditas Kas Sekolah',
    title: 'Rincian Saldo Total & Likuiditas',
    note: 'Posisi dana riil sekolah (Tunai Fisik vs Rekening Bank) serta rasio likuiditas berjalan.',
  },
  masuk: {
    badge: 'Arus Kas Masuk',
    title: 'Rincian Kas Masuk & Penerimaan',
    note: 'Akumulasi seluruh penerimaan dana setoran siswa, BOS, dan kas masuk lainnya.',
  },
  keluar: {
    badge: 'Arus Kas Keluar',
    title: 'Rincian Kas Keluar & Belanja',
    note: 'Daftar seluruh belanja operasional yang telah dicairkan atau masih diajukan.',
  },
  burnRate: {
    badge: 'Rasio Kecepatan Belanja',
    beside: 'Efisiensi Kas',
    title: 'Analisis Burn Rate & Kapasitas Kas',
    note: 'Tingkat serapan belanja operasional terhadap kapasitas penerimaan dana sekolah.',
  },
};

/** What lies behind one of the four figures. */
export function CommandDetail({
  open,
  onClose,
  ...rest
}: DetailProps & { open: DetailId | null; onClose: () => void }) {
  // The content follows shown while the panel's open flag follows open. Once open turns null,
  // shown still names the last detail, so the panel keeps its content while it closes. Reading
  // open for both would remove the panel at once, because the return below would come first.
  const shown = useLast(open);
  // Nothing has been chosen yet. This also narrows the type, so that HEADS can be indexed below.
  if (!shown) return null;
  const { badge, beside, title, note } = HEADS[shown];
  // Income and spending are separate elements with their own keys, so going from one to the other
  // mounts OneWay anew and its search starts empty.
  return (
    <Panel
      open={open !== null}
      onClose={onClose}
      size="lg"
      title={title}
      note={note}
      footer={<Button onClick={onClose}>Tutup Rincian</Button>}
    >
      <p className="mb-4 flex items-center gap-2 text-muted text-sm">
        <Badge tone="accent">{badge}</Badge> {beside ?? `Tahun ${rest.year}`}
      </p>
      {shown === 'saldo' && <Balance {...rest} />}
      {shown === 'masuk' && <OneWay key="masuk" way="MASUK" {...rest} />}
      {shown === 'keluar' && <OneWay key="keluar" way="KELUAR" {...rest} />}
      {shown === 'burnRate' && <BurnRate {...rest} />}
    </Panel>
  );
}

/**
 * A titled section of a detail. The aside sits at the far end of the heading line and wraps below
 * the title when there is no room.
 */
const Part = ({ title, aside, children }: { title: ReactNode; aside?: ReactNode; children: ReactNode }) => (
  <section className="mt-6">
    <h3 className="mb-2 flex flex-wrap items-baseline justify-between gap-x-3 text-base">
      {title}
      {aside && <span className="font-normal text-muted text-sm">{aside}</span>}
    </h3>
    {children}
  </section>
);

function Balance({ year, figures }: DetailProps) {
  const { saldoAktif, saldoTunai, saldoBank, totalKasMasuk, totalKasKeluar } = figures;
  // The base for both shares is cash plus bank, not saldoAktif, so that the two parts of the bar
  // fill it together. With 6 million in cash and 4 million in the bank the total is 10 million,
  // and the shares are 60 and 40.
  const total = saldoTunai + saldoBank;
  // The formatted share is for the texts. The bar below calls shareOf again, because a CSS width
  // needs the bare number.
  const cash = percent(shareOf(saldoTunai, total));
  const bank = percent(shareOf(saldoBank, total));
  // The three figures, the bar with its legend and the year's two totals all come from props;
  // nothing is loaded here. The colours of the bar are repeated in the legend squares and have to
  // be changed together.
  return (
    <>
      <Figures
        label="Saldo"
        amounts
        figures={[
          {
            key: 'net',
            label: 'Saldo Bersih (Net)',
            value: <Money value={saldoAktif} tone={saldoAktif < 0 ? 'trouble' : undefined} />,
            note: `Status: ${saldoAktif >= 0 ? 'Surplus Operasional' : 'Defisit Operasional'}`,
          },
          {
            key: 'tunai',
            label: `Kas Tunai / Brankas (${cash})`,
            value: <Money value={saldoTunai} />,
            note: 'Fisik Brankas Bendahara',
          },
          {
            key: 'bank',
            label: `Transfer / Bank (${bank})`,
            value: <Money value={saldoBank} />,
            note: 'Saldo Rekening Sekolah / BOS',
          },
        ]}
      />
      <Part
        title="Komposisi Penempatan Dana Kas"
        aside={
          <>
            Total: <Money value={saldoAktif} short />
          </>
        }
      >
        <div className="flex h-3 overflow-hidden rounded-full bg-ink/8">
          <span
            title={`Kas Tunai: ${cash}`}
            className="bg-[#14b8a6]"
            style={{ width: `${shareOf(saldoTunai, total)}%` }}
          />
          <span
            title={`Kas Bank: ${bank}`}
            className="bg-[#0e7490]"
            style={{ width: `${shareOf(saldoBank, total)}%` }}
          />
        </div>
        <p className="mt-2 flex flex-wrap gap-x-4 text-muted text-sm">
          <span>
            <span className="mr-1.5 inline-block size-2.5 rounded-[3px] bg-[#14b8a6]" />
            Tunai ({cash})
          </span>
          <span>
            <span className="mr-1.5 inline-block size-2.5 rounded-[3px] bg-[#0e7490]" />
            Bank / Rekening ({bank})
          </span>
        </p>
      </Part>
      <Part title={`Arus Kas Akumulasi (${year})`}>
        <div className="grid gap-3 sm:grid-cols-2">
          {(
            [
              [
                'Total Kas Masuk',
                totalKasMasuk,
                'good',
                'Dari setoran siswa (SPP), bantuan operasional sekolah (BOS), dan pos penerimaan lainnya.',
              ],
              [
                'Total Kas Keluar',
                totalKasKeluar,
                'trouble',
                'Untuk gaji/honor, pengadaan sarpras, utilitas, ATK, dan kegiatan kesiswaan.',
              ],
            ] as const
          ).map(([label, value, tone, note]) => (
            <div key={label} className="rounded-card border border-line px-3.5 py-3">
              <p className="text-sm">{label}</p>
              <Money value={value} short strong tone={tone} className="text-lg" />
              <p className="text-muted text-xs">{note}</p>
            </div>
          ))}
        </div>
      </Part>
      <Notice title="SOP Pemeriksaan Kas & Rekonsiliasi" className="mt-6">
        Lakukan pencocokan (*rekonsiliasi*) fisik uang di brankas setiap akhir pekan. Untuk dana transfer,
        pastikan mutasi rekening koran bank dicocokkan dengan Buku Kas Umum (BKU) pada menu audit akhir bulan.
      </Notice>
    </>
  );
}

/**
 * The wording for each direction, looked up by the same value that goes to the query. Both entries
 * need the same fields, since OneWay and Newest read them without asking which direction they
 * show. The fallback names a line that has neither a description nor a student.
 */
const WAYS = {
  MASUK: {
    total: 'Total Kas Masuk',
    totalNote: 'Akumulasi per BKU aktif',
    unit: 'Setoran',
    countNote: 'Tercatat di sistem',
    average: 'Rata-rata Setoran',
    averageNote: 'Per transaksi masuk',
    shares: 'Distribusi Berdasarkan Kategori Penerimaan',
    ofTotal: 'dari total masuk',
    list: 'Daftar Transaksi Kas Masuk Terkini',
    search: 'Cari transaksi / siswa...',
    description: 'Keterangan / Uraian',
    fallback: 'Setoran Kas Masuk',
    amount: 'Nominal Masuk',
    none: 'Tidak ada transaksi penerimaan yang sesuai kriteria pencarian.',
  },
  KELUAR: {
    total: 'Total Kas Keluar',
    totalNote: 'Cair & masih diajukan',
    unit: 'Belanja',
    countNote: 'Tanpa yang ditolak',
    average: 'Rata-rata Belanja',
    averageNote: 'Per transaksi keluar',
    shares: 'Distribusi Berdasarkan Kategori Belanja',
    ofTotal: 'dari total belanja',
    list: 'Daftar Belanja Terkini',
    search: 'Cari transaksi belanja...',
    description: 'Keterangan / Uraian Belanja',
    fallback: 'Pengeluaran Kas',
    amount: 'Nominal Keluar',
    none: 'Tidak ada transaksi pengeluaran yang sesuai kriteria pencarian.',
  },
};

/**
 * One body for both directions. The way selects the wording and the figures here, and is handed on
 * to Newest to select the lines.
 */
function OneWay({ idSekolah, year, figures, way }: DetailProps & { way: Way }) {
  const isIn = way === 'MASUK';
  const words = WAYS[way];
  // Both branches list total, count and categories in this order; the destructuring goes by
  // position, so a swap in one branch would show a count as money.
  const [total, count, categories] = isIn
    ? [figures.totalKasMasuk, figures.jumlahMasuk, figures.kategoriMasukData]
    : [figures.totalKasKeluar, figures.jumlahKeluar, figures.kategoriKeluarData];
  // The average is total divided by count, 9,000,000 over 6 lines giving 1,500,000. Without the
  // check on count an empty year would divide 0 by 0 and show NaN.
  const tiles: Figure[] = [
    { key: 'total', label: words.total, value: <Money value={total} />, note: words.totalNote },
    {
      key: 'count',
      label: 'Total Transaksi',
      value: `${showAmount(count)} ${words.unit}`,
      note: words.countNote,
    },
    {
      key: 'average',
      label: words.average,
      value: <Money value={count > 0 ? total / count : 0} short />,
      note: words.averageNote,
    },
  ];
  // The directions differ when there is nothing to show. Spending without categories gets the
  // empty state, and with a count of 0 the list isn't mounted, so its query doesn't run. Income
  // keeps the list even then and leaves it to the list to say that nothing was found.
  return (
    <>
      <Figures label={words.total} amounts figures={tiles} />
      {categories.length > 0 && (
        <Part title={words.shares}>
          <Shares categories={categories} total={total} words={words.ofTotal} />
        </Part>
      )}
      {!isIn && categories.length === 0 && (
        <EmptyState
          title="Anggaran Belanja Masih Utuh"
          text={`Belum ada pengeluaran kas pada tahun buku ${year}. Seluruh dana masuk tersimpan utuh di saldo aktif sekolah.`}
        />
      )}
      {(isIn || count > 0) && <Newest idSekolah={idSekolah} year={year} way={way} />}
    </>
  );
}

const Shares = ({
  categories,
  total,
  words,
}: {
  /**
   * The name serves as the React key, so it must be unique within the list.
   */
  categories: readonly CategoryTotal[];
  /**
   * The total of the whole direction, against which each bar is measured: 3 million out of 12
   * million gives a width of 25%.
   */
  total: number;
  /**
   * Ends the line under each bar, as in '25% dari total masuk'.
   */
  words: string;
}) => (
  <ul className="grid gap-x-6 gap-y-3 sm:grid-cols-2">
    {categories.map(({ name, value, color }) => (
      <li key={name} className="text-sm">
        <p className="flex justify-between gap-3">
          <span className="min-w-0 truncate" title={name}>
            {name}
          </span>
          <Money value={value} short strong />
        </p>
        <div className="my-1 h-2 overflow-hidden rounded-full bg-ink/8">
          <div
            className="h-full rounded-full"
            style={{ width: `${shareOf(value, total)}%`, background: color }}
          />
        </div>
        <p className="text-muted text-xs">
          {percent(shareOf(value, total))} {words}
        </p>
      </li>
    ))}
  </ul>
);

/**
 * Takes no figures, because the lines come from a query of their own. The heading and the empty
 * message both use the count in that result, so they follow the search, while the tiles above keep
 * the totals of the year.
 */
function Newest({ idSekolah, year, way }: Omit<DetailProps, 'figures'> & { way: Way }) {
  const [search, setSearch] = useState('');
  // The search text is an argument of the query, so a new text asks for new lines instead of
  // filtering those already on screen.
  const newest = useQuery(newestLines(idSekolah, year, way, search));
  const words = WAYS[way];
  // Built inside the component because the titles and fallbacks depend on the direction.
  const columns: Column<CashBookLine>[] = [
    {
      key: 'uraian',
      title: words.description,
      phone: 'title',
      className: 'w-full max-w-0 truncate',
      // The first one present wins: the description, then the student's name, then the general
      // wording of the direction, such as 'Setoran Kas Masuk'.
      cell: line => filled(line.keterangan) ?? line.nama_siswa ?? words.fallback,
    },
    {
      key: 'tanggal',
      title: 'Tanggal',
      className: 'whitespace-nowrap',
      cell: ({ waktu }) => auditDay(waktu),
    },
    {
      key: 'kategori',
      title: 'Kategori',
      className: 'max-w-40 truncate',
      // With || an empty string falls through as well as null. A line without a category reads
      // 'SPP' for income and 'Operasional' for spending.
      cell: ({ kategori }) => kategori || (way === 'MASUK' ? 'SPP' : 'Operasional'),
    },
    {
      key: 'sumber',
      title: 'Sumber',
      className: 'max-w-36 truncate',
      // A line without a source is shown as cash.
      cell: ({ sumber_dana }) => sumber_dana || 'Tunai / Kas',
    },
    {
      key: 'nominal',
      title: words.amount,
      numeric: true,
      phone: 'side',
      // The full amount, unlike the shortened sums in the tiles and shares, so that a line can be
      // compared with the book.
      cell: ({ nominal }) => <Money value={nominal} />,
    },
  ];
  // The heading shows an ellipsis in place of the count until there is a result. Each row is keyed
  // by id_trx, which has to be unique among the lines.
  return (
    <Part title={`${words.list} (${newest.data ? showAmount(newest.data.count) : '…'})`}>
      <SearchField value={search} onChange={setSearch} placeholder={words.search} delay={300} />
      <div className="mt-3 overflow-hidden rounded-card border border-line">
        <AsyncView
          query={newest}
          errorTitle="Daftar transaksi belum bisa dimuat"
          loading={<SkeletonRows rows={5} />}
          isEmpty={({ count }) => count === 0}
          empty={<p className="px-4 py-8 text-center text-muted text-sm">{words.none}</p>}
        >
          {({ lines }) => (
            <Table
              label={words.list}
              columns={columns}
              rows={lines}
              rowKey={({ id_trx }) => id_trx}
              card={line => (
                <p className="text-muted text-xs">
                  {auditDay(line.waktu)} • {line.kategori} • {line.sumber_dana}
                </p>
              )}
              className="max-h-100"
            />
          )}
        </AsyncView>
      </div>
    </Part>
  );
}

/**
 * BurnRate aligns the entry at index 3 to the right as the last one, so a longer or shorter list
 * needs that index changed too.
 */
const MARKS = ['0% (Aman)', '50% (Normal)', '80% (Waspada)', '100% (Plafon)'];

function BurnRate({ figures }: DetailProps) {
  const rate = figures.persentaseBurnRate;
  // With no money in or out there is no spending to judge, so UNTOUCHED supplies the label, the
  // description and the advice. As soon as either total is above zero, healthBand chooses them by
  // the rate.
  const band = figures.totalKasMasuk + figures.totalKasKeluar > 0 ? healthBand(rate) : UNTOUCHED;
  // Keeps the bar between 2 and 100 percent wide: a rate of 0 still shows a sliver, 64 stays 64,
  // and 135 stops at the full width instead of running past the track. The printed percentage uses
  // the rate itself, so it still tells an overrun.
  const width = Math.min(100, Math.max(2, rate));
  // The remaining capacity is cut off at zero: a balance of -3,000,000 reads as 0 here, while the
  // balance detail shows the loss itself.
  return (
    <>
      <div className="rounded-card border border-line p-4">
        <p className="text-muted text-sm">Tingkat Burn Rate Saat Ini</p>
        <p className="flex flex-wrap items-center justify-between gap-2">
          <span className="font-semibold text-2xl tabular-nums">{percent(rate)}</span>
          <Badge tone={band.tone}>{band.label}</Badge>
        </p>
        <div className="mt-3 h-3 overflow-hidden rounded-full bg-ink/8">
          <div
            className="h-full rounded-full bg-linear-to-r from-[#10b981] via-[#f59e0b] to-[#f43f5e]"
            style={{ width: `${width}%` }}
          />
        </div>
        <p className="mt-1.5 flex justify-between gap-2 text-muted text-xs">
          {MARKS.map((mark, index) => (
            <span key={mark} className={cx(index > 0 && 'text-center', index === 3 && 'text-right')}>
              {mark}
            </span>
          ))}
        </p>
        <p className="mt-3 text-sm">{band.desc}</p>
      </div>
      <Figures
        className="mt-4"
        label="Kapasitas kas"
        amounts
        figures={[
          {
            key: 'masuk',
            label: 'Total Pemasukan',
            value: <Money value={figures.totalKasMasuk} short tone="good" />,
            note: 'Kapasitas pagu kas',
          },
          {
            key: 'keluar',
            label: 'Total Belanja Terpakai',
            value: <Money value={figures.totalKasKeluar} short tone="trouble" />,
            note: 'Dana yang dibelanjakan',
          },
          {
            key: 'sisa',
            label: 'Sisa Kapasitas Belanja',
            value: <Money value={Math.max(0, figures.saldoAktif)} short />,
            note: 'Daya serap tersisa',
          },
        ]}
      />
      <Notice title="Rekomendasi Strategis untuk Kepala Sekolah & Bendahara" className="mt-4">
        {band.rekomendasi}
      </Notice>
    </>
  );
}
