/*
 * Counts each student's attendance over a chosen class, session and period, and shows the totals
 * and a shortened table. The choices become a date range and a filter, the filter feeds the query,
 * and `buildPrayerRecap` turns its rows into the recap that both figures and table read. The Excel
 * and PDF outputs receive the filter and period, not the rows on screen, so the limit of the table
 * doesn't bind them. When the recap has no dates and the period has been purged, a notice takes
 * the place of figures and table.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { periodOfMonth } from '@/core/lib/period';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { Figures } from '@/ui/Figures';
import { type Column, Table } from '@/ui/Table';
import { TEXT_TONE } from '@/ui/tones';
import {
  ALL_CLASSES,
  ALL_SESSIONS,
  buildPrayerRecap,
  CUSTOM_PERIOD,
  DAY_LETTERS,
  LETTER_NAMES,
  type PrayerRecapRow,
  RECAP_PERIODS,
  type RecapPeriod,
  recapRange,
  semesterOf,
  shareText,
} from './prayerRecap';
import { prayerDays, type StudentBody } from './queries';
import { ClassFilter, NOTHING, Outputs } from './ReportParts';
import { exportPrayerRecapWorkbook, printPrayerRecap, type ReportFrame } from './reports';
import { SESSIONS } from './shared/words';

/**
 * Both limits belong to the better side: 80 is good, 79 and 60 are attention, 59 is trouble. Null
 * means there is no share to judge and is tested first; a real 0 is trouble, not muted.
 */
const shareTone = (persen: number | null) => {
  if (persen === null) return 'text-muted';
  if (persen >= 80) return TEXT_TONE.good;
  return persen >= 60 ? TEXT_TONE.attention : TEXT_TONE.trouble;
};

/**
 * Fixed for the module, as nothing in it depends on the component. The letter columns come from
 * `DAY_LETTERS`, so a letter added there gains a column, provided `LETTER_NAMES` and `counts` know
 * it too.
 */
const COLUMNS: Column<PrayerRecapRow>[] = [
  { key: 'no', title: 'No', cell: ({ no }) => no, phone: 'hide', width: 56 },
  {
    key: 'nama',
    title: 'Nama Siswa',
    phone: 'title',
    cell: ({ nama, nis }) => (
      <>
        <span className="block font-medium">{nama}</span>
        <span className="block text-muted text-xs tabular-nums">{nis}</span>
      </>
    ),
  },
  { key: 'kelas', title: 'Kelas', cell: ({ kelas }) => kelas },
  ...DAY_LETTERS.map(letter => ({
    key: letter,
    title: <abbr title={LETTER_NAMES[letter]}>{letter}</abbr>,
    numeric: true,
    cell: ({ counts }: PrayerRecapRow) => counts[letter],
  })),
  {
    key: 'persen',
    title: 'Kehadiran',
    numeric: true,
    phone: 'side',
    cell: ({ persen }) => <b className={`font-semibold ${shareTone(persen)}`}>{shareText(persen)}</b>,
  },
];

/**
 * Limits only what is drawn: with 20 students the table is complete, with 21 the line beneath it
 * appears. The figures and the badge count every row.
 */
const SHOWN = 20;

interface PrayerReportProps {
  frame: ReportFrame;
  today: string;
  school: StudentBody;
}

export function PrayerReport({ frame, today, school: { students, classes } }: PrayerReportProps) {
  const [kelas, setKelas] = useState(ALL_CLASSES);
  const [sesi, setSesi] = useState(ALL_SESSIONS);
  const [period, setPeriod] = useState<RecapPeriod>('Bulan Ini');
  // Kept while another period is selected, so returning to the custom one brings back the dates
  // entered before.
  const [custom, setCustom] = useState({ mulai: '', sampai: '' });
  // Worked out at each render from the period and `today`, which comes from the parent; there is
  // no second state that could fall out of step with the dropdown.
  const range = recapRange(period, today, custom);
  const semester = semesterOf(period, range);
  const filter = { kelas, sesi, ...range };
  const { id_sekolah } = frame.user;
  const days = useQuery(prayerDays(id_sekolah, filter, today));
  // Undefined until the days are loaded, which is what makes the figures show '-' and lets the
  // table's `AsyncView` see no data yet.
  const recap = useMemo(() => {
    if (!days.data) return;
    // An empty answer for all classes still lists the whole school with nothing counted. With one
    // class chosen the recap is built from the empty answer itself.
    if (days.data.length > 0 || kelas !== ALL_CLASSES) return buildPrayerRecap(days.data);
    // Spread into every student, so all of them share the one `harian` object; the recap must read
    // it and not write to it.
    const nothing = { harian: {}, dihitung: 0 };
    return buildPrayerRecap(
      students.map(({ nama, ...student }) => ({ ...student, nama_siswa: nama, ...nothing })),
    );
  }, [days.data, students, kelas]);
  // Asks about the semester if the period has one, otherwise about the month in which the range
  // begins. A range without a beginning, as before any custom date is entered, falls back to the
  // month of `today`.
  const isPurged = useIsPurged(id_sekolah, semester ?? periodOfMonth(range.mulai || today));
  const report = { ...frame, filter, period, today };

  // The notice needs a loaded recap: while loading, the length is undefined and not 0, so the
  // figures stay in place. The third figure adds the three letters other than H, so U 2, S 1 and A
  // 3 make 6.
  return (
    <>
      <Card
        title="Data Presensi"
        actions={
          <Outputs onExcel={() => exportPrayerRecapWorkbook(report)} onPdf={() => printPrayerRecap(report)} />
        }
      >
        <div className="grid gap-3 sm:grid-cols-3">
          <ClassFilter classes={classes} value={kelas} onChange={setKelas} />
          <CustomDropdown
            aria-label="Sesi"
            placeholder="Sesi"
            options={[ALL_SESSIONS, ...SESSIONS]}
            value={sesi}
            onChange={setSesi}
          />
          <CustomDropdown
            aria-label="Periode"
            placeholder="Periode"
            options={RECAP_PERIODS}
            value={period}
            onChange={setPeriod}
          />
          {period === CUSTOM_PERIOD && (
            <>
              <DateField
                label="Dari Tanggal"
                value={custom.mulai}
                onChange={mulai => setCustom({ ...custom, mulai })}
              />
              <DateField
                label="Sampai Tanggal"
                value={custom.sampai}
                onChange={sampai => setCustom({ ...custom, sampai })}
              />
            </>
          )}
        </div>
      </Card>
      {isPurged && recap?.dates.length === 0 ? (
        <Card>
          <PeriodPurgedNotice />
        </Card>
      ) : (
        <>
          <Figures
            label="Ringkasan presensi"
            loading={days.isLoading}
            figures={[
              { key: 'total', label: 'Total Siswa', value: recap?.rows.length ?? '-' },
              { key: 'hadir', label: 'Total Hadir (H)', value: recap?.totals.H ?? '-' },
              {
                key: 'absen',
                label: 'Mangkir / Udzur',
                value: recap ? recap.totals.U + recap.totals.S + recap.totals.A : '-',
              },
            ]}
          />
          <Card
            flush
            title="Rekap Kehadiran Siswa"
            actions={recap && recap.rows.length > 0 && <Badge>{recap.rows.length} Siswa</Badge>}
          >
            <AsyncView
              query={{ ...days, data: recap?.rows }}
              errorTitle="Rekap belum bisa dimuat"
              empty={NOTHING}
            >
              {rows => (
                <>
                  <Table
                    label="Rekap Kehadiran Siswa"
                    columns={COLUMNS}
                    rows={rows.slice(0, SHOWN)}
                    rowKey={({ no }) => no}
                    card={({ kelas: name, counts }) =>
                      `${name} · ${DAY_LETTERS.map(letter => `${letter} ${counts[letter]}`).join(' · ')}`
                    }
                  />
                  {rows.length > SHOWN && (
                    <p className="border-line border-t px-4 py-3 text-center text-muted text-sm">
                      Menampilkan {SHOWN} dari {rows.length} siswa. Unduh Excel/PDF untuk matriks tanggal per
                      tanggal.
                    </p>
                  )}
                </>
              )}
            </AsyncView>
          </Card>
        </>
      )}
    </>
  );
}
