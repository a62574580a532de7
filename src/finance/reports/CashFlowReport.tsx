/*
 * Shows a period's cash flow as three totals above a table by wallet. The totals are summed here
 * straight from the lines in `query`, while walletFlows turns the same lines into the table's
 * rows. A clicked row goes to `onOpen` tagged 'arus_kas', and the caller decides what opens. The
 * props type and the empty message are also used by other reports.
 */
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { Figures } from '@/ui/Figures';
import { isUnread } from '@/ui/isUnread';
import { Money } from '@/ui/Money';
import { type Column, Table } from '@/ui/Table';
import { type CashBookLine, sumOf } from '../cashbook/ledger';
import { useAnimatedNumber } from '../useAnimatedNumber';
import type { AuditDetailRecord } from './detailRows';
import { type WalletFlow, walletFlows } from './flows';

/**
 * `Row` is what the query delivers, which need not be what is opened: here cash book lines come in
 * and wallet rows go out through `onOpen`.
 */
export interface ReportProps<Row> {
  query: Loadable<Row[]>;
  onOpen: (record: AuditDetailRecord) => void;
}

export const NOTHING = (
  <p className="px-4 py-12 text-center text-muted text-sm">Tidak ada transaksi pada periode ini.</p>
);

/**
 * Zero counts as not negative: a net of 0 gets 'info', a net of -1 gets 'attention'.
 */
const netTone = (net: number) => (net >= 0 ? 'info' : 'attention');

/**
 * The card below drops the first column by position and lists the rest, so the wallet column must
 * stay first.
 */
const COLUMNS: Column<WalletFlow>[] = [
  { key: 'dompet', title: 'Sumber Dana (Dompet)', cell: ({ dompet }) => dompet },
  { key: 'masuk', title: 'Pemasukan', numeric: true, cell: ({ masuk }) => <Money value={masuk} way="in" /> },
  {
    key: 'keluar',
    title: 'Pengeluaran',
    numeric: true,
    cell: ({ keluar }) => <Money value={keluar} way="out" />,
  },
  {
    key: 'net',
    title: 'Net Flow',
    numeric: true,
    // With 500 in and 700 out this shows -200 in the 'attention' tone.
    cell: ({ masuk, keluar }) => <Money value={masuk - keluar} strong tone={netTone(masuk - keluar)} />,
  },
];

/** What came into and left each wallet within a month. */
export function CashFlowReport({ query, onOpen }: ReportProps<CashBookLine>) {
  const lines = query.data ?? [];
  const masuk = sumOf(lines, line => line.masuk);
  const keluar = sumOf(lines, line => line.keluar);
  // Order matters: the figures below pick these by index, as in, out and net. The hooks run on
  // each render, before any check for data, as React requires. The tone of the net follows the
  // real sums, so it doesn't flip while the number is still moving.
  const shown = [useAnimatedNumber(masuk), useAnimatedNumber(keluar), useAnimatedNumber(masuk - keluar)];
  // Without data the sums are 0, which would read as a real result; a dash stands there instead.
  const figure = (key: string, label: string, value: React.ReactNode) => ({
    key,
    label,
    value: query.data ? value : '-',
  });
  return (
    <div className="space-y-4">
      <Figures
        label="Arus Kas"
        amounts
        loading={!query.data && !isUnread(query)}
        figures={[
          figure('masuk', 'Total Pemasukan', <Money value={shown[0]} />),
          figure('keluar', 'Total Pengeluaran (Cair)', <Money value={shown[1]} />),
          figure('saldo', 'Saldo Bersih (Net)', <Money value={shown[2]} tone={netTone(masuk - keluar)} />),
        ]}
      />
      <Card flush className="min-h-60">
        <AsyncView query={query} errorTitle="Arus kas belum bisa dimuat" empty={NOTHING}>
          {rows => (
            <Table
              label="Arus Kas"
              columns={COLUMNS}
              rows={walletFlows(rows)}
              rowKey={({ dompet }) => dompet}
              onRowClick={data => onOpen({ type: 'arus_kas', data })}
              card={row => (
                <div className="mt-1 space-y-1 text-sm tabular-nums">
                  {COLUMNS.slice(1).map(({ key, title, cell }) => (
                    <p key={key} className="flex justify-between gap-3">
                      <span className="text-muted">{title}</span>
                      {cell(row, 0)}
                    </p>
                  ))}
                </div>
              )}
            />
          )}
        </AsyncView>
      </Card>
    </div>
  );
}
