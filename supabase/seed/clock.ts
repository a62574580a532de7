import { addDays, parseDay, type Weekday, weekdayName } from '../../src/core/lib/dates.ts';

export const weekdayOf = (day: string): Weekday => weekdayName(parseDay(day));

/** Days since 1970, so that weekly rhythms go on across months and years. */
const dayNumber = (day: string): number => Math.floor(Date.parse(`${day}T00:00:00Z`) / 86_400_000);

export const weekNumber = (day: string): number => Math.floor((dayNumber(day) + 3) / 7);

/** A moment of the school's day, with its zone. */
export const moment = (day: string, time: string, seconds = 0): string =>
  `${day}T${time}:${String(seconds).padStart(2, '0')}+07:00`;

export const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

const timeOf = (minutes: number): string =>
  `${String(Math.floor(minutes / 60)).padStart(2, '0')}:${String(minutes % 60).padStart(2, '0')}`;

export const later = (time: string, minutes: number): string => timeOf(minutesOf(time) + minutes);

/** DD/MM/YYYY, as the lesson screen stores a day. */
export const slashed = (day: string): string => day.split('-').reverse().join('/');

/** D/M/YYYY, as the grade screens store a day. */
export const slashedShort = (day: string): string => day.split('-').reverse().map(Number).join('/');

const jakartaTime = new Intl.DateTimeFormat('en-GB', {
  timeZone: 'Asia/Jakarta',
  hour: '2-digit',
  minute: '2-digit',
});

export const timeInJakarta = (): string => jakartaTime.format(new Date());

export interface Period {
  tahun_ajaran: string;
  semester: 'Ganjil' | 'Genap';
}

export function periodOf(day: string): Period {
  const [year = 0, month = 0] = day.split('-').map(Number);
  return month >= 7
    ? { tahun_ajaran: `${year}/${year + 1}`, semester: 'Ganjil' }
    : { tahun_ajaran: `${year - 1}/${year}`, semester: 'Genap' };
}

/** Both semesters of a school year. */
export const yearOf = (tahun_ajaran: string): Period[] => [
  { tahun_ajaran, semester: 'Ganjil' },
  { tahun_ajaran, semester: 'Genap' },
];

/** A semester as far as a school's records reach; both days belong to it. */
export interface Semester {
  period: Period;
  from: string;
  until: string;
}

const earlierOf = (...days: [string, string]): string => days.sort()[0]!;
const laterOf = (...days: [string, string]): string => days.sort()[1]!;

/**
 * The semesters of the last days, oldest first. The present one has always run for six weeks: whoever opens the
 * sample on the first day of a semester wants to see more than an empty book.
 */
export function semestersBefore(today: string, days: number): Semester[] {
  const earliest = addDays(today, -days);
  const found: Semester[] = [];
  let period = periodOf(today);
  let latestStart = addDays(today, -42);
  for (let until = today; until > earliest; ) {
    const year = Number(period.tahun_ajaran.slice(0, 4));
    const isFirst = period.semester === 'Ganjil';
    const from = earlierOf(isFirst ? `${year}-07-13` : `${year + 1}-01-05`, latestStart);
    found.unshift({ period, from: laterOf(from, earliest), until });
    until = earlierOf(isFirst ? `${year}-06-19` : `${year}-12-19`, addDays(from, -7));
    latestStart = until;
    period = isFirst
      ? { tahun_ajaran: `${year - 1}/${year}`, semester: 'Genap' }
      : { ...period, semester: 'Ganjil' };
  }
  return found;
}
