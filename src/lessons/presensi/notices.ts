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

/** The lesson in one sentence for the homeroom teacher. A later lesson of the day replaces it under the same id. */
export function classSummary(rows: readonly AttendanceRow[]) {
  const { id_sekolah, kelas, tanggal } = rows[0]!;
  const missing = rows.filter(({ status }) => status !== 'Hadir');
  const isComplete = missing.length === 0;
  const names = missing.map(({ nama, status }) => `${nama} (${status})`).join(', ');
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
      : `Presensi Kelas ${kelas}: ${missing.length} siswa tidak masuk hari ini (${names}).`,
  };
}
