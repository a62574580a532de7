/*
 * Shows a month's lines as a ledger with running balance, split into pages in the browser. The
 * whole month is balanced and numbered first, and then cut to the page on show, so both carry on
 * from page to page. Page and size are kept here; LaporanAudit gives the component a key made of
 * year and month, so another month starts afresh.
 */
import { useMemo, useState } from 'react';
import { lastPage } from '@/core/backend/paged';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { Money } from '@/ui/Money';
import { Pager } from '@/ui/Pager';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { type CashBookLine, filled, withRunningBalance } from '../cashbook/ledger';
import { auditDay } from '../cashier/moments';
import { NOTHING, type ReportProps } from './CashFlowReport';

/**
 * Balance and number are worked out here for display and are not part of the cash book line
 * itself.
 */
type Row = CashBookLine & { saldo: number; no: number };

/**
 * The first entry is also the size a ledger starts with.
 */
const SIZES = [20, 50, 100, 500];

const COLUMNS: Column<Row>[] = [
  {
    key: 'uraian',
    title: 'Uraian / Keterangan',
    width: 420,
    phoneWidth: 210,
    className: '[&>button]:w-full',
    // The description gives way to the category, then to a dash. After "Oleh" comes the other
    // party if one is filled in, otherwise the officer.
    cell: line => (
      <span className="flex min-w-0 gap-2.5">
        <span className="min-w-5 shrink-0 text-right font-normal text-muted text-xs leading-5">
          {line.no}
        </span>
        <span className="min-w-0 flex-1">
          <span className="line-clamp-2">{line.keterangan || line.kategori || '-'}</span>
          <span className="block truncate font-normal text-muted text-xs">
            {auditDay(line.waktu)} • Oleh: {filled(line.nama_pihak) ?? line.petugas ?? '-'} • TRX:{' '}
            {line.id_trx}
          </span>
        </span>
      </span>
    ),
  },
  {
    key: 'sumber',
    title: 'Sumber Dana',
    className: 'max-w-40 truncate',
    // An empty source is shown as 'Umum'; the line itself is not changed.
    cell: ({ sumber_dana, kategori }) => (
      <>
        {sumber_dana || 'Umum'}
        <span className="block truncate text-muted text-xs">{kategori}</span>
      </>
    ),
  },
  {
    key: 'masuk',
    title: 'Debit (Masuk)',
    numeric: true,
    cell: ({ masuk }) => <Money value={masuk} way="in" />,
  },
  {
    key: 'keluar',
    title: 'Kredit (Keluar)',
    numeric: true,
    cell: ({ keluar }) => <Money value={keluar} way="out" />,
  },
  {
    key: 'saldo',
    title: 'Saldo',
    numeric: true,
    // Just a balance below zero is marked: -1 gets 'trouble', 0 has no tone.
    cell: ({ saldo }) => <Money value={saldo} strong tone={saldo < 0 ? 'trouble' : undefined} />,
  },
];

/** A month's posted lines with the balance that grows from nothing on its first day. */
export function GeneralLedger({ query, onOpen }: ReportProps<CashBookLine>) {
  // The page last asked for, which may lie past the end; use `page` for drawing.
  const [wanted, setPage] = useState(1);
  const [size, setSize] = useState(SIZES[0]!);
  // Must run over the full list. Done after the cut, each page would start at number 1 with a
  // balance from nothing; this way page 2 of 20 begins with number 21.
  const all = useMemo(
    () => withRunningBalance(query.data ?? []).map((line, index): Row => ({ ...line, no: index + 1 })),
    [query.data],
  );
  // Fewer lines or a larger size can leave the wanted page behind the end. With 45 lines, page 3
  // exists at 20 a page, but at 50 a page the first is also the last, so page 1 is shown instead
  // of an empty table.
  const page = Math.min(wanted, lastPage(all.length, size));
  // Pages count from 1 and the array from 0: page 2 at 20 a page takes indexes 20 to 39, and
  // `slice` cuts a short last page by itself.
  return (
    <Card flush title="Jurnal Umum / Buku Besar">
      <div className="min-h-60 border-line border-t">
        <AsyncView
          query={query}
          errorTitle="Buku besar belum bisa dimuat"
          loading={<SkeletonRows rows={8} />}
          empty={NOTHING}
        >
          {() => (
            <>
              <Table
                label="Jurnal Umum / Buku Besar"
                phone="scroll"
                columns={COLUMNS}
                rows={all.slice((page - 1) * size, page * size)}
                rowKey={({ id_trx }) => id_trx}
                onRowClick={data => onOpen({ type: 'buku_besar', data })}
              />
              <Pager
                page={page}
                pageSize={size}
                total={all.length}
                onChange={setPage}
                unit="transaksi"
                sizes={SIZES}
                onPageSize={setSize}
                className="border-line border-t px-4 py-2 lg:px-5"
              />
            </>
          )}
        </AsyncView>
      </div>
    </Card>
  );
}
