/*
 * Reads, counts, searches and moves the damage tickets of a school. The list and the counts are
 * separate queries whose keys begin alike, with the table's name and the school. A move is guarded
 * by the update itself, which matches a ticket only while its status is one the action may start
 * from; afterwards refreshInventory is called, whether the move succeeded or not.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { changedRows, countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import { plain } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { DamageReport } from '../assets/assets';
import { damagePhoto } from '../assets/photos';
import { refreshInventory } from '../assets/queries';
import { uploadPhoto } from './reportDamage';
import type { TicketStatus } from './words';

/**
 * 'all' is no status in the table; it only leaves out the filter.
 */
export type TicketFilter = TicketStatus | 'all';

/** The newest first. */
export const damageTickets = (idSekolah: string, filter: TicketFilter) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_laporan_kerusakan', idSekolah, filter],
    staleTime: 0,
    queryFn: async () => {
      const tickets = supabase.from('inventaris_laporan_kerusakan').select('*').eq('id_sekolah', idSekolah);
      const wanted = filter === 'all' ? tickets : tickets.eq('status', filter);
      return rowsOf(await supabaseFetchAll(wanted.order('created_at', { ascending: false }).order('id')));
    },
  });

/**
 * head asks for the count alone, so no rows travel.
 */
const countStatus = async (idSekolah: string, status: TicketStatus) =>
  countOf(
    await supabase
      .from('inventaris_laporan_kerusakan')
      .select('id', { count: 'exact', head: true })
      .match({ id_sekolah: idSekolah, status }),
  );

export const fetchDamageStatusCounts = (idSekolah: string) =>
  queryOptions({
    queryKey: ['inventaris_laporan_kerusakan', idSekolah, 'jumlah'],
    staleTime: 0,
    // The three counts run side by side, and one failure fails the whole query. With 4, 2 and 10,
    // all is 16.
    queryFn: async () => {
      const [pending, diproses, selesai] = await Promise.all([
        countStatus(idSekolah, 'pending'),
        countStatus(idSekolah, 'diproses'),
        countStatus(idSekolah, 'selesai'),
      ]);
      return { pending, diproses, selesai, all: pending + diproses + selesai };
    },
  });

/**
 * Null fields count as empty text, and an empty search term matches every ticket.
 */
export function searchTickets(tickets: readonly DamageReport[], search: string): DamageReport[] {
  const wanted = plain(search);
  return tickets.filter(({ nama_aset, kode_inventaris, nama_pelapor, lokasi_kerusakan }) =>
    [nama_aset, kode_inventaris, nama_pelapor, lokasi_kerusakan].some(text =>
      (text ?? '').toLowerCase().includes(wanted),
    ),
  );
}

export type TicketAction = 'diproses' | 'selesai';
/**
 * The statuses an action may start from. A pending ticket may go straight to selesai; a finished
 * one is in neither list, so it cannot be moved again.
 */
const BEFORE: Record<TicketAction, TicketStatus[]> = {
  diproses: ['pending'],
  selesai: ['pending', 'diproses'],
};

/** Moves a ticket on. One that a colleague has moved further meanwhile stays as it is. */
export async function updateDamageReportStatus(
  user: SessionUser,
  { id, action, note, photo }: { id: string; action: TicketAction; note: string; photo: File | null },
): Promise<void> {
  // Uploaded before the ticket is touched: a failed upload leaves it as it was. Without a photo
  // this is null, and spreading null adds no column.
  const foto = photo && {
    foto_proses_url: await uploadPhoto(damagePhoto('kerusakan_proses', user.id_sekolah, photo)),
  };
  const tickets = supabase.from('inventaris_laporan_kerusakan');
  const own = { id, id_sekolah: user.id_sekolah };
  // Kept apart from the time and the photo's address, which differ from one try to the next: the
  // check below needs values that a repeated try shares.
  const step = { status: action, id_petugas_proses: user.username, catatan_proses: note };
  try {
    const moved = await tickets
      .update({
        ...step,
        nama_petugas_proses: user.nama,
        processed_at: new Date().toISOString(),
        ...foto,
      })
      .match(own)
      .in('status', BEFORE[action])
      .select('id');
    // No match is not an error but an empty list. If a colleague has finished the ticket, diproses
    // lands here, and the check finds no row with this status, officer and note.
    if (rowsOf(moved).length > 0) return;
    // Perhaps it was this very step, and only the word that it arrived got lost.
    changedRows(
      await tickets.select('id').match({ ...own, ...step }),
      'Laporan ini sudah ditangani petugas lain.',
    );
  } finally {
    // Runs after a failure too, as the list on screen may then be out of date. It is not awaited.
    void refreshInventory('inventaris_laporan_kerusakan', 'inventaris_laporan_rusak_count');
  }
}
