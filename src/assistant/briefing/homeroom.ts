/*
 * Writes the daily report of one class, worded so that it can be passed on to parents. Two
 * questions are settled first: whether the class has students and whether its roll was taken.
 * Their answers become missing, which stands in for attendance figures wherever it is set. Late
 * students are handled apart from absent ones, since they did come to class, and conduct and
 * lessons are reported independently of the roll.
 */
import { ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import type { LensBriefing } from './briefing';
import type { MeasuresOf } from './measures';
import { calmOr, moodOf, shortList, told } from './wording';

/** One class, for its homeroom teacher and, in the end, its parents. */
export function homeroomBriefing(measures: MeasuresOf<'wali_kelas'>, kelas: string): LensBriefing {
  const { date, isRollTaken, rolls, present, sick, leave, absent, studentTotal, rate } = measures;
  // journals is renamed to sessions because the text presents this count as the day's lessons.
  const { absenceNotes, notes, journals: sessions } = measures;
  // Being late is also an entry in absenceNotes, but these students must not be listed as absent;
  // they get a sentence of their own.
  const late = absenceNotes.filter(({ status }) => status === 'Terlambat');
  // includes compares object identity, which works because late holds the very same note objects.
  // The status goes behind each name, since the list mixes several reasons.
  const list = shortList(
    absenceNotes.filter(note => !late.includes(note)),
    (name, { status }) => `${name} (${status})`,
  );
  // 2 sick, none on leave and 1 absent read "2 Sakit, 1 Alpa". With three zeros the result is the
  // empty string, which later lines take as nobody absent.
  const counts = told(
    sick > 0 && `${sick} Sakit`,
    leave > 0 && `${leave} Izin`,
    absent > 0 && `${absent} Alpa`,
  ).join(', ');
  // The text goes to parents: an empty roll is no full class.
  const hasStudents = studentTotal > 0;
  // An empty class has no roll to take, so it gets neither the reminder nor the concern in the
  // mood.
  const isRollDue = !isRollTaken && hasStudents;
  const unrecorded = hasStudents ? 'Presensi siswa belum diinput hari ini' : 'Belum ada siswa di kelas ini';
  // null means that the roll was taken. The sections rely on this with ??, which shows the figures
  // only then, so an empty string must not be used in its place.
  const missing = isRollTaken ? null : unrecorded;
  // Joins up to three sentences: the absences, the verdict on the roll, and the late arrivals. The
  // middle one is skipped when absences are known and the roll has no gap. With nobody absent and
  // one late student it gives "Seluruh siswa hadir." and then the name, as the fuller praise would
  // not fit. With absences and a gap, the reader learns of both.
  const state = told(
    counts !== '' && `Ketidakhadiran terdata (${counts}): ${list}.`,
    (!counts || rolls.gap !== null) &&
      ifRecorded(
        rolls,
        late.length > 0
          ? 'Seluruh siswa hadir.'
          : 'Luar biasa! Seluruh siswa hadir lengkap di kelas tanpa catatan sakit, izin, maupun alpa.',
        `${rolls.gap}.`,
      ),
    late.length > 0 && `Terlambat: ${shortList(late)}.`,
  ).join(' ');
  // Tests the roll itself, not the counts, because zeros for sick, leave and absent look the same
  // whether everybody came or nobody recorded anything.
  return {
    headline: isRollTaken
      ? `Kelas ${kelas}: ${present}/${studentTotal} Hadir (${sick} Sakit, ${leave} Izin, ${absent} Alpa)`
      : `Kelas ${kelas}: ${hasStudents ? 'Presensi Siswa Belum Diinput Hari Ini' : 'Belum Ada Siswa'}`,
    actionItems: told(
      isRollDue && `Segera input presensi harian kelas ${kelas}.`,
      sick + leave > 0 &&
        `Hubungi orang tua ${sick + leave} ananda yang sakit/izin untuk pendampingan materi.`,
      absent > 0 && `Konfirmasi segera kepada orang tua mengenai ${absent} siswa berstatus alpa.`,
      notes > 0 && `Tindak lanjuti ${notes} catatan tata tertib siswa di kelas ${kelas}.`,
      `Bagikan ringkasan harian kelas ${kelas} ke grup WhatsApp orang tua.`,
    ),
    statusMood: moodOf(isRollDue || absent > 0, rolls),
    sections: [
      [
        `📌 RAPOR HARIAN KELAS ${kelas}`,
        `Laporan presensi dan kegiatan belajar kelas ${kelas} pada hari ${date}${missing ? '' : ` mencatat ${present} dari total ${studentTotal} siswa hadir di kelas (${rate}% tingkat kehadiran)`}.`,
        `• Presensi Siswa: ${missing ?? `${present} Hadir, ${sick} Sakit, ${leave} Izin, ${absent} Alpa (${rate}% kehadiran)`}`,
        `• Siswa Tidak Hadir: ${missing ?? (counts ? list : ifRecorded(rolls, 'Seluruh siswa hadir lengkap di kelas tanpa catatan absen'))}`,
        `• Agenda KBM Kelas: ${sessions > 0 ? `${sessions} sesi mata pelajaran terjadwal aktif` : 'Belum ada jadwal KBM tercatat hari ini'}`,
        `• Ketertiban Siswa: ${notes > 0 ? `${notes} catatan tata tertib perlu tindak lanjut` : calmOr(rolls, 'Kondisi kelas tertib dan kondusif tanpa pelanggaran')}`,
      ],
      [
        '🔍 CATATAN KEHADIRAN & KEGIATAN KELAS',
        `• Status Presensi: ${missing ? `${missing}.` : state}`,
        `• Pembelajaran Kelas: ${sessions > 0 ? `Sebanyak ${sessions} sesi mata pelajaran terjadwal hari ini dengan materi pembelajaran yang terpantau aktif.` : NO_RECORDS}`,
        `• Ketertiban Siswa: ${notes > 0 ? `Terdapat ${notes} catatan tata tertib siswa di kelas ini yang memerlukan perhatian wali kelas.` : calmOr(rolls, 'Kondisi ketertiban kelas aman, tertib, dan kondusif tanpa pelanggaran.')}`,
      ],
      [
        '💡 TINDAK LANJUT WALI KELAS',
        `1. ${absent > 0 ? `Segera hubungi orang tua dari ${absent} ananda yang alpa untuk mengonfirmasi alasan ketidakhadiran.` : 'Jaga komunikasi terbuka dan harmonis dengan seluruh wali murid di grup kelas.'}`,
        '2. Bagikan rangkuman materi dan catatan belajar hari ini ke grup WhatsApp orang tua menggunakan tombol "Kirim ke HP Ortu".',
        `3. ${sick > 0 ? `Berikan dorongan semangat dan siapkan materi susulan bagi ${sick} siswa yang sedang sakit.` : 'Pantau perkembangan tugas dan catatan jurnal KBM siswa secara berkala.'}`,
      ],
    ],
    scorecardCards: [
      {
        label: 'Hadir di Kelas',
        value: isRollTaken ? present : '–',
        sub: isRollTaken ? `dari ${studentTotal} Siswa` : NO_RECORDS,
        color: 'emerald',
      },
      {
        label: 'Sakit & Izin',
        value: sick + leave,
        sub: 'Siswa',
        color: sick + leave > 0 ? 'amber' : 'teal',
      },
      {
        label: 'Alpa / Bolos',
        value: absent,
        sub: absent > 0 ? 'Konfirmasi Ortu' : ifRecorded(rolls, 'Nihil'),
        color: absent > 0 ? 'rose' : 'emerald',
      },
      { label: 'Mapel Hari Ini', value: sessions, sub: 'Sesi Belajar', color: 'blue' },
    ],
  };
}
