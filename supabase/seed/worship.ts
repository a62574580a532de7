/*
 * Writes one school day's prayer attendance and Quran recitations for the Muslim students who are
 * present. Each student has a random stream keyed by number and day, so one student's entries do
 * not depend on another's. Times that the school day has not reached according to its own check
 * are left out, which lets the current day fill up gradually. Both books name the same member of
 * staff for the day.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import { later } from './clock.ts';
import type { Student } from './people.ts';
import { LEFT_TO_TRY } from './presence.ts';
import { random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { SchoolDay } from './schoolDay.ts';

/** The share that comes falls as the day goes on. */
const PRAYERS = [
  { sesi: 'Dhuha', from: '06:50', share: 0.9 },
  { sesi: 'Dhuhur', from: '12:05', share: 0.94 },
  { sesi: 'Ashar', from: '15:10', share: 0.7 },
];

/** The schools have kept this book for two weeks; what came before stands on paper. */
const KEPT_DAYS = 14;

const RECITED: [surah: string, verses: number][] = [
  ["An-Naba'", 40],
  ["Al-A'la", 19],
  ['Al-Gasiyah', 26],
  ['Ad-Duha', 11],
  ["Al-'Alaq", 19],
  ['Al-Mulk', 30],
];
const NOTES = ['', '', '', 'Perhatikan panjang pendek', 'Makhraj sudah baik', 'Ulangi dua ayat terakhir'];

const withPoint = (time: string) => time.replace(':', '.');

export function worshipRows(school: SchoolDay): Rows {
  const { id_sekolah, day, today, isToday, classes, staff, studentPresence } = school;
  // The day exactly 14 days back is still written; earlier ones give no rows at all.
  if (day < addDays(today, -KEPT_DAYS)) return {};
  const petugas = random(id_sekolah, 'ibadah', day).pick(staff)?.nama ?? 'Petugas';
  const person = ({ nis, nama, kelas }: Student) => ({
    id_sekolah,
    tanggal: day,
    nis,
    nama_siswa: nama,
    kelas,
  });

  const log_sholat = [];
  const setoran_hafalan = [];
  for (const [kelas, members] of classes) {
    if (isToday && LEFT_TO_TRY.classes.includes(kelas)) continue;
    // Taken off the share below, so a larger draw means fewer come: a value of 0.1 lowers Ashar
    // from 0.7 to 0.6.
    const zeal = random('rajin', id_sekolah, kelas).draw() * 0.2;
    for (const student of members) {
      const presence = studentPresence.get(student.nis)!;
      if (presence.status !== 'Hadir' || student.agama !== 'Islam') continue;
      const next = random('ibadah', student.nis, day);
      const isExcused = student.jk === 'P' && next.chance(0.12);
      for (const { sesi, from, share } of PRAYERS) {
        // All three draws happen before anything is skipped, so a prayer left out does not shift
        // the random values of the next.
        const jam = later(from, next.int(0, 15));
        const comes = next.chance(share - zeal);
        const isLate = next.chance(0.04);
        // Excused students are recorded even when they do not come.
        if (!school.has(jam) || presence.pulang || !(comes || isExcused)) continue;
        const came = isLate ? 'Terlambat' : 'Hadir';
        const status = isExcused ? 'Udzur' : came;
        log_sholat.push({ ...person(student), sesi, status, jam_scan: withPoint(jam), petugas });
      }
      const jam = later('09:30', next.int(0, 40));
      if (!next.chance(0.05) || !school.has(jam)) continue;
      const [surah, verses] = next.pick(RECITED);
      // Starting at least five verses before the end keeps the last verse inside the surah: of 11
      // verses, 6 is the latest start and 11 the latest end.
      const ayat_mulai = next.int(1, verses - 5);
      setoran_hafalan.push({
        ...person(student),
        id: uuid('setoran', student.nis, day),
        jenis_setoran: next.chance(0.7) ? 'Hafalan Baru' : "Muraja'ah",
        surah,
        ayat_mulai,
        ayat_akhir: ayat_mulai + next.int(2, 5),
        nilai: next.weighed([
          ['Lancar', 6],
          ['Kurang Lancar', 3],
          ['Tidak Lancar', 1],
        ]),
        catatan: next.pick(NOTES),
        penguji: petugas,
        jam_setor: withPoint(jam),
      });
    }
  }
  return { log_sholat, setoran_hafalan };
}
