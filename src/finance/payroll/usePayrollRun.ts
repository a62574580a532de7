import { type Key, useState } from 'react';
import { localDate } from '@/core/lib/dates';
import { sharedNames } from '@/core/lib/ownRows';
import type { Employee } from './payslip';
import { type PresenceRows, presenceOf, signaturesIn } from './presence';
import {
  INVAL,
  type PayrollRunRow,
  type RunColumns,
  startColumns,
  startRow,
  tickedFor,
  withInval,
  withPresence,
} from './run';

interface RunState {
  rows: readonly PayrollRunRow[];
  columns: RunColumns;
  ticked: ReadonlySet<Key>;
  /** The month whose records were filled in. */
  pulled: { periode: string; of: ReturnType<typeof presenceOf> } | null;
}

const start = (staff: readonly Employee[], periode: string): RunState => ({
  rows: staff.map(startRow),
  columns: startColumns(staff),
  ticked: tickedFor(staff, periode),
  pulled: null,
});

const withColumn = (columns: RunColumns, kind: keyof RunColumns, name: string): RunColumns =>
  columns[kind].includes(name) ? columns : { ...columns, [kind]: [...columns[kind], name] };

const EMPTY = start([], '');

/** Everything that is entered into a monthly run. It begins with the staff as they were read first. */
export function usePayrollRun(staff: readonly Employee[] | undefined) {
  const [periode, setPeriode] = useState(() => localDate().slice(0, 7));
  const [state, setState] = useState<RunState | null>(null);
  if (staff && !state) setState(start(staff, periode));
  const run = state ?? EMPTY;
  /** On what stands then: the month's records may come while somebody is typing. */
  const change = (part: (current: RunState) => Partial<RunState>) =>
    setState(current => current && { ...current, ...part(current) });
  return {
    ...run,
    isReady: state !== null,
    periode,
    setPeriode(next: string) {
      setPeriode(next);
      change(({ rows, ticked }) => ({ ticked: tickedFor(rows, next, { periode, ticked }) }));
    },
    setTicked: (ticked: ReadonlySet<Key>) => change(() => ({ ticked })),
    /** Changes single rows; the others stay the same objects, and are not drawn again. */
    edit: (changed: ReadonlyMap<string, PayrollRunRow>) =>
      change(({ rows }) => ({ rows: rows.map(row => changed.get(row.id) ?? row) })),
    /** Tariffs that have changed since; what was entered stays. */
    updateTariffs: (read: readonly Employee[]) =>
      change(({ rows }) => ({
        rows: rows.map(row => ({ ...row, tarif: read.find(({ id }) => id === row.id)?.tarif ?? row.tarif })),
      })),
    addColumn: (kind: keyof RunColumns, name: string) =>
      change(({ columns }) => ({ columns: withColumn(columns, kind, name) })),
    /** What a month's records say of the staff: how many people they know, and the lessons of substitutes. */
    match(records: PresenceRows, periode: string) {
      const of = presenceOf(records);
      const found = run.rows.map(of);
      return {
        inval: found.reduce((sum, { inval }) => sum + inval, 0),
        senama: sharedNames(run.rows, signaturesIn(records)),
        known: found.filter(presence => Object.values(presence).some(count => count > 0)).length,
        /** Fills them in; with a rate, substitutes are paid by the lesson. */
        apply: (rate: number) =>
          change(({ rows, columns, pulled }) => ({
            rows: rows.map(row => {
              const filled = withPresence(row, of(row), pulled?.of(row));
              // What substitutes got for another month isn't paid again.
              const isOther = pulled && pulled.periode !== periode && INVAL in row.customPendapatan;
              return rate > 0 || isOther ? withInval(filled, of(row), rate) : filled;
            }),
            columns: rate > 0 ? withColumn(columns, 'pendapatan', INVAL) : columns,
            pulled: { periode, of },
          })),
      };
    },
  };
}

export type PayrollRun = ReturnType<typeof usePayrollRun>;
