/** A late arrival as the school stores it. */
export interface LateRow {
  id: string;
  id_sekolah: string;
  tahun_ajaran: string;
  semester: string;
  tanggal: string;
  jam_kedatangan: string;
  nis: string;
  nama_siswa: string;
  kelas: string;
  alasan: string;
  petugas_piket: string;
}

/**
 * The day's attendance that goes with a late arrival. Its id follows from the arrival's own, so that sending both once
 * more adds nothing.
 */
export const attendanceOf = ({ id, nis, nama_siswa, jam_kedatangan, ...row }: LateRow) => ({
  id: `ABS_${nis}_${id.replace('TLT_', '')}`,
  id_sekolah: row.id_sekolah,
  tahun_ajaran: row.tahun_ajaran,
  semester: row.semester,
  tanggal: row.tanggal,
  nis,
  nama: nama_siswa,
  kelas: row.kelas,
  status: 'Terlambat',
  jam: jam_kedatangan,
});
