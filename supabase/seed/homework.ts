/*
 * Gives out homework for some of a day's finished lessons and adds a sign-off by parent and
 * teacher for each student of the class. homeworkRows makes the task, then passes it to signOff,
 * which fills in only what can have happened by today. Both draw from generators keyed by the
 * lesson or by task and student, so one lesson's draws don't shift another's.
 */
import { addDays } from '../../src/core/lib/dates.ts';
import { later, moment, weekNumber } from './clock.ts';
import type { Student } from './people.ts';
import { random, uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { SchoolDay } from './schoolDay.ts';
import { topicOf } from './syllabus.ts';

const TITLES = ['Latihan', 'Rangkuman', 'Lembar kerja', 'Soal cerita'];
/**
 * Weights, not percentages: 8 shares of 11 are complete.
 */
const VERDICTS = [
  ['lengkap', 8],
  ['revisi', 2],
  ['tidak_mengerjakan', 1],
] as const;
const PARENTS = [
  'Sudah dikerjakan sendiri, Bu.',
  'Nomor 7 belum paham, mohon dibahas.',
  'Dikerjakan bersama kakaknya.',
  'Sudah saya periksa. Terima kasih, Pak.',
];

/**
 * What signOff needs of a task; the days are compared as ISO text.
 */
interface Task {
  id: string;
  id_sekolah: string;
  day: string;
  due: string;
  today: string;
}

function signOff({ id, id_sekolah, day, due, today }: Task, { nis }: Student) {
  const next = random('paraf', id, nis);
  // The due day itself isn't over yet: work due on 2026-11-10 can be checked from the 11th.
  const over = due < today;
  // Once the deadline has passed, more parents have signed.
  const signed = next.chance(over ? 0.88 : 0.55);
  // The teacher checks nothing before the deadline has passed, and even then some sheets stay
  // unchecked.
  const checked = over && next.chance(0.85);
  // Used only when the task is from an earlier day, as today's evening may still lie ahead.
  const evening = moment(day, later('18:10', next.int(0, 170)), next.int(0, 59));
  return {
    id: uuid('paraf', id, nis),
    id_sekolah,
    tugas_id: id,
    siswa_nis: nis,
    is_confirmed: signed && day < today,
    confirmed_at: signed && day < today ? evening : null,
    catatan_ortu: signed && day < today && next.chance(0.12) ? next.pick(PARENTS) : null,
    status_guru: checked ? next.weighed(VERDICTS) : 'belum_diperiksa',
    verified_at: checked ? moment(due, '08:00', next.int(0, 59)) : null,
    created_at: moment(day, '13:00'),
  };
}

export function homeworkRows({ day, today, id_sekolah, classes, lessons, staff, has }: SchoolDay): Rows {
  const tugas_pr = [];
  const tugas_konfirmasi_ortu = [];
  for (const { kelas, mapel, username_guru, nama_guru, jam_mulai, jam_selesai } of lessons) {
    const next = random(id_sekolah, 'pr', day, kelas, mapel);
    // About one lesson in fourteen sets homework, and only once it has ended.
    if (!next.chance(0.07) || !has(jam_selesai)) continue;
    const id = uuid(id_sekolah, 'pr', day, kelas, mapel);
    // A week later is the same weekday, so the deadline can be the start of that lesson.
    const due = addDays(day, 7);
    const page = next.int(20, 140);
    tugas_pr.push({
      id,
      id_sekolah,
      guru_id: staff.find(person => person.username === username_guru)?.auth_id ?? null,
      guru_nama: nama_guru,
      kelas_id: kelas,
      mapel,
      judul: `${next.pick(TITLES)}: ${topicOf(mapel, kelas, weekNumber(day))}`,
      instruksi_buku: `Buku paket halaman ${page}–${page + 2}, nomor 1–${next.int(5, 10)}. Kerjakan di buku latihan.`,
      deadline: moment(due, jam_mulai),
      created_at: moment(day, jam_selesai),
    });
    const task = { id, id_sekolah, day, due, today };
    // A class without students still gets its task, just no sign-offs.
    tugas_konfirmasi_ortu.push(...(classes.get(kelas) ?? []).map(student => signOff(task, student)));
  }
  return { tugas_pr, tugas_konfirmasi_ortu };
}
