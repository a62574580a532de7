import { useQuery } from '@tanstack/react-query';
import { FileSpreadsheet, Printer } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useBranding } from '@/core/branding/BrandingProvider';
import { dayKey, parseDay } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { DateField } from '@/ui/DateField';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Person } from '@/ui/Person';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Select } from '@/ui/Select';
import { type Column, Table } from '@/ui/Table';
import { TEXT_TONE } from '@/ui/tones';
import type { EntryKind } from './EntryTab';
import {
  ALL_CLASSES,
  ALL_KINDS,
  ALL_SESSIONS,
  buildPrayerRecap,
  CUSTOM_PERIOD,
  DAY_LETTERS,
  LETTER_NAMES,
  type PrayerRecapRow,
  RECAP_PERIODS,
  type RecapPeriod,
  recapRange,
} from './prayerRecap';
import { memorisationSummary, prayerDays, type StudentBody } from './queries';
import {
  exportMemorisationWorkbook,
  exportPrayerRecapWorkbook,
  printMemorisationReport,
  printPrayerRecap,
  type ReportFrame,
} from './reports';
import { MEMORISATION_KINDS, SESSIONS } from './shared/words';

const KINDS = [
  { value: 'presensi', label: 'Presensi' },
  { value: 'setoran', label: 'Setoran' },
] as const;

interface ReportTabProps {
  user: SessionUser;
  today: string;
  body: Loadable<StudentBody>;
}

/** What the days came to, on the screen and to take along. */
export function ReportTab({ user, today, body }: ReportTabProps) {
  const [kind, setKind] = useState<EntryKind>('presensi');
  const { poweredBy, appDescription } = useBranding();
  const frame = { user, footer: `${poweredBy} - ${appDescription}` };
  return (
    <>
      <SegmentedControl label="Jenis laporan" options={KINDS} value={kind} onChange={setKind} />
      <AsyncView query={body} errorTitle="Data siswa belum bisa dimuat">
        {school =>
          kind === 'presensi' ? (
            <PrayerReport frame={frame} today={today} school={school} />
          ) : (
            <MemorisationReport frame={frame} classes={school.classes} />
          )
        }
      </AsyncView>
    </>
  );
}

const NOTHING = <EmptyState title="Tidak ada data untuk rentang waktu ini" />;

function Outputs({ onExcel, onPdf }: { onExcel: () => void; onPdf: () => void }) {
  return (
    <>
      <Button size="sm" icon={FileSpreadsheet} onClick={onExcel}>
        Excel
      </Button>
      <Button size="sm" icon={Printer} onClick={onPdf}>
        PDF
      </Button>
    </>
  );
}

interface ClassFilterProps {
  classes: readonly string[];
  value: string;
  onChange: (kelas: string) => void;
}

function ClassFilter({ classes, value, onChange }: ClassFilterProps) {
  return (
    <Combobox
      aria-label="Kelas"
      placeholder="Kelas"
      options={[ALL_CLASSES, ...classes]}
      value={value}
      onChange={next => onChange(next ?? ALL_CLASSES)}
    />
  );
}

const shareTone = (persen: number) => {
  if (persen >= 80) return TEXT_TONE.good;
  return persen >= 60 ? TEXT_TONE.attention : TEXT_TONE.trouble;
};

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
    cell: ({ persen }) => <b className={`font-semibold ${shareTone(persen)}`}>{persen}%</b>,
  },
];

const SHOWN = 20;

interface PrayerReportProps {
  frame: ReportFrame;
  today: string;
  school: StudentBody;
}

function PrayerReport({ frame, today, school: { students, classes } }: PrayerReportProps) {
  const [kelas, setKelas] = useState(ALL_CLASSES);
  const [sesi, setSesi] = useState(ALL_SESSIONS);
  const [period, setPeriod] = useState<RecapPeriod>('Bulan Ini');
  const [custom, setCustom] = useState({ mulai: '', sampai: '' });
  const range = recapRange(period, today, custom);
  const filter = { kelas, sesi, ...range };
  const days = useQuery(prayerDays(frame.user.id_sekolah, filter));
  const recap = useMemo(
    () => days.data && buildPrayerRecap(days.data, students, kelas),
    [days.data, students, kelas],
  );
  const report = { ...frame, filter, period, students };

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
          <Select
            aria-label="Sesi"
            placeholder="Sesi"
            options={[ALL_SESSIONS, ...SESSIONS]}
            value={sesi}
            onChange={setSesi}
          />
          <Select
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
  );
}

const shortDay = new Intl.DateTimeFormat('id', { day: 'numeric', month: 'short' });

function MemorisationReport({ frame, classes }: { frame: ReportFrame; classes: readonly string[] }) {
  const [kelas, setKelas] = useState(ALL_CLASSES);
  const [jenis, setJenis] = useState(ALL_KINDS);
  const filter = { kelas, jenis };
  const summary = useQuery(memorisationSummary(frame.user.id_sekolah, filter));
  const { total, lancar } = summary.data ?? {};
  const report = { ...frame, filter };
  return (
    <>
      <Card
        title="Data Setoran"
        actions={
          <Outputs
            onExcel={() => exportMemorisationWorkbook(report)}
            onPdf={() => printMemorisationReport(report)}
          />
        }
      >
        <div className="grid gap-3 sm:grid-cols-2">
          <ClassFilter classes={classes} value={kelas} onChange={setKelas} />
          <Select
            aria-label="Jenis"
            placeholder="Jenis"
            options={[ALL_KINDS, ...MEMORISATION_KINDS]}
            value={jenis}
            onChange={setJenis}
          />
        </div>
      </Card>
      <Figures
        label="Ringkasan setoran"
        loading={summary.isLoading}
        figures={[
          { key: 'total', label: 'Total Setoran', value: total ?? '-' },
          { key: 'lancar', label: 'Lancar', value: lancar ?? '-' },
          {
            key: 'ulang',
            label: 'Perlu Diulang',
            value: total !== undefined && lancar !== undefined ? total - lancar : '-',
          },
        ]}
      />
      <Card flush title="Preview Data Terakhir">
        <AsyncView
          query={{ ...summary, data: summary.data?.newest }}
          errorTitle="Setoran belum bisa dimuat"
          empty={NOTHING}
        >
          {rows => (
            <ul className="divide-y divide-line border-line border-t">
              {rows.map(row => (
                <li key={row.id}>
                  <Person
                    name={row.nama_siswa ?? '-'}
                    note={`${dayKey(row.tanggal) ? shortDay.format(parseDay(row.tanggal)) : row.tanggal} · ${row.kelas} · ${row.surah}`}
                    side={<Badge tone={row.nilai === 'Lancar' ? 'accent' : 'attention'}>{row.nilai}</Badge>}
                    className="px-4 py-2.5 lg:px-5"
                  />
                </li>
              ))}
            </ul>
          )}
        </AsyncView>
      </Card>
    </>
  );
}
