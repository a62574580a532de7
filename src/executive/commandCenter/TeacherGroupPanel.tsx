/*
 * Shows the teachers of one attendance group in a panel, numbered, with their times in and out.
 * The parent chooses the group and supplies all groups; a group of null closes the panel. Nothing
 * is copied into state here, so an open panel shows the new list whenever the parent passes newer
 * groups.
 */
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import type { AbsensiGuruGroups, GuruGroup } from '../shared/teacherRadar';
import { PeopleList } from './PeopleList';

const TITLES: Record<GuruGroup, string> = {
  hadir: 'Hadir',
  terlambat: 'Terlambat',
  pulang: 'Sudah Pulang',
  sakit: 'Sakit/Izin',
  belumAbsen: 'Belum Absen',
};

interface TeacherGroupPanelProps {
  /** Null while none is open. */
  group: GuruGroup | null;
  /**
   * Undefined is treated as an empty list.
   */
  groups: AbsensiGuruGroups | undefined;
  onClose: () => void;
}

/** The teachers behind one figure; follows the half-minute refresh. */
export function TeacherGroupPanel({ group, groups, onClose }: TeacherGroupPanelProps) {
  // Closing sets group to null while the title and the list still need a valid key, so the last
  // group is used. 'hadir' only fills in where there is none.
  const shown = useLast(group) ?? 'hadir';
  // A time of '-' in these records means no time, and its badge is left out.
  const teachers = groups?.[shown] ?? [];
  return (
    <Panel
      open={group !== null}
      onClose={onClose}
      title={`Detail Guru ${TITLES[shown]}`}
      closesByButton
      flush
    >
      {teachers.length > 0 ? (
        <PeopleList
          label={TITLES[shown]}
          people={teachers.map(({ username, nama, jam, jamPulang }, index) => ({
            key: username,
            lead: index + 1,
            name: nama,
            side: (
              <span className="flex gap-1">
                {jam !== '-' && <Badge>IN {jam}</Badge>}
                {jamPulang !== '-' && <Badge>OUT {jamPulang}</Badge>}
              </span>
            ),
          }))}
        />
      ) : (
        <EmptyState title="Data Kosong" />
      )}
    </Panel>
  );
}
