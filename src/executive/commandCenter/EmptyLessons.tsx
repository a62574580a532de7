/*
 * Shows the day's lessons without a journal entry, with a filter by class. The slots arrive ready
 * in kbmKosong; this code picks the class, sorts them by period and turns them into rows. Much of
 * it deals with an empty result, which can mean purged data, no timetable, a holiday, no period
 * begun yet or a complete journal, and each has its own message. The filter is local and stays
 * when the day changes under a mounted card.
 */
import { CircleCheck, Clock } from 'lucide-react';
import { useState } from 'react';
import { sortedClasses } from '@/core/lib/classNames';
import { parseDay } from '@/core/lib/dates';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { NoTimetable } from '@/timetable/shared/NoTimetable';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { ScrollBox } from '@/ui/ScrollBox';
import { PeopleList } from './PeopleList';
import type { CommandCenterData } from './queries';

/**
 * Serves as the "no filter" value for both the dropdown and MissedLessons, so no class may bear
 * this name.
 */
const ALL = 'Semua';

interface EmptyLessonsProps {
  day: string;
  isToday: boolean;
  data: CommandCenterData;
}

/** Lessons that have no entry in the journal although their teacher is not on leave. */
export function EmptyLessons({ day, isToday, data }: EmptyLessonsProps) {
  const { kbmKosong, jamKeAktif, isUnplanned, isDayPurged, libur } = data;
  const [kelas, setKelas] = useState(ALL);
  // The choices come from the missed lessons, not from a list of all classes, so a class with a
  // full journal is not offered. While the query has no data the list is empty. If 8B was picked
  // and the new day has only 7A, the choices become 8B, 7A.
  const classes = sortedClasses((kbmKosong.data ?? []).map(slot => slot.kelas));
  // A choice that the day lacks stays in sight.
  const choices = kelas === ALL || classes.includes(kelas) ? classes : [kelas, ...classes];
  // Counts the whole day whatever class is picked, so the badge can show 5 above a list of 2.
  const total = kbmKosong.data?.length ?? 0;

  // Nothing was looked at: that is no praise.
  const isIdle = isToday && jamKeAktif === 0;

  // The starting text suits a past day, and the first case that fits replaces it. A holiday comes
  // before the idle case and that before the praise, or a free day would be reported as a day of
  // filled journals. With jamKeAktif at 3 on a normal day, the text speaks of lessons up to period
  // 3.
  let clear = 'Data historis menunjukkan tidak ada jadwal yang terlewat untuk diisi.';
  if (libur.data) clear = `Hari libur: ${libur.data}.`;
  else if (isIdle) clear = 'Belum ada jam pelajaran aktif saat ini.';
  else if (isToday) clear = `Seluruh jadwal KBM hingga Jam ke-${jamKeAktif} telah diisi oleh para guru.`;

  // The id is what CommandCenter scrolls to from the morning figures, so the two must change
  // together. The empty view tests for purged data and a missing timetable first, because in those
  // cases the prepared text would claim something nobody could check.
  return (
    <Card
      id="jadwal-kosong"
      className="scroll-mt-14"
      title="Anomali KBM (Belum Mengisi Jurnal)"
      note={`Jadwal mengajar tanpa entri jurnal pada tanggal ${parseDay(day).toLocaleDateString('id-ID')}, juga yang presensinya sudah diisi`}
      flush
    >
      <div className="flex flex-wrap items-center gap-3 px-4 pb-3 lg:px-5">
        <CustomDropdown
          aria-label="Kelas"
          className="w-48 max-sm:flex-1 max-sm:basis-28"
          value={kelas}
          onChange={setKelas}
          options={[
            { value: ALL, label: 'Semua Kelas' },
            ...choices.map(name => ({ value: name, label: `Kelas ${name}` })),
          ]}
        />
        {total > 0 && <Badge tone="attention">Total: {total} Jadwal Kosong</Badge>}
      </div>
      <AsyncView
        query={kbmKosong}
        errorTitle="Jadwal dan jurnal belum bisa dimuat"
        empty={
          isDayPurged ? (
            <PeriodPurgedNotice />
          ) : isUnplanned ? (
            <NoTimetable />
          ) : isIdle || libur.data ? (
            <EmptyState icon={Clock} title={clear} />
          ) : (
            <EmptyState icon={CircleCheck} title="Seluruh KBM Terekam" text={clear} />
          )
        }
      >
        {slots => <MissedLessons slots={slots} kelas={kelas} />}
      </AsyncView>
    </Card>
  );
}

function MissedLessons({ slots, kelas }: { slots: readonly DaySlot[]; kelas: string }) {
  // Sort works in place, but on the new array that filter returns, so the query's own data keep
  // their order. Lessons in the same period stay in the order they came. An empty teacher name
  // falls through to the username and then to a dash.
  const people = slots
    .filter(slot => kelas === ALL || slot.kelas === kelas)
    .sort((a, b) => a.jam_ke - b.jam_ke)
    .map(slot => ({
      key: slot.id,
      lead: slot.jam_ke,
      name: slot.nama_guru || slot.username_guru || '-',
      // A long subject must not push the class out of sight.
      note: (
        <span className="flex flex-wrap">
          <span className="truncate">{slot.mapel || '-'}</span>
          <span className="shrink-0 whitespace-pre"> • Kelas {slot.kelas}</span>
        </span>
      ),
      side: <Badge tone="attention">Alpha KBM</Badge>,
    }));
  // Reached when the day has missed lessons but the picked class has none, as with a choice
  // carried over from another day.
  if (people.length === 0)
    return (
      <p className="px-4 py-6 text-muted text-sm lg:px-5">
        Peringatan KBM Kosong tidak ditemukan untuk Kelas {kelas}.
      </p>
    );
  return (
    <ScrollBox label="Jadwal kosong" className="max-h-96">
      <PeopleList label="Jadwal kosong" people={people} />
    </ScrollBox>
  );
}
