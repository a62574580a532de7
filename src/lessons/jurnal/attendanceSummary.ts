import type { AttendanceStatus } from '@/core/lib/attendance';
import type { AttendanceMark, JournalBody } from '../shared/journalBody';

/** The attendance of one lesson, ready to be shown. */
export interface AttendanceSummary {
  counts: { text: string; status: AttendanceStatus | null }[];
  missing: { title: string; status: AttendanceStatus | null; names: string[] }[];
}

/** In the order in which students who weren't there in time are named. */
const NAMED = ['Sakit', 'Izin', 'Alpha', 'Terlambat'] as const;

const properName = (name: string | null) =>
  (name ?? '').toLowerCase().replace(/(^|\s)\S/g, first => first.toUpperCase());

/** Counted from the lesson's stored marks. */
export function summaryOfMarks(marks: readonly AttendanceMark[]): AttendanceSummary {
  const named = (wanted: AttendanceStatus) =>
    marks.filter(({ status }) => status === wanted).map(({ nama }) => properName(nama));
  const missing = NAMED.map(status => ({ title: status, status, names: named(status) })).filter(
    ({ names }) => names.length > 0,
  );
  return {
    counts: [
      { text: `Hadir: ${named('Hadir').length}`, status: 'Hadir' },
      ...missing.map(({ status, names }) => ({ text: `${status}: ${names.length}`, status })),
    ],
    missing,
  };
}

const labelIn = (text: string) =>
  (['Terlambat', 'Alpha', 'Izin', 'Sakit', 'Hadir'] as const).find(status => text.includes(`${status}:`)) ??
  null;

/** A name may hold a full stop ("R. Ayu"): only one before a heading and its colon ends a group. */
const NEXT_GROUP = /\. (?=[^:,.]+:)/;

/** As the entry itself keeps it, for lessons whose marks can't be read. */
export function summaryOfBody({ kehadiran, absensiDetail }: JournalBody): AttendanceSummary {
  return {
    counts: kehadiran.split(',').map(piece => ({ text: piece.trim(), status: labelIn(piece) })),
    missing: absensiDetail
      .replace(/\.$/, '')
      .split(NEXT_GROUP)
      .filter(group => group.trim())
      .map(group => {
        const [title = '', ...names] = group.split(':');
        return {
          title: title.trim(),
          status: labelIn(group),
          names: names
            .join(':')
            .split(',')
            .map(name => properName(name.trim()))
            .filter(Boolean),
        };
      }),
  };
}
