/*
 * Draws a class's month as a matrix, with a row for each student, a column for each calendar day
 * and the totals per letter at the right. The month gives the days, and these with the students
 * and the pull give the rows. Rows and columns meet in showCell, which tells from a column's key
 * whether to show a letter or a total. The name column and the colours of the letters are shared
 * with the matrix of sessions.
 */
import { useMemo } from 'react';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { Matrix, type MatrixCell, type MatrixColumn } from '@/ui/Matrix';
import {
  type MatrixStudent,
  monthDays,
  monthLabel,
  type Pull,
  type StudentMonth,
  studentMonths,
} from './matriksData';

/** What a letter means; the usual stays quiet. */
export const LETTER_TONES: Record<string, MatrixCell['tone']> = {
  H: 'good',
  T: 'attention',
  I: 'info',
  S: 'care',
  A: 'trouble',
};

/**
 * Kept by hand beside LETTER_TONES: the same tone names recur in these classes, so a tone changed
 * there needs the same change here. L is not in that table, and its cells come out faint.
 */
const LEGEND = [
  ['Hadir', 'bg-good-soft text-good'],
  ['Telat', 'bg-attention-soft text-attention'],
  ['Izin', 'bg-info-soft text-info'],
  ['Sakit', 'bg-care-soft text-care'],
  ['Alpha', 'bg-trouble-soft text-trouble'],
  ['Libur (L)', 'bg-sunken text-muted'],
];

/**
 * Each letter is both the key of a column and a key of a row's `counts`, so the two must agree.
 * Days have numbers as keys and can't collide with them.
 */
const TOTALS = [
  ['H', 'Total Hadir'],
  ['T', 'Total Terlambat'],
  ['I', 'Total Izin'],
  ['S', 'Total Sakit'],
  ['A', 'Total Alpha'],
] as const;

/** "12. SITI AMINAH": the same first column in both views. */
export function numberedName<Row>(
  nameOf: (row: Row) => string | null,
  numberOf: (row: Row) => number,
): MatrixColumn<Row> {
  // The name and number are read through functions because a row is a StudentMonth in this view
  // and a plain student in the other.
  return {
    key: 'nama',
    title: 'NAMA SISWA',
    width: 180,
    phoneWidth: 130,
    held: 'left',
    // Without a name there is no tooltip, and the cell shows just the number and its dot.
    render: row => (
      <span title={nameOf(row) ?? undefined} className="line-clamp-2 text-xs">
        {numberOf(row)}. {nameOf(row)?.toUpperCase()}
      </span>
    ),
  };
}

/** A class's month, one letter a day. */
export function DailyView({
  students,
  month,
  pull,
}: {
  students: readonly MatrixStudent[];
  month: string;
  pull: Pull;
}) {
  // Rows and columns both depend on this array, so a new one at each render would rebuild them
  // both.
  const days = useMemo(() => monthDays(month), [month]);
  const rows = useMemo(() => studentMonths(students, days, pull), [students, days, pull]);
  const columns = useMemo((): MatrixColumn<StudentMonth>[] => {
    // Looked up by object identity: each row must hold the very student object from `students`, as
    // a copy would find no number.
    const numbers = new Map(students.map((student, index) => [student, index + 1]));
    return [
      numberedName(
        ({ student }) => student.nama,
        ({ student }) => numbers.get(student)!,
      ),
      ...days.map(({ day, dayName, isSunday }) => ({
        key: String(day),
        title: (
          <>
            {day}
            <span className="-mx-1 block whitespace-nowrap font-normal text-[10px]">{dayName}</span>
          </>
        ),
        width: 25,
        phoneWidth: 30,
        sunken: isSunday,
      })),
      ...TOTALS.map(([letter, title]) => ({
        key: letter,
        title: <abbr title={title}>{letter}</abbr>,
        width: 28,
        held: 'right' as const,
      })),
    ];
  }, [students, days]);

  function showCell(
    { letters, counts }: StudentMonth,
    { key }: MatrixColumn<StudentMonth>,
  ): MatrixCell | null {
    // The name column draws its own cell through `render`.
    if (key === 'nama') return null;
    // Tells totals from days: "H" is a key of `counts`, "12" is not.
    if (key in counts) {
      const count = counts[key as keyof typeof counts];
      return count > 0 ? { value: String(count), tone: 'strong' } : { value: '-', tone: 'faint' };
    }
    // Days count from 1 and letters from 0, so key "6" reads letters[5]. This needs one letter for
    // each day, in the order of `days`.
    const letter = letters[Number(key) - 1]!;
    return { value: letter, tone: LETTER_TONES[letter] ?? 'faint' };
  }

  return (
    <>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3">
        <h3 className="text-base">Presensi Harian: {monthLabel(month)}</h3>
        <Badge>{days.length} Hari Kalender</Badge>
        <p className="flex flex-wrap gap-1.5 text-xs">
          {LEGEND.map(([word, look]) => (
            <span key={word} className={cx('rounded-sm px-1.5 py-0.5 font-medium', look)}>
              {word}
            </span>
          ))}
        </p>
      </div>
      <Matrix
        label={`Presensi Harian ${monthLabel(month)}`}
        rows={rows}
        rowKey={({ student }) => student.nis ?? student.nama ?? ''}
        rowName={({ student }) => student.nama ?? ''}
        columns={columns}
        cell={showCell}
        className="max-h-[60dvh] overflow-hidden rounded-card border border-line"
      />
    </>
  );
}
