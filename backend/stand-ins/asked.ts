/*
 * Finds out which days an Indonesian question is about. inFull turns phone spellings into whole
 * words, which the patterns of spanOf are written for. spanOf refuses what it can't tell of, then
 * tries weekdays, counted days, weeks, months and single days; the first match wins. isOfOtherDays
 * compares the name of the span, so "hari ini" must stay the name of the default.
 */
import { addDays, MONTHS, parseDay, spokenDay, todayWib, WEEKDAYS } from '../../src/core/lib/dates.ts';

/** Words in full, with the ways in which they are written on a phone. */
const WRITTEN = new Map(
  Object.entries({
    yang: 'yg',
    tidak: 'ga gak gk ngga nggak enggak engga kagak tdk tak',
    belum: 'blm blum belom',
    sudah: 'sdh udh udah',
    hari: 'hr hri',
    kemarin: 'kmrn kmren kmarin kemaren kmaren',
    besok: 'bsk besuk',
    minggu: 'mgg mggu mnggu',
    bulan: 'bln',
    senin: 'snn',
    selasa: 'sls slsa',
    kamis: 'kms',
    jumat: "jum'at jmt",
    sabtu: 'sbt sbtu',
    masuk: 'msk',
    hadir: 'hdr',
    izin: 'ijin',
    bayar: 'byr',
    siapa: 'sapa siapa2',
    saja: 'aja',
    saya: 'sy',
    berapa: 'brp brapa',
    bagaimana: 'gmn gmna gimana',
    untuk: 'utk',
    kelas: 'kls',
    siswa: 'siswa2',
    murid: 'murid2',
    anak: 'anak2',
    guru: 'guru2',
    jadwal: 'jdwl jadual',
    pesan: 'psn',
    'rata-rata': 'rata2 rerata',
  }).flatMap(([word, ways]) => ways.split(' ').map(way => [way, word] as const)),
);

/** A question with its words in full. */
export const inFull = (text: string): string =>
  text.replace(/[\p{L}']+2?(?![\p{L}\d])/gu, word => WRITTEN.get(word.toLowerCase()) ?? word);

export interface Span {
  /** "minggu ini" */
  name: string;
  /**
   * Both ends count, as keys like 2027-01-13, and `until` is never later than today.
   */
  from: string;
  until: string;
}

/**
 * "Minggu" is Sunday as well as week, so it counts as a day only after "hari ".
 */
const WEEKDAY = /\b(?:senin|selasa|rabu|kamis|jumat|sabtu|(?<=hari )minggu)\b/i;
const WEEK = '(?:minggu|pekan)';
const PAST = '(?:yang )?(?:lalu|kemarin)';
const has = (text: string, pattern: string) => new RegExp(`\\b${pattern}\\b`, 'i').test(text);

/**
 * Alone, "lusa" is the day after tomorrow; beside "kemarin" it is two days ago, which the
 * lookarounds leave to a later check.
 */
const AHEAD = `besok|(?<!kemarin )lusa(?! kemarin)|(?:${WEEK}|bulan|semester|tahun|${WEEKDAYS.join('|')}) depan`;
const DATE = `(?:tanggal|tgl) \\d+|\\d{1,2} (?:${MONTHS.join('|')})`;

/** The days that a question is about: without a word of them, today; null for those that it can't tell of. */
export function spanOf(text: string, today = todayWib()): Span | null {
  // getDay starts at Sunday: Wednesday gives (3 + 6) % 7 = 2 days back to Monday, Sunday gives 6.
  const monday = addDays(today, -((parseDay(today).getDay() + 6) % 7));
  const day = (name: string, key: string) => (key > today ? null : { name, from: key, until: key });
  // This comes before the weekdays, or "senin depan" would be read as a Monday that has been.
  if (has(text, `(?:${AHEAD}|${DATE}|(?:semester|tahun) ${PAST})`)) return null;

  const named = WEEKDAY.exec(text)?.[0].toLowerCase();
  const weekday = WEEKDAYS.find(name => name.toLowerCase() === named);
  if (weekday) {
    const ofThisWeek = addDays(monday, (WEEKDAYS.indexOf(weekday) + 6) % 7);
    // Without its weekday, "hari minggu ini" no longer looks like "minggu ini", the week.
    const rest = text.replace(WEEKDAY, '');
    const isOver = ofThisWeek > today || (ofThisWeek === today && has(rest, PAST));
    // On Wednesday the 13th, "jumat" would be the 15th and moves back to the 8th; with "minggu
    // ini" it stays ahead, and `day` gives null.
    const isEarlier = has(rest, `${WEEK} ${PAST}`) || (isOver && !has(rest, `${WEEK} ini`));
    const key = isEarlier ? addDays(ofThisWeek, -7) : ofThisWeek;
    return day(`hari ${weekday}, ${spokenDay(key)}`, key);
  }
  const ago = /\b(\d{1,2}) hari (?:yang )?lalu/i.exec(text);
  if (ago) return day(ago[0], addDays(today, -Number(ago[1])));
  if (has(text, `${WEEK} ${PAST}`))
    return { name: 'minggu lalu', from: addDays(monday, -7), until: addDays(monday, -1) };
  if (has(text, `${WEEK} ini`)) return { name: 'minggu ini', from: monday, until: today };
  const first = `${today.slice(0, 7)}-01`;
  if (has(text, `bulan ${PAST}`)) {
    // The day before the first is the end of last month, whatever its length or year.
    const until = addDays(first, -1);
    return { name: 'bulan lalu', from: `${until.slice(0, 7)}-01`, until };
  }
  if (has(text, 'bulan ini')) return { name: 'bulan ini', from: first, until: today };
  // This must precede plain "kemarin", which would match as well.
  if (has(text, '(?:kemarin lusa|lusa kemarin)')) return day('kemarin lusa', addDays(today, -2));
  if (has(text, 'kemarin')) return day('kemarin', addDays(today, -1));
  return day('hari ini', today);
}

/** Whether it is about a day that isn't today. */
export const isOfOtherDays = (text: string): boolean => spanOf(text)?.name !== 'hari ini';
