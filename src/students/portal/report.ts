import { parseAssignmentList } from '@/core/lib/assignments';
import { type Attendance, averageOf, countStatus, type Grade, PASS_MARK, scoreOf } from './record';

interface Report {
  student: { nama: string; nis: string; kelas: string | null };
  nilai: readonly Pick<Grade, 'jenis' | 'skor'>[];
  absensi: readonly Pick<Attendance, 'status'>[];
  /** What the sender teaches, as the account holds it. */
  mapel: string | null | undefined;
}

function subjectsIn(mapel: string | null | undefined): string {
  if (!mapel) return 'Mata Pelajaran';
  return parseAssignmentList(mapel, 'mapel').join(', ') || mapel.replace(/[[\]"]/g, '');
}

/** What parents read of a student's term, with the bold marks of the messenger. */
export function academicReport({ student: { nama, nis, kelas }, nilai, absensi, mapel }: Report): string {
  const below = nilai.filter(grade => scoreOf(grade) < PASS_MARK);
  return [
    '*LAPORAN AKADEMIK TAVINELO*',
    '',
    'Halo Bapak/Ibu Wali Murid,',
    `Berikut pantauan akademik anak Anda di kelas *${kelas ?? '-'}* untuk mata pelajaran *${subjectsIn(mapel)}*:`,
    '',
    `- *Nama:* ${nama}`,
    `- *NIS:* ${nis}`,
    `- *Kehadiran:* ${countStatus(absensi, 'Hadir')} Hari`,
    `- *Terlambat:* ${countStatus(absensi, 'Terlambat')} Kali`,
    `- *Rata-Rata Nilai:* ${averageOf(nilai)?.toFixed(1) ?? '0'}/100`,
    '',
    ...(below.length > 0
      ? [
          '*\u26a0\ufe0f CATATAN EVALUASI & TUGAS:*',
          '🔄 *Perlu Remidi (Di Bawah KKM):*',
          ...below.map(({ jenis }) => `- ${jenis ?? '-'}`),
        ]
      : ['*✅ CATATAN EVALUASI:*', 'Seluruh nilai tugas dan ulangan TUNTAS (Di atas batas KKM).']),
    '',
    'Mohon kerja samanya dalam memantau perkembangan belajar siswa di rumah. Terima kasih.',
  ].join('\n');
}
