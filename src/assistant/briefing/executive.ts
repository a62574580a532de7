/*
 * Condenses the whole school's day for the principal: teachers, students, lessons, conduct and
 * counselling in one briefing. The mood is settled before anything is worded, and the opening
 * sentence and the first instruction both follow it, so the text can't praise a day that the mood
 * marks as troubled. Student and teaching records are joined into one coverage, since a verdict on
 * the whole school needs both. Figures without records are replaced by words that say so.
 */
import { ifRecorded, NO_RECORDS, together } from '@/core/lib/coverage';
import type { LensBriefing } from './briefing';
import type { MeasuresOf } from './measures';
import {
  calmOr,
  emptyCard,
  INCOMPLETE,
  moodOf,
  noneEmpty,
  percentOf,
  presentCard,
  shareOf,
  toldOr,
  UNPLANNED,
} from './wording';

/** From how many on students without an excuse are the principal's business. */
const MANY_ABSENT = 5;

/** The principal's morning. */
export function executiveBriefing(measures: MeasuresOf<'kepala_sekolah'>): LensBriefing {
  // rate is printed only next to present and studentTotal, and only once a roll is taken, so a
  // percentage never appears for a day without one.
  const { date, present, studentTotal, rate, absent, empty, sessions, filled, notes, gateLate } = measures;
  // isUnplanned and missed are separate causes for concern: the first means there is no timetable,
  // the second that hours passed without a teacher's record. Each has its own action item.
  const { isUnplanned, isRollTaken, rolls, isTeachingKnown, missed } = measures;
  // atRisk is a list here, unlike the other measures on this line, so the text uses its length.
  const { teachersPresent, teacherTotal, teachersLate, violations, atRisk, activeCases } = measures;
  // The limit itself is still tolerated: 5 absent students give false, 6 give true. The result
  // drives both the mood and the action item, so the two can't disagree.
  const isMuchAbsent = absent > MANY_ABSENT;
  // Feeds the mood as well as the general action item. Passing rolls alone would let a day with
  // unrecorded lessons be judged by its attendance.
  const known = together(rolls, measures.teaching);
  // Adding empty and missed asks whether either is above zero. Any one of the three conditions is
  // enough, so a school with full classes but a single missed hour still reports a concern.
  const mood = moodOf(isUnplanned || empty + missed > 0 || isMuchAbsent, known);
  const students = isRollTaken ? `Siswa ${shareOf(measures)}` : 'Presensi Siswa Belum Masuk';
  // Reaches the headline only when a timetable exists; otherwise "Jadwal Belum Disusun" takes its
  // place. With known teaching and 3 empty hours it reads "3 Jam Kosong".
  const lessons = isTeachingKnown ? `${empty} Jam Kosong` : 'KBM Belum Tercatat';
  return {
    headline: `Presensi Guru ${teachersPresent}/${teacherTotal}, ${students} (${isUnplanned ? 'Jadwal Belum Disusun' : lessons})`,
    actionItems: toldOr(
      ifRecorded(known, 'Iklim sekolah dan pembelajaran hari ini berjalan tertib dan kondusif.', INCOMPLETE),
      isUnplanned && `${UNPLANNED}. Minta bagian kurikulum segera menyusunnya.`,
      empty > 0 && `Instruksikan Waka Kurikulum/Piket mengisi inval untuk ${empty} jam kelas kosong.`,
      missed > 0 && `Minta meja piket memeriksa ${missed} jam pelajaran yang lewat tanpa catatan guru.`,
      teachersLate > 0 && `Evaluasi kehadiran ${teachersLate} guru yang terlambat.`,
      isMuchAbsent && `Koordinasikan penertiban ${absent} siswa alpa bersama Waka Kesiswaan & BK.`,
    ),
    statusMood: mood,
    sections: [
      [
        '📌 RINGKASAN EKSEKUTIF MANAJERIAL',
        `Laporan manajerial operasional sekolah pada hari ${date}${mood === 'aman' ? ' mencatat seluruh aktivitas KBM dan kedisiplinan berjalan tertib' : ''}.`,
        `• Presensi Guru: ${teachersPresent} dari total ${teacherTotal} pendidik hadir bertugas (${percentOf(teachersPresent, teacherTotal)}%)${teachersLate > 0 ? `, ${teachersLate} guru terlambat` : ''}`,
        `• Presensi Siswa: ${isRollTaken ? `${present} dari ${studentTotal} siswa hadir di kelas (${rate}% kehadiran)` : NO_RECORDS}`,
        `• Operasional KBM: ${sessions} sesi KBM aktif (${filled} jurnal terisi, ${empty > 0 ? `${empty} jam butuh inval` : noneEmpty(measures).toLowerCase()})`,
        `• Iklim Kedisiplinan: ${notes > 0 ? `${gateLate} keterlambatan gerbang, ${notes} catatan tata tertib` : calmOr(rolls, 'Kondusif tanpa catatan pelanggaran tatib')}`,
      ],
      [
        '🔍 RADAR OPERASIONAL SEKOLAH',
        `• KBM & Keterisian Kelas: ${empty > 0 ? `Terdapat ${empty} jam pelajaran kosong yang membutuhkan penanganan inval oleh tim piket.` : `${noneEmpty(measures)}.`} Jurnal materi KBM terisi ${filled} sesi.`,
        `• Kedisiplinan Siswa: ${notes > 0 ? `Terdata ${gateLate} keterlambatan di gerbang dan ${violations} laporan catatan tata tertib.` : calmOr(rolls, 'Kedisiplinan siswa kondusif tanpa laporan keterlambatan maupun pelanggaran tatib.')}`,
        `• Layanan Konseling: ${atRisk.length > 0 || activeCases > 0 ? `Tim BK mendeteksi ${atRisk.length} siswa terindikasi butuh perhatian dan mendampingi ${activeCases} kasus konseling berjalan.` : calmOr(rolls, 'Situasi psikososial siswa kondusif tanpa eskalasi kasus darurat.')}`,
      ],
      [
        '💡 INSTRUKSI STRATEGIS KEPSEK',
        `1. ${empty > 0 ? `Instruksikan Waka Kurikulum dan tim piket memastikan alokasi guru inval pada ${empty} jam kosong tertangani cepat.` : isUnplanned ? 'Pastikan jadwal pelajaran semester ini segera disusun.' : mood === 'aman' ? 'Pertahankan kelancaran dan efektivitas jam pembelajaran di seluruh tingkatan kelas.' : 'Pastikan setiap kelas didampingi guru pada jam pelajarannya.'}`,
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
      presentCard('Siswa Hadir', measures, 'blue'),
      emptyCard(measures),
      { label: 'Catatan Tatib', value: notes, sub: 'Kasus Hari Ini', color: notes > 0 ? 'amber' : 'emerald' },
    ],
  };
}
