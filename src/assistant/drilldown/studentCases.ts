/*
 * Supplies the details for the counselling, homeroom and student affairs lenses, matched in table
 * order ahead of the school cases. The builders filter and map lists from the live metrics,
 * largely through the shared line helpers, and override single fields where a lens words things
 * differently. Messages that praise an empty list pass through ofStudents, so that a day without
 * complete attendance records is not reported as a perfect one. Plain "nothing recorded yet"
 * messages are used directly.
 */
import { BookOpenCheck, Clock, HeartHandshake, MoonStar, ShieldAlert, Users } from 'lucide-react';
import type { DrilldownCase, DrilldownItem } from './drilldown';
import {
  absenceLine,
  attendanceSentence,
  conductLine,
  ofStudents,
  presentLines,
  quotedMaterial,
  studentName,
} from './lines';

/**
 * Used by the three counselling details that call for action; the overview of all students has no
 * button.
 */
const TO_COUNSELLING = { label: 'Buka Layanan BK', path: '/bk' };

/**
 * Each field may be null. A missing name becomes "Siswa" through studentName, and the other gaps
 * are filled below.
 */
function atRiskLine({
  nama,
  nis,
  kelas,
  status,
}: {
  nama: string | null;
  nis: string | null;
  kelas: string | null;
  status: string | null;
}): DrilldownItem {
  // The shortened pattern accepts both "Alpa" and "Alpha" in either case; a null status is tested
  // as an empty string and does not match.
  const isTruant = /alp/i.test(status ?? '');
  const number = nis ? `NIS: ${nis}` : '';
  // The subtitle joins only the parts that exist: class 8B with number 1234 gives "Kelas 8B • NIS:
  // 1234", the number alone "NIS: 1234", and neither gives "Siswa Binaan". A status other than
  // truancy is shown as it stands, without a detail text.
  return {
    title: studentName(nama),
    subtitle: [kelas && `Kelas ${kelas}`, number].filter(Boolean).join(' • ') || 'Siswa Binaan',
    tag: isTruant ? 'Alpa / Bolos' : status || 'Perlu Perhatian',
    tagColor: isTruant ? 'rose' : 'amber',
    detail: isTruant
      ? 'Tidak ada keterangan presensi hari ini. Koordinasikan bersama wali kelas.'
      : undefined,
  };
}

/**
 * For this role "kasus" means counselling cases, since the table is searched before the school's
 * conduct pattern. The active list drops rows whose status is "selesai" in any letter case; an
 * empty status stays in and is tagged "Berjalan". The urgent list accepts exactly "tinggi" or
 * "darurat", ignoring case, so a longer phrase containing either word is left out. That filter
 * also removes null urgencies, which is what the non-null assertion after it relies on. The last
 * detail gives the full student total in its subtitle but lists only the absence notes.
 */
export const COUNSELLING_CASES: readonly DrilldownCase[] = [
  [
    /at-risk|indikasi|perhatian/,
    ({ metrik }) => ({
      title: 'Detail Siswa At-Risk (Indikasi Perhatian)',
      subtitle: 'Siswa yang terdeteksi alpa atau memiliki anomali presensi/kedisiplinan hari ini.',
      badgeLabel: 'Siswa Terindikasi',
      color: 'amber',
      icon: HeartHandshake,
      items: metrik.bk_summary.at_risk_list.map(atRiskLine),
      emptyMessage: ofStudents(
        metrik,
        'Nihil siswa at-risk hari ini. Presensi dan iklim sosial siswa binaan terpantau kondusif.',
      ),
      actionButton: TO_COUNSELLING,
    }),
  ],
  [
    /kasus/,
    ({ metrik }) => ({
      title: 'Daftar Kasus Bimbingan Konseling Aktif',
      subtitle: 'Sesi bimbingan dan pendampingan yang sedang dalam penanganan guru BK.',
      badgeLabel: 'Kasus Berjalan',
      color: 'purple',
      icon: HeartHandshake,
      items: metrik.bk_summary.daftar_kasus
        .filter(({ status }) => status.toLowerCase() !== 'selesai')
        .map(({ kategori, tanggal_lapor, siswa_id, status, tingkat_urgensi }) => ({
          title: kategori || 'Bimbingan Konseling Siswa',
          subtitle: `Tanggal Lapor: ${tanggal_lapor || '-'} • ID Siswa: ${siswa_id || '-'}`,
          tag: status || 'Berjalan',
          tagColor: 'purple',
          detail: tingkat_urgensi ? `Tingkat Urgensi: ${tingkat_urgensi.toUpperCase()}` : undefined,
        })),
      emptyMessage: 'Tidak ada kasus bimbingan aktif yang sedang berjalan saat ini.',
      actionButton: TO_COUNSELLING,
    }),
  ],
  [
    /urgensi|darurat/,
    ({ metrik }) => ({
      title: 'Kasus BK Berurgensi Tinggi / Darurat',
      subtitle: 'Kasus prioritas tinggi yang memerlukan tindakan atau penanganan tatap muka segera.',
      badgeLabel: 'Perlu Penanganan Cepat',
      color: 'rose',
      icon: HeartHandshake,
      items: metrik.bk_summary.daftar_kasus
        .filter(({ tingkat_urgensi }) => /^(?:tinggi|darurat)$/i.test(tingkat_urgensi ?? ''))
        .map(({ kategori, tanggal_lapor, siswa_id, tingkat_urgensi }) => ({
          title: kategori || 'Kasus Darurat Siswa',
          subtitle: `Tanggal Lapor: ${tanggal_lapor || '-'} • ID: ${siswa_id || '-'}`,
          tag: tingkat_urgensi!.toUpperCase(),
          tagColor: 'rose',
          detail: 'Prioritaskan pemanggilan persuasif dan koordinasi tertutup dengan wali kelas/orang tua.',
        })),
      emptyMessage: ofStudents(
        metrik,
        'Situasi aman & terkendali. Tidak ada kasus berurgensi tinggi ataupun situasi darurat hari ini.',
      ),
      actionButton: TO_COUNSELLING,
    }),
  ],
  [
    /binaan|total/,
    ({ metrik }) => ({
      title: 'Rekapitulasi Siswa Binaan BK',
      subtitle: `Total ${metrik.siswa_summary.total_siswa} siswa binaan terdaftar dalam sistem pemantauan BK.`,
      badgeLabel: 'Total Siswa Binaan',
      color: 'blue',
      icon: Users,
      items: metrik.siswa_summary.catatan_absen.map(note =>
        absenceLine(note, note.kelas ? `Kelas ${note.kelas}` : undefined),
      ),
      emptyMessage: ofStudents(
        metrik,
        'Seluruh siswa binaan hadir lengkap di kelas tanpa catatan ketidakhadiran.',
      ),
    }),
  ],
];

/**
 * Titles and absence lines take the class from the context, as this lens is about one class.
 * Absences are split by exact status: "Sakit" and "Izin" go to one detail, "Alpha" to the other,
 * and a note with a different spelling or status appears in neither. Fields placed after the
 * spread of absenceLine replace its own, so the order must stay: sick and excused lines turn from
 * amber to teal, and the stored "Alpha" is shown as "Alpa" while keeping its rose colour. Present
 * students show their number instead of the class.
 */
export const HOMEROOM_CASES: readonly DrilldownCase[] = [
  [
    /hadir/,
    ({ kelas, metrik }) => ({
      title: `Daftar Siswa Hadir - Kelas ${kelas}`,
      subtitle: `${metrik.siswa_summary.hadir} siswa tercatat hadir di ruang kelas hari ini.`,
      badgeLabel: 'Siswa Hadir',
      color: 'emerald',
      icon: Users,
      items: presentLines(metrik, ({ nis }) => (nis ? `NIS: ${nis}` : undefined)),
      emptyMessage: 'Belum ada presensi hadir yang tercatat untuk kelas ini.',
    }),
  ],
  [
    /sakit|izin/,
    ({ kelas, metrik }) => ({
      title: `Siswa Sakit & Izin - Kelas ${kelas}`,
      subtitle: 'Siswa yang berhalangan hadir dengan keterangan sakit atau izin resmi.',
      badgeLabel: 'Sakit & Izin',
      color: 'teal',
      icon: HeartHandshake,
      items: metrik.siswa_summary.catatan_absen
        .filter(({ status }) => status === 'Sakit' || status === 'Izin')
        .map(note => ({ ...absenceLine(note, `Kelas ${kelas}`), tagColor: 'teal' })),
      emptyMessage: ofStudents(metrik, 'Nihil siswa sakit maupun izin di kelas hari ini.'),
    }),
  ],
  [
    /alpa|bolos/,
    ({ kelas, metrik }) => ({
      title: `Siswa Alpa (Tanpa Keterangan) - Kelas ${kelas}`,
      subtitle: 'Segera hubungi orang tua/wali murid untuk konfirmasi ketidakhadiran ananda.',
      badgeLabel: 'Perlu Konfirmasi Segera',
      color: 'rose',
      icon: Users,
      items: metrik.siswa_summary.catatan_absen
        .filter(({ status }) => status === 'Alpha')
        .map(note => ({
          ...absenceLine(note, `Kelas ${kelas} • Belum ada kabar dari orang tua`),
          tag: 'Alpa',
          detail: 'Gunakan tombol "Kirim ke HP Ortu" untuk mengonfirmasi keberadaan ananda.',
        })),
      emptyMessage: ofStudents(metrik, 'Luar biasa! Nihil siswa alpa di kelas hari ini.'),
    }),
  ],
  [
    /mapel|sesi/,
    ({ kelas, metrik }) => ({
      title: `Sesi Pembelajaran - Kelas ${kelas}`,
      subtitle: 'Daftar mata pelajaran dan materi KBM yang diajarkan hari ini.',
      badgeLabel: 'Sesi Belajar',
      color: 'blue',
      icon: BookOpenCheck,
      items: metrik.kbm_summary.daftar_kbm.map(({ mata_pelajaran, nama_guru, materi_kegiatan }) => ({
        title: mata_pelajaran || 'Mata Pelajaran',
        subtitle: `Pengajar: ${nama_guru || '-'}`,
        tag: materi_kegiatan ? 'Jurnal Terisi' : 'Menunggu Jurnal',
        tagColor: materi_kegiatan ? 'emerald' : 'amber',
        detail: quotedMaterial(materi_kegiatan),
      })),
      emptyMessage: 'Belum ada sesi KBM tercatat di kelas ini hari ini.',
    }),
  ],
];

/**
 * Splits the conduct notes between two details, one using it as it is and the other negated, so
 * each note lands in exactly one. Of 5 notes with 2 whose category contains "terlambat", the gate
 * detail lists 2 and the conduct detail 3.
 */
const isLateness = ({ kategori }: { kategori: string }) => /terlambat/i.test(kategori);

/**
 * A caption with "kasus" but none of these words falls through to the school's conduct detail,
 * which lists lateness along with the rest. In the gate detail the note's description is presented
 * as the reason for being late, and is left out when empty. The prayer detail always has its two
 * lines, so it needs no emptyMessage; a count of 0 is printed as "0 Siswa".
 */
export const STUDENT_AFFAIRS_CASES: readonly DrilldownCase[] = [
  [
    /kehadiran|tingkat/,
    ({ metrik }) => ({
      title: 'Rekapitulasi Kehadiran Siswa Global',
      subtitle: attendanceSentence(metrik),
      badgeLabel: 'Tingkat Kehadiran',
      color: 'emerald',
      icon: Users,
      items: metrik.siswa_summary.catatan_absen.map(note => absenceLine(note, `Kelas ${note.kelas || '-'}`)),
      emptyMessage: ofStudents(metrik, 'Semua siswa terdaftar hadir lengkap di sekolah tanpa catatan absen.'),
    }),
  ],
  [
    /terlambat|gerbang/,
    ({ metrik }) => ({
      title: 'Daftar Keterlambatan Gerbang Masuk',
      subtitle: 'Siswa yang tiba di sekolah setelah bel masuk dibunyikan dan ditertibkan di pos gerbang.',
      badgeLabel: 'Siswa Terlambat',
      color: 'amber',
      icon: Clock,
      items: metrik.tatib_summary.daftar_kasus.filter(isLateness).map(({ nama, kelas, deskripsi }) => ({
        title: studentName(nama),
        subtitle: `Kelas: ${kelas || '-'}`,
        tag: 'Terlambat',
        tagColor: 'amber',
        detail: deskripsi ? `Alasan: ${deskripsi}` : undefined,
      })),
      emptyMessage: ofStudents(
        metrik,
        'Luar biasa! Seluruh siswa tiba tepat waktu (nihil keterlambatan di gerbang).',
      ),
    }),
  ],
  [
    /tatib|laporan/,
    ({ metrik }) => ({
      title: 'Laporan Pelanggaran Tata Tertib Siswa',
      subtitle: 'Catatan kedisiplinan dan poin pelanggaran yang dihimpun tim kesiswaan hari ini.',
      badgeLabel: 'Laporan Tatib',
      color: 'rose',
      icon: ShieldAlert,
      items: metrik.tatib_summary.daftar_kasus
        .filter(note => !isLateness(note))
        .map(note => conductLine(note, 'Catatan Tatib', 'rose')),
      emptyMessage: ofStudents(
        metrik,
        'Lingkungan sekolah aman & tertib. Nihil catatan pelanggaran tata tertib hari ini.',
      ),
      actionButton: { label: 'Buka Tata Tertib', path: '/tatib' },
    }),
  ],
  [
    /sholat|dzuhur|dhuha/,
    ({ metrik: { ibadah } }) => ({
      title: 'Presensi Ibadah Sholat Berjamaah',
      subtitle: 'Monitoring keterlibatan ibadah siswa di musholla sekolah hari ini.',
      badgeLabel: 'Siswa Berjamaah',
      color: 'indigo',
      icon: MoonStar,
      items: [
        {
          title: 'Sholat Dhuha Berjamaah',
          subtitle: `${ibadah.dhuha_hadir} siswa tercatat hadir mengikuti sholat dhuha`,
          tag: `${ibadah.dhuha_hadir} Siswa`,
          tagColor: 'teal',
        },
        {
          title: 'Sholat Dzuhur Berjamaah',
          subtitle: `${ibadah.dzuhur_hadir} siswa tercatat hadir mengikuti sholat dzuhur`,
          tag: `${ibadah.dzuhur_hadir} Siswa`,
          tagColor: 'indigo',
        },
      ],
      actionButton: { label: 'Buka Bina Ibadah', path: '/ibadah' },
    }),
  ],
];
