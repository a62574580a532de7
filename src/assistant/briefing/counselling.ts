/*
 * Turns one day's measures into the counsellors' briefing: headline, action items, mood, text
 * sections and scorecard cards. A few shared values are worked out first and reused in the
 * returned object, so that its parts speak of the same counts. Good news about attendance and
 * conduct is worded together with the rolls coverage, because a count of zero may also come from a
 * roll nobody took. Counselling cases do not hang on attendance and keep their place on holidays
 * too.
 */
import { ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import type { LensBriefing } from './briefing';
import type { MeasuresOf } from './measures';
import { calmOr, moodOf, shortList, toldOr } from './wording';

/** Students who need somebody to talk to. */
export function counsellingBriefing(measures: MeasuresOf<'guru_bk'>): LensBriefing {
  const { date, holiday, isRollTaken, rolls, absent, studentTotal, absenceNotes, lateStudents, violations } =
    measures;
  // One urgent case is enough to set the mood to 'kritis', before moodOf is asked, whatever the
  // rolls say. The headline and the scorecard print activeCases even when it is zero.
  const { activeCases, urgentCases } = measures;
  const atRisk = measures.atRisk.length;
  // Either kind of incident opens the conduct sentences, which then print both counts: 2 late
  // students and no violations read "2 terlambat gerbang, 0 pelanggaran tatib".
  const hasConduct = lateStudents > 0 || violations > 0;
  const praise = (text: string) => ifRecorded(rolls, text);
  // The notes also carry other statuses, so only 'Alpha' may pass; otherwise excused students
  // would be named as missing without a reason.
  const names = shortList(absenceNotes.filter(({ status }) => status === 'Alpha'));
  const urgent = urgentCases > 0 ? ` (${urgentCases} berurgensi tinggi)` : '';
  // Only the most pressing matter becomes the first recommendation. With 2 urgent cases and 5
  // absent students it speaks of the 2 cases; the 5 students get their turn only when urgentCases
  // is 0.
  const first =
    urgentCases > 0
      ? `Prioritaskan penanganan tatap muka untuk ${urgentCases} kasus berurgensi tinggi hari ini sebelum koordinasi ke pihak orang tua.`
      : absent > 0
        ? `Lakukan pemanggilan persuasif dan konseling individual untuk ${absent} siswa dengan anomali presensi alpa.`
        : 'Lanjutkan observasi preventif di kelas dan pendampingan suportif bagi siswa.';
  // Without a roll, a zero says nothing, so NO_RECORDS takes its place. Students already known to
  // be at risk are still counted: 3 at risk and no roll gives the 3.
  let about = `Layanan BK: ${isRollTaken || atRisk > 0 ? `${atRisk} Siswa Terindikasi Butuh Pendampingan` : NO_RECORDS}`;
  // Must come after the line above, since a holiday replaces the at-risk part, whatever it says.
  if (holiday) about = `Hari libur: ${holiday}`;
  return {
    // Open cases are there whatever day it is.
    headline: `${about}, ${activeCases} Kasus Konseling Aktif`,
    actionItems: toldOr(
      holiday
        ? 'Tidak ada kegiatan belajar mengajar yang perlu dipantau.'
        : `${praise('Kondisi psikososial siswa kondusif')}. Lanjutkan observasi preventif di kelas.`,
      urgentCases > 0 && `Prioritaskan penanganan ${urgentCases} kasus berurgensi tinggi/darurat hari ini.`,
      atRisk > 0 && `Lakukan pemanggilan persuasif untuk ${atRisk} siswa dengan anomali kehadiran/tatib.`,
      activeCases > 0 &&
        `Perbarui catatan konseling dan rencana tindak lanjut pada ${activeCases} sesi berjalan.`,
    ),
    statusMood: urgentCases > 0 ? 'kritis' : moodOf(atRisk > 0, rolls),
    sections: [
      [
        '📌 STATUS & INDIKATOR SISWA AT-RISK',
        `Layanan Bimbingan dan Konseling per hari ${date} memantau ${atRisk} siswa yang memerlukan perhatian khusus dari ${studentTotal} total siswa binaan.`,
        `• Siswa Terindikasi Alpa: ${absent > 0 ? `${absent} siswa tanpa keterangan` : praise('Nihil (seluruh siswa binaan hadir/berketerangan)')}`,
        `• Siswa Perlu Atensi: ${absent > 0 ? names : praise('Seluruh siswa hadir tertib di ruang kelas')}`,
        `• Keterlambatan & Tatib: ${hasConduct ? `${lateStudents} terlambat gerbang, ${violations} pelanggaran tatib` : calmOr(rolls, 'Nihil keterlambatan dan nihil pelanggaran tata tertib')}`,
        `• Kasus Konseling Aktif: ${activeCases > 0 ? `${activeCases} sesi berjalan${urgent}` : 'Nihil kasus konseling aktif ataupun situasi darurat'}`,
      ],
      [
        '🔍 TEMUAN & POLA KERENTANAN',
        `• Pola Ketidakhadiran: ${absent > 0 ? `Terdeteksi anomali absensi alpa pada ${absent} siswa. Diperlukan penelusuran latar belakang atau kendala belajar bersama wali kelas.` : praise('Kehadiran siswa tertib dan kondusif; tidak ada indikasi siswa membolos massal.')}`,
        `• Kedisiplinan & Sikap: ${hasConduct ? `Dihimpun ${lateStudents} keterlambatan dan ${violations} laporan tatib yang memerlukan asesmen profil perilaku.` : calmOr(rolls, 'Nihil keterlambatan maupun pelanggaran disiplin; iklim sosial siswa positif.')}`,
        `• Pendampingan Konseling: ${activeCases > 0 ? `Mendampingi ${activeCases} sesi konseling aktif (${urgentCases} kasus berurgensi tinggi yang menjadi prioritas tatap muka).` : calmOr(rolls, 'Situasi psikososial siswa aman, tidak ada eskalasi kasus darurat baru.')}`,
      ],
      [
        '💡 REKOMENDASI TINDAK LANJUT BK',
        `1. ${first}`,
        '2. Lakukan koordinasi tertutup (case conference) bersama wali kelas terkait tanpa melanggar asas kerahasiaan siswa.',
        '3. Rancang rencana tindak lanjut berfokus pada penguatan karakter dan pemulihan motivasi belajar ananda.',
      ],
    ],
    scorecardCards: [
      {
        label: 'Siswa At-Risk',
        value: atRisk,
        sub: 'Indikasi Perhatian',
        color: atRisk > 0 ? 'amber' : 'emerald',
      },
      { label: 'Kasus BK Aktif', value: activeCases, sub: 'Kasus Berjalan', color: 'purple' },
      {
        label: 'Urgensi Tinggi',
        value: urgentCases,
        sub: 'Perlu Segera',
        color: urgentCases > 0 ? 'rose' : 'teal',
      },
      { label: 'Total Binaan', value: studentTotal, sub: 'Siswa Terdaftar', color: 'blue' },
    ],
  };
}
