/*
 * Shows the share of lessons a student came to, a row of status filters with their counts, and the
 * matching entries in pages. The figures at the top and on the chips come from the stored counts,
 * while the list is built anew from the raw lessons and late arrivals on each render. The chosen
 * filter narrows that list and also picks the wording above it and in the empty state. A sync is
 * left to the caller; this component tracks whether it is running and how many have ended.
 */
import { CalendarX2, RotateCw } from 'lucide-react';
import { useState } from 'react';
import {
  ATTENDANCE_STATUSES,
  ATTENDANCE_TONES,
  type AttendanceStatus,
  readAttendance,
} from '@/core/lib/attendance';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { ToggleChip } from '@/ui/ToggleChip';
import { PagedList } from '../PagedList';
import type { RoomStudent } from '../queries';
import { formatDateIndo } from '../roomDates';
import { attendanceHistory, presenceOf } from './studentFigures';

interface PresensiTabProps {
  student: RoomStudent;
  /**
   * The result is not used, just the moment the promise settles; new data arrives through the
   * student prop.
   */
  onSync: () => Promise<unknown>;
}

/** Every lesson of the semester, to be narrowed down to the few that matter. */
export function PresensiTab({ student, onSync }: PresensiTabProps) {
  const { nis, counts, rawAbsen, rawTelat } = student;
  // Null stands for no filter. Pressing the active chip again, the chip Semua and the reset button
  // lead back to it.
  const [filter, setFilter] = useState<AttendanceStatus | null>(null);
  // Counts ended syncs for the list's `of` text: for student 12 without a filter it goes from "12
  // null 0" to "12 null 1", so it differs after a sync even if student and filter stayed.
  const [syncs, setSyncs] = useState(0);
  const [isSyncing, setSyncing] = useState(false);
  const { days, percent } = presenceOf(counts);
  // The history has already turned stored words into the known statuses where it could, so a plain
  // comparison is enough. An entry with an unrecognised word keeps that word and appears when no
  // filter is set.
  const shown = attendanceHistory(rawAbsen, rawTelat).filter(({ status }) => !filter || status === filter);
  // Undefined without a filter, which is how the empty state chooses between its two texts.
  const word = filter?.toUpperCase();
  const sync = () => {
    setSyncing(true);
    // Runs after success and failure alike, so the button does not stay busy when the sync is
    // rejected.
    void onSync().finally(() => {
      setSyncing(false);
      setSyncs(syncs + 1);
    });
  };
  return (
    <>
      <div className="flex items-center gap-4">
        <p className="text-center text-muted text-xs">
          <b className="block font-semibold text-2xl text-ink tabular-nums">{percent}</b>Hadir
        </p>
        <div className="min-w-0 flex-1 text-sm">
          <h3 className="text-base">Tingkat Kehadiran Kelas</h3>
          <p className="text-muted">Total {days} hari pembelajaran aktif tercatat di semester ini.</p>
        </div>
      </div>
      <ScrollStrip label="Saring presensi" current={filter} className="mt-3">
        <ToggleChip pressed={!filter} onChange={() => setFilter(null)}>
          Semua ({days})
        </ToggleChip>
        {ATTENDANCE_STATUSES.map(status => (
          <ToggleChip
            key={status}
            pressed={filter === status}
            onChange={pressed => setFilter(pressed ? status : null)}
          >
            {status}: {counts[status]}
          </ToggleChip>
        ))}
      </ScrollStrip>
      <div className="flex min-h-12 items-center justify-between gap-3 text-muted text-sm">
        {filter ? (
          <p>
            Menampilkan {shown.length} data dengan filter status: {word}{' '}
            <button type="button" onClick={() => setFilter(null)} className="font-medium text-accent-strong">
              Reset Filter
            </button>
          </p>
        ) : (
          <p>Total {shown.length} Catatan Presensi</p>
        )}
        <Button
          size="sm"
          icon={RotateCw}
          busy={isSyncing}
          title="Sinkronisasi server-side data presensi"
          onClick={sync}
          className="shrink-0"
        >
          {isSyncing ? 'Sinkron...' : 'Server Sync'}
        </Button>
      </div>
      {shown.length === 0 && (
        <EmptyState
          icon={CalendarX2}
          title="Tidak Ada Catatan Presensi"
          text={
            word
              ? `Tidak ada data dengan status "${word}" untuk siswa ini.`
              : 'Belum ada data presensi yang tercatat.'
          }
        />
      )}
      <PagedList items={shown} sizes={[10, 20, 50]} unit="catatan presensi" of={`${nis} ${filter} ${syncs}`}>
        {entries => (
          <ul className="divide-y divide-line text-sm">
            {entries.map(({ tanggal, status, note }, at) => {
              // The status may be a stored word that is not a known one. Reading it again tells
              // the two apart: a known status gets its own tone, another word the neutral one.
              const known = readAttendance(status);
              return (
                // biome-ignore lint/suspicious/noArrayIndexKey: two lessons of a day may be alike
                <li key={at} className="flex min-h-11 items-center gap-3 py-1.5">
                  <span className="min-w-0 flex-1">
                    {formatDateIndo(tanggal, true)}
                    <span className="block text-muted text-xs">{note}</span>
                  </span>
                  <Badge tone={known ? ATTENDANCE_TONES[known] : 'neutral'}>{status.toUpperCase()}</Badge>
                </li>
              );
            })}
          </ul>
        )}
      </PagedList>
    </>
  );
}
