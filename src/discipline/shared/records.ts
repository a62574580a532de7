import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { archivedConductOf } from '../tatib/archive';

/** Whose records: of a day, a class or some students; a period narrows them further. */
export interface RecordScope {
  id_sekolah: string;
  tanggal?: string;
  kelas?: string;
  /** Up to a class full of student numbers. */
  nis?: readonly string[];
  tahun_ajaran?: string;
  semester?: string;
}

const LATE = 'id,tanggal,jam_kedatangan,nis,nama_siswa,kelas,alasan,petugas_piket,created_at';
const CONDUCT =
  'id,tanggal,nis,nama_siswa,kelas,kategori,bentuk_pelanggaran,poin,tipe,tindak_lanjut,pelapor,created_at';

/** Late arrivals at the gate, oldest first. */
export async function readLate({ nis, ...scope }: RecordScope) {
  let query = supabase.from('keterlambatan').select(LATE).match(scope);
  if (nis) query = query.in('nis', nis);
  return rowsOf(await supabaseFetchAll(query.order('created_at').order('id')));
}

/**
 * Violations, awards and restitution, oldest first. Photos stay behind: one that was taken without a connection lies
 * whole in its row. `hasPhoto` tells for which records `readEvidence` has one.
 */
export async function readConduct({ nis, ...scope }: RecordScope) {
  let query = supabase.from('pelanggaran').select(CONDUCT).match(scope);
  let photos = supabase.from('pelanggaran').select('id').match(scope).neq('foto', '');
  if (nis) {
    query = query.in('nis', nis);
    photos = photos.in('nis', nis);
  }
  const [rows, withPhoto] = await Promise.all([
    supabaseFetchAll(query.order('created_at').order('id')),
    supabaseFetchAll(photos.order('id')),
  ]);
  const found = new Set(rowsOf(withPhoto).map(({ id }) => id));
  return rowsOf(rows).map(row => ({ ...row, hasPhoto: found.has(row.id) }));
}

export type LatenessEntry = Awaited<ReturnType<typeof readLate>>[number];
export type ConductRecord = Awaited<ReturnType<typeof readConduct>>[number];

/** The photo of one record: an address, or the picture itself. */
export async function readEvidence(id_sekolah: string, id: string): Promise<string> {
  const [row] = rowsOf(await supabase.from('pelanggaran').select('foto').match({ id_sekolah, id }));
  if (!row?.foto) throw new Error('Foto tidak ditemukan.');
  return row.foto;
}

/** Everything on file about one student, of all school years. */
export const studentRecords = (id_sekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['tatib_siswa_rekam', id_sekolah, nis],
    // The child may have been booked a minute ago.
    staleTime: 0,
    queryFn: async () => {
      const scope = { id_sekolah, nis: [nis] };
      const [late, conduct, student] = await Promise.all([
        readLate(scope),
        readConduct(scope),
        supabase
          .rpc('siswa_berarsip', { p_id_sekolah: id_sekolah, p_nis: [nis] }, READING)
          .select('arsip_akademik'),
      ]);
      return { late, conduct, archived: archivedConductOf(rowsOf(student)[0]?.arsip_akademik) };
    },
  });
