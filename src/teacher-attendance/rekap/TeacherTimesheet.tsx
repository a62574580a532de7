/*
 * Shows one teacher's month in a panel: the counters, then a table of the recorded days. Whether
 * the panel is open depends on the teacher passed in, while its content is drawn from the value
 * that useLast returns, so the two are handled apart. In 'dinamis' mode a block with the teaching
 * days and the target comes first. Printing is left to the caller, who gets the teacher on show.
 */
import { Printer } from 'lucide-react';
import { parseDay } from '@/core/lib/dates';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { type Column, Table } from '@/ui/Table';
import { useLast } from '@/ui/useLast';
import {
  attendancePercent,
  type DayEntry,
  formatJamRekap,
  type RecapMode,
  type StatusClass,
  statusClass,
  type TeacherRecap,
} from '../shared/recapRules';
import { Counters, TeachingDays } from './RecapTable';

/**
 * Covers each StatusClass, so the type checker asks for a tone when a new class is added. Sakit
 * and izin share one tone and differ only by their text.
 */
const TONES: Record<StatusClass, Tone> = {
  hadirTepat: 'good',
  telat: 'attention',
  sakit: 'care',
  izin: 'care',
  alpha: 'trouble',
  none: 'neutral',
};

/**
 * Made once for the module, because building a formatter costs far more than using it.
 */
const dayText = new Intl.DateTimeFormat('id-ID', { weekday: 'short', day: 'numeric', month: 'short' });

const COLUMNS: Column<DayEntry>[] = [
  {
    key: 'tanggal',
    title: 'Tanggal',
    className: 'whitespace-nowrap',
    // The day is kept as text such as 2026-03-07 and goes through parseDay before it can be
    // formatted.
    cell: ({ tanggal }) => dayText.format(parseDay(tanggal)),
  },
  { key: 'masuk', title: 'Jam Masuk', numeric: true, cell: ({ jam_masuk }) => formatJamRekap(jam_masuk) },
  { key: 'pulang', title: 'Jam Pulang', numeric: true, cell: ({ jam_pulang }) => formatJamRekap(jam_pulang) },
  {
    key: 'status',
    title: 'Status',
    // The stored text is shown as it stands and only its class picks the colour. An empty status
    // shows a dash.
    cell: ({ status }) => <Badge tone={TONES[statusClass(status)]}>{status || '-'}</Badge>,
  },
];

interface TeacherTimesheetProps {
  /** Null while none is open. */
  teacher: TeacherRecap | null;
  /**
   * Decides the note below the title and whether the duty block appears; the counters and the
   * daily table are the same in both modes.
   */
  mode: RecapMode;
  /** Left out while there is no letterhead to print with. */
  onPrint?: (teacher: TeacherRecap) => void;
  onClose: () => void;
}

/** The month of one teacher, day by day. */
export function TeacherTimesheet({ teacher, mode, onPrint, onClose }: TeacherTimesheetProps) {
  // Everything inside the panel must read shown, not teacher, which is null as soon as none is
  // open. It can be empty as well, hence the checks in the note, the print button and the body.
  const shown = useLast(teacher);
  return (
    <Panel
      open={teacher !== null}
      onClose={onClose}
      title="Detail Timesheet Kehadiran"
      note={`${shown?.nama ?? ''} • ${mode === 'dinamis' ? 'Sesuai Jam Mengajar' : 'Jam Masuk Tetap'}`}
      size="lg"
      tools={
        <Button icon={Printer} disabled={!onPrint} onClick={() => shown && onPrint?.(shown)}>
          <span>
            <span className="max-sm:hidden">Cetak Slip </span>PDF
          </span>
        </Button>
      }
    >
      {shown && (
        <div className="space-y-4">
          {mode === 'dinamis' && <Duty teacher={shown} />}
          <Counters
            teacher={shown}
            className="grid-cols-[repeat(5,1fr)_auto] rounded-card border border-line py-2.5 pr-3"
          >
            <div className="flex flex-col-reverse">
              <dt className="text-muted text-xs">Tot. Hadir</dt>
              <dd className="font-semibold text-base tabular-nums">{shown.totalHadir}</dd>
            </div>
          </Counters>
          <section className="max-sm:-mx-4">
            <h3 className="mb-2 text-base max-sm:px-4">Catatan Riwayat Harian</h3>
            {shown.dailyData.length > 0 ? (
              <Table
                label="Catatan Riwayat Harian"
                columns={COLUMNS}
                rows={shown.dailyData}
                rowKey={({ tanggal }) => tanggal}
                phone="scroll"
              />
            ) : (
              <EmptyState title="Tidak ada rekaman harian" />
            )}
          </section>
        </div>
      )}
    </Panel>
  );
}

/**
 * Sets the days attended against the days due, for example "1 / 1 Hari (100%)". A teacher without
 * teaching days gets the text about the master schedule in place of badges.
 */
function Duty({ teacher }: { teacher: TeacherRecap }) {
  return (
    <div className="flex flex-wrap justify-between gap-x-8 gap-y-3 rounded-card bg-sunken px-4 py-3 text-sm">
      <div>
        <p className="mb-1 text-muted text-xs">Jadwal Mengajar Aktif</p>
        <TeachingDays days={teacher.hariMengajar} none="Belum terdaftar di jadwal master" />
      </div>
      <div>
        <p className="text-muted text-xs">Kewajiban Kehadiran</p>
        <p className="font-semibold tabular-nums">
          {teacher.totalHadir} / {teacher.targetHari} Hari ({attendancePercent(teacher)}%)
        </p>
      </div>
    </div>
  );
}
