import type { LensBriefing } from './briefing';
import type { BriefingMeasures } from './measures';
import { moodOf, percentOf, toldOr, UNPLANNED } from './wording';

/** From how many on students without an excuse are the principal's business. */
const MANY_ABSENT = 5;

/** The principal's morning. */
export function executiveBriefing(measures: BriefingMeasures): LensBriefing {
  const { date, present, studentTotal, rate, absent, empty, sessions, filled, notes, gateLate } = measures;
  const { isUnplanned, teachersPresent, teacherTotal, teachersLate, violations, atRisk, activeCases } =
    measures;
  const isMuchAbsent = absent > MANY_ABSENT;
  return {
    headline: `Presensi Guru ${teachersPresent}/${teacherTotal}, Siswa ${rate}% Hadir (${isUnplanned ? 'Jadwal Belum Disusun' : `${empty} Jam Kosong`})`,
    actionItems: toldOr(
      'Iklim sekolah dan pembelajaran hari ini berjalan tertib dan kondusif.',
      isUnplanned && `${UNPLANNED}. Minta bagian kurikulum segera menyusunnya.`,
      empty > 0 && `Instruksikan Waka Kurikulum/Piket mengisi inval untuk ${empty} jam kelas kosong.`,
      teachersLate > 0 && `Evaluasi kehadiran ${teachersLate} guru yang terlambat.`,
      isMuchAbsent && `Koordinasikan penertiban ${absent} siswa alpa bersama Waka Kesiswaan & BK.`,
    ),
    statusMood: moodOf(isUnplanned || empty > 0 || isMuchAbsent),
    sections: [
      [
        '📌 RINGKASAN EKSEKUTIF MANAJERIAL',
        `Laporan manajerial operasional sekolah pada hari ${date} mencatat seluruh aktivitas KBM dan kedisiplinan berjalan tertib.`,
        `• Presensi Guru: ${teachersPresent} dari total ${teacherTotal} pendidik hadir bertugas (${percentOf(teachersPresent, teacherTotal)}%)${teachersLate > 0 ? `, ${teachersLate} guru terlambat` : ''}`,
        `• Presensi Siswa: ${present} dari ${studentTotal} siswa hadir di kelas (${rate}% kehadiran)`,
        `• Operasional KBM: ${sessions} sesi KBM aktif (${filled} jurnal terisi, ${empty > 0 ? `${empty} jam butuh inval` : isUnplanned ? 'jadwal belum disusun' : 'nihil jam kosong'})`,
        `• Iklim Kedisiplinan: ${notes > 0 ? `${gateLate} keterlambatan gerbang, ${notes} catatan tata tertib` : 'Kondusif tanpa catatan pelanggaran tatib'}`,
      ],
      [
        '🔍 RADAR OPERASIONAL SEKOLAH',
        `• KBM & Keterisian Kelas: ${empty > 0 ? `Terdapat ${empty} jam pelajaran kosong yang membutuhkan penanganan inval oleh tim piket.` : isUnplanned ? `${UNPLANNED}.` : 'Nihil jam kosong menurut catatan piket dan izin guru.'} Jurnal materi KBM terisi ${filled} sesi.`,
        `• Kedisiplinan Siswa: ${notes > 0 ? `Terdata ${gateLate} keterlambatan di gerbang dan ${violations} laporan catatan tata tertib.` : 'Kedisiplinan siswa kondusif tanpa laporan keterlambatan maupun pelanggaran tatib.'}`,
        `• Layanan Konseling: ${atRisk.length > 0 || activeCases > 0 ? `Tim BK mendeteksi ${atRisk.length} siswa terindikasi butuh perhatian dan mendampingi ${activeCases} kasus konseling berjalan.` : 'Situasi psikososial siswa kondusif tanpa eskalasi kasus darurat.'}`,
      ],
      [
        '💡 INSTRUKSI STRATEGIS KEPSEK',
        `1. ${empty > 0 ? `Instruksikan Waka Kurikulum dan tim piket memastikan alokasi guru inval pada ${empty} jam kosong tertangani cepat.` : isUnplanned ? 'Pastikan jadwal pelajaran semester ini segera disusun.' : 'Pertahankan kelancaran dan efektivitas jam pembelajaran di seluruh tingkatan kelas.'}`,
        '2. Berikan apresiasi dan dorongan kedisiplinan guru serta siswa guna memelihara budaya tertib sekolah.',
        '3. Perkuat sinergi antara Wali Kelas, Waka Kesiswaan, dan BK dalam pendampingan karakter dan motivasi belajar siswa.',
      ],
    ],
    scorecardCards: [
      {
        label: 'Guru Hadir',
        value: `${teachersPresent}/${teacherTotal}`,
        sub: `${teachersLate} Terlambat`,
        color: 'emerald',
      },
      { label: 'Siswa Hadir', value: `${rate}%`, sub: `${present}/${studentTotal} Siswa`, color: 'blue' },
      {
        label: 'Jam Kosong / Inval',
        value: isUnplanned ? '–' : empty,
        sub: empty > 0 ? 'Butuh Inval' : isUnplanned ? 'Jadwal belum ada' : 'Aman',
        color: empty > 0 ? 'rose' : 'teal',
      },
      { label: 'Catatan Tatib', value: notes, sub: 'Kasus Hari Ini', color: notes > 0 ? 'amber' : 'emerald' },
    ],
  };
}
