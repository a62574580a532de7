/*
 * Draws a payroll run as a list of people, each with a tick, a name and take-home pay, and shows
 * the input fields of the opened person below the line. The list itself remembers only which line
 * is open; rows, ticks and columns belong to the run. An edit travels up as a complete replacement
 * row and reaches the run as a map with one entry. People without a tariff can be neither ticked
 * nor opened.
 */
import { ChevronDown, Plus } from 'lucide-react';
import { useState } from 'react';
import { AmountField } from '@/ui/AmountField';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { cx } from '@/ui/cx';
import { Money } from '@/ui/Money';
import { toggled } from '@/ui/ticks';
import { ComponentFields } from './ComponentFields';
import { inColumns } from './payslip';
import { noteOf, type RunViewProps } from './RunMatrix';
import type { PayrollRunRow, RunColumns } from './run';
import { WorkFields } from './WorkFields';

/** The same run on a phone: one line a person, which opens to its fields; one is open at a time. */
export function RunList({ run, pay, disabled, onAddColumn }: RunViewProps) {
  // Holds a row id and not a flag for each row, so opening one person closes the other; null means
  // that all are closed.
  const [open, setOpen] = useState<string | null>(null);
  return (
    <ul aria-label="Proses Gaji Massal" className="divide-y divide-line border-line border-t">
      {run.rows.map(row => {
        const isOpen = open === row.id;
        // A person missing from the pay map counts as 0. For someone with a tariff that 0 is shown
        // in the trouble tone; without a tariff no amount is shown.
        const thp = pay.get(row.id) ?? 0;
        return (
          <li key={row.id}>
            <div className="flex items-center gap-1 pr-4 pl-2">
              <Checkbox
                aria-label={`Pilih ${row.nama}`}
                checked={run.ticked.has(row.id)}
                disabled={!row.tarif || disabled}
                onChange={() => run.setTicked(toggled(run.ticked, row.id))}
                className="px-2"
              />
              <button
                type="button"
                aria-expanded={isOpen}
                disabled={!row.tarif}
                onClick={() => setOpen(isOpen ? null : row.id)}
                className={cx(
                  'flex min-h-13 min-w-0 flex-1 items-center gap-2 text-left',
                  !row.tarif && 'text-muted',
                )}
              >
                <span className="min-w-0 flex-1">
                  <span className="line-clamp-2 font-medium text-sm leading-snug">{row.nama}</span>
                  {noteOf(row) && <span className="block text-muted text-xs">{noteOf(row)}</span>}
                </span>
                {row.tarif && <Money value={thp} strong tone={thp === 0 ? 'trouble' : undefined} />}
                <ChevronDown
                  className={cx(
                    'size-4.5 shrink-0 text-muted',
                    isOpen && 'rotate-180',
                    !row.tarif && 'invisible',
                  )}
                  aria-hidden
                />
              </button>
            </div>
            {isOpen && (
              <RunFields
                row={row}
                columns={run.columns}
                disabled={disabled || !run.ticked.has(row.id)}
                onChange={changed => run.edit(new Map([[row.id, changed]]))}
                onAddColumn={onAddColumn}
              />
            )}
          </li>
        );
      })}
    </ul>
  );
}

interface RunFieldsProps {
  row: PayrollRunRow;
  columns: RunColumns;
  /**
   * True while the run is locked, and also for a person who is not ticked: such a line can still
   * be opened and read, but not edited.
   */
  disabled: boolean;
  /**
   * Takes the whole row with one part replaced, not just the changed part.
   */
  onChange: (row: PayrollRunRow) => void;
  /**
   * Gets only the kind and no row, since a column belongs to the whole run and not to the person
   * whose fields are open.
   */
  onAddColumn: (kind: keyof RunColumns) => void;
}

/**
 * Keeps no state of its own: each field spreads the current row and replaces its own part, so the
 * hours and components that were not touched are carried along. The person's components are laid
 * out against the run's columns before they are shown.
 */
function RunFields({ row, columns, disabled, onChange, onAddColumn }: RunFieldsProps) {
  // A stored 0 is passed as null so that the placeholder shows instead of a digit to delete.
  // Clearing the field gives null, which goes back into the row as 0, so the row always holds a
  // number here.
  const other = (key: 'tunjanganLain' | 'potonganLain', label: string) => (
    <AmountField
      label={label}
      placeholder="0"
      value={row[key] || null}
      onChange={value => onChange({ ...row, [key]: value ?? 0 })}
    />
  );
  const adder = (kind: keyof RunColumns) => (
    <Button size="sm" icon={Plus} onClick={() => onAddColumn(kind)} className="self-end">
      {kind === 'pendapatan' ? 'Pemasukan' : 'Potongan'}
    </Button>
  );
  // A disabled fieldset disables the native inputs and buttons inside it, which is why the fields
  // and the add buttons get no flag of their own.
  return (
    <fieldset disabled={disabled} className="space-y-4 bg-sunken px-4 py-4">
      <legend className="sr-only">{row.nama}</legend>
      <WorkFields hours={row} onChange={hours => onChange({ ...row, ...hours })} />
      <div className="grid grid-cols-2 gap-3">
        <ComponentFields
          components={inColumns(row.customPendapatan, columns.pendapatan)}
          onChange={customPendapatan => onChange({ ...row, customPendapatan })}
        />
        {other('tunjanganLain', '+ Pemasukan Lain')}
        {adder('pendapatan')}
      </div>
      <div className="grid grid-cols-2 gap-3 border-line border-t pt-4">
        <ComponentFields
          components={inColumns(row.customPotongan, columns.potongan)}
          onChange={customPotongan => onChange({ ...row, customPotongan })}
        />
        {other('potonganLain', '- Potongan Lain')}
        {adder('potongan')}
      </div>
    </fieldset>
  );
}
