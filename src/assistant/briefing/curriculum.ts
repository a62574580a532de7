/*
 * Builds the curriculum briefing from the day's lesson, journal and teacher figures. It keeps
 * apart three things that can look alike in the numbers: a day with no sessions, a timetable that
 * was never planned, and lessons nobody recorded. Problems are stated as counts, while good news
 * passes through the coverage of the records it rests on. Headline, action items and sections each
 * choose their wording from the same measures, so a new case has to be added in each of them.
 */
import { ifRecorded, together } from '@/core/lib/coverage';
import type { LensBriefing } from './briefing';
import type { MeasuresOf } from './measures';
import { emptyCard, INCOMPLETE, moodOf, noneEmpty, percentOf, toldOr, UNPLANNED } from './wording';

/**
 * Shared by two branches of the first recommendation: hours that passed without a teacher's
 * record, and the fallback handed to ifRecorded for the teaching records. Both therefore give the
 * same advice.
 */
const WATCH = 'Pantau jam pertama setiap kelas bersama tim piket.';

/** Lessons of the whole school: who teaches, what stays empty, what is written down. */
export function curriculumBriefing(measures: MeasuresOf<'waka_kurikulum'>): LensBriefing {
  // empty outranks the other findings in the first recommendation, followed by isUnplanned and
  // then missed. With 2 empty hours and 4 missed ones, that line speaks only of the 2, while the
  // action items mention both.
  const { date, empty, sessions, filled, teachersPresent, teacherTotal, teachersLate } = measures;
  // Each coverage backs its own praise: teaching for hours without a gap, journal for written
  // material, arrivals for punctuality. Swapping them would praise one thing on the evidence of
  // another. isTeachingKnown keeps the headline from printing a count of empty hours that nobody
  // recorded.
  const { isUnplanned, isTeachingKnown, missed, teaching, journal, arrivals } = measures;
  // With 12 sessions and 9 filled journals, 3 reminders are due. Zero has two meanings, all
  // journals filled or no sessions at all, so the journal line below tests for sessions === 0
  // before it praises. The count relies on filled being a part of sessions; a negative result
  // would pass as nothing to do.
  const unfilled = sessions - filled;
  return {
    headline:
      sessions > 0
        ? `KBM Hari Ini: ${sessions} Sesi Mengajar (${isTeachingKnown ? `${empty} Jam Kosong / Inval` : 'Jam Kosong Belum Tercatat'}, ${filled} Jurnal Materi Terisi)`
        : isUnplanned
          ? `${UNPLANNED}.`
          : 'KBM Hari Ini: Belum ada jurnal mengajar tercatat hari ini.',
    actionItems: toldOr(
      sessions > 0
        ? ifRecorded(
            together(teaching, journal),
            'Semua sesi KBM berlangsung optimal dan jurnal materi terisi lengkap.',
            INCOMPLETE,
          )
        : 'Belum ada jurnal mengajar yang dapat dinilai.',
      isUnplanned && `${UNPLANNED}. Susun di menu Jadwal Master agar guru tahu jam mengajarnya.`,
      empty > 0 &&
        `Koordinasikan guru pengganti (inval) untuk ${empty} jam kelas kosong bersama tim meja piket.`,
      missed > 0 && `Minta meja piket memeriksa ${missed} jam pelajaran yang lewat tanpa catatan guru.`,
      teachersLate > 0 &&
        `Pantau ketepatan waktu ${teachersLate} guru yang terlambat agar jam belajar tidak terpotong.`,
      unfilled > 0 &&
        `Ingatkan guru mapel untuk melengkapi materi & jurnal kegiatan di ${unfilled} sesi KBM.`,
    ),
    statusMood: moodOf(isUnplanned || empty + missed > 0, teaching),
    sections: [
      [
        '📌 EVALUASI KBM & AKADEMIK',
        `Evaluasi efektivitas pembelajaran pada hari ${date} memantau ${sessions} sesi KBM di seluruh tingkatan kelas.`,
        `• Kehadiran Pendidik: ${teachersPresent} dari total ${teacherTotal} guru bertugas hadir di sekolah${teachersLate > 0 ? ` (${teachersLate} guru terlambat)` : ''}`,
        `• Keterisian Jurnal KBM: ${filled} dari ${sessions} sesi tuntas terisi materi kegiatan (${percentOf(filled, sessions)}%)`,
        `• Jam Kelas Kosong: ${empty > 0 ? `${empty} jam pelajaran kosong memerlukan penugasan guru inval` : noneEmpty(measures)}`,
        `• Kesiapan Inval & Piket: ${empty > 0 ? 'Koordinasi meja piket mendesak untuk distribusi guru pengganti' : isUnplanned ? 'Menunggu jadwal pelajaran' : ifRecorded(teaching, 'Tidak ada jam yang menunggu guru pengganti')}`,
      ],
      [
        '🔍 DETAIL PENGAWASAN KBM',
        `• Guru Inval & Jam Kosong: ${empty > 0 ? `Terdeteksi ${empty} jam kelas kosong akibat guru berhalangan. Pastikan penugasan guru inval tuntas di meja piket agar jam belajar siswa tidak terbuang.` : `${noneEmpty(measures)}.`}`,
        `• Keterisian Jurnal KBM: ${unfilled > 0 ? `Terdapat ${unfilled} sesi mengajar yang belum dilengkapi jurnal kegiatan. Notifikasi pengingat siap dikirimkan ke guru pengampu.` : sessions === 0 ? 'Belum ada jurnal mengajar hari ini.' : isUnplanned ? `${UNPLANNED}.` : ifRecorded(journal, 'Luar biasa! Seluruh sesi KBM telah tuntas dilengkapi materi pembelajarannya.')}`,
        `• Ketepatan Waktu KBM: ${teachersLate > 0 ? `Tercatat ${teachersLate} guru datang terlambat; pengawasan jam masuk tatap muka jam pertama perlu diperketat.` : ifRecorded(arrivals, 'Disiplin waktu kehadiran guru berlangsung sangat tertib.')}`,
      ],
      [
        '💡 TINDAK LANJUT WAKA KURIKULUM',
        `1. ${empty > 0 ? `Pastikan distribusi guru inval untuk ${empty} jam kosong berjalan tertib di meja piket.` : isUnplanned ? 'Susun jadwal pelajaran semester ini.' : missed > 0 ? WATCH : ifRecorded(teaching, 'Pertahankan kelancaran distribusi jam tatap muka dan koordinasi aktif bersama tim piket.', WATCH)}`,
        '2. Ingatkan dewan guru untuk menyelesaikan pengisian jurnal materi dan presensi siswa sebelum jam operasional sekolah berakhir.',
        '3. Pantau keselarasan materi ajar terhadap capaian pembelajaran dan modul ajar semester berjalan.',
      ],
    ],
    scorecardCards: [
      { label: 'Sesi KBM Berjalan', value: sessions, sub: 'Sesi Hari Ini', color: 'emerald' },
      emptyCard(measures),
      {
        label: 'Guru Mengajar',
        value: `${teachersPresent}/${teacherTotal}`,
        sub: `${teachersLate} Terlambat`,
        color: 'blue',
      },
      { label: 'Jurnal Terisi', value: `${filled}/${sessions}`, sub: 'Materi KBM', color: 'indigo' },
    ],
  };
}
