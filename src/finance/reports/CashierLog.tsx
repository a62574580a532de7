/*
 * Lists a month's cash book lines, narrowed to one officer or to all of them. The dropdown's names
 * and the table's rows both come from the same `query`, through officersOf and linesOfOfficer. The
 * chosen officer belongs to the caller: a choice goes out through `onOfficer` and comes back as
 * `officer`. Rows can't be opened from here.
 */
import { useMemo } from 'react';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Money } from '@/ui/Money';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { type CashBookLine, filled } from '../cashbook/ledger';
import { auditMoment } from '../cashier/moments';
import { ALL_OFFICERS, linesOfOfficer, officersOf } from './flows';

/**
 * Exactly 'MASUK' is drawn as good; any other value falls to 'trouble', with its own text still
 * shown.
 */
const Kind = ({ jenis_transaksi }: CashBookLine) => (
  <Badge tone={jenis_transaksi === 'MASUK' ? 'good' : 'trouble'}>{jenis_transaksi}</Badge>
);

const COLUMNS: Column<CashBookLine>[] = [
  {
    key: 'pihak',
    title: 'Siswa / Pihak',
    className: 'min-w-44',
    // `||` catches an empty name as well as a missing one, so the cell never stays blank above the
    // source of funds.
    cell: ({ nama_pihak, sumber_dana }) => (
      <>
        {nama_pihak || '-'}
        <span className="block font-normal text-muted text-xs uppercase">{sumber_dana}</span>
      </>
    ),
  },
  {
    key: 'waktu',
    title: 'Waktu & Jenis',
    className: 'whitespace-nowrap',
    cell: line => (
      <>
        {auditMoment(line.waktu)} <Kind {...line} />
      </>
    ),
  },
  {
    key: 'id',
    title: 'ID Transaksi',
    className: 'max-w-32 truncate',
    // The column cuts long ids off, so the full id is repeated in the title, where it can be read
    // by hovering.
    cell: ({ id_trx }) => (
      <span className="font-mono text-muted text-xs" title={id_trx}>
        {id_trx}
      </span>
    ),
  },
  {
    key: 'kategori',
    title: 'Kategori',
    className: 'max-w-36 truncate',
    cell: ({ kategori }) => kategori || '-',
  },
  {
    key: 'masuk',
    title: 'Nominal Masuk',
    numeric: true,
    cell: ({ masuk }) => <Money value={masuk} way="in" />,
  },
  {
    key: 'keluar',
    title: 'Nominal Keluar',
    numeric: true,
    cell: ({ keluar }) => <Money value={keluar} way="out" />,
  },
  { key: 'petugas', title: 'Petugas', className: 'max-w-36 truncate', cell: ({ petugas }) => petugas || '-' },
];

/**
 * `officer` is either ALL_OFFICERS or a name, and this component keeps no copy of it.
 */
interface CashierLogProps {
  query: Loadable<CashBookLine[]>;
  officer: string;
  onOfficer: (officer: string) => void;
}

/** Everything that a month's officers have written, in whatever state. */
export function CashierLog({ query, officer, onOfficer }: CashierLogProps) {
  // Tied to `query.data` rather than to the fallback, because `[]` is a new array on each render
  // and would defeat the memo.
  const officers = useMemo(() => officersOf(query.data ?? []), [query.data]);
  // Depends on the officer too, so a new choice filters the loaded lines again without another
  // read.
  const shown = useMemo(() => linesOfOfficer(query.data ?? [], officer), [query.data, officer]);
  // An officer chosen in one month may have no lines in the next. The name is then added to the
  // end, so that the dropdown still has an option for its value: names A and C with B chosen give
  // A, C, B.
  const names = officer === ALL_OFFICERS || officers.includes(officer) ? officers : [...officers, officer];
  // Emptiness is judged by the filtered rows and not by the query's data: a month with 40 lines,
  // none of them by the chosen officer, shows the empty message. The table likewise draws `shown`
  // and ignores what AsyncView hands over. In the card one amount stands for both columns: with 0
  // in and 75000 out, `||` passes on to 75000, and the kind of transaction gives its direction.
  return (
    <Card
      flush
      title="Log Aktivitas Kasir & Keuangan"
      note="Jejak rekam transaksi (Audit Trail) yang dilakukan oleh petugas keuangan / kasir."
    >
      <div className="px-4 pb-3 sm:max-w-72 lg:px-5">
        <CustomDropdown
          aria-label="Petugas"
          options={[{ value: ALL_OFFICERS, label: 'Semua Petugas' }, ...names]}
          value={officer}
          onChange={onOfficer}
        />
      </div>
      <div className="min-h-60 border-line border-t">
        <AsyncView
          query={query}
          errorTitle="Log aktivitas belum bisa dimuat"
          loading={<SkeletonRows rows={8} />}
          isEmpty={() => shown.length === 0}
          empty={
            <p className="px-4 py-12 text-center text-muted text-sm">
              Tidak ada log aktivitas untuk kriteria ini.
            </p>
          }
        >
          {() => (
            <Table
              label="Log Aktivitas Kasir & Keuangan"
              columns={COLUMNS}
              rows={shown}
              rowKey={({ id_trx }) => id_trx}
              className="max-h-[70dvh]"
              card={line => (
                <p className="mt-1 flex flex-wrap items-center justify-between gap-x-3 gap-y-1 text-muted text-xs">
                  <span>
                    {auditMoment(line.waktu)} • {line.kategori} • {filled(line.petugas) ?? '-'}
                  </span>
                  <Money
                    value={line.masuk || line.keluar}
                    way={line.jenis_transaksi === 'MASUK' ? 'in' : 'out'}
                    className="ml-auto text-sm"
                  />
                </p>
              )}
            />
          )}
        </AsyncView>
      </div>
    </Card>
  );
}
