/*
 * Lets the cashier look through one student's payments in a panel. Opening it enables the query
 * for that student's number at the school; AsyncView hands the loaded rows to Table, or shows the
 * loading, empty or error text instead. COLUMNS and the card renderer draw the same row in two
 * forms, with the reference and the moment from the same helpers, so a change to one form usually
 * concerns the other.
 */
import { useQuery } from '@tanstack/react-query';
import { ReceiptText } from 'lucide-react';
import { AsyncView } from '@/ui/AsyncView';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { type Column, Table } from '@/ui/Table';
import { GivenBack } from './GivenBack';
import { clockOf, shortDay } from './moments';
import type { Customer } from './posting';
import { riwayatPembayaran } from './queries';

interface PaymentHistoryProps {
  idSekolah: string;
  siswa: Customer;
  open: boolean;
  onClose: () => void;
}

interface Payment {
  id: string;
  waktu: string;
  kategori: string;
  bulan_keterangan: string | null;
  nominal_masuk: number;
  petugas_tu: string | null;
  /**
   * Null while the payment stands. The day's income and the receipt lines leave out rows where
   * this is set.
   */
  dikembalikan: string | null;
}

/** The first part of a line's key, as people read it out. */
const referenceOf = ({ id }: Payment) => id.split('-')[0]?.toUpperCase() || '-';

const COLUMNS: Column<Payment>[] = [
  {
    key: 'waktu',
    title: 'Tanggal',
    cell: ({ waktu }) => (
      <span className="whitespace-nowrap tabular-nums">
        {shortDay(waktu)}
        <span className="block font-normal text-muted text-xs">{clockOf(waktu)}</span>
      </span>
    ),
  },
  {
    key: 'ref',
    title: 'No. Ref',
    // An id like "3fa9c1-77" shows as 3FA9C1, and one whose first part is empty as "-". Two ids
    // may share a first part, which is why rows are keyed by the whole id.
    cell: row => <span className="text-muted tabular-nums">{referenceOf(row)}</span>,
  },
  {
    key: 'kategori',
    title: 'Kategori',
    // The whole row is spread, so a field added to Payment reaches GivenBack as a prop too.
    cell: row => (
      <>
        {row.kategori} <GivenBack {...row} />
      </>
    ),
    phone: 'title',
  },
  { key: 'bulan', title: 'Detail / Bulan', cell: ({ bulan_keterangan }) => bulan_keterangan || '-' },
  {
    key: 'nominal',
    title: 'Nominal',
    numeric: true,
    phone: 'side',
    cell: ({ nominal_masuk }) => <Money value={nominal_masuk} className="font-medium" />,
  },
  { key: 'petugas', title: 'Petugas', cell: ({ petugas_tu }) => petugas_tu || '-' },
];

/** Every payment that a student has made at the counter or online. */
export function PaymentHistory({ idSekolah, siswa, open, onClose }: PaymentHistoryProps) {
  // Nothing is fetched while the panel is closed. `enabled` follows the spread so that it wins
  // over a value in the shared options.
  const query = useQuery({ ...riwayatPembayaran(idSekolah, siswa.nis), enabled: open });
  return (
    <Panel
      open={open}
      onClose={onClose}
      size="xl"
      flush
      title="Riwayat Pembayaran"
      note={`${siswa.nama} (${siswa.nis}) - ${siswa.kelas || '-'}`}
    >
      <AsyncView
        query={query}
        errorTitle="Riwayat belum bisa dimuat"
        loading={<p className="px-6 py-10 text-center text-muted">Memuat riwayat...</p>}
        empty={<EmptyState icon={ReceiptText} title="Belum ada riwayat pembayaran." />}
      >
        {rows => (
          <Table
            label="Riwayat Pembayaran"
            columns={COLUMNS}
            rows={rows}
            rowKey={({ id }) => id}
            card={row => (
              <div className="mt-0.5 text-muted text-sm tabular-nums">
                <p>{row.bulan_keterangan || '-'}</p>
                <p className="text-xs">
                  {referenceOf(row)} • {shortDay(row.waktu)} • {clockOf(row.waktu)} • {row.petugas_tu || '-'}
                </p>
              </div>
            )}
          />
        )}
      </AsyncView>
    </Panel>
  );
}
