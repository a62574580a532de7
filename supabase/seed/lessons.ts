/*
 * Writes the attendance roll and the teaching journal for the lessons of one school day. Each
 * lesson draws its own saving time and may be skipped; the marks of its students then go both into
 * single roll rows and into the summary inside the journal, so the two agree. `recorded` on the
 * school day is changed along the way to keep one roll per class and subject.
 */
import { later, minutesOf, moment, slashed, weekNumber } from './clock.ts';
import type { Student } from './people.ts';
import { isAway, LEFT_TO_TRY, type StudentPresence } from './presence.ts';
import { random } from './random.ts';
import type { Rows } from './rows.ts';
import type { Lesson } from './school.ts';
import type { SchoolDay } from './schoolDay.ts';
import { activityOf, topicOf } from './syllabus.ts';

type Status = 'Hadir' | 'Terlambat' | 'Sakit' | 'Izin' | 'Alpha';

function statusIn(lesson: Lesson, { status, terlambat, pulang }: StudentPresence): Status {
  // Lateness shows only in the first lesson: arriving at 07:10 for a 07:00 start gives `Terlambat`
  // there, while later lessons fall through to the checks below.
  if (terlambat && minutesOf(terlambat) > minutesOf(lesson.jam_mulai) && lesson.jam_ke === 1)
    return 'Terlambat';
  // Compared as text, which works for times with leading zeros. Leaving exactly at the end of the
  // lesson isn't an absence.
  if (pulang && pulang < lesson.jam_selesai) return 'Izin';
  return status;
}

const NAMED: Status[] = ['Sakit', 'Izin', 'Alpha', 'Terlambat'];

function attendanceLines(marks: [Student, Status][]): string {
  const names = (status: Status) => marks.filter(([, mark]) => mark === status).map(([{ nama }]) => nama);
  const count = (status: Status) => names(status).length;
  const late = count('Terlambat') > 0 ? `, Terlambat: ${count('Terlambat')}` : '';
  // `count` serves as the filter, so a status with 0 students drops out, and with none left the
  // detail line is omitted.
  const groups = NAMED.filter(count).map(status => `${status}: ${names(status).join(', ')}.`);
  return [
    `[KEHADIRAN] Hadir: ${count('Hadir')}, Sakit: ${count('Sakit')}, Izin: ${count('Izin')}, Alpha: ${count('Alpha')}${late}`,
    ...(groups.length > 0 ? [`[ABSENSI_DETAIL] ${groups.join(' ')}`] : []),
  ].join('\n');
}

/** The roll and the journal of every lesson that was held, apart from those that somebody forgot. */
export function lessonRows(school: SchoolDay): Rows {
  const { day, id_sekolah, period } = school;
  const absensi = [];
  const jurnal_akademik = [];
  for (const lesson of school.lessons) {
    const { kelas, mapel, username_guru, nama_guru } = lesson;
    const next = random(id_sekolah, 'pelajaran', day, kelas, mapel);
    const saved = later(lesson.jam_mulai, next.int(4, 12));
    const forgotten = next.chance(school.isToday ? 0.15 : 0.05);
    const left = school.isToday && LEFT_TO_TRY.accounts.includes(username_guru);
    const away = isAway(school.staffPresence.get(username_guru));
    if (!school.has(saved) || forgotten || left || away) continue;
    // Marked only once a lesson has passed the checks above, so a skipped lesson doesn't block a
    // second one of the same subject.
    if (school.recorded.has(`${kelas}|${mapel}`)) continue;
    // A subject that comes twice on one day has one roll.
    school.recorded.add(`${kelas}|${mapel}`);
    const at = moment(day, saved, next.int(0, 59));
    const ms = Date.parse(at);
    const members = school.classes.get(kelas) ?? [];
    const marks = members.map((student): [Student, Status] => [
      student,
      statusIn(lesson, school.studentPresence.get(student.nis)!),
    ]);
    for (const [i, [{ nis, nama }, status]] of marks.entries()) {
      absensi.push({
        id: `ABS_${nis}_${ms}_${i}_${next.int(0, 9998)}`,
        id_sekolah,
        nis,
        nama,
        kelas,
        mapel,
        tanggal: slashed(day),
        jam: saved.replace(':', '.'),
        status,
        ...period,
        created_at: at,
        updated_at: at,
      });
    }
    const written = later(saved, next.int(2, 20));
    // The roll is already stored here, so a lesson can have a roll and no journal, but never a
    // journal without a roll.
    if (!school.has(written) || next.chance(0.08)) continue;
    const number = weekNumber(day);
    // The time in the id has no random seconds, so the running count is what separates two
    // journals written in the same minute.
    jurnal_akademik.push({
      id_sekolah,
      id_jurnal: `JRN_${Date.parse(moment(day, written))}${jurnal_akademik.length}`,
      tanggal: day,
      username_guru,
      nama_guru,
      mata_pelajaran: mapel,
      kelas,
      materi_kegiatan: `[TOPIK] ${topicOf(mapel, kelas, number)}\n[URAIAN] ${activityOf(next.int(0, 99))}\n${attendanceLines(marks)}`,
      ...period,
      created_at: moment(day, written, next.int(0, 59)),
    });
  }
  return { absensi, jurnal_akademik };
}
