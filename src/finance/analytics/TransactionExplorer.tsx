/*
 * Shows one year's cash book as a card that can be narrowed by period, kind, category and search,
 * then opened day by day and line by line. The period picks which months are queried; their lines
 * are joined into one list, filtered in two stages, summed and grouped by day through the pure
 * functions of explorer. The filters and the open days and line are held in the top component, and
 * the parts below it only get values and callbacks. Days flattens the groups into rows for a
 * virtual list. An opened line reads its own record again before it is printed or sent.
 */
import { type UseQueryResult, useQueries } from '@tanstack/react-query';
import { ChevronDown, ChevronLeft, ChevronRight, Printer, Send, X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useChosen } from '@/core/backend/useChosen';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { clockWithPoint, MONTHS } from '@/core/lib/dates';
import { useToday } from '@/core/lib/useToday';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { Facts } from '@/ui/Facts';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { showAmount, showShortAmount } from '@/ui/numbers';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import { ToggleChip } from '@/ui/ToggleChip';
import { VirtualList } from '@/ui/VirtualList';
import { StateBadge } from '../cashbook/LedgerTable';
import { type CashBookLine, filled } from '../cashbook/ledger';
import { CASH_BOOK, fetchBkuBulanan, readBookLine } from '../cashbook/queries';
import { useFinanceLetterhead } from '../documents/financeLetterhead';
import { schoolKop } from '../documents/schoolKop';
import {
  type CashDayGroup,
  categorySummary,
  dayGroups,
  isDayOpen,
  type Kind,
  monthsOf,
  type Period,
  periodRows,
  periodText,
  totalsOf,
  visibleRows,
} from './explorer';
import { proofHtml, proofMessage } from './proof';

/**
 * The values stay literal types through "as const", so that a picked option fits Kind instead of
 * widening to string.
 */
const KINDS = [
  { value: 'SEMUA', label: 'Semua' },
  { value: 'MASUK', label: 'Masuk' },
  { value: 'KELUAR', label: 'Keluar' },
] as const;

/**
 * Lives in the dropdown alone: onChange turns it into the number of the current month, so it never
 * reaches the period state or the queries.
 */
const NOW = 'NOW';
/**
 * MONTHS counts from 0 while a period counts from 1 in two digits: index 0 becomes "01", index 11
 * becomes "12".
 */
const TWELVE = MONTHS.map((name, index) => ({ value: String(index + 1).padStart(2, '0'), name }));

/** Months that belong together, as one answer: there once all are. */
const joined = (months: UseQueryResult<CashBookLine[]>[]) => ({
  data: months.every(({ data }) => data) ? months.flatMap(({ data }) => data!) : undefined,
  isError: months.some(({ isError }) => isError),
  isFetching: months.some(({ isFetching }) => isFetching),
  isPaused: months.some(({ isPaused }) => isPaused),
  // Asks again for every month, also those that did load. The promises are dropped because the
  // outcome comes back through the state of the queries.
  refetch: () => months.forEach(month => void month.refetch()),
});

/**
 * The period state holds no year of its own, so while the component stays mounted a new year keeps
 * the chosen month and the filters.
 */
interface TransactionExplorerProps {
  idSekolah: string;
  year: number;
}

/** Every line of the year's cash book, day by day. */
export function TransactionExplorer({ idSekolah, year }: TransactionExplorerProps) {
  // Proofs name the school: its heading is fetched beside the lines.
  useFinanceLetterhead(idSekolah);
  // The current day also drives the grouping below: when it changes, the days are built again so
  // that their marks move on.
  const today = useToday();
  // Cuts the month out of a YYYY-MM-DD day: "2027-03-09" gives "03", the same form a month has as
  // a period.
  const thisMonth = today.slice(5, 7);
  // The current month is only the starting value. If the month turns while the card is open, the
  // period stays where it was and the dropdown shows that month by its name.
  const [period, setPeriod] = useState<Period>(thisMonth);
  const [kind, setKind] = useState<Kind>('SEMUA');
  // Null means every category. The choice outlives a change of period or kind, so it may name a
  // category that the new list lacks; the button beside the totals then offers the only visible
  // way to drop that one.
  const [category, setCategory] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  // Holds only days that were toggled by hand, keyed by their date. A missing key is not the same
  // as false: it leaves the decision to isDayOpen.
  const [openDays, setOpenDays] = useState<Record<string, boolean>>({});
  // One id for the whole list, so opening a line closes the one that was open before.
  const [openLine, setOpenLine] = useState<string | null>(null);

  // One query for each month, so a month already in the cache is shared between periods: "ALL"
  // asks for twelve, "03" for one. For the last seven days in a year that they don't touch,
  // monthsOf gives no months; joined then answers with an empty list, not undefined. The combine
  // function stands outside the component to keep its identity between renders, which spares
  // needless recombining.
  const months = useQueries({
    queries: monthsOf(period, year).map(month => fetchBkuBulanan(idSekolah, month)),
    combine: joined,
  });
  // Undefined until the last month has arrived. An empty month counts as arrived, since an empty
  // array is truthy.
  const lines = months.data;
  // First stage: period and kind only. The category chips are counted from this list, so choosing
  // a category or typing a search doesn't make the other chips vanish.
  const inPeriod = useMemo(() => periodRows(lines ?? [], period, kind), [lines, period, kind]);
  // Because the kind has already been applied, the sum on a chip mixes income and spending only
  // while the kind is "SEMUA".
  const categories = useMemo(() => categorySummary(inPeriod), [inPeriod]);
  // Second stage: category and search narrow what the first stage left. Days and totals both come
  // from this list, so the figures agree with the rows beneath them.
  const shown = useMemo(() => visibleRows(inPeriod, category, search), [inPeriod, category, search]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Hari Ini" moves with the day
  const days = useMemo(() => dayGroups(shown), [shown, today]);
  // A refused line is counted but adds no money: one refused expense of 40 gives count 1 and
  // keluar 0.
  const totals = useMemo(() => totalsOf(shown), [shown]);
  // What couldn't be read is no zero.
  const total = (figure: string) => (lines ? figure : '–');

  // "03" gives 3, while "7_DAYS" and "ALL" give NaN. NaN is falsy, which is what disables both
  // arrows for periods that have no neighbour.
  const month = Number(period);
  // Props for an arrow button, moving by -1 or +1 within the year. From "12" a step of +1 would be
  // 13, so the button is disabled rather than going on into the next year.
  const step = (by: number) => ({
    disabled: !month || month + by < 1 || month + by > 12,
    // The padding keeps the two-digit form that the month keys and the dropdown values rely on:
    // from "10" one step back gives "09", not "9".
    onClick: () => setPeriod(String(month + by).padStart(2, '0')),
  });

  return (
    <Card
      flush
      title="Riwayat Kas per Tanggal"
      note={`${periodText(period, year)} • Dikelompokkan per tanggal`}
    >
      <div className="space-y-3 px-4 pb-3 lg:px-5">
        <div className="flex flex-wrap items-center gap-2">
          <div className="flex min-w-0 items-center gap-1 max-sm:w-full">
            <IconButton icon={ChevronLeft} label="Bulan Sebelumnya" variant="quiet" {...step(-1)} />
            <CustomDropdown
              aria-label="Periode"
              className="min-w-0 flex-1 sm:w-56"
              value={period === thisMonth ? NOW : period}
              onChange={value => setPeriod(value === NOW ? thisMonth : value)}
              options={[
                { value: NOW, label: `Bulan Ini (${MONTHS[Number(thisMonth) - 1]})` },
                { value: '7_DAYS', label: '7 Hari Terakhir' },
                { value: 'ALL', label: `Semua Bulan (${year})` },
                { value: '-', label: '──────────', disabled: true },
                ...TWELVE.map(({ value, name }) => ({ value, label: `${name} ${year}` })),
              ]}
            />
            <IconButton icon={ChevronRight} label="Bulan Berikutnya" variant="quiet" {...step(1)} />
          </div>
          <SegmentedControl
            label="Jenis"
            options={KINDS}
            value={kind}
            onChange={setKind}
            className="max-sm:w-full max-sm:*:flex-1"
          />
          <SearchField
            value={search}
            onChange={setSearch}
            placeholder="Cari transaksi, siswa, uraian..."
            className="w-full sm:ml-auto sm:w-72"
          />
        </div>
        {categories.length > 0 && (
          <ScrollStrip label="Kategori" current={category}>
            <ToggleChip pressed={category === null} onChange={() => setCategory(null)}>
              Semua Kategori <span className="text-muted tabular-nums">{showAmount(inPeriod.length)}</span>
            </ToggleChip>
            {categories.map(({ name, total, count }) => (
              <ToggleChip
                key={name}
                pressed={category === name}
                onChange={pressed => setCategory(pressed ? name : null)}
              >
                {name}{' '}
                <span className="font-normal text-muted tabular-nums">
                  Rp {showShortAmount(total)} ({showAmount(count)})
                </span>
              </ToggleChip>
            ))}
          </ScrollStrip>
        )}
        <div className="flex flex-wrap items-center gap-x-5 gap-y-1 text-sm tabular-nums">
          <span className="text-muted">
            Masuk{' '}
            <span className="font-semibold text-good">{total(`+ Rp ${showShortAmount(totals.masuk)}`)}</span>
          </span>
          <span className="text-muted">
            Keluar{' '}
            <span className="font-semibold text-trouble">
              {total(`- Rp ${showShortAmount(totals.keluar)}`)}
            </span>
          </span>
          <span className="text-muted">
            Total <span className="font-semibold text-ink">{total(`${showAmount(totals.count)} Trx`)}</span>
          </span>
          {category && !categories.some(({ name }) => name === category) && (
            <Button size="sm" icon={X} title="Hapus filter kategori" onClick={() => setCategory(null)}>
              {category}
            </Button>
          )}
        </div>
      </div>
      <div className="min-h-60 border-line border-t sm:max-h-130 sm:overflow-y-auto">
        <AsyncView
          query={months}
          errorTitle="Riwayat kas belum bisa dimuat"
          loading={<SkeletonRows rows={6} />}
          isEmpty={() => days.length === 0}
          empty={
            <p className="px-4 py-12 text-center text-muted text-sm">
              Tidak ada transaksi yang tercatat pada rentang filter ini.
            </p>
          }
        >
          {() => (
            <Days
              days={days}
              isOpen={(day, isFirst) => isDayOpen(openDays, day, isFirst, search)}
              onToggle={(day, isOpen) => setOpenDays({ ...openDays, [day]: !isOpen })}
              openLine={openLine}
              onLine={id => setOpenLine(openLine === id ? null : id)}
              idSekolah={idSekolah}
            />
          )}
        </AsyncView>
      </div>
    </Card>
  );
}

/**
 * What the list needs from its parent, which owns all the open and closed state.
 */
interface DaysProps {
  days: readonly CashDayGroup[];
  /**
   * The second argument matters only for a day that has not been toggled, and only while there is
   * no search: the first day then starts open.
   */
  isOpen: (day: string, isFirst: boolean) => boolean;
  /**
   * Takes the state as it is before the tap; the parent stores the opposite. It has to be passed
   * along because an untouched day has no stored state to invert.
   */
  onToggle: (day: string, isOpen: boolean) => void;
  openLine: string | null;
  /**
   * Called with the id of the tapped line, also when that line is already open; the parent then
   * closes it.
   */
  onLine: (id: string) => void;
  idSekolah: string;
}

/** A closed day is its head alone. */
interface Item {
  /**
   * Carried by each row, so that the head of a group can be drawn from the group's first row.
   */
  day: CashDayGroup;
  /**
   * Null marks the single row that stands in for a closed day.
   */
  line: CashBookLine | null;
}

/**
 * Turns day groups into the flat rows a virtual list can measure and window, with the day heads
 * added back as group heads.
 */
function Days({ days, isOpen, onToggle, openLine, onLine, idSekolah }: DaysProps) {
  // Compares the group objects themselves, not their dates. The rows below carry the same objects,
  // so looking up a row's day in this set works; a copied group would not be found.
  const open = new Set(days.filter(({ dateKey }, index) => isOpen(dateKey, index === 0)));
  const items = days.flatMap((day): Item[] =>
    open.has(day) ? day.lines.map(line => ({ day, line })) : [{ day, line: null }],
  );
  return (
    <VirtualList
      label="Riwayat Kas per Tanggal"
      items={items}
      itemKey={({ day, line }) => line?.id_trx ?? day.dateKey}
      estimate={60}
      group={({ day }) => day.dateKey}
      groupHead={(_, [first]) => (
        <DayHead
          day={first!.day}
          isOpen={open.has(first!.day)}
          onToggle={() => onToggle(first!.day.dateKey, open.has(first!.day))}
        />
      )}
    >
      {({ line }) =>
        line && (
          <TransactionItem
            line={line}
            isOpen={openLine === line.id_trx}
            onToggle={() => onLine(line.id_trx)}
            idSekolah={idSekolah}
          />
        )
      }
    </VirtualList>
  );
}

interface DayHeadProps {
  day: CashDayGroup;
  isOpen: boolean;
  onToggle: () => void;
}

/**
 * The head is one button across the whole width. A sum of zero is left out, so a day with nothing
 * but refused lines shows just its count.
 */
function DayHead({ day, isOpen, onToggle }: DayHeadProps) {
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      title={
        isOpen
          ? 'Klik untuk menutup daftar transaksi hari ini'
          : 'Klik untuk membuka daftar transaksi hari ini'
      }
      onClick={onToggle}
      className="-my-2 flex min-h-11 w-full flex-wrap items-center gap-x-3 py-1 text-left tabular-nums outline-offset-[-3px]"
    >
      <ChevronDown
        className={cx('size-4 shrink-0 text-muted transition-transform', !isOpen && '-rotate-90')}
        aria-hidden
      />
      <span className="mr-auto">
        {day.mark && (
          <Badge tone="accent" className="mr-2">
            {day.mark}
          </Badge>
        )}
        {day.name}
      </span>
      <span className="flex flex-wrap gap-x-3 font-normal text-xs max-sm:w-full max-sm:pl-7 sm:text-sm">
        {day.masuk > 0 && <span className="text-good">+ Rp {showShortAmount(day.masuk)}</span>}
        {day.keluar > 0 && <span className="text-trouble">- Rp {showShortAmount(day.keluar)}</span>}
        <span className="text-muted">{day.count} trx</span>
      </span>
    </button>
  );
}

interface TransactionItemProps {
  line: CashBookLine;
  isOpen: boolean;
  onToggle: () => void;
  idSekolah: string;
}

/**
 * The detail is mounted only while the line is open, so its fresh read belongs to opened lines and
 * doesn't run for the whole list.
 */
function TransactionItem({ line, isOpen, onToggle, idSekolah }: TransactionItemProps) {
  const isIn = line.jenis_transaksi === 'MASUK';
  // Only "CAIR" counts as paid out or received. Any other state gets a badge and a muted amount
  // without direction, though a waiting line still weighs in the sums: there only "REJECTED" is
  // worth 0.
  const isPosted = line.status_approval === 'CAIR';
  return (
    <div className={cx('border-line border-b', isOpen && 'bg-accent-soft/50')}>
      <button
        type="button"
        aria-expanded={isOpen}
        title={isOpen ? 'Klik untuk menutup rincian' : 'Klik untuk membuka rincian'}
        onClick={onToggle}
        className="flex w-full flex-wrap items-center gap-x-3 px-4 py-2 text-left text-sm outline-offset-[-3px] transition-colors hover:bg-sunken"
      >
        <span className="w-10 shrink-0 text-muted text-xs tabular-nums">
          {clockWithPoint(new Date(line.waktu))}
        </span>
        <span className="min-w-0 flex-1 basis-28">
          <span className="line-clamp-2">{filled(line.keterangan) ?? 'Transaksi Kas'}</span>
          <span className="block truncate text-muted text-xs">
            {line.kategori || 'Kas'} • {line.sumber_dana || 'Tunai'}
          </span>
        </span>
        {!isPosted && (
          <span className="max-sm:hidden">
            <StateBadge status={line.status_approval} />
          </span>
        )}
        <Money
          value={line.nominal}
          way={isPosted ? (isIn ? 'in' : 'out') : undefined}
          className={cx('ml-auto', !isPosted && 'text-muted')}
        />
      </button>
      {isOpen && <TransactionDetail line={line} idSekolah={idSekolah} />}
    </div>
  );
}

/**
 * Starts from the listed line and then works with the row that useChosen gives back. Screen, print
 * and message all use that row, so they agree with each other.
 */
function TransactionDetail({ line: listed, idSekolah }: { line: CashBookLine; idSekolah: string }) {
  // May still be missing on the first render. Both buttons are disabled until it is there, and
  // both handlers check it again.
  const letterhead = useFinanceLetterhead(idSekolah);
  // The counter goes on taking payments, which are no news for this one.
  const { row: line, restsOn } = useChosen([CASH_BOOK, idSekolah, listed.id_trx], listed, ({ id_trx }) =>
    readBookLine(idSekolah, id_trx),
  );
  // Has to stay below the two hooks, since React needs the same hooks in the same order on every
  // render. Past this point the line is known to exist.
  if (!line) return <p className="px-4 pt-1 pb-4 text-sm sm:pl-17">Transaksi ini sudah dibatalkan.</p>;
  // At once: browsers block a window that opens long after the tap.
  const handleCetakBukti = () =>
    letterhead &&
    void hybridPrintHtml(
      proofHtml(line, schoolKop(letterhead)),
      `Bukti_Transaksi_${line.id_trx}`,
      false,
      true,
      { restsOn },
    );
  // Null names no recipient: the sender picks the chat.
  const handleKirimWA = () =>
    letterhead && void sendWhatsApp(proofMessage(line, letterhead.namaSekolah), null, restsOn);
  // The student goes before the other party, and an empty name falls through to the next. The
  // message follows the same order, while the printed sheet lists both when both are known.
  const party = line.nama_siswa || line.nama_pihak;
  // Facts without a value become false instead of a pair; those with a fallback, such as "Tunai"
  // or "Umum", are shown regardless.
  return (
    <div className="space-y-3 px-4 pt-1 pb-4 sm:pl-17">
      <Facts
        layout="grid"
        facts={[
          !!party && [line.nama_siswa ? 'Siswa / Pembayar' : 'Pihak Terkait', party],
          !!line.nis && ['NIS', line.nis],
          !!line.kelas && ['Kelas', line.kelas],
          ['Metode', line.sumber_dana || 'Tunai'],
          ['Petugas Kasir', line.petugas],
          ['Unit Kerja', filled(line.unit_kerja) ?? 'Umum'],
          ['Status', line.status_approval.toUpperCase()],
        ]}
      />
      <p className="text-sm">
        <span className="block text-muted text-xs">Keterangan / Uraian:</span>
        {line.keterangan || '-'}
      </p>
      <div className="flex flex-wrap items-center gap-2">
        <span className="mr-auto break-all font-mono text-muted text-xs">#{line.id_trx}</span>
        <Button
          size="sm"
          icon={Send}
          title="Kirim rincian bukti via WhatsApp"
          disabled={!letterhead}
          onClick={handleKirimWA}
        >
          Kirim WA
        </Button>
        <Button
          size="sm"
          icon={Printer}
          title="Cetak bukti kuitansi resmi"
          disabled={!letterhead}
          onClick={handleCetakBukti}
        >
          Cetak Bukti
        </Button>
      </div>
    </div>
  );
}
