/*
 * Shows the attendance recap of a school's teachers for a chosen month, with export to Excel,
 * print of the whole and a timesheet for a single teacher. Records, settings and letterhead are
 * loaded only while the panel is open. Month, mode and records go through buildRecap into one
 * recap, on which the table, the badge, the timesheet and the exports all rest. That recap exists
 * only once the records are there and the mode is known; until then the export buttons are
 * disabled.
 */
import { useQuery } from '@tanstack/react-query';
import { FileSpreadsheet, Printer } from 'lucide-react';
import { useMemo, useState } from 'react';
import { joined } from '@/core/backend/joined';
import type { RestsOn } from '@/core/backend/readAnew';
import { useNewest } from '@/core/backend/useNewest';
import { useBranding } from '@/core/branding/BrandingProvider';
import { exportWorkbook } from '@/core/documents/exportWorkbook';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { clockWithColon } from '@/core/lib/dates';
import { describeShared } from '@/core/lib/ownRows';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { MonthField } from '@/ui/MonthField';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import { RecapTable } from '../rekap/RecapTable';
import { recapPaper, slipPaper } from '../rekap/recapPapers';
import { attendanceHours, monthRecords } from '../rekap/recapQueries';
import { recapFileName, recapSheet } from '../rekap/recapWorkbook';
import { TeacherTimesheet } from '../rekap/TeacherTimesheet';
import { buildRecap, type MonthRecap, monthText, type RecapMode } from './recapRules';

interface RekapAbsensiGuruModalProps {
  isOpen: boolean;
  onClose: () => void;
  user: SessionUser;
}

/**
 * Both lists hold the same values; only the labels are shorter on a phone.
 */
const MODES = {
  wide: [
    { value: 'dinamis', label: 'Sesuai Jam Mengajar' },
    { value: 'tetap', label: 'Jam Masuk Tetap' },
  ],
  phone: [
    { value: 'dinamis', label: 'Jam Mengajar' },
    { value: 'tetap', label: 'Tetap' },
  ],
} as const;

const exportRekapExcel = (recap: MonthRecap, restsOn: RestsOn) =>
  exportWorkbook(
    { task: recapSheet(recap), name: recapFileName(recap.month), restsOn },
    { title: 'Error', text: 'Gagal membuat file Excel. ' },
  );

/**
 * Hides the browser's global print within this module. The positional flags are set here once, so
 * that recap and slip are printed alike.
 */
const print = (html: string, title: string, restsOn: RestsOn) =>
  hybridPrintHtml(html, title, false, true, { restsOn });

/** How the teachers of a school have attended in a month: all of them, and each day by day. */
export function RekapAbsensiGuruModal({ isOpen, onClose, user }: RekapAbsensiGuruModalProps) {
  const { id_sekolah } = user;
  const today = useToday();
  const isPhone = useIsPhone();
  const { primaryColor: colour } = useBranding();
  // Only the first value comes from today: '2026-11-06' gives '2026-11'. When the date moves on
  // while the panel stays mounted, the chosen month remains.
  const [month, setMonth] = useState(today.slice(0, 7));
  // Null until somebody picks a mode here. From then on the choice goes before the school's stored
  // mode; it isn't saved.
  const [chosenMode, setMode] = useState<RecapMode | null>(null);
  // The username and not the record, so that the open timesheet follows each new recap. If the
  // teacher isn't in it, after a change of month for instance, the lookup finds nothing and the
  // timesheet gets null.
  const [chosen, setChosen] = useState<string | null>(null);

  const stored = useQuery({ ...attendanceHours(id_sekolah), enabled: isOpen && !!id_sekolah });
  const letterhead = useLetterhead(id_sekolah, isOpen && !!id_sekolah);
  const records = useQuery({ ...monthRecords(id_sekolah, month), enabled: isOpen && !!id_sekolah });
  // The last 'tetap' only gives the control and the loading text something to show. No recap is
  // computed from it, because isModeKnown is still false then.
  const mode = chosenMode ?? stored.data?.mode ?? 'tetap';
  // A mode picked by hand is enough, so the recap can still be had when the settings fail to load.
  const isModeKnown = chosenMode !== null || stored.isSuccess;
  // Until closing time today is still open, and who hasn't come yet isn't absent. The clock is
  // compared as text, which needs leading zeros: '09:30' comes before '14:00', but '9:30'
  // wouldn't. Without stored settings loaded there is no open day, and today counts like the
  // others.
  const openDay = stored.data && clockWithColon() < stored.data.end ? today : undefined;
  // The screen behind is drawn again with every tick of its clock.
  const recap = useMemo(
    () => (records.data && isModeKnown ? buildRecap(records.data, month, mode, today, openDay) : undefined),
    [records.data, isModeKnown, month, mode, today, openDay],
  );
  // A function, not a recap. The Excel file and the printed recap hand it on as it is; a slip
  // wraps it to look up just the printed teacher, so it rests on that one record and not on the
  // whole school.
  const newest = useNewest(recap);
  const teacher = recap?.teachers.find(({ username }) => username === chosen);
  // Undefined until the letterhead is loaded. Printing waits for it, the Excel export doesn't.
  const stationery = letterhead.data && { kop: letterhead.data, colour };
  // Also true while there is no recap at all, which keeps both export buttons disabled during
  // loading.
  const isEmpty = !recap?.teachers.length;

  // AsyncView gets the state of the records query with the recap in place of its data. While the
  // mode is unknown it gets both queries joined instead, so that the settings count as well.
  // Without an id_sekolah the queries never run; data is then null, which isEmpty takes for an
  // empty month.
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title="Rekap Kehadiran Guru"
      note="Export laporan kedisiplinan & timesheet"
      size="xl"
      flush
    >
      <div className="flex flex-wrap items-end gap-3 px-4 pb-4 sm:px-6">
        <MonthField label="Periode" value={month} onChange={setMonth} className="w-44 max-sm:w-full" />
        <SegmentedControl
          label="Mode kehadiran"
          options={isPhone ? MODES.phone : MODES.wide}
          value={mode}
          onChange={setMode}
          wide={isPhone}
        />
        {recap && recap.hariEfektif > 0 && <WorkingDays recap={recap} />}
        <div className="flex gap-2 max-sm:w-full max-sm:*:flex-1 sm:ml-auto">
          <Button
            icon={FileSpreadsheet}
            disabled={isEmpty}
            onClick={() => recap && exportRekapExcel(recap, newest)}
          >
            Export Excel
          </Button>
          <Button
            icon={Printer}
            disabled={isEmpty || !stationery}
            onClick={() =>
              recap &&
              stationery &&
              print(
                recapPaper(recap, stationery, user.nama),
                `Rekap Kehadiran Guru ${monthText(month)}`,
                newest,
              )
            }
          >
            Export PDF
          </Button>
        </div>
      </div>
      {recap && recap.senama.length > 0 && (
        <Notice tone="attention" className="mx-4 mb-4 sm:mx-6">
          {describeShared(recap.senama)}
        </Notice>
      )}
      <AsyncView
        query={
          isModeKnown
            ? { ...records, data: id_sekolah ? recap : null }
            : joined([records, stored], (): MonthRecap | null => null)
        }
        errorTitle="Gagal memuat rekapitulasi data"
        loading={<Calculating mode={mode} />}
        isEmpty={data => !data?.teachers.length}
        empty={<EmptyState title="Tidak ada data" text="Belum ada catatan kehadiran di bulan ini." />}
      >
        {data => data && <RecapTable recap={data} onOpen={({ username }) => setChosen(username)} />}
      </AsyncView>
      {recap && (
        <TeacherTimesheet
          teacher={teacher ?? null}
          mode={mode}
          onPrint={
            stationery &&
            (printed =>
              void print(
                slipPaper(recap, printed, stationery),
                `Slip Kehadiran ${printed.nama} ${monthText(month)}`,
                () => newest()?.teachers.find(({ username }) => username === printed.username),
              ))
          }
          onClose={() => setChosen(null)}
        />
      )}
    </Panel>
  );
}

/**
 * Twenty working days in a five-day week with one holiday read 'Hari Kerja: 20 Hari (5 HK • 1
 * Libur)'. The holidays are counted by day, one entry of the map for each date, and left out when
 * there are none.
 */
function WorkingDays({ recap: { hariEfektif, hariKerja, liburLabelMap } }: { recap: MonthRecap }) {
  const week = hariKerja === 5 ? 'Senin–Jumat, Sabtu libur' : 'Senin–Sabtu';
  return (
    <span
      title={`Sistem otomatis mendeteksi ${hariKerja} hari kerja (${week}) dari Jadwal Master`}
      className="flex h-control items-center max-lg:hidden"
    >
      <Badge>
        Hari Kerja: {hariEfektif} Hari ({hariKerja} HK
        {liburLabelMap.size > 0 && ` • ${liburLabelMap.size} Libur`})
      </Badge>
    </span>
  );
}

/**
 * The mode may still be the provisional 'tetap' here, so the text can change once the settings
 * arrive.
 */
function Calculating({ mode }: { mode: RecapMode }) {
  return (
    <>
      <p className="px-4 text-sm sm:px-6">
        <b className="font-semibold">Mengkalkulasi rekam jejak...</b>{' '}
        <span className="text-muted">
          {mode === 'dinamis'
            ? 'Memetakan jadwal mengajar guru & riwayat harian'
            : 'Menghitung kehadiran hari kerja sekolah'}
        </span>
      </p>
      <SkeletonRows />
    </>
  );
}
