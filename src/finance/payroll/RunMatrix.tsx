/*
 * Shows a payroll run as a spreadsheet with the name held on the left and take-home pay on the
 * right. A column's key says where its value lives: a leading plus or minus means a component,
 * anything else a field of the row. Cells are read and edits written by that same key rule, so the
 * two helpers for it must change together. A batch of edits is folded into one new row per person
 * before it goes to the run.
 */
import { CirclePlus } from 'lucide-react';
import { useMemo } from 'react';
import { IconButton } from '@/ui/IconButton';
import { Matrix, type MatrixCell, type MatrixColumn, type MatrixEdit } from '@/ui/Matrix';
import { rupiah } from './payslip';
import type { PayrollRunRow, RunColumns } from './run';
import type { PayrollRun } from './usePayrollRun';
import { HOURS } from './WorkFields';

export interface RunViewProps {
  run: PayrollRun;
  /** Take-home pay by person. */
  pay: ReadonlyMap<string, number>;
  disabled: boolean;
  onAddColumn: (kind: keyof RunColumns) => void;
}

/** Under a person's name: why there is no pay, or what is taken off it. */
export function noteOf({ tarif }: PayrollRunRow): string | null {
  // Checked first, because the advance is part of the tariff and cannot be read without one.
  if (!tarif) return 'Tarif belum disetel';
  return tarif.sisa_kasbon > 0 ? `Ada kasbon: ${rupiah(tarif.sisa_kasbon)}` : null;
}

type Column = MatrixColumn<PayrollRunRow>;

/**
 * These two texts are both the group of a column and what the group heading is compared with to
 * place its add button, so both uses must share the constant.
 */
const INCOME = 'Pemasukan';
const DEDUCTION = 'Potongan';

const amount = (key: string, title: string, group: string): Column => ({
  key,
  title,
  group,
  width: 104,
  kind: 'amount',
});

/** The value that a column's key names: a field of the row, or one of its components. */
function amountIn(row: PayrollRunRow, key: string): number {
  // The key +Transport reads Transport from the income components, and a person without that
  // component has 0. The prefix also keeps an income and a deduction of the same name apart.
  if (key.startsWith('+')) return row.customPendapatan[key.slice(1)] ?? 0;
  if (key.startsWith('-')) return row.customPotongan[key.slice(1)] ?? 0;
  // The cast satisfies the type only: the hours and potonganLain come through here too. The name
  // and take-home pay columns must not, and cell answers those before it calls this.
  return row[key as 'bebanJam' | 'tunjanganLain'];
}

/**
 * Writes by the same key rule as amountIn, into a copy; the row passed in and its component lists
 * stay unchanged.
 */
function withValue(row: PayrollRunRow, key: string, value: number): PayrollRunRow {
  if (key.startsWith('+'))
    return { ...row, customPendapatan: { ...row.customPendapatan, [key.slice(1)]: value } };
  if (key.startsWith('-'))
    return { ...row, customPotongan: { ...row.customPotongan, [key.slice(1)]: value } };
  return { ...row, [key]: value };
}

/** Ninety people at a desk, entered like a spreadsheet. */
export function RunMatrix({ run, pay, disabled, onAddColumn }: RunViewProps) {
  const { pendapatan, potongan } = run.columns;
  // Columns depend on the two name lists alone, so they are rebuilt when a component column is
  // added and not on every edit of an amount.
  const columns = useMemo<Column[]>(
    () => [
      {
        key: 'nama',
        title: 'Nama Pegawai',
        width: 220,
        held: 'left',
        render: row => (
          <span className={row.tarif ? undefined : 'text-muted'}>
            <span className="block truncate leading-tight">{row.nama}</span>
            {noteOf(row) && (
              <span className="block truncate font-normal text-muted text-xs leading-tight">
                {noteOf(row)}
              </span>
            )}
          </span>
        ),
      },
      ...HOURS.map(([key, title]): Column => ({ key, title, width: 64, kind: 'number', group: 'Kehadiran' })),
      ...pendapatan.map(name => amount(`+${name}`, `+ ${name}`, INCOME)),
      amount('tunjanganLain', '+ Pemasukan Lain', INCOME),
      ...potongan.map(name => amount(`-${name}`, `- Potongan ${name}`, DEDUCTION)),
      amount('potonganLain', '- Potongan Lain', DEDUCTION),
      { key: 'thp', title: 'Take Home Pay', width: 148, held: 'right', numeric: true },
    ],
    [pendapatan, potongan],
  );

  function cell(row: PayrollRunRow, { key }: Column): MatrixCell | null {
    // The name column draws itself with its own render function.
    if (key === 'nama') return null;
    if (key === 'thp') {
      if (!row.tarif) return { value: '-', tone: 'faint' };
      const thp = pay.get(row.id) ?? 0;
      // Nothing to be paid: the slip that one looks for.
      return { value: rupiah(thp), tone: thp === 0 ? 'trouble' : 'strong' };
    }
    // A 0 becomes an empty cell. The cell is locked without a tariff, for a person who is not
    // ticked, or while the whole run is disabled.
    return { value: amountIn(row, key) || null, locked: !row.tarif || !run.ticked.has(row.id) || disabled };
  }

  function edit(edits: MatrixEdit<PayrollRunRow>[]) {
    const changed = new Map<string, PayrollRunRow>();
    for (const { row, column, number } of edits) {
      // Amounts and hours are whole and never negative: 7.9 becomes 7, -5 becomes 0, and an
      // emptied cell becomes 0.
      const value = Math.max(0, Math.trunc(number ?? 0));
      // Builds on the row already changed in this batch. If one batch sets two cells of the same
      // person, starting from the original row again would lose the first.
      changed.set(row.id, withValue(changed.get(row.id) ?? row, column.key, value));
    }
    run.edit(changed);
  }

  const adder = (kind: keyof RunColumns, label: string) => (
    <IconButton
      icon={CirclePlus}
      label={label}
      disabled={disabled}
      onClick={() => onAddColumn(kind)}
      className="size-6!"
    />
  );
  return (
    <Matrix
      label="Proses Gaji Massal"
      rows={run.rows}
      rowKey={row => row.id}
      rowName={row => row.nama}
      columns={columns}
      cell={cell}
      onEdit={edit}
      ticks={{ ticked: run.ticked, onChange: run.setTicked, canTick: row => row.tarif !== null && !disabled }}
      groupTitle={group => (
        <>
          {group}
          {group === INCOME && adder('pendapatan', 'Tambah Pemasukan Tambahan')}
          {group === DEDUCTION && adder('potongan', 'Tambah Kolom Potongan')}
        </>
      )}
      size="roomy"
      className="h-full"
    />
  );
}
