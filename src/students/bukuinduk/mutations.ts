import { supabase } from '@/core/backend/client';
import { changedRows, chunked } from '@/core/backend/paged';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { refreshStudents } from '../refreshStudents';
import type { StudentRow } from '../student';

/** What the form edits. All else of a row stays as it is. */
export type StudentFields = Partial<
  ImportRow &
    Pick<StudentRow, 'tgl_masuk' | 'sekolah_asal' | 'foto' | 'berkas_kk' | 'berkas_ijazah' | 'berkas_akta'>
>;

function failed(error: { message: string } | null, before = ''): void {
  if (error) throw new Error(before + (error.message || 'Gagal menyimpan data.'));
}

async function uploadPhoto(nis: string, photo: File): Promise<string> {
  const bucket = supabase.storage.from('foto_siswa');
  // Numbers are typed by hand, and the bucket is shared by all schools.
  const name = `foto_${nis.replace(/[^\w-]/g, '_')}_${Date.now()}.jpg`;
  const options = { cacheControl: '3600', upsert: true, contentType: 'image/jpeg' };
  const { error } = await bucket.upload(name, photo, options);
  failed(error, 'Gagal mengunggah foto: ');
  return bucket.getPublicUrl(name).data.publicUrl;
}

/** Carries the student's number through all books; repeated after a lost answer it does nothing. */
async function changeNumber(idSekolah: string, id: string, nis: string): Promise<void> {
  const stored = await supabase.from('siswa').select('nis').match({ id_sekolah: idSekolah, id });
  const [student] = changedRows(stored, 'Siswa ini sudah tidak ada di Buku Induk.');
  if (student!.nis === nis) return;
  const names = { p_id_sekolah: idSekolah, p_lama: student!.nis, p_baru: nis };
  failed((await supabase.rpc('ganti_nis', names)).error);
}

/** Stores a new student, or changes of the one with this id. */
export async function saveStudent(
  idSekolah: string,
  id: string | null,
  changes: StudentFields & { nis: string; nama: string },
  photo: File | null,
): Promise<void> {
  const row = photo ? { ...changes, foto: await uploadPhoto(changes.nis, photo) } : changes;
  if (id) {
    await changeNumber(idSekolah, id, row.nis);
    const reply = await supabase.from('siswa').update(row).match({ id_sekolah: idSekolah, id }).select('id');
    changedRows(reply, 'Data siswa tidak dapat diperbarui.');
  } else {
    const { error } = await supabase.from('siswa').insert({ ...row, id_sekolah: idSekolah, status: 'Aktif' });
    if (error?.code === '23505') throw new Error(`NIS ${row.nis} sudah dipakai.`);
    failed(error);
  }
  refreshStudents();
}

export type Transfer = { tgl_mutasi: string; sekolah_tujuan: string; alasan_mutasi: string };

export async function transferOut(idSekolah: string, id: string, transfer: Transfer): Promise<void> {
  const reply = await supabase
    .from('siswa')
    .update({ ...transfer, status: 'Mutasi Keluar' })
    .match({ id_sekolah: idSekolah, id })
    .select('id');
  changedRows(reply, 'Mutasi siswa tidak dapat disimpan.');
  refreshStudents();
}

export async function graduateFinalYear(idSekolah: string, classes: readonly string[]): Promise<void> {
  const reply = await supabase
    .from('siswa')
    .update({ status: 'Lulus' })
    .eq('id_sekolah', idSekolah)
    .in('kelas', classes)
    .not('status', 'in', ENROLLED_FILTER)
    .select('id');
  changedRows(reply, `Tidak ada siswa di kelas ${classes.join(', ')} yang dapat diluluskan.`);
  refreshStudents();
}

export async function promoteClass(idSekolah: string, from: string, to: string): Promise<void> {
  const reply = await supabase
    .from('siswa')
    .update({ kelas: to })
    .match({ id_sekolah: idSekolah, kelas: from })
    .not('status', 'in', ENROLLED_FILTER)
    .select('id');
  changedRows(reply, `Tidak ada siswa yang dapat dipindah dari Kelas ${from}.`);
  refreshStudents();
}

export async function moveStudents(idSekolah: string, ids: readonly string[], to: string): Promise<void> {
  for (const part of chunked(ids)) {
    const reply = await supabase
      .from('siswa')
      .update({ kelas: to })
      .eq('id_sekolah', idSekolah)
      .in('id', part)
      .select('id');
    changedRows(reply, 'Siswa tidak dapat dipindahkan.');
  }
  refreshStudents();
}

export type ImportRow = Pick<
  StudentRow,
  | 'nis'
  | 'nisn'
  | 'nama'
  | 'kelas'
  | 'jk'
  | 'no_hp'
  | 'alamat'
  | 'tempat_lahir'
  | 'tanggal_lahir'
  | 'nama_ayah'
  | 'pekerjaan_ayah'
  | 'nama_ibu'
  | 'pekerjaan_ibu'
>;

/** Writes imported students; those whom the school has already keep all columns that a file doesn't hold. */
export async function writeImported(idSekolah: string, rows: readonly ImportRow[]): Promise<void> {
  const { error } = await supabase.from('siswa').upsert(
    rows.map(row => ({ ...row, id_sekolah: idSekolah, status: 'Aktif' })),
    { onConflict: 'id_sekolah,nis' },
  );
  failed(error);
}
