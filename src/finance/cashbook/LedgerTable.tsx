/*
 * Draws one page of cash book lines, as a wide table or as phone cards with two columns. The view
 * decides between posted lines, where the balance stands out, and requests, which add a state
 * badge and decision buttons. Nothing is changed here: opening a line, viewing its photo and
 * deciding on it all go to the caller's callbacks, and the caller also supplies the balances and
 * the order of the lines.
 */
import { BanknoteArrowUp, Check, CircleCheck, CircleX, Clock, Image, Scale, X } from 'lucide-react';
import { clockWithColon } from '@/core/lib/dates';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';
import { Money } from '@/ui/Money';
import { type RowAction, RowActions } from '@/ui/RowActions';
import { type Column, Table } from '@/ui/Table';
import { useIsPhone } from '@/ui/useMediaQuery';
import { auditDay } from '../cashier/moments';
import { type CashBookLine, CORRECTION, categoryName, filled } from './ledger';
import type { LedgerView } from './ledgerPlace';
import type { Decision } from './mutations';

/**
 * The running balance arrives with each line; the table only displays it and never adds anything
 * up.
 */
type Row = CashBookLine & { saldo: number };

const STATES: Record<string, [tone: Tone, icon: Icon]> = {
  PENDING: ['attention', Clock],
  APPROVED: ['info', CircleCheck],
  REJECTED: ['trouble', CircleX],
};

/** Where a request stands. */
export function StateBadge({ status }: { status: string }) {
  // A status without an entry in STATES still gets a badge, neutral and without an icon, showing
  // the raw status text.
  const [tone, icon] = STATES[status] ?? ['neutral', undefined];
  return (
    <Badge tone={tone} icon={icon}>
      {status}
    </Badge>
  );
}

/** On phones one amount says by its sign which way it went. */
const AMOUNT: Column<Row> = {
  key: 'nominal',
  title: 'Nominal',
  phone: 'side',
  // A masuk of 0 falls through to keluar: masuk 0 and keluar 25000 shows 25000 as money out. If
  // both are 0, it shows 0 as out.
  cell: line => <Money value={line.masuk || line.keluar} way={line.masuk > 0 ? 'in' : 'out'} />,
};

interface LedgerTableProps {
  view: LedgerView;
  lines: readonly Row[];
  /** The row that a question is about. */
  asked: string | null;
  /**
   * Only fades the table; rows and buttons still respond. Blocking decisions is the job of isBusy.
   */
  isDimmed: boolean;
  isBusy: boolean;
  onOpen: (line: Row) => void;
  onPhoto: (line: Row) => void;
  onDecide: (line: Row, next: Decision) => void;
}

/** One page of the book, newest first. */
export function LedgerTable({
  view,
  lines,
  asked,
  isDimmed,
  isBusy,
  onOpen,
  onPhoto,
  onDecide,
}: LedgerTableProps) {
  // Any view other than 'BKU' is treated as a list of requests.
  const isPosted = view === 'BKU';
  const isPhone = useIsPhone();
  // Date and time on one line for the phone card; the wide table builds its own stacked form in
  // the first column.
  const when = (line: Row) => (
    <>
      {auditDay(line.waktu)} <span className="text-muted">{clockWithColon(new Date(line.waktu))}</span>
    </>
  );
  const photo = (line: Row) =>
    filled(line.foto_nota) && (
      <button
        type="button"
        title="Lihat Lampiran Nota"
        onClick={event => {
          // The button sits inside a row that has its own click handler; without this, a click on
          // it could also open the line.
          event.stopPropagation();
          onPhoto(line);
        }}
        className="relative z-1 inline-flex items-center gap-1 rounded-full bg-accent-soft px-2 py-0.5 font-medium text-accent-strong text-xs pointer-coarse:after:absolute pointer-coarse:after:-inset-2.5"
      >
        <Image className="size-3.5" aria-hidden /> Nota
      </button>
    );
  // Capitals come from styling alone, so the tooltip in the wide table keeps the name's own
  // spelling.
  const category = (line: Row) => (
    <span className="uppercase">{categoryName(line.kategori, line.sub_kategori)}</span>
  );

  // Offers just the steps open from the current status: PENDING can be approved or rejected,
  // APPROVED can be paid out through 'CAIR', and any other status gets an empty list. Phone cards
  // use it for every request; the wide table draws its own button for APPROVED and calls this for
  // the rest.
  const actions = (line: Row): RowAction[] => {
    // Every action is disabled while isBusy, so a second decision can't be started from here
    // meanwhile.
    const action = (label: string, icon: Icon, next: Decision): RowAction => ({
      label,
      icon,
      danger: next === 'REJECTED',
      disabled: isBusy,
      onClick: () => onDecide(line, next),
    });
    if (line.status_approval === 'PENDING')
      return [action('Setujui (Approve)', Check, 'APPROVED'), action('Tolak Pengajuan', X, 'REJECTED')];
    return line.status_approval === 'APPROVED' ? [action('Cairkan', BanknoteArrowUp, 'CAIR')] : [];
  };

  // Requests have no income, and their last column holds the buttons.
  const moneyWidth = isPosted ? 'min-w-37' : undefined;
  // The first column must stay first, because the phone table takes columns[0] and pairs it with
  // AMOUNT.
  const columns: Column<Row>[] = [
    {
      key: 'transaksi',
      title: 'Waktu & Transaksi',
      className: 'max-w-0 w-full [&>button]:w-full',
      // The date and the id are hidden on small screens, where the card below the row shows the
      // date instead. A missing or empty description becomes '-'.
      cell: line => (
        <span className="flex min-w-0 gap-3">
          <span className="w-21 shrink-0 whitespace-nowrap font-normal text-sm tabular-nums max-sm:hidden">
            {auditDay(line.waktu)}
            <span className="block text-muted text-xs">{clockWithColon(new Date(line.waktu))}</span>
          </span>
          <span className="min-w-0 flex-1 text-left">
            <span
              className="block truncate max-sm:line-clamp-2 max-sm:whitespace-normal"
              title={line.keterangan ?? '-'}
            >
              {line.kategori === CORRECTION && (
                <Scale className="mr-1 inline size-4 text-attention" aria-label={CORRECTION} />
              )}
              {line.keterangan || '-'}
            </span>
            <span className="block truncate font-mono font-normal text-faint text-xs max-sm:hidden">
              {line.id_trx}
            </span>
          </span>
        </span>
      ),
    },
    {
      key: 'kategori',
      title: 'Kategori & Sumber',
      className: 'min-w-44 max-w-60',
      // Posted lines carry no state badge; for requests the badge sits between the source of funds
      // and the photo button.
      cell: line => (
        <>
          <span className="block truncate text-xs" title={categoryName(line.kategori, line.sub_kategori)}>
            {category(line)}
          </span>
          <span className="flex flex-wrap items-center gap-1.5 text-muted text-xs">
            {line.sumber_dana}
            {!isPosted && <StateBadge status={line.status_approval} />}
            {photo(line)}
          </span>
        </>
      ),
    },
    {
      key: 'masuk',
      title: 'Masuk (Debit)',
      numeric: true,
      className: moneyWidth,
      cell: line => <Money value={line.masuk} way="in" />,
    },
    {
      key: 'keluar',
      title: 'Keluar (Kredit)',
      numeric: true,
      className: moneyWidth,
      cell: line => <Money value={line.keluar} way="out" />,
    },
    {
      key: 'saldo',
      title: 'Saldo Berjalan',
      numeric: true,
      className: 'min-w-37 whitespace-nowrap',
      // For requests this column does double duty: a muted balance and then the buttons. The
      // button slot has a fixed width, so balances stay aligned whether a row has one button, two
      // or none.
      cell: line => (
        <>
          <Money value={line.saldo} strong={isPosted} className={cx(!isPosted && 'text-muted')} />
          {!isPosted && (
            <span className="ml-3 inline-block w-22">
              {line.status_approval === 'APPROVED' ? (
                <Button size="sm" disabled={isBusy} onClick={() => onDecide(line, 'CAIR')}>
                  Cairkan
                </Button>
              ) : (
                <RowActions className="gap-4!" actions={actions(line)} />
              )}
            </span>
          )}
        </>
      ),
    },
  ];

  // Shared by both layouts, so keys, highlighting and clicks stay the same on phones and wide
  // screens.
  const rowOf = {
    rows: lines,
    rowKey: (line: Row) => line.id_trx,
    // With asked null no id matches, so no row is highlighted.
    rowClass: (line: Row) => (line.id_trx === asked ? 'bg-accent-soft' : ''),
    onRowClick: onOpen,
  };
  // Only one of the two tables is rendered at a time. On phones the card carries what the missing
  // columns would have shown: category, source, balance for posted lines, and state and buttons
  // for requests.
  return (
    <div className={cx('transition-opacity', isDimmed && 'opacity-50')}>
      {isPhone ? (
        <Table
          {...rowOf}
          label="Tabel Mutasi Kas"
          columns={[columns[0]!, AMOUNT]}
          card={line => (
            <>
              <p className="mt-1 flex items-baseline justify-between gap-3 text-muted text-xs tabular-nums">
                <span className="min-w-0">
                  {when(line)} • {category(line)}
                </span>
                {isPosted && <Money value={line.saldo} />}
              </p>
              {(filled(line.foto_nota) || !isPosted) && (
                <p className="mt-1.5 flex flex-wrap items-center gap-2 text-muted text-xs">
                  {!isPosted && <StateBadge status={line.status_approval} />}
                  {line.sumber_dana}
                  {photo(line)}
                </p>
              )}
              {!isPosted && (
                <RowActions labelled actions={actions(line)} className="relative -mx-4 mt-3 -mb-3" />
              )}
            </>
          )}
        />
      ) : (
        <Table {...rowOf} label="Tabel Mutasi Kas" columns={columns} />
      )}
    </div>
  );
}
