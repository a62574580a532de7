import type { AttendanceRow } from './attendanceRows';

/** Parents hear of a present child once a day, of a late, excused or sick one always, and of "Alpha" never. */
export function rowsForParents(
  rows: readonly AttendanceRow[],
  presentBefore: ReadonlySet<string | null>,
): AttendanceRow[] {
  return rows.filter(({ nis, status }) =>
    status === 'Hadir' ? !presentBefore.has(nis) : status !== 'Alpha',
  );
}

/**
 * The lesson in one sentence for the homeroom teacher. A later lesson of the day replaces it under the same id. Of the
 * `unmarked` nothing was saved: whose parents wait for an answer is most likely at home.
 */
export function classSummary(rows: readonly AttendanceRow[], unmarked: number) {
  const { id_sekolah, kelas, tanggal } = rows[0]!;
  const missing = rows.filter(({ status }) => status !== 'Hadir');
  const isComplete = missing.length + unmarked === 0;
  const names = missing.map(({ nama, status }) => `${nama} (${status})`).join(', ');
  const gaps = [
    missing.length > 0 && `${missing.length} siswa tidak masuk hari ini (${names}).`,
    unmarked > 0 && `${unmarked} siswa belum diisi presensinya.`,
  ];
  return {
    id: `rekap:${id_sekolah}:${kelas}:${tanggal}`,
    id_sekolah,
    kelas,
    nama_kelas: kelas,
    tanggal,
    status: isComplete ? 'Semua Hadir' : 'Tidak Masuk',
    is_rekap: true,
    total_siswa: rows.length,
    title: isComplete ? `Kehadiran Kelas ${kelas} Lengkap 🎉` : `Catatan Presensi Kelas ${kelas} 📋`,
    body: isComplete
      ? `Alhamdulillah, seluruh siswa Kelas ${kelas} (${rows.length} siswa) hadir lengkap hari ini.`
      : `Presensi Kelas ${kelas}: ${gaps.filter(Boolean).join(' ')}`,
  };
}
