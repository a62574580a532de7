/*
 * Lists the recorded changes of budget ceilings, with old and new amount, time, officer and
 * reason. It only reads: the panel fetches the revisions of one school through budgetRevisions,
 * and AsyncView chooses between loading, failure, empty and the table. The same rows feed the
 * columns and the card form, which writes out its amounts, reason and time by itself.
 */
import { useQuery } from '@tanstack/react-query';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { type Column, Table } from '@/ui/Table';
import { auditMoment } from '../cashier/moments';
import { budgetRevisions } from './queries';
import type { BudgetRevision } from './revisions';

/** Whether a ceiling was raised or lowered. */
function Direction({ nominal_lama, nominal_baru }: BudgetRevision) {
  // Equal amounts are taken out first, so what fails the second test can only be a cut: 5.000.000
  // to 7.000.000 is NAIK, 7.000.000 to 5.000.000 is TURUN, and an unchanged amount is TETAP.
  if (nominal_baru === nominal_lama) return <Badge>TETAP</Badge>;
  return nominal_baru > nominal_lama ? <Badge tone="good">NAIK</Badge> : <Badge tone="trouble">TURUN</Badge>;
}

/**
 * The direction is not read from the revision: the status column works it out from the two amounts
 * whenever it is drawn.
 */
const COLUMNS: Column<BudgetRevision>[] = [
  {
    key: 'kategori',
    title: 'Kategori Anggaran',
    cell: ({ kategori_utama, sub_kategori, unit_kerja }) => (
      <>
        {kategori_utama}
        <span className="block font-normal text-muted text-xs">
          {sub_kategori} • {unit_kerja}
        </span>
      </>
    ),
  },
  {
    key: 'waktu',
    title: 'Waktu & Petugas',
    cell: ({ waktu, petugas }) => (
      <span className="whitespace-nowrap">
        {auditMoment(waktu)}
        <span className="block text-muted text-xs">{petugas}</span>
      </span>
    ),
  },
  {
    key: 'lama',
    title: 'Nominal Lama',
    numeric: true,
    cell: ({ nominal_lama }) => <Money value={nominal_lama} />,
  },
  { key: 'status', title: 'Status', phone: 'side', cell: row => <Direction {...row} /> },
  {
    key: 'baru',
    title: 'Nominal Baru',
    numeric: true,
    cell: ({ nominal_baru }) => <Money value={nominal_baru} strong />,
  },
  {
    key: 'alasan',
    title: 'Alasan Revisi',
    className: 'max-w-60 truncate',
    // The column's class cuts the text to one line, so the full reason is kept in the title for
    // hovering; a missing reason gives an empty title.
    cell: ({ alasan_revisi }) => <span title={alasan_revisi ?? ''}>{alasan_revisi}</span>,
  },
];

interface HistoriRevisiModalProps {
  idSekolah: string;
  onClose: () => void;
}

/** Every change of the year's budget with its reason. */
export function HistoriRevisiModal({ idSekolah, onClose }: HistoriRevisiModalProps) {
  // Only the school is passed; the year is not chosen here.
  const revisions = useQuery(budgetRevisions(idSekolah));
  return (
    <Panel
      open
      flush
      closesByButton
      size="xl"
      onClose={onClose}
      title="Histori Revisi Anggaran"
      note="Jejak audit perubahan plafon RKAS / RAPBS"
    >
      <AsyncView
        query={revisions}
        errorTitle="Histori revisi belum bisa dimuat"
        loading={<p className="py-10 text-center text-muted">Memuat data histori...</p>}
        empty={<EmptyState title="Belum ada riwayat revisi anggaran." />}
      >
        {rows => (
          <Table
            label="Histori Revisi Anggaran"
            columns={COLUMNS}
            rows={rows}
            rowKey={({ id }) => id}
            card={row => (
              <>
                <p className="mt-1 text-sm tabular-nums">
                  <Money value={row.nominal_lama} className="text-muted" /> →{' '}
                  <Money value={row.nominal_baru} strong />
                </p>
                <p className="text-sm">{row.alasan_revisi}</p>
                <p className="text-muted text-xs">
                  {auditMoment(row.waktu)} • {row.petugas}
                </p>
              </>
            )}
          />
        )}
      </AsyncView>
    </Panel>
  );
}
