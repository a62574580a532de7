/*
 * Shows the budget revisions of a query as a table, with a narrower card rendering of the same
 * rows. AsyncView picks between error text, skeleton rows, the empty message and the table.
 * COLUMNS sits outside the component, so its cells depend on nothing but the row they are given. A
 * click hands the row to onOpen, tagged as an audit_rkas record, which is the shape the detail
 * outputs read.
 */
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { Money } from '@/ui/Money';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { auditMoment } from '../cashier/moments';
import type { ReportProps } from './CashFlowReport';
import type { AuditedRevision } from './queries';

/**
 * Colours the new amount by comparing it with the old one: 500 to 700 is 'good', 700 to 500 is
 * 'trouble', and an unchanged amount gets no tone.
 */
const NewAmount = ({ nominal_lama, nominal_baru }: AuditedRevision) => (
  <Money
    value={nominal_baru}
    strong
    tone={nominal_baru > nominal_lama ? 'good' : nominal_baru < nominal_lama ? 'trouble' : undefined}
  />
);

const COLUMNS: Column<AuditedRevision>[] = [
  {
    key: 'kategori',
    title: 'Kategori / Unit Kerja',
    cell: ({ kategori_utama, unit_kerja, sub_kategori }) => (
      <>
        {kategori_utama}
        <span className="block font-normal text-muted text-xs">
          {unit_kerja} • {sub_kategori}
        </span>
      </>
    ),
  },
  {
    key: 'waktu',
    title: 'Waktu & Petugas',
    cell: ({ waktu, petugas }) => (
      <>
        {auditMoment(waktu)}
        <span className="block text-muted text-xs">Oleh: {petugas}</span>
      </>
    ),
  },
  { key: 'dompet', title: 'Dompet', cell: ({ sumber_dana }) => sumber_dana },
  {
    key: 'nominal',
    title: 'Perubahan Nominal',
    numeric: true,
    phone: 'side',
    // The old amount is struck through above the new one. The whole row is spread into NewAmount
    // because the tone needs both amounts.
    cell: row => (
      <span className="block text-right">
        <Money value={row.nominal_lama} className="text-muted text-xs line-through" />
        <br />
        <NewAmount {...row} />
      </span>
    ),
  },
  {
    key: 'alasan',
    title: 'Alasan Revisi',
    className: 'max-w-64',
    // A missing reason leaves an empty pair of quotes; without the fallback the template string
    // would print the word null.
    cell: ({ alasan_revisi }) => `"${alasan_revisi ?? ''}"`,
  },
];

/** Every change of the budget with its reason. */
export function RevisionList({ query, onOpen }: ReportProps<AuditedRevision>) {
  // The tag 'audit_rkas' must match the data passed along with it, since the detail code chooses
  // its fields by that tag alone.
  return (
    <Card flush title="Log Revisi RKAS">
      <div className="min-h-60 border-line border-t">
        <AsyncView
          query={query}
          errorTitle="Log revisi belum bisa dimuat"
          loading={<SkeletonRows rows={8} />}
          empty={
            <p className="px-4 py-12 text-center text-muted text-sm">Tidak ada riwayat revisi anggaran.</p>
          }
        >
          {rows => (
            <Table
              label="Log Revisi RKAS"
              columns={COLUMNS}
              rows={rows}
              rowKey={({ id }) => id}
              onRowClick={data => onOpen({ type: 'audit_rkas', data })}
              card={row => (
                <>
                  <p className="mt-1 text-sm">"{row.alasan_revisi}"</p>
                  <p className="text-muted text-xs">
                    {auditMoment(row.waktu)} • {row.petugas} • {row.sumber_dana}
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
