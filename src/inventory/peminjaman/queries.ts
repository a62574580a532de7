import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import type { AssetLoan, InventoryAsset } from '../assets/assets';

export type ListedLoan = Pick<
  AssetLoan,
  | 'id'
  | 'id_aset'
  | 'nama_barang'
  | 'jumlah'
  | 'nama_peminjam'
  | 'keperluan'
  | 'tanggal_kembali_rencana'
  | 'status'
  | 'created_at'
> &
  Pick<InventoryAsset, 'kode_inventaris' | 'satuan'>;

const LISTED =
  'id,id_aset,nama_barang,jumlah,nama_peminjam,keperluan,tanggal_kembali_rencana,status,created_at,kode_inventaris,satuan';

/** Every loan of the school, the newest first, as also teachers may see them. */
export const schoolLoans = (idSekolah: string) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_peminjaman', idSekolah],
    // Requests come in from the public form at any time.
    staleTime: 0,
    queryFn: async () =>
      // Of a view the types can't tell which columns are always filled.
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('v_peminjaman_ringkas')
            .select(LISTED)
            .eq('id_sekolah', idSekolah)
            .order('created_at', { ascending: false })
            .order('id'),
        ),
      ) as ListedLoan[],
  });

/** One loan with the borrower's number and signature, which stay off the device. */
export const wholeLoan = (idSekolah: string, id: string) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_peminjaman', idSekolah, id],
    staleTime: 0,
    queryFn: async () => {
      const loans = supabase
        .from('inventaris_peminjaman')
        .select('*,inventaris_aset(kode_inventaris,satuan)')
        .match({ id, id_sekolah: idSekolah });
      const [loan] = rowsOf(await loans);
      if (!loan) throw new Error('Peminjaman ini tidak ditemukan.');
      return loan;
    },
  });

export type WholeLoan = Awaited<ReturnType<NonNullable<ReturnType<typeof wholeLoan>['queryFn']>>>;

export interface StaffMember {
  id: string;
  nama: string;
  jabatan: string | null;
}

/** Who works at the school, whether active or not: things come back late. */
export const schoolStaff = (idSekolah: string) =>
  queryOptions({
    queryKey: ['pegawai', idSekolah, 'peminjam'],
    queryFn: async (): Promise<StaffMember[]> => {
      const staff = supabase.from('pegawai').select('id,nip_nik,nama,jabatan_struktural,jenis_ptk');
      const rows = rowsOf(
        await supabaseFetchAll(staff.eq('id_sekolah', idSekolah).order('nama').order('id')),
      );
      return rows.map(({ id, nip_nik, nama, jabatan_struktural, jenis_ptk }) => ({
        id: nip_nik || String(id),
        nama,
        jabatan: jabatan_struktural || jenis_ptk,
      }));
    },
  });
