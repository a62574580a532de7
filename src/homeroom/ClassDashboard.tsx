/*
 * Lays out the homeroom teacher's view of the whole class: key figures on top, then the relay
 * radar and the parents' permits, then the ranking and the other panels. Figures come from stats,
 * which belongs to the chosen semester, while the panels read room, which may still be that of the
 * one before. Until the two agree, the lower panels stay mounted but hidden. For a purged semester
 * a notice and the ranking remain of them.
 */
import { Activity, memo } from 'react';
import { NO_RECORDS } from '@/core/lib/coverage';
import type { SessionUser } from '@/core/session/sessionRecord';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { Card } from '@/ui/Card';
import { Figures } from '@/ui/Figures';
import type { HomeroomClassStats } from './classData';
import { EstafetRadar } from './estafet/EstafetRadar';
import { PermitPanel } from './izin/PermitPanel';
import { AttendancePanel } from './panels/AttendancePanel';
import { CharacterPanel } from './panels/CharacterPanel';
import { DisciplinePanel } from './panels/DisciplinePanel';
import { RankingPanel } from './panels/RankingPanel';
import { WarningPanel } from './panels/WarningPanel';
import type { Room } from './room';

/**
 * The memo below helps only while these props keep their identity, so the parent must pass a
 * stable room and a stable onUpdated.
 */
interface ClassDashboardProps {
  teacher: SessionUser;
  kelas: string;
  /** Missing until the class has been read for the first time. */
  room?: Room;
  /** False while the room is still that of another semester. */
  isReady: boolean;
  /**
   * Missing while the chosen semester has not been read; the figures then show dashes.
   */
  stats?: HomeroomClassStats;
  isLoading: boolean;
  /**
   * Handed to the radar, which calls for fresh class data with it.
   */
  onUpdated: () => void;
}

/** The whole class; drawn anew only with new data, not with each student that is leafed to in the profile. */
export const ClassDashboard = memo(function ClassDashboard({
  teacher,
  kelas,
  room,
  isReady,
  stats,
  isLoading,
  onUpdated,
}: ClassDashboardProps) {
  // The permits need no room and are drawn before the class has been read. The Activity keeps the
  // state of the panels inside, such as the page of a list, while they are hidden.
  return (
    <>
      <ClassFigures
        stats={stats}
        isSilent={!room || room.isPurged || room.records.gap === NO_RECORDS}
        isAbsenceUnread={room?.unread.includes('attendance')}
        isLoading={isLoading}
      />
      <div className="grid gap-4 lg:grid-cols-12 lg:gap-5">
        <div className="min-w-0 empty:hidden lg:col-span-5 lg:empty:block">
          {room && <EstafetRadar room={room} onUpdated={onUpdated} />}
        </div>
        {/* On phones what waits for an answer comes first. */}
        <div className="min-w-0 max-lg:order-first lg:col-span-7">
          <PermitPanel teacher={teacher} kelas={kelas} />
        </div>
      </div>
      {room && (
        <Activity mode={isReady ? 'visible' : 'hidden'}>
          <div id="tour-wali-leaderboard" className="grid items-start gap-4 lg:grid-cols-3 lg:gap-5">
            <div className="min-w-0 lg:col-span-2">
              <RankingPanel room={room} />
            </div>
            {room.isPurged ? (
              <Card>
                <PeriodPurgedNotice />
              </Card>
            ) : (
              <WarningPanel room={room} />
            )}
          </div>
          {!room.isPurged && (
            <>
              <div className="grid items-start gap-4 lg:grid-cols-2 lg:gap-5">
                <CharacterPanel room={room} />
                <DisciplinePanel room={room} />
              </div>
              <AttendancePanel room={room} />
            </>
          )}
        </Activity>
      )}
    </>
  );
});

interface ClassFiguresProps extends Pick<ClassDashboardProps, 'stats' | 'isLoading'> {
  /** Nothing is known that would call for attention, or for none. */
  isSilent: boolean;
  /**
   * Missing without a room, which counts as read: the dashes then come from the missing stats.
   */
  isAbsenceUnread?: boolean;
}

/**
 * A dash stands for what isn't known. An average of 82.46 reads 82.5, while one of 0 or none gives
 * a dash. Attention needs more than stats: with no warnings it reads "0 Siswa" if the records
 * allow that verdict, and a dash if isSilent says they don't.
 */
function ClassFigures({ stats, isSilent, isAbsenceUnread, isLoading }: ClassFiguresProps) {
  // Blanks the three absence totals together when attendance could not be read, so that a 0 isn't
  // taken for full attendance. The other figures stay.
  const absences = isAbsenceUnread ? undefined : stats;
  return (
    <div id="tour-wali-kpi">
      <Figures
        label="Ringkasan kelas"
        loading={isLoading}
        figures={[
          { key: 'siswa', label: 'ANAK WALI', value: stats?.totalSiswa ?? '-' },
          { key: 'nilai', label: 'RATA-RATA', value: stats?.rataKelas ? stats.rataKelas.toFixed(1) : '-' },
          {
            key: 'absen',
            label: 'S / I / A',
            value: (
              <>
                <span className="text-care">{absences?.totalSakit ?? '-'}</span> /{' '}
                <span className="text-info">{absences?.totalIzin ?? '-'}</span> /{' '}
                <span className="text-trouble">{absences?.totalAlpha ?? '-'}</span>
              </>
            ),
          },
          {
            key: 'perhatian',
            label: 'PERHATIAN',
            value: stats && !isSilent ? `${stats.warnings.length} Siswa` : '-',
            tone: stats?.warnings.length ? 'attention' : undefined,
          },
        ]}
      />
    </div>
  );
}
