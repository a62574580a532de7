/*
 * Renders the attendance report of a class: one row per student with a count for each attendance
 * status, optionally narrowed to a span of dates. The date fields write to range, countedIn turns
 * range and the room's students into rows, and the same rows feed both the paged table and the
 * printouts. Cells read filteredCounts when a span is set and the semester counts otherwise.
 * Printing goes through printWhole and loads its code on demand, as does the matrix modal, which
 * gets the room's students without regard to the chosen dates.
 */
import { Grid3x3, Printer, X } from 'lucide-react';
import { lazy, Suspense, useMemo, useState } from 'react';
import { useNewest } from '@/core/backend/useNewest';
import { useBranding } from '@/core/branding/BrandingProvider';
import { ATTENDANCE_STATUSES, ATTENDANCE_TONES, attendanceLetter } from '@/core/lib/attendance';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { DateField } from '@/ui/DateField';
import { IconButton } from '@/ui/IconButton';
import { type Column, Table } from '@/ui/Table';
import { TEXT_TONE } from '@/ui/tones';
import { ALL_DAYS, type Counts, countDays, type DateRange } from '../classData';
import { PagedList } from '../PagedList';
import type { RoomStudent } from '../queries';
import { printWhole, type Room, studentColumn } from '../room';
import { formatDateIndo } from '../roomDates';

/**
 * React's lazy expects a module with a default export, while MatriksModal is a named one, so the
 * loaded module is reshaped here. The import runs when the modal is first rendered, which is why
 * it sits inside Suspense below.
 */
const MatriksModal = lazy(() =>
  import('@/lessons/shared/MatriksModal').then(module => ({ default: module.MatriksModal })),
);

/**
 * filteredCounts is present just while a date range is set. Its absence is the signal to use the
 * semester's counts, so it must stay undefined rather than be filled with zeros.
 */
type CountedStudent = RoomStudent & { filteredCounts?: Counts };

/** Two fields and a button in a phone's width: a tap anywhere opens the calendar there, and the date needs the room. */
const DAY_FIELD = 'sm:w-40 max-sm:flex-1 pointer-coarse:[&_input::-webkit-calendar-picker-indicator]:hidden';

/**
 * One bound is enough to start counting, so a start without an end still goes to countDays. With
 * neither bound the same array comes back untouched and no student is copied. With a range each
 * student is spread into a new object, so the room's own data is not changed.
 */
const countedIn = (students: CountedStudent[], range: DateRange): CountedStudent[] =>
  range.start || range.end
    ? students.map(student => ({ ...student, filteredCounts: countDays(student, range) }))
    : students;

/** On how many days each student came, in the semester or in a part of it, to look at and to sign. */
export function AttendancePanel({ room }: { room: Room }) {
  const branding = useBranding();
  const [range, setRange] = useState(ALL_DAYS);
  // The modal is mounted just while this is true, so closing it also discards whatever state it
  // held.
  const [isMatrixOpen, setMatrixOpen] = useState(false);
  // Counting walks over the whole class, so it is repeated when the students or the range change
  // and not when the modal opens or closes.
  const students = useMemo(() => countedIn(room.students, range), [room.students, range]);
  const newest = useNewest(students);
  // Takes a function that yields the students, not the list itself, so the rows are read when that
  // function is called. Without an argument it covers the class as now filtered. Callers wrap it
  // in an arrow function, because a bare onClick={print} would pass the click event in as some.
  const print = (some = newest) =>
    printWhole(room, async () => {
      const { handleCetakPresensi } = await import('@/lessons/shared/PrintUtils');
      // The day formatter is wrapped so that it gets one argument. formatDateIndo accepts a second
      // one, and a bare reference would hand it whatever else the caller passes.
      await handleCetakPresensi(room.teacher, some, range, day => formatDateIndo(day), branding);
    });
  // The columns and the legend under the table are both built from ATTENDANCE_STATUSES, so the
  // letters and their order agree in the two places.
  const counts: Column<CountedStudent>[] = ATTENDANCE_STATUSES.map(status => ({
    key: status,
    title: <abbr title={status}>{attendanceLetter(status)}</abbr>,
    numeric: true,
    // The counts taken from the student here shadow the array of columns being built outside.
    cell: ({ filteredCounts, counts }) => {
      const count = (filteredCounts ?? counts)[status];
      // A zero is shown as a dash without a tone. A count of 3 appears as 3 in the colour of its
      // status.
      return <span className={cx(count > 0 && TEXT_TONE[ATTENDANCE_TONES[status]])}>{count || '-'}</span>;
    },
  }));

  // Row numbers run on across pages because first is added to the index: with first at 10, the top
  // row of that page is 11.
  return (
    <Card
      flush
      title="Laporan Kehadiran Berkala"
      note="Rekapitulasi tanggal spesifik untuk ditandatangani Wali Kelas dan Kepala Sekolah"
    >
      <div className="flex flex-wrap items-center gap-2 px-4 pb-3 lg:px-5">
        <Button icon={Grid3x3} onClick={() => setMatrixOpen(true)} className="max-sm:flex-1">
          Matriks Mapel
        </Button>
        <Button
          icon={Printer}
          onClick={() => void print()}
          className="max-sm:flex-1 sm:order-last sm:ml-auto"
        >
          Cetak PDF
        </Button>
        <div className="flex items-center gap-1 max-sm:w-full">
          <DateField
            aria-label="Dari tanggal"
            placeholder="Dari"
            value={range.start}
            onChange={start => setRange({ ...range, start })}
            className={DAY_FIELD}
          />
          -
          <DateField
            aria-label="Sampai tanggal"
            placeholder="Sampai"
            value={range.end}
            onChange={end => setRange({ ...range, end })}
            className={DAY_FIELD}
          />
          <IconButton icon={X} label="Kosongkan tanggal" onClick={() => setRange(ALL_DAYS)} />
        </div>
      </div>
      <PagedList items={students} unit="siswa" of={`${range.start} ${range.end}`}>
        {(shown, first) => (
          <Table
            label="Laporan Kehadiran Berkala"
            rows={shown}
            rowKey={({ nis }) => nis}
            onRowClick={({ nis }) => room.openDossier(nis)}
            className="border-line border-t"
            columns={[
              studentColumn('NO', (_, index) => first + index + 1),
              ...counts,
              {
                key: 'validasi',
                title: 'VALIDASI / KETERANGAN',
                phone: 'hide',
                // Narrows the current rows to this student's nis at the time of the call, so the
                // sheet carries the same date range and counts as the table.
                cell: student => (
                  // The student's own sheet, to be signed.
                  <Button
                    size="sm"
                    icon={Printer}
                    onClick={() => void print(() => newest().filter(({ nis }) => nis === student.nis))}
                  >
                    Validasi
                  </Button>
                ),
              },
            ]}
          />
        )}
      </PagedList>
      <p className="flex flex-wrap gap-x-4 gap-y-1 border-line border-t px-4 py-3 text-muted text-xs lg:px-5">
        {ATTENDANCE_STATUSES.map(status => (
          <span key={status}>
            <b className={TEXT_TONE[ATTENDANCE_TONES[status]]}>{attendanceLetter(status)}</b> {status}
          </span>
        ))}
      </p>
      {isMatrixOpen && (
        <Suspense>
          <MatriksModal
            isOpen
            onClose={() => setMatrixOpen(false)}
            user={room.teacher}
            siswaList={room.students}
          />
        </Suspense>
      )}
    </Card>
  );
}
