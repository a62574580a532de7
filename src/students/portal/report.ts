import { parseAssignmentList } from '@/core/lib/assignments';
import { type Attendance, averageOf, countDays, type Grade, isGraded, PASS_MARK } from './record';

interface Report {
  student: { nama: string; nis: string; kelas: string | null };
  nilai: readonly Pick<Grade, 'jenis' | 'skor'>[];
  absensi: readonly Pick<Attendance, 'status' | 'tanggal'>[];
  /** What the sender teaches, as the account holds it. */
  mapel: string | null | undefined;
}

function subjectsIn(mapel: string | null | undefined): string {
  if (!mapel) return 'Mata Pelajaran';
  return parseAssignmentList(mapel, 'mapel').join(', ') || mapel.replace(/[[\]"]/g, '');
}

/** What parents read of a student's term, with the bold marks of the messenger. */
export function academicReport({ student: { nama, nis, kelas }, nilai, absensi, mapel }: Report): string {
  const graded = nilai.filter(isGraded);
  const below = graded.filter(({ skor }) => skor < PASS_MARK);
  return [
    '*LAPORAN AKADEMIK TAVINELO*',
    '',
    'Halo Bapak/Ibu Wali Murid,',
    `Berikut pantauan akademik anak Anda di kelas *${kelas ?? '-'}* untuk mata pelajaran *${subjectsIn(mapel)}*:`,
    '',
    `- *Nama:* ${nama}`,
    `- *NIS:* ${nis}`,
    `- *Kehadiran:* ${countDays(absensi, 'Hadir')} Hari`,
    `- *Terlambat:* ${countDays(absensi, 'Terlambat')} Kali`,
    `- *Rata-Rata Nilai:* ${graded.length > 0 ? `${averageOf(graded)!.toFixed(1)}/100` : '-'}`,
    '',
    ...(below.length > 0
      ? [
          '*\u26a0\ufe0f CATATAN EVALUASI & TUGAS:*',
          '🔄 *Perlu Remidi (Di Bawah KKM):*',
          ...below.map(({ jenis }) => `- ${jenis ?? '-'}`),
        ]
      : graded.length > 0
        ? ['*✅ CATATAN EVALUASI:*', 'Seluruh nilai tugas dan ulangan TUNTAS (Di atas batas KKM).']
        : ['*CATATAN EVALUASI:*', 'Belum ada tugas atau ulangan yang dinilai.']),
    '',
    'Mohon kerja samanya dalam memantau perkembangan belajar siswa di rumah. Terima kasih.',
  ].join('\n');
}
