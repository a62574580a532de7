/*
 * Writes the two changes made from the archive of departed students: putting one back into a
 * class, and storing a tracer study as a note in `catatan_siswa`.
 */
import { type NewEntry, storeRows, updateRow } from '@/core/backend/writes';
import { activePeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { refreshStudents } from '../refreshStudents';
import { type TracerStudyForm, tracerNote } from './archive';
import type { ArchivedStudent } from './queries';

/** Puts a student back into a class; when and where to the student had left stays on record. */
export async function reactivateStudent(
  id_sekolah: string,
  { id, status, kelas: last }: Pick<ArchivedStudent, 'id' | 'status' | 'kelas'>,
  kelas: string,
): Promise<void> {
  // The status and class that the list showed go along as a condition. If a colleague has changed
  // either in the meantime, the `gone` text tells the user to reload, and the newer state isn't
  // overwritten.
  await updateRow(
    'siswa',
    { id_sekolah, id },
    { status: 'Aktif', kelas },
    {
      onlyIf: { status, kelas: last },
      gone: 'Siswa tidak dapat diaktifkan kembali. Muat ulang halaman, lalu coba lagi.',
    },
  );
  refreshStudents();
}

/**
 * `id` and `at` come from the caller, so this function makes neither up.
 */
export const saveTracerStudy = (
  user: SessionUser,
  { nis, nama, kelas }: ArchivedStudent,
  form: TracerStudyForm,
  { id, at }: NewEntry,
): Promise<void> =>
  storeRows(
    'catatan_siswa',
    [
      {
        id,
        id_sekolah: user.id_sekolah,
        nis,
        nama,
        kelas,
        ...activePeriod(user),
        jenis: 'Tracer Study',
        catatan: tracerNote(form),
        created_at: at.toISOString(),
      },
    ],
    { isFixed: true },
  );
