/*
 * Shows how attendance of one session stands today, for the whole school and for each class, and
 * lets a class's missing students be sent by WhatsApp. Students, known absences and stored prayers
 * are joined into one query, from which `computeClassAttendance` derives all figures. `noted`
 * comes in from outside, already narrowed to the session. If absences or stored prayers couldn't
 * be had, the figures are still drawn, but with a warning and without sharing.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { MessageCircle, Trophy } from 'lucide-react';
import { useState } from 'react';
import { joined } from '@/core/backend/joined';
import { useIfThere } from '@/core/backend/useIfThere';
import { useNewest } from '@/core/backend/useNewest';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { absenteesMessage } from '@/core/lib/parentMessages';
import type { SessionUser } from '@/core/session/sessionRecord';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { AsyncView } from '@/ui/AsyncView';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import { Progress } from '@/ui/Progress';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { awayToday } from './away';
import { type ClassAttendanceStat, computeClassAttendance } from './classAttendance';
import { type PrayerSession, recorderName } from './prayers';
import type { StudentBody } from './queries';
import { SESSIONS } from './shared/words';

/**
 * Both limits are inclusive: 80 is good, 79 and 50 call for attention, 49 is trouble.
 */
const toneOf = (persen: number): Tone => {
  if (persen >= 80) return 'good';
  return persen >= 50 ? 'attention' : 'trouble';
};

interface StatisticsTabProps {
  user: SessionUser;
  session: PrayerSession;
  onSession: (session: PrayerSession) => void;
  body: UseQueryResult<StudentBody>;
  /** Today's prayers as the school has them. */
  prayers: UseQueryResult<unknown>;
  /** What is noted of this session, by student. */
  noted: ReadonlyMap<string, string | null> | undefined;
  today: string;
}

/** Today's prayer as it fills up, and who is still missing. */
export function StatisticsTab({ user, session, onSession, body, prayers, noted, today }: StatisticsTabProps) {
  // Absences and stored prayers may end up null without taking the screen down; the student list
  // in `body` is the part nothing can be drawn without.
  const away = useIfThere(useQuery(awayToday(user.id_sekolah, today)));
  const stored = useIfThere(prayers);
  // Holds the class name, not its figures: these objects are built anew with each computation, and
  // the name keeps the same card open. One value also means that opening a card closes the one
  // before.
  const [open, setOpen] = useState<string | null>(null);
  // The back handler is meant for the native shell with a card open, where going back closes the
  // card first.
  useCustomBack(() => setOpen(null), isNative() && open !== null);
  // In a noted class of 20 with 15 present and 2 excused, 75% attend and 3 are missing. Without
  // the absences, students excused only by them would count as missing too, which is why `isWhole`
  // turns false on a null. `known` serves just for that test, since the records themselves arrive
  // through `noted`. While `noted` is undefined, no class counts as noted and nobody as missing.
  const query = joined([body, away, stored], ({ students, classes }, absent, known) => ({
    classes,
    isWhole: absent !== null && known !== null,
    school: computeClassAttendance(classes, students, noted, absent ?? undefined),
  }));
  // Other classes come to pray at the same time.
  const newest = useNewest(query.data?.school.classes);
  // The message is written from the figures on the screen. The last argument is a function, so the
  // class can be looked up again by name in the newest figures when it is called; it gives
  // undefined if the class is no longer among them.
  const share = ({ kelas, missing }: ClassAttendanceStat) =>
    void sendWhatsApp(
      absenteesMessage({ kelas, sesi: session }, missing, recorderName(user)),
      null,
      () => newest()?.find(one => one.kelas === kelas)?.missing,
    );
  return (
    <>
      <SegmentedControl label="Sesi" options={SESSIONS} value={session} onChange={onSession} />
      <AsyncView
        query={query}
        errorTitle="Kehadiran hari ini belum bisa dimuat"
        isEmpty={({ classes }) => classes.length === 0}
        empty={
          <Card>
            <EmptyState title="Belum ada siswa" text="Kelas muncul di sini setelah data siswa diisi." />
          </Card>
        }
        loading={<p className="py-10 text-center text-muted text-sm">Sinkronisasi Data...</p>}
      >
        {({ school, isWhole }) => (
          <>
            {!isWhole && (
              <Notice tone="attention">
                Belum semua catatan hari ini bisa dimuat. Angkanya masih dapat berubah.
              </Notice>
            )}
            <Figures
              label="Dashboard Kehadiran"
              figures={[
                { key: 'total', label: 'Total Siswa', value: school.total },
                { key: 'hadir', label: 'Hadir Sesi Ini', value: school.hadir },
                { key: 'persen', label: 'Persentase', value: `${school.persen}%` },
              ]}
            />
            {school.best && (
              <dl className="grid gap-x-8 gap-y-1 px-1 text-sm sm:grid-cols-2">
                <div className="flex gap-2">
                  <dt className="text-muted">Paling Rajin</dt>
                  <dd className="font-semibold">
                    {school.best.kelas} ({school.best.persen}%)
                  </dd>
                </div>
                {school.weakest && (
                  <div className="flex gap-2">
                    <dt className="text-muted">Perlu Perhatian</dt>
                    <dd className="font-semibold">
                      {school.weakest.kelas} ({school.weakest.missing.length} Mangkir)
                    </dd>
                  </div>
                )}
              </dl>
            )}
            <ul className="grid items-start gap-3 md:grid-cols-2 lg:grid-cols-3">
              {school.classes.map(one => (
                <ClassCard
                  key={one.kelas}
                  one={one}
                  isBest={one === school.best}
                  isOpen={one.kelas === open}
                  onToggle={() => setOpen(one.kelas === open ? null : one.kelas)}
                  onShare={isWhole ? () => share(one) : undefined}
                />
              ))}
            </ul>
          </>
        )}
      </AsyncView>
    </>
  );
}

interface ClassCardProps {
  one: ClassAttendanceStat;
  /**
   * Compared by identity in the list, which works because `best` is one of the very objects in
   * `classes`. As long as no class is noted there is no best, and no card gets the trophy.
   */
  isBest: boolean;
  /**
   * An open card shows more only if somebody is missing; otherwise it looks the same as a closed
   * one.
   */
  isOpen: boolean;
  onToggle: () => void;
  /** Nobody's parents hear of an absence that a colleague may know better. */
  onShare?: () => void;
}

function ClassCard({ one, isBest, isOpen, onToggle, onShare }: ClassCardProps) {
  // `missing` is not `total` less `hadir`, as excused students are in neither: 20 students with 15
  // present and 2 excused read 15/20 and 3 missing. An unnoted class has an empty `missing` as
  // well, so `isNoted` must be asked before the count is shown, or it would seem that everybody
  // came.
  const { kelas, total, hadir, persen, missing, isNoted } = one;
  return (
    <li className="overflow-hidden rounded-card border border-line bg-card">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="block w-full px-4 pt-3 pb-3.5 text-left outline-offset-[-4px] transition-colors hover:bg-sunken"
      >
        <span className="flex items-center gap-1.5">
          <b className="font-semibold">{kelas}</b>
          {isBest && <Trophy className="size-4 text-attention" aria-label="Paling Rajin" />}
          <span className="ml-auto text-muted text-sm tabular-nums">
            {hadir}/{total}
          </span>
        </span>
        <span className="mb-2 block text-muted text-sm">
          {isNoted ? `Mangkir: ${missing.length} Siswa` : 'Belum dicatat'}
        </span>
        <Progress label={`Kehadiran ${kelas}`} value={persen} tone={toneOf(persen)} bare />
      </button>
      {isOpen && missing.length > 0 && (
        <div className="border-line border-t px-4 py-3">
          <p className="mb-2 font-medium text-sm">Daftar Belum Hadir:</p>
          <ul className="flex flex-wrap gap-1.5">
            {missing.map(({ nis, nama }) => (
              <li key={nis} className="max-w-full">
                <Badge className="max-w-full whitespace-normal text-ink">{nama}</Badge>
              </li>
            ))}
          </ul>
          {onShare && (
            <Button icon={MessageCircle} wide onClick={onShare} className="mt-3">
              Share Laporan Kelas
            </Button>
          )}
        </div>
      )}
    </li>
  );
}
