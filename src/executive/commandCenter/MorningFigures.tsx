/*
 * Turns the command center's data into three clickable figures and a panel listing the classes
 * that have no teacher. The queries arrive through the data prop; the only state kept here is
 * whether the panel is open. The middle figure has two forms: for today it counts classes without
 * a teacher in the running hour, for another day it counts the entries of kbmKosong. Clicks go out
 * through the three callbacks, except that today's middle figure can open the panel here.
 */
import { useState } from 'react';
import { sortedClasses } from '@/core/lib/classNames';
import { openLessons } from '@/duty-desk/shared/dutyDay';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { figureOf } from '@/ui/figureOf';
import { Panel } from '@/ui/Panel';
import { PeopleList } from './PeopleList';
import type { CommandCenterData } from './queries';

interface MorningFiguresProps {
  data: CommandCenterData;
  onMissing: () => void;
  onRequests: () => void;
  onEmptyLessons: () => void;
}

/** "X-1, X-2 +3" */
function shortList(names: readonly string[]): string {
  // Up to two names leave rest at zero or below, so no suffix is added; five names give a rest of
  // 3. An empty list gives an empty text, which the caller relies on to move to its next choice of
  // note.
  const rest = names.length - 2;
  return names.slice(0, 2).join(', ') + (rest > 0 ? ` +${rest}` : '');
}

/** What a principal wants to know at the gate: who isn't here, which classes have no teacher, what waits for me. */
export function MorningFigures({ data, onMissing, onRequests, onEmptyLessons }: MorningFiguresProps) {
  const { absensiGuruGroups, tanpaGuru, kbmKosong, menunggu, isToday, isUnplanned, libur } = data;
  const [isOpen, setOpen] = useState(false);
  const missing = absensiGuruGroups.data?.belumAbsen.length ?? 0;
  const away = absensiGuruGroups.data?.sakit.length ?? 0;
  const running = tanpaGuru.data;
  // Until tanpaGuru has data this is an empty list, which leaves the figure without the trouble
  // tone.
  const classes = sortedClasses((running?.classes ?? []).map(({ kelas }) => kelas));
  // The order of the tests decides which reason is named: a purged day comes before an unplanned
  // one, and that before a holiday. Once set, the text stands as the middle figure's note and its
  // value becomes a dash.
  let unknown: string | undefined;
  if (data.isDayPurged) unknown = 'Sudah diarsipkan';
  else if (isUnplanned) unknown = 'Tanpa jadwal';
  else if (libur.data) unknown = libur.data;

  // Today's note takes the first text that isn't empty: the reason above, the class names, what
  // openLessons reports, then the number of the hour.
  const lessons = isToday
    ? {
        label: 'Tanpa Guru',
        value: unknown ? '–' : figureOf(tanpaGuru, ({ isKnown }) => (isKnown ? classes.length : '–')),
        note: unknown || shortList(classes) || (running && (openLessons(running) ?? `Jam ke-${running.jam}`)),
        tone: classes.length > 0 ? ('trouble' as const) : undefined,
        onClick: isUnplanned ? onEmptyLessons : classes.length > 0 ? () => setOpen(true) : undefined,
      }
    : {
        label: 'Jadwal Kosong',
        value: unknown ? '–' : figureOf(kbmKosong, ({ length }) => length),
        note: unknown || 'Tanpa jurnal',
        onClick: onEmptyLessons,
      };

  return (
    <>
      <Figures
        label="Pagi ini"
        figures={[
          {
            key: 'guru',
            label: 'Belum Absen',
            value: figureOf(absensiGuruGroups, () => missing),
            note: away > 0 ? `+ ${away} Sakit/Izin` : 'Guru',
            tone: missing > 0 && !libur.data ? 'trouble' : undefined,
            onClick: missing > 0 ? onMissing : undefined,
          },
          { key: 'kelas', ...lessons },
          {
            key: 'izin',
            label: 'Menunggu',
            value: figureOf(menunggu, ({ length }) => length),
            note: 'Persetujuan',
            tone: menunggu.data?.length ? 'attention' : undefined,
            onClick: onRequests,
          },
        ]}
      />
      <Panel
        open={isOpen}
        onClose={() => setOpen(false)}
        title="Kelas Tanpa Guru"
        note={`Jam ke-${running?.jam}`}
        flush
      >
        {running?.classes.length ? (
          <PeopleList
            label="Kelas Tanpa Guru"
            people={running.classes.map(({ id, jam_ke, kelas, mapel, nama_guru, username_guru, reason }) => ({
              key: id,
              lead: jam_ke,
              name: `Kelas ${kelas}`,
              note: [nama_guru || username_guru, mapel].filter(Boolean).join(' · '),
              side: reason,
            }))}
          />
        ) : (
          <EmptyState title="Semua kelas ada gurunya" />
        )}
      </Panel>
    </>
  );
}
