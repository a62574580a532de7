/*
 * Lays out the monthly recap as a table with one row for each teacher, and as a card with the same
 * counters. The mode of the recap shapes both: 'dinamis' adds teaching days and measures
 * attendance against a target, while 'tetap' shows the days missed. One list of counters feeds the
 * columns and the counter grid, so their order and colours agree. Counters and TeachingDays are
 * exported for use outside the table.
 */
import type { ReactNode } from 'react';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Person } from '@/ui/Person';
import { type Column, Table } from '@/ui/Table';
import { TEXT_TONE } from '@/ui/tones';
import { attendancePercent, type MonthRecap, type TeacherRecap } from '../shared/recapRules';

/**
 * The keys are read straight from TeacherRecap, and the order here is the order on screen. A sixth
 * entry would also need a wider grid, since TeacherCard lays out five columns.
 */
const COUNTERS = [
  { key: 'hadirTepat', title: 'Tepat', tone: 'neutral' },
  { key: 'telat', title: 'Telat', tone: 'attention' },
  { key: 'sakit', title: 'Sakit', tone: 'care' },
  { key: 'izin', title: 'Izin', tone: 'care' },
  { key: 'alpha', title: 'Alpha', tone: 'trouble' },
] as const;

/** Zeros step back, so that lateness and absence catch the eye. */
function Count({ value, tone }: { value: number; tone: Tone }) {
  // A neutral count above 0 takes the plain ink colour and doesn't look in TEXT_TONE.
  return (
    <span
      className={cx(
        'tabular-nums',
        value === 0 ? 'text-edge' : cx('font-medium', tone === 'neutral' ? 'text-ink' : TEXT_TONE[tone]),
      )}
    >
      {value}
    </span>
  );
}

interface CountersProps {
  teacher: TeacherRecap;
  className?: string;
  /** A last column. */
  children?: ReactNode;
}

/** The five counters, always in the same places. */
export function Counters({ teacher, className, children }: CountersProps) {
  return (
    <dl className={cx('grid text-center', className)}>
      {COUNTERS.map(({ key, title, tone }) => (
        <div key={key} className="flex flex-col-reverse">
          <dt className="text-muted text-xs">{title}</dt>
          <dd className="text-base">
            <Count value={teacher[key]} tone={tone} />
          </dd>
        </div>
      ))}
      {children}
    </dl>
  );
}

/**
 * The limits belong to the better side: 80 is good, 79 and 50 call for attention, 49 is trouble.
 */
function percentTone(teacher: TeacherRecap): string {
  const percent = attendancePercent(teacher);
  // With no days due a percentage says nothing about the teacher, so it gets no judging colour.
  if (teacher.targetHari === 0) return 'text-muted';
  if (percent >= 80) return TEXT_TONE.good;
  return percent >= 50 ? TEXT_TONE.attention : TEXT_TONE.trouble;
}

/**
 * The day names serve as keys, so each may occur only once in the list.
 */
export const TeachingDays = ({ days, none }: { days: readonly string[]; none: string }) =>
  days.length > 0 ? (
    <span className="flex flex-wrap gap-1">
      {days.map(day => (
        <Badge key={day}>{day}</Badge>
      ))}
    </span>
  ) : (
    <span className="text-muted">{none}</span>
  );

/** Three letters a day, so that a week stays on one line. */
const shortDays = (days: readonly string[]) =>
  days.map(day => day.slice(0, 3)).join(' ') || 'Belum ada jadwal';

/**
 * Builds the columns anew for the mode: ten for 'dinamis', nine for 'tetap'. The second to last
 * place holds either the target or the days missed, never both.
 */
const columnsFor = (
  mode: MonthRecap['mode'],
  onOpen: (teacher: TeacherRecap) => void,
): Column<TeacherRecap>[] => [
  {
    key: 'nama',
    title: 'Guru',
    width: 275,
    sortBy: ({ nama }) => nama,
    cell: ({ nama, username, hasLogin }) => (
      <Person name={nama} note={hasLogin ? `@${username}` : 'Tanpa akun'} />
    ),
  },
  ...(mode === 'dinamis'
    ? [
        {
          key: 'hari',
          title: 'Hari Mengajar',
          // Senin and Rabu read "Sen Rab" here; without any days the joined text is empty and the
          // fallback shows.
          cell: ({ hariMengajar }: TeacherRecap) => (
            <span className="whitespace-nowrap text-muted text-xs">{shortDays(hariMengajar)}</span>
          ),
        },
      ]
    : []),
  ...COUNTERS.map(({ key, title, tone }) => ({
    key,
    title,
    numeric: true,
    // Sorts by the number itself, not by the rendered cell.
    sortBy: (teacher: TeacherRecap) => teacher[key],
    cell: (teacher: TeacherRecap) => <Count value={teacher[key]} tone={tone} />,
  })),
  {
    key: 'hadir',
    title: 'Tot. Hadir',
    numeric: true,
    // In each mode one column is marked 'side' for phones: this one for 'tetap', the target for
    // 'dinamis'.
    sortBy: ({ totalHadir }) => totalHadir,
    phone: mode === 'tetap' ? 'side' : undefined,
    // The word after the number shows only on narrow screens.
    cell: ({ totalHadir }) => (
      <b className="font-semibold">
        {totalHadir}
        <span className="sm:hidden"> Hadir</span>
      </b>
    ),
  },
  mode === 'dinamis'
    ? {
        key: 'target',
        title: 'Target (Hadir / Wajib)',
        numeric: true,
        sortBy: attendancePercent,
        phone: 'side',
        // Wide screens get the days with the percentage below them, narrow ones just the
        // percentage. Sorting goes by the percentage, so 5 of 5 ranks above 10 of 20.
        cell: teacher => (
          <>
            <span className="block max-sm:hidden">
              {teacher.totalHadir} / {teacher.targetHari} Hari
            </span>
            <span className={cx('block font-semibold sm:font-normal sm:text-xs', percentTone(teacher))}>
              {attendancePercent(teacher)}% <span className="max-sm:hidden">Kehadiran</span>
              <span className="sm:hidden">Hadir</span>
            </span>
          </>
        ),
      }
    : {
        key: 'absen',
        title: 'Tdk Hadir',
        numeric: true,
        sortBy: ({ totalTidakHadir }) => totalTidakHadir,
        cell: ({ totalTidakHadir }) => <Count value={totalTidakHadir} tone="neutral" />,
      },
  {
    key: 'aksi',
    title: 'Aksi',
    cell: teacher => (
      <Button size="sm" onClick={() => onOpen(teacher)}>
        Detail
      </Button>
    ),
  },
];

/**
 * Writes the teaching days in full, unlike the table column. The line with days and target is
 * there only for 'dinamis'.
 */
function TeacherCard({ teacher, mode }: { teacher: TeacherRecap; mode: MonthRecap['mode'] }) {
  return (
    <>
      <Counters teacher={teacher} className="mt-2 grid-cols-5" />
      {mode === 'dinamis' && (
        <p className="mt-2 flex justify-between gap-3 text-muted text-xs">
          <span>{teacher.hariMengajar.join(', ') || 'Belum ada jadwal'}</span>
          <span className="shrink-0 tabular-nums">
            {teacher.totalHadir} / {teacher.targetHari} Hari Wajib
          </span>
        </p>
      )}
    </>
  );
}

interface RecapTableProps {
  recap: MonthRecap;
  onOpen: (teacher: TeacherRecap) => void;
}

/** One line a teacher. */
export function RecapTable({ recap: { mode, teachers }, onOpen }: RecapTableProps) {
  // Rows are told apart by username, since two teachers may share a name.
  return (
    <Table
      label="Rekap kehadiran guru"
      columns={columnsFor(mode, onOpen)}
      rows={teachers}
      rowKey={({ username }) => username}
      rowName={({ nama }) => nama}
      onRowClick={onOpen}
      card={teacher => <TeacherCard teacher={teacher} mode={mode} />}
    />
  );
}
