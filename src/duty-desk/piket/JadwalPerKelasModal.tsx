/*
 * Shows the day's lessons of one class as a timeline, with chips to narrow the classes to a level
 * and to pick one. The chosen level and class name are the only state; the class list, the active
 * class and its blocks are worked out again from the slots at each render.
 */
import { useState } from 'react';
import { getKelasLevel, levelsOfClasses, sortedClasses } from '@/core/lib/classNames';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { ChoiceChips } from '@/ui/ChoiceChips';
import { Panel } from '@/ui/Panel';
import { Timeline } from '@/ui/Timeline';
import { teacherOf } from '../shared/dutyDay';
import { classBlocks } from './classDay';

/**
 * Shares the chip row with the real levels and is compared with them, so it must differ from every
 * level name.
 */
const ALL = 'Semua';

/** What one class has today. */
export function JadwalPerKelasModal({ slots, onClose }: { slots: readonly DaySlot[]; onClose: () => void }) {
  const [level, setLevel] = useState(ALL);
  const [chosen, setChosen] = useState('');
  const all = sortedClasses(slots.map(({ kelas }) => kelas));
  const levels = levelsOfClasses(all);
  const classes = level === ALL ? all : all.filter(name => getKelasLevel(name) === level);
  // A choice that the level filter hides is passed over, not cleared: the first class of the level
  // stands in, and the choice comes back once its level is shown again.
  const kelas = classes.includes(chosen) ? chosen : (classes[0] ?? '');
  const blocks = classBlocks(slots, kelas);

  return (
    <Panel open onClose={onClose} title="Jadwal Per Kelas" note="Pemantauan Khusus Kelas">
      {levels.length > 1 && (
        <ChoiceChips
          label={`Jenjang / Tingkat · ${level === ALL ? 'Semua Jenjang' : `Tingkat ${level}`}`}
          options={[ALL, ...levels]}
          value={level}
          onChange={setLevel}
          className="mb-4"
        />
      )}
      <ChoiceChips
        label={`Rombel Kelas (${classes.length}) · Kelas Aktif: ${kelas || '-'}`}
        options={classes}
        value={kelas}
        onChange={setChosen}
      />
      {blocks.length === 0 ? (
        <p className="mt-5 text-muted text-sm">Tidak ada jadwal.</p>
      ) : (
        <Timeline
          label={`Jadwal ${kelas}`}
          className="mt-5"
          entries={blocks.map(block => ({
            key: block.id,
            time: `JAM ${block.jamLabel}`,
            title: block.mapel || 'Kosong',
            detail: teacherOf(block) || 'Guru tidak ditentukan',
          }))}
        />
      )}
    </Panel>
  );
}
