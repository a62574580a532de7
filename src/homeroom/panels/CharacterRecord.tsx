/*
 * Shows one student's notes as a timeline in a panel. Whether the panel is open follows the
 * student passed in, while its title and entries follow the value from useLast, so the two must
 * not be merged into one.
 */
import { Panel } from '@/ui/Panel';
import { Timeline } from '@/ui/Timeline';
import { useLast } from '@/ui/useLast';
import { isPraise, isReproach } from '../classData';
import type { RoomStudent } from '../queries';
import { formatDateIndo } from '../roomDates';

interface StudentPanelProps {
  /** Null closes the panel. */
  student: RoomStudent | null;
  onClose: () => void;
}

/** The notes on one student in this semester. */
export function CharacterRecord({ student, onClose }: StudentPanelProps) {
  const shown = useLast(student);
  // Before any student has been chosen there is nothing to read, and the empty list leads to the
  // message instead of the timeline.
  const notes = shown?.rawCatatan ?? [];
  // Gaps in a note are filled one by one: created_at stands in for a missing tanggal, and fixed
  // words for a missing kind or reporter. Praise is tested before reproach, so a note matching
  // both would be shown as good, and one matching neither as info.
  return (
    <Panel open={student !== null} onClose={onClose} title={shown?.nama} note="Rekam Karakter">
      {notes.length === 0 ? (
        <p className="py-6 text-center text-muted text-sm">Belum ada data rekam karakter.</p>
      ) : (
        <Timeline
          label="Rekam Karakter"
          entries={notes.map((note, at) => ({
            key: at,
            time: formatDateIndo(note.tanggal || note.created_at, true),
            title: note.jenis || 'Catatan',
            detail: (
              <>
                {note.catatan || '-'}
                <span className="block text-xs">{note.pelapor || 'Guru'}</span>
              </>
            ),
            tone: isPraise(note) ? 'good' : isReproach(note) ? 'trouble' : 'info',
          }))}
        />
      )}
    </Panel>
  );
}
