import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { bucketOf } from '@/core/backend/storage';
import { asSeen, ChangedMeanwhile, sendChange, storeRows, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { randomUuid } from '@/core/lib/uuid';
import { refreshStudents } from '../refreshStudents';
import type { ImportRow } from './importColumns';
import type { StudentRecord } from './queries';

/** What the form edits. All else of a row stays as it is. */
export type StudentFields = Partial<Omit<StudentRecord, 'id' | 'id_sekolah' | 'status'>>;

const GONE =
  'Siswa ini sudah tidak ada di Buku Induk, atau tidak dapat diubah oleh akun Anda. Muat ulang halaman untuk memeriksanya.';

function failed(error: { message: string } | null, before = ''): void {
  if (error) throw new Error(before + (error.message || 'Gagal menyimpan data.'));
}

async function uploadPhoto(nis: string, photo: File): Promise<string> {
  const bucket = bucketOf('foto_siswa');
  // Numbers are typed by hand, and the bucket is shared by all schools.
  const name = `foto_${nis.replace(/[^\w-]/g, '_')}_${Date.now()}.jpg`;
  const options = { cacheControl: '3600', upsert: true, contentType: 'image/jpeg' };
  const { error } = await bucket.upload(name, photo, options);
  failed(error, 'Gagal mengunggah foto: ');
  return bucket.getPublicUrl(name).data.publicUrl;
}

/**
 * Carries the student's number through all books, if the form says another one than it showed. One that was sent before
 * without an answer may stand there already, and is its user's own.
 */
async function changeNumber({ id, id_sekolah, nis: shown }: StudentRecord, nis: string): Promise<void> {
  const key = { id_sekolah, id };
  const [stored] = changedRows(await supabase.from('siswa').select('nis').match(key), GONE);
  const seen = asSeen('siswa', key, { nis: shown }, stored!);
  if (stored!.nis === nis || (nis === shown && seen.nis === shown)) return;
  if (stored!.nis !== seen.nis) throw new ChangedMeanwhile(stored!);
  const change = supabase.rpc('ganti_nis', { p_id_sekolah: id_sekolah, p_lama: seen.nis, p_baru: nis });
  failed((await sendChange('siswa', key, { nis }, change)).error);
}

async function addStudent(idSekolah: string, id: string, fields: StudentFields): Promise<void> {
  const { nis, nama } = fields;
  if (!nis || !nama) throw new Error('Nama, NIS, dan Kelas wajib diisi!');
  const row = { jk: 'L', ...fields, nis, nama, id, id_sekolah: idSekolah, status: 'Aktif' };
  await storeRows('siswa', [row]).catch(error => {
    throw error.code === '23505' ? new Error(`NIS ${nis} sudah dipakai.`) : error;
  });
}

/**
 * Stores a new student, or what the form says otherwise than the record that it was filled from: a colleague's work on
 * the same student stays.
 */
export async function saveStudent(
  idSekolah: string,
  shown: StudentRecord | null,
  form: StudentFields,
  photo: File | null,
  newId = randomUuid(),
): Promise<void> {
  const change = changedFields(shown ?? {}, form);
  if (photo) change.foto = await uploadPhoto(form.nis ?? shown?.nis ?? '', photo);
  if (shown) {
    const { nis: _, ...others } = change;
    // What wasn't touched may be older here than what was sent from the last form without an answer.
    const isTouched = (column: string) => column !== 'nis' && (column in form || column in others);
    const filledFrom = Object.fromEntries(Object.entries(shown).filter(([column]) => isTouched(column)));
    if (form.nis) await changeNumber(shown, form.nis);
    await updateRow('siswa', { id_sekolah: idSekolah, id: shown.id }, others, {
      filledFrom,
      gone: GONE,
    });
  } else {
    await addStudent(idSekolah, newId, change);
  }
  refreshStudents();
}

export type Transfer = { tgl_mutasi: string; sekolah_tujuan: string; alasan_mutasi: string };

/** Asks first where a colleague has just entered another transfer of the same student. */
export async function transferOut(
  id_sekolah: string,
  student: { id: string } & { [Field in keyof Transfer]: string | null },
  transfer: Transfer,
): Promise<void> {
  const { id, tgl_mutasi, sekolah_tujuan, alasan_mutasi } = student;
  await updateRow(
    'siswa',
    { id_sekolah, id },
    { ...transfer, status: 'Mutasi Keluar' },
    { filledFrom: { tgl_mutasi, sekolah_tujuan, alasan_mutasi }, gone: 'Mutasi siswa tidak dapat disimpan.' },
  );
  refreshStudents();
}

/**
 * Gives students another class, or lets them graduate. Only those go who are still where they were shown: a colleague
 * may have moved a class up meanwhile, and another stands in its place. Gives how many went.
 */
export async function moveStudents(
  idSekolah: string,
  shown: readonly { id: string; kelas: string | null }[],
  to: { kelas: string } | { status: 'Lulus' },
): Promise<number> {
  const { data, error } = await supabase.rpc('pindahkan_siswa', {
    p_id_sekolah: idSekolah,
    p_siswa: shown.map(({ id, kelas }) => ({ id, kelas })),
    ...('kelas' in to ? { p_kelas: to.kelas } : { p_status: to.status }),
  });
  failed(error);
  refreshStudents();
  if (!data) throw new Error('Siswa ini baru saja dipindahkan petugas lain. Daftar dimuat ulang.');
  return data;
}

/** Adds imported students. */
export async function addImported(idSekolah: string, rows: readonly ImportRow[]): Promise<void> {
  const { error } = await supabase
    .from('siswa')
    .insert(rows.map(row => ({ jk: 'L', ...row, id_sekolah: idSekolah, status: 'Aktif' })));
  failed(error);
}

type ImportedChange = { id: string; status?: string } & Partial<Omit<ImportRow, 'nis'>>;

/** Changes students whom the school has already, each in what is named alone. */
export async function changeImported(idSekolah: string, rows: readonly ImportedChange[]): Promise<void> {
  if (rows.length === 0) return;
  const { data, error } = await supabase.rpc('ubah_siswa', { p_id_sekolah: idSekolah, p_ubah: [...rows] });
  failed(error);
  if (data?.length !== rows.length) throw new Error(GONE);
}
