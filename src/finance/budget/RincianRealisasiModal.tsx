/*
 * Shows the expenses booked against one budget row in a panel. The row's id goes into
 * lineSpending, the query goes through AsyncView with its loading, empty and error texts, and a
 * VirtualList draws the lines that arrive. The title and note come from the row passed in, so they
 * don't wait for the query. Nothing is written from here.
 */
import { useQuery } from '@tanstack/react-query';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { VirtualList } from '@/ui/VirtualList';
import { filled } from '../cashbook/ledger';
import { paperDay } from '../cashier/moments';
import { lineSpending } from './queries';
import type { BudgetRealisationRow } from './realisation';

interface RincianRealisasiModalProps {
  idSekolah: string;
  /**
   * Made by realisationRows, which keeps the id of the stored budget line; that is what makes it
   * usable as the id to look up the expenses.
   */
  row: BudgetRealisationRow;
  onClose: () => void;
}

/** What one line of the budget was spent on. */
export function RincianRealisasiModal({ idSekolah, row, onClose }: RincianRealisasiModalProps) {
  // The key holds the school and the row's id, so each budget line has its own cached list and
  // never shows that of another.
  const spending = useQuery(lineSpending(idSekolah, row.id));
  // The dash belongs to the subcategory: without one the note goes straight from category to unit,
  // as in "Operasional (Sarpras)".
  const sub = filled(row.subKategori);
  return (
    <Panel
      open
      flush
      closesByButton
      onClose={onClose}
      title="Rincian Realisasi Anggaran"
      note={`${row.kategoriUtama}${sub ? ` — ${sub}` : ''} (${row.unit_kerja})`}
    >
      <AsyncView
        query={spending}
        errorTitle="Rincian realisasi belum bisa dimuat"
        loading={<p className="py-10 text-center text-muted">Memuat data...</p>}
        empty={<EmptyState title="Tidak ada transaksi ditemukan." />}
      >
        {lines => (
          <VirtualList
            label="Rincian Realisasi Anggaran"
            items={lines}
            itemKey={({ id }) => id}
            estimate={72}
            className="border-line border-t"
          >
            {line => (
              <div className="flex items-start justify-between gap-3 border-line border-b px-4 py-3 text-sm sm:px-6">
                <div className="min-w-0">
                  <p className="text-muted text-xs">{paperDay(new Date(line.waktu))}</p>
                  <p className="break-words font-medium">{line.keterangan}</p>
                  <p className="text-muted">Penerima: {line.nama_pihak || '-'}</p>
                </div>
                <div className="shrink-0 text-right">
                  <Money value={line.nominal_keluar} tone="trouble" />
                  {(line.dikembalikan || line.status_approval === 'PENDING') && (
                    <p className="mt-1">
                      <Badge tone={line.dikembalikan ? 'neutral' : 'attention'}>
                        {line.dikembalikan ? 'Sudah Dikoreksi' : 'Pending'}
                      </Badge>
                    </p>
                  )}
                </div>
              </div>
            )}
          </VirtualList>
        )}
      </AsyncView>
    </Panel>
  );
}
