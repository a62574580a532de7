/*
 * Makes one quiz for each teacher that appears in the lessons, with scanned results for part of
 * the class and one question-bank package. The first lesson of a teacher decides class and
 * subject. One generator per school and teacher supplies key, difficulty and answers in that
 * order, so an extra draw in between shifts what comes after it. The pupils' results point to the
 * exam by its id and share its time.
 */
import { sampleQuestions } from '../../backend/stand-ins/sample-questions.ts';
import type { Json } from '../../src/core/backend/database.types.ts';
import { addDays } from '../../src/core/lib/dates.ts';
import { mark } from './ability.ts';
import { moment } from './clock.ts';
import { random, uuid } from './random.ts';
import type { Row, Rows } from './rows.ts';
import type { School } from './school.ts';

const QUESTIONS = 20;
const LETTERS = ['A', 'B', 'C', 'D'];
const EVALUATION = 'Kuis / Latihan';

/**
 * An answer-sheet exam for each teacher, half corrected and not yet in the book of grades, and a package in the question
 * bank.
 */
export function examRows({ id_sekolah, lessons, classes, period, until }: School): Rows {
  const ljk_ujian: Row<'ljk_ujian'>[] = [];
  const ljk_hasil: Row<'ljk_hasil'>[] = [];
  const game_bank_soal: Row<'game_bank_soal'>[] = [];
  // A teacher who gives several lessons is handled at the first one only.
  const seen = new Set<string>();
  for (const { username_guru, nama_guru, kelas, mapel } of lessons) {
    if (seen.has(username_guru)) continue;
    seen.add(username_guru);
    const next = random('ljk', id_sekolah, username_guru);
    const numbers = Array.from({ length: QUESTIONS }, (_, at) => at + 1);
    const key = Object.fromEntries(numbers.map(number => [number, next.pick(LETTERS)]));
    // Drawn once per question, so the whole class finds the same questions hard or easy.
    const ease = numbers.map(() => next.int(-30, 20));
    const at = moment(addDays(until, -2), '19:40', next.int(0, 59));
    const id = uuid('ljk', id_sekolah, username_guru);
    ljk_ujian.push({
      id,
      id_sekolah,
      judul: `Kuis ${mapel} - ${kelas}`,
      pembuat_username: username_guru,
      nama_guru,
      kelas,
      mapel,
      jenis_evaluasi: EVALUATION,
      ...period,
      jumlah_soal: QUESTIONS,
      opsi_jawaban: 4,
      kunci_jawaban: key,
      template_mode: 'tavinelo_qr',
      grid_config: { columns: 2, rowsPerCol: 10, optionCount: 4, targetClasses: [kelas] },
      created_at: at,
      updated_at: at,
    });
    for (const { nis, nama } of classes.get(kelas) ?? []) {
      // The second half of the pile still lies on the desk.
      if (next.chance(0.4)) continue;
      // The same evaluation name is stored with the exam above.
      const skill = mark(nis, mapel, EVALUATION);
      const answers: Record<string, string> = {};
      let [right, blank] = [0, 0];
      for (const number of numbers) {
        // With a skill of 70 and an ease of 20 the limit is 90: a draw of 85 is right, one of 90
        // isn't. From 100 upwards nobody misses the question.
        const isRight = next.int(0, 99) < skill + ease[number - 1]!;
        if (isRight) right++;
        else if (next.chance(0.15)) {
          // A blank question gets no entry in the answers at all.
          blank++;
          continue;
        }
        // The right letter is taken out before a wrong one is picked, so the counts agree with the
        // answers.
        answers[number] = isRight
          ? key[number]!
          : next.pick(LETTERS.filter(letter => letter !== key[number]));
      }
      // Right, wrong and blank add up to 20: 15 right and 2 blank leave 3 wrong and a score of 75.
      ljk_hasil.push({
        id: uuid('ljk', id, nis),
        id_sekolah,
        ujian_id: id,
        nis,
        nama_siswa: nama,
        kelas,
        jawaban_siswa: answers,
        jumlah_benar: right,
        jumlah_salah: QUESTIONS - right - blank,
        jumlah_kosong: blank,
        skor_akhir: Math.round((right / QUESTIONS) * 100),
        metode_scan: 'auto_camera',
        created_at: at,
        updated_at: at,
      });
    }
    game_bank_soal.push({
      id: uuid('bank-soal', id_sekolah, username_guru),
      id_sekolah,
      id_guru: username_guru,
      title: `[${mapel}] Kuis Pembuka`,
      game_type: 'MULTIPLE_CHOICE',
      content: sampleQuestions('opsi') as Json,
      created_at: at,
      updated_at: at,
    });
  }
  return { ljk_ujian, ljk_hasil, game_bank_soal };
}
