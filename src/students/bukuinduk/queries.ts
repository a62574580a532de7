import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { groupBy } from '@/core/lib/groupBy';
import { schoolPeriods } from '@/core/lib/schoolPeriods';
import { readRenumbered } from '@/core/lib/studentNumbers';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { type StoredStudent, TEMPLATE } from './importColumns';

/** The columns that the list shows, searches and checks for gaps. */
const LISTED =
  'id,nis,nisn,nama,kelas,jk,status,tempat_lahir,tanggal_lahir,alamat,no_hp,foto,tgl_masuk,sekolah_asal,nama_ayah,nama_ibu,berkas_kk,berkas_ijazah,berkas_akta,tgl_mutasi,sekolah_tujuan,alasan_mutasi';

const loadActiveStudents = async (idSekolah: string) =>
  rowsOf(
    await supabaseFetchAll(
      supabase
        .from('siswa')
        .select(LISTED)
        .eq('id_sekolah', idSekolah)
        .not('status', 'in', ENROLLED_FILTER)
        .order('nama')
        .order('nis'),
    ),
  );

export type ListedStudent = Awaited<ReturnType<typeof loadActiveStudents>>[number];

export const masterBook = (idSekolah: string) =>
  queryOptions({
    queryKey: ['buku_induk', idSekolah],
    // Colleagues at the next desk write in the same book.
    staleTime: 0,
    queryFn: () => loadActiveStudents(idSekolah),
  });

/** Who repeats the year that ended last, by the decision on the report card. */
export const repeatingStudents = (idSekolah: string) =>
  queryOptions({
    queryKey: ['buku_induk', idSekolah, 'tinggal kelas'],
    staleTime: 0,
    queryFn: async () => {
      const periods = await queryClient.fetchQuery(schoolPeriods(idSekolah));
      const last = periods.find(({ semester, aktif_sejak }) => semester === 'Genap' && aktif_sejak);
      if (!last) return [];
      const decided = supabase
        .from('rekap_rapor_semester')
        .select('nis')
        .match({ id_sekolah: idSekolah, tahun_ajaran: last.tahun_ajaran, semester: last.semester })
        .eq('detail_mapel->>keputusan_akhir', 'Tinggal Kelas');
      return rowsOf(await supabaseFetchAll(decided.order('nis'))).map(({ nis }) => nis);
    },
  });

/** All but the archive of past years, which weighs more than the rest together. What the form stores is among it. */
const RECORD =
  'id,id_sekolah,nis,nisn,nama,kelas,jk,agama,status,no_hp,wa_ortu,no_telp,alamat,tempat_lahir,tanggal_lahir,nama_ayah,pekerjaan_ayah,nama_ibu,pekerjaan_ibu,tgl_masuk,sekolah_asal,foto,berkas_kk,berkas_ijazah,berkas_akta';

async function readRecord(idSekolah: string, id: string) {
  const found = await supabase.from('siswa').select(RECORD).match({ id_sekolah: idSekolah, id });
  const [student] = rowsOf(found);
  if (!student) throw new Error('Siswa ini sudah tidak ada di Buku Induk.');
  return student;
}

export type StudentRecord = Awaited<ReturnType<typeof readRecord>>;

/** One student's whole record, for the card, the form and the printed sheet. */
export const studentRecord = (idSekolah: string, id: string) =>
  queryOptions({
    queryKey: ['buku_induk', idSekolah, id],
    staleTime: 0,
    queryFn: () => readRecord(idSekolah, id),
  });

/** The name of another student who has the number already; null while it is free. */
export async function readHolder(idSekolah: string, nis: string, own?: string): Promise<string | null> {
  const [holder] = rowsOf(
    await supabase.from('siswa').select('id,nama').match({ id_sekolah: idSekolah, nis }),
  );
  return holder && holder.id !== own ? holder.nama : null;
}

/** What an export can hold of each student. */
export async function readForExport(idSekolah: string, kelas: string | null) {
  let query = supabase
    .from('siswa')
    .select(
      'id,nis,nisn,nama,jk,kelas,agama,tempat_lahir,tanggal_lahir,no_hp,alamat,nama_ayah,pekerjaan_ayah,nama_ibu,pekerjaan_ibu',
    )
    .eq('id_sekolah', idSekolah)
    .not('status', 'in', ENROLLED_FILTER);
  if (kelas) query = query.eq('kelas', kelas);
  return rowsOf(await supabaseFetchAll(query.order('nama').order('nis')));
}

/** What the school has of each student, left or not, for an import to compare with. */
export async function readForComparison(idSekolah: string): Promise<StoredStudent[]> {
  const fields = ['id', 'status', ...TEMPLATE.map(({ field }) => field)].join();
  const [students, renumbered] = await Promise.all([
    supabaseFetchAll(
      supabase.from('siswa').select<string, StoredStudent>(fields).eq('id_sekolah', idSekolah).order('nis'),
    ),
    readRenumbered(idSekolah),
  ]);
  const former = groupBy(renumbered, ({ baru }) => baru);
  return rowsOf(students).map(student => ({
    ...student,
    nis_lama: former.get(student.nis)?.map(({ lama }) => lama),
  }));
}
