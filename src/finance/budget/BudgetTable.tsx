/*
 * Shows what each budget line was granted, what was spent and what is left, as a table with a card
 * version of the same figures. The rows come already filtered and calculated; nothing is summed
 * here. Absorption draws the spent share in both versions, and a click on a row hands the whole
 * row to onOpen.
 */
import type { Tone } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { Money } from '@/ui/Money';
import { Progress } from '@/ui/Progress';
import { type Column, Table } from '@/ui/Table';
import type { BudgetRealisationRow } from './realisation';

/** Where a line runs out, and where it soon will. */
const absorption = (percent: number): Tone =>
  percent > 90 ? 'trouble' : percent > 75 ? 'attention' : 'good';

/**
 * The bar changes above 75 and again above 90, the figure only above 90: at 80 the bar asks for
 * attention beside a muted number, at 95 both show trouble.
 */
function Absorption({ kategoriUtama, persentase }: BudgetRealisationRow) {
  return (
    <span className="flex items-center gap-2.5">
      <Progress
        bare
        label={`Serapan ${kategoriUtama}`}
        value={persentase}
        tone={absorption(persentase)}
        className="w-30 max-sm:flex-1"
      />
      <span
        className={cx(
          'w-11 text-right tabular-nums',
          persentase > 90 ? 'font-semibold text-trouble' : 'text-muted',
        )}
      >
        {persentase}%
      </span>
    </span>
  );
}

/**
 * Kept outside the component, so every render passes the same array.
 */
const COLUMNS: Column<BudgetRealisationRow>[] = [
  {
    key: 'kategori',
    title: 'Kategori & Sub',
    className: 'min-w-52',
    // The number is the position among the rows on show, not a stored one, so it changes with the
    // filter.
    cell: ({ kategoriUtama, subKategori }, index) => (
      <span className="flex gap-2.5">
        <span className="mt-px grid size-5 shrink-0 place-items-center rounded-full bg-sunken font-normal text-muted text-xs">
          {index + 1}
        </span>
        <span className="min-w-0">
          {kategoriUtama}
          <span className="block font-normal text-muted text-xs uppercase">{subKategori}</span>
        </span>
      </span>
    ),
  },
  {
    key: 'kode',
    title: 'Kode Rekening',
    cell: ({ kode_rekening }) => <span className="text-muted">{kode_rekening || '---'}</span>,
  },
  {
    key: 'anggaran',
    title: 'Anggaran (Plafon)',
    numeric: true,
    cell: ({ anggaran }) => <Money value={anggaran} />,
  },
  {
    key: 'realisasi',
    title: 'Realisasi (Terpakai)',
    numeric: true,
    cell: ({ realisasi }) => <Money value={realisasi} strong />,
  },
  {
    key: 'sisa',
    title: 'Sisa Anggaran',
    numeric: true,
    // A line spent down to exactly 0 still counts as good; only an overspent one, below 0, shows
    // trouble.
    cell: ({ sisa }) => <Money value={sisa} strong tone={sisa < 0 ? 'trouble' : 'good'} />,
  },
  { key: 'serapan', title: 'Serapan', cell: row => <Absorption {...row} /> },
];

interface BudgetTableProps {
  rows: readonly BudgetRealisationRow[];
  onOpen: (row: BudgetRealisationRow) => void;
}

export function BudgetTable({ rows, onOpen }: BudgetTableProps) {
  // The card writes out its three amounts itself, so a change to those columns has to be made here
  // as well.
  return (
    <Table
      label="Tabel Realisasi RKAS"
      columns={COLUMNS}
      rows={rows}
      rowKey={({ id }) => id}
      onRowClick={onOpen}
      card={row => (
        <div className="mt-2 space-y-1 pl-7.5 text-sm tabular-nums">
          {(
            [
              ['Plafon', <Money key="plafon" value={row.anggaran} />],
              ['Terpakai', <Money key="terpakai" value={row.realisasi} strong />],
              ['Sisa', <Money key="sisa" value={row.sisa} tone={row.sisa < 0 ? 'trouble' : 'good'} />],
            ] as const
          ).map(([label, value]) => (
            <p key={label} className="flex justify-between gap-3">
              <span className="text-muted">{label}</span>
              {value}
            </p>
          ))}
          <Absorption {...row} />
        </div>
      )}
    />
  );
}
