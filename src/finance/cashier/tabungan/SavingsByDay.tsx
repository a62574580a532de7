/*
 * Shows in a panel, one row per day, what was deposited, withdrawn or both between two dates. The
 * summary that it reads carries both directions for each day, so the kind only decides at render
 * time which of them count, and switching it needs no other query. The span belongs to the parent:
 * a changed date goes up through onSpan, comes back as a prop and makes a new query key, which
 * loads the days again.
 */
import { useQuery } from '@tanstack/react-query';
import { CalendarDays } from 'lucide-react';
import { parseDay } from '@/core/lib/dates';
import { AsyncView } from '@/ui/AsyncView';
import { DateField } from '@/ui/DateField';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { type Column, Table } from '@/ui/Table';
import { auditDay } from '../moments';
import { loadRincianHarian } from './queries';

export type SavingsKind = 'SETOR' | 'TARIK' | 'SEMUA';

const TITLE: Record<SavingsKind, string> = {
  SETOR: 'Uang Masuk',
  TARIK: 'Penarikan',
  SEMUA: 'Semua Transaksi',
};

interface DayRow {
  /**
   * Serves as the row key too, so a day may come only once.
   */
  tanggal: string;
  jumlah: number;
  total: number;
}

const COLUMNS: Column<DayRow>[] = [
  { key: 'no', title: 'No', cell: (_, index) => index + 1, phone: 'hide', className: 'w-12' },
  { key: 'tanggal', title: 'Tanggal', cell: ({ tanggal }) => auditDay(parseDay(tanggal)), phone: 'title' },
  { key: 'jumlah', title: 'Jumlah Transaksi', cell: ({ jumlah }) => `${jumlah} Transaksi` },
  {
    key: 'total',
    title: 'Total Kalkulasi',
    numeric: true,
    phone: 'side',
    cell: ({ total }) => <Money value={total} className="font-medium" />,
  },
];

export interface Span {
  /**
   * An empty string leaves this end open, since readSummary then sends no bound for it.
   */
  from: string;
  to: string;
}

interface SavingsByDayProps {
  idSekolah: string;
  kind: SavingsKind;
  span: Span;
  onSpan: (span: Span) => void;
  onClose: () => void;
}

/** What was saved or withdrawn, day by day. */
export function SavingsByDay({ idSekolah, kind, span, onSpan, onClose }: SavingsByDayProps) {
  const days = useQuery(loadRincianHarian(idSekolah, span.from, span.to));
  // A day with 50.000 deposited in 2 entries and 20.000 withdrawn in 1 gives 2 and 50.000 for
  // SETOR, 1 and 20.000 for TARIK, 3 and 70.000 for SEMUA. The last is turnover, not a change of
  // balance, because withdrawals are added. Days without an entry of the chosen kind drop out.
  // Without data the result is undefined, not an empty list.
  const rows = days.data
    ?.map(({ tanggal, setor, tarik, jumlah_setor, jumlah_tarik }) => ({
      tanggal,
      jumlah: (kind === 'TARIK' ? 0 : jumlah_setor) + (kind === 'SETOR' ? 0 : jumlah_tarik),
      total: (kind === 'TARIK' ? 0 : setor) + (kind === 'SETOR' ? 0 : tarik),
    }))
    .filter(({ jumlah }) => jumlah > 0);
  return (
    <Panel
      open
      onClose={onClose}
      size="lg"
      flush
      title={`Rincian Tabungan: ${TITLE[kind]}`}
      note="Kalkulasi total tiap tanggal"
    >
      <div className="grid grid-cols-2 gap-3 px-4 pb-4 sm:px-6">
        <DateField label="Dari" value={span.from} onChange={from => onSpan({ ...span, from })} />
        <DateField label="Sampai" value={span.to} onChange={to => onSpan({ ...span, to })} />
      </div>
      <AsyncView
        query={{ ...days, data: rows }}
        errorTitle="Rincian belum bisa dimuat"
        loading={<p className="py-10 text-center text-muted">Memuat data...</p>}
        empty={<EmptyState icon={CalendarDays} title="Tidak ada data transaksi di periode ini." />}
      >
        {all => <Table label={TITLE[kind]} columns={COLUMNS} rows={all} rowKey={({ tanggal }) => tanggal} />}
      </AsyncView>
    </Panel>
  );
}
