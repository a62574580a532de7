/*
 * Shows a school's damage reports as a searchable list under figures that count them by status.
 * Choosing a figure sets the status filter, which decides which tickets are queried, while the
 * search text narrows the loaded tickets during rendering. The counts come from a query of their
 * own, so they stay the same whatever is filtered or typed. A click on a row keeps that ticket in
 * state, which opens its detail until it is closed.
 */
import { useQuery } from '@tanstack/react-query';
import { TriangleAlert, Wrench } from 'lucide-react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { FilterBar } from '@/ui/FilterBar';
import { isUnread } from '@/ui/isUnread';
import { Page } from '@/ui/Page';
import { SearchField } from '@/ui/SearchField';
import { VirtualList } from '@/ui/VirtualList';
import type { DamageReport } from '../assets/assets';
import { momentText } from '../moments';
import type { InventoryTabProps } from '../tabs';
import { TicketDetail } from './TicketDetail';
import { damageTickets, fetchDamageStatusCounts, searchTickets, type TicketFilter } from './tickets';
import { levelLabel, TICKET_STATUSES } from './words';

/**
 * One table feeds the figures, with "all" put before the real statuses. Its values double as
 * filter values and as keys into the counts.
 */
const FILTERS = [{ value: 'all', label: 'Semua Tiket' } as const, ...TICKET_STATUSES];

/** What the staff has reported broken, and what becomes of it. */
export function LaporanKerusakanAdmin({ user }: InventoryTabProps) {
  const [filter, setFilter] = useState<TicketFilter>('pending');
  const [search, setSearch] = useState('');
  // Holds the ticket as it was when clicked, not its id: the detail stays open even if a reload or
  // a changed status takes the ticket out of the list, but it doesn't pick up newer data from
  // there.
  const [open, setOpen] = useState<DamageReport | null>(null);
  const counts = useQuery(fetchDamageStatusCounts(user.id_sekolah));
  const query = useQuery(damageTickets(user.id_sekolah, filter));
  // Stays undefined until the tickets have arrived, so that "not loaded" and "nothing matches"
  // remain different for the view below.
  const found = query.data && searchTickets(query.data, search);
  // The first reason that applies wins: with "meja" typed under "pending", the text speaks of the
  // search, not of finished work. A search of blanks alone counts as none.
  const nothing =
    (search.trim() && 'Tidak ada laporan yang cocok dengan pencarian Anda.') ||
    (filter === 'pending' && 'Semua laporan kerusakan sudah diproses.') ||
    'Belum ada laporan dalam kategori status ini.';

  // A status that is absent from the counts reads 0 once they are there, but "-" while they are
  // unread, so that nobody takes a missing answer for no tickets. Deselecting a figure gives null,
  // which means "all". The list view receives the query with its data replaced by the search
  // result, so an unsuccessful search ends in the empty state too.
  return (
    <Page>
      <Figures
        label="Tiket menurut status"
        figures={FILTERS.map(({ value, label }) => ({
          key: value,
          label,
          value: counts.data?.[value] ?? (isUnread(counts) ? '-' : 0),
        }))}
        selected={filter}
        onSelect={key => setFilter((key as TicketFilter | null) ?? 'all')}
      />
      <Card flush>
        <FilterBar
          className="px-4 py-3 lg:px-5"
          search={
            <SearchField
              value={search}
              onChange={setSearch}
              placeholder="Cari aset, kode, pelapor, atau lokasi..."
            />
          }
          count={`${found?.length ?? 0} laporan ditampilkan`}
        />
        <AsyncView
          query={{ ...query, data: found }}
          errorTitle="Laporan kerusakan belum bisa dimuat"
          empty={<EmptyState icon={Wrench} title="Tidak Ada Laporan" text={nothing} />}
        >
          {tickets => (
            <VirtualList label="Laporan kerusakan" items={tickets} itemKey={({ id }) => id} estimate={112}>
              {ticket => <Ticket ticket={ticket} onOpen={() => setOpen(ticket)} />}
            </VirtualList>
          )}
        </AsyncView>
      </Card>
      {open && <TicketDetail ticket={open} user={user} onClose={() => setOpen(null)} />}
    </Page>
  );
}

function Ticket({ ticket, onOpen }: { ticket: DamageReport; onOpen: () => void }) {
  const { nama_aset, kode_inventaris, nama_pelapor, lokasi_kerusakan, created_at } = ticket;
  // Undefined for a status that the table doesn't know; the row then simply has no badge.
  const status = TICKET_STATUSES.find(({ value }) => value === ticket.status);
  const level = levelLabel(ticket.tingkat_kerusakan);
  // Only this one level gets the stronger colour; any other value, even a missing one, falls to
  // the milder.
  const isHeavy = ticket.tingkat_kerusakan === 'rusak_berat';
  return (
    <button
      type="button"
      onClick={onOpen}
      className="flex w-full items-start gap-3 border-line border-t px-4 py-3 text-left text-sm hover:bg-sunken focus-visible:-outline-offset-2 lg:px-5"
    >
      <span
        className={cx(
          'grid size-9 shrink-0 place-items-center rounded-control',
          isHeavy ? 'bg-trouble-soft text-trouble' : 'bg-attention-soft text-attention',
        )}
      >
        <TriangleAlert aria-hidden className="size-5" />
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-start justify-between gap-2">
          <span className="min-w-0 break-words font-medium">{nama_aset}</span>
          {status && <Badge tone={status.tone}>{status.label}</Badge>}
        </span>
        <span className="block text-muted text-xs">
          {[kode_inventaris, lokasi_kerusakan, level].filter(Boolean).join(' • ')}
        </span>
        {ticket.deskripsi_kerusakan && (
          <span className="mt-1 line-clamp-2 break-words">{ticket.deskripsi_kerusakan}</span>
        )}
        <span className="mt-1 block text-muted text-xs">
          {nama_pelapor} • {momentText(created_at)}
        </span>
      </span>
    </button>
  );
}
