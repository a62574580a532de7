/*
 * Lists expense requests with their state, as the query delivers them; nothing is filtered or
 * sorted here. Table and card draw the same rows, and both show the state through the same badge.
 * A clicked row goes to `onOpen` tagged 'detektif', where LaporanAudit opens its details.
 */
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { Money } from '@/ui/Money';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { StateBadge } from '../cashbook/LedgerTable';
import { auditDay } from '../cashier/moments';
import type { ReportProps } from './CashFlowReport';
import type { ExpenseEntry } from './queries';

/**
 * A missing or empty state becomes 'UNKNOWN', so the badge always gets a text. Table and card
 * share this, which keeps them alike.
 */
const State = ({ status_approval }: ExpenseEntry) => <StateBadge status={status_approval || 'UNKNOWN'} />;

/**
 * The card further down builds its own lines for description, date and state; a change to those
 * cells has to be made there too.
 */
const COLUMNS: Column<ExpenseEntry>[] = [
  {
    key: 'tujuan',
    title: 'Tujuan / Penerima',
    // A dash stands for a missing name, so the category below it keeps its place.
    cell: ({ nama_pihak, kategori }) => (
      <>
        {nama_pihak || '-'}
        <span className="block font-normal text-muted text-xs">{kategori}</span>
      </>
    ),
  },
  { key: 'tanggal', title: 'Tanggal', cell: ({ waktu }) => auditDay(waktu) },
  {
    key: 'keterangan',
    title: 'Keterangan',
    className: 'max-w-80',
    // The width is limited because descriptions are free text and could push the amount aside.
    cell: ({ keterangan }) => keterangan || '-',
  },
  {
    key: 'nominal',
    title: 'Nominal',
    numeric: true,
    phone: 'side',
    // One fixed tone for each amount, whatever the state of the request; the badge alone tells
    // states apart.
    cell: ({ nominal_keluar }) => <Money value={nominal_keluar} tone="trouble" />,
  },
  { key: 'status', title: 'Status / Flag', cell: row => <State {...row} /> },
];

/** Requests that were never paid out. */
export function RequestList({ query, onOpen }: ReportProps<ExpenseEntry>) {
  // An empty list gets a message of its own rather than the shared one, since that speaks of a
  // period and this list has none. Rows are keyed by `id`, which has to be unique within the list.
  return (
    <Card
      flush
      title="Detektif Keuangan"
      note="Mendeteksi anomali pengeluaran, transaksi belum cair (Pending/Ditolak), dan dana menggantung."
    >
      <div className="min-h-60 border-line border-t">
        <AsyncView
          query={query}
          errorTitle="Daftar pengajuan belum bisa dimuat"
          loading={<SkeletonRows rows={8} />}
          empty={
            <p className="px-4 py-12 text-center text-muted text-sm">
              Bersih! Tidak ditemukan transaksi mencurigakan atau menggantung.
            </p>
          }
        >
          {rows => (
            <Table
              label="Detektif Keuangan"
              columns={COLUMNS}
              rows={rows}
              rowKey={({ id }) => id}
              onRowClick={data => onOpen({ type: 'detektif', data })}
              card={row => (
                <>
                  <p className="mt-1 text-sm">{row.keterangan || '-'}</p>
                  <p className="mt-1 flex items-center gap-2 text-muted text-xs">
                    {auditDay(row.waktu)} <State {...row} />
                  </p>
                </>
              )}
            />
          )}
        </AsyncView>
      </div>
    </Card>
  );
}
