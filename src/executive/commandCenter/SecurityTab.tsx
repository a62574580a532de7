/*
 * Shows the security log in a card, as a table with one row for each entry. AsyncView stands
 * between the query and the table, so the table is drawn only with entries in hand and the other
 * states have their own texts. COLUMNS says how each cell is made, while the card callback gives
 * the details and the time again for the narrow layout, where the time column is hidden.
 */
import { ShieldCheck } from 'lucide-react';
import { formatMoment } from '@/core/lib/dates';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { type Column, Table } from '@/ui/Table';

interface SecurityEntry {
  id: string;
  username: string | null;
  action: string;
  details: string | null;
  created_at: string;
}

/**
 * Serves directly as a cell renderer, so it gets the row and takes only the action from it.
 * DATA_EXPORT becomes "DATA EXPORT" in the attention tone; every other action is shown as trouble.
 */
const ActionBadge = ({ action }: { action: string }) => (
  <Badge tone={action === 'DATA_EXPORT' ? 'attention' : 'trouble'}>
    {action.replaceAll('_', ' ').toUpperCase()}
  </Badge>
);

const COLUMNS: Column<SecurityEntry>[] = [
  {
    key: 'waktu',
    title: 'Waktu Kejadian',
    phone: 'hide',
    className: 'whitespace-nowrap',
    cell: ({ created_at }) => formatMoment(new Date(created_at)),
  },
  {
    key: 'pelaku',
    title: 'Pelaku (Aktor)',
    phone: 'title',
    // An empty name is treated like null here, which ?? would not do.
    cell: ({ username }) => username || 'Tidak diketahui',
  },
  {
    key: 'tindakan',
    title: 'Tindakan',
    phone: 'side',
    cell: ActionBadge,
  },
  { key: 'rincian', title: 'Rincian', cell: ({ details }) => details || '-' },
];

/** What somebody should look into: wrong passwords, deletions, exports. */
export function SecurityTab({ log }: { log: Loadable<SecurityEntry[]> }) {
  return (
    <Card title="Log Keamanan (Gagal Login, Hapus, Ekspor)" flush>
      <AsyncView
        query={log}
        errorTitle="Log keamanan belum bisa dimuat"
        empty={<EmptyState icon={ShieldCheck} title="Tidak ada peringatan keamanan" />}
      >
        {entries => (
          <Table
            label="Log keamanan"
            columns={COLUMNS}
            rows={entries}
            rowKey={({ id }) => id}
            card={({ created_at, details }) => (
              <p className="text-sm">
                {details || '-'}
                <span className="block text-muted text-xs">{formatMoment(new Date(created_at))}</span>
              </p>
            )}
          />
        )}
      </AsyncView>
    </Card>
  );
}
