interface RollRow {
  id_sekolah: string;
  kelas: string;
  tanggal: string;
  nis: string | null;
  nama: string;
  status: string | null;
}

/**
 * The lesson in one sentence for the homeroom teacher. A later lesson of the day replaces it under the same id. Of the
 * `unmarked` nothing was saved: whose parents wait for an answer is most likely at home. Whoever was `seen` earlier did
 * come to school.
 */
export function classSummary(rows: readonly RollRow[], unmarked: number, seen: ReadonlySet<string | null>) {
  const { id_sekolah, kelas, tanggal } = rows[0]!;
  const late = rows.filter(({ status }) => status === 'Terlambat');
  const away = rows.filter(({ status }) => status !== 'Hadir' && status !== 'Terlambat');
  const [gone, missing] = [true, false].map(wasSeen => away.filter(({ nis }) => seen.has(nis) === wasSeen));
  const withReason = ({ nama, status }: RollRow) => `${nama} (${status})`;
  const listed = (some: RollRow[], what: string, say: (row: RollRow) => string) =>
    some.length > 0 && `${some.length} siswa ${what} (${some.map(say).join(', ')}).`;
  const gaps = [
    listed(missing!, 'tidak masuk hari ini', withReason),
    listed(gone!, 'sudah tidak di kelas', withReason),
    listed(late, 'datang terlambat', ({ nama }) => nama),
    unmarked > 0 && `${unmarked} siswa belum diisi presensinya.`,
  ];
  const isComplete = !gaps.some(Boolean);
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
