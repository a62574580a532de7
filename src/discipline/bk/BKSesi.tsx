/*
 * Lists a school's counselling sessions as cards, lets the counsellor mark who came, and opens the
 * form for planning another. Sessions and roll are loaded separately and shown together, since
 * each card needs a student's label. Marking first stores the presence, then changes the cached
 * list directly, so the card updates without a reload. A list of ids marked during this visit
 * keeps those cards where they were.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { CalendarPlus, CalendarX2, Check, X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { joined } from '@/core/backend/joined';
import { MONTHS, WEEKDAYS } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { schoolRoll } from '../shared/roll';
import { BKFrame } from './BKFrame';
import { type CounsellingSession, type SessionPresence, schoolSessions } from './bkApi';
import { capitalized, directoryOf, studentLabel } from './caseList';
import { SessionForm } from './SessionForm';
import { setKehadiran } from './sessions';

/**
 * Cards shown at first and added by each press of the button; nine fill three rows of the widest
 * grid.
 */
const STEP = 9;

/** Earliest first, and those that still wait before all others: a year of past sessions would bury the coming week. */
function waitingFirst(sessions: readonly CounsellingSession[], marked: readonly string[]) {
  // A session marked during this visit still counts as waiting here, although its status has
  // already changed.
  const waits = ({ id, status_kehadiran }: CounsellingSession) =>
    status_kehadiran === 'menunggu' || marked.includes(id);
  // Both filters keep the order in which the sessions came, so each group is as sorted as the
  // input. With A present, B waiting and C absent, the result is B, A, C; if C was marked just
  // now, it is B, C, A.
  return [...sessions.filter(waits), ...sessions.filter(session => !waits(session))];
}

/** Which sessions are planned, and who came. */
export function BKSesi() {
  // The frame's opener for the note form goes unused on this page; the form opened here plans a
  // session instead.
  const user = useSession();
  return user && <BKFrame user={user}>{() => <Schedule user={user} />}</BKFrame>;
}

/**
 * Holds the list, the marks and the planning form. The marks live only as long as this component:
 * on the next visit those sessions have moved behind the waiting ones.
 */
function Schedule({ user }: { user: SessionUser }) {
  const { id_sekolah } = user;
  const client = useQueryClient();
  const sessions = useQuery(schoolSessions(id_sekolah));
  const roll = useQuery(schoolRoll(id_sekolah));
  const [visible, setVisible] = useState(STEP);
  // They keep their places: no other child's buttons slide under the thumb.
  const [marked, setMarked] = useState<readonly string[]>([]);
  // The counter serves as the form's key, so that each opening starts with blank fields.
  const [form, setForm] = useState({ isOpen: false, opening: 0 });
  const students = useMemo(() => directoryOf(roll.data), [roll.data]);

  function openForm() {
    // Catches both a roll that isn't loaded yet and one without students; in either case there
    // would be nobody to choose, and the form stays shut.
    if (!roll.data?.length)
      return void dialogService.fire(
        'Data Siswa Kosong',
        'Harap tunggu data siswa selesai dimuat atau pastikan ada data siswa di sekolah ini.',
        'warning',
      );
    setForm(({ opening }) => ({ isOpen: true, opening: opening + 1 }));
  }

  // Everything after the first await happens only once the presence is stored or queued. If that
  // throws, neither the marks nor the cache are touched, and the card keeps its buttons.
  async function handleSetKehadiran(session: CounsellingSession, status: SessionPresence) {
    try {
      const isWaiting = await setKehadiran(session, status);
      // Needed along with the cache change below: the new status alone would send the card to the
      // back group at once.
      setMarked(ids => [...ids, session.id]);
      // Replaces the one session in a new array, leaving the cached objects unchanged. If nothing
      // is cached under this key, it stays that way.
      client.setQueryData<CounsellingSession[]>(schoolSessions(id_sekolah).queryKey, known =>
        known?.map(each => (each.id === session.id ? { ...each, status_kehadiran: status } : each)),
      );
      // True means the change is still to be sent; the card already shows the new status, so the
      // toast is what tells the difference.
      if (isWaiting)
        void dialogService.fire({
          toast: true,
          position: 'top',
          timer: 1800,
          icon: 'info',
          title: 'Status BK tersimpan offline',
        });
    } catch (error) {
      console.error(error);
      void dialogService.fire('Gagal', `Tidak dapat memperbarui status. ${messageOf(error)}`, 'error');
    }
  }

  // A school without sessions passes that query alone and sees its empty state without waiting for
  // the roll. The limit counts cards of both groups together: of 20 sessions, 9 are shown, then
  // 18, then all, and the button goes.
  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <div className="min-w-0 flex-1 basis-56">
          <h2 className="text-lg">Jadwal Sesi Konseling</h2>
          <p className="text-muted text-sm">Kelola jadwal konseling individu, kelompok, maupun klasikal.</p>
        </div>
        <Button variant="primary" icon={CalendarPlus} onClick={openForm} className="max-sm:w-full">
          Buat Jadwal Baru
        </Button>
      </div>
      <AsyncView
        // Without the roll nobody would know whom they are about.
        query={sessions.data?.length === 0 ? sessions : joined([sessions, roll], all => all)}
        errorTitle="Jadwal sesi belum bisa dimuat"
        empty={
          <Card>
            <EmptyState
              icon={CalendarX2}
              title="Tidak Ada Jadwal"
              text="Belum ada sesi konseling yang dijadwalkan."
            />
          </Card>
        }
      >
        {all => (
          <>
            <ul className="grid items-start gap-3 sm:grid-cols-2 lg:grid-cols-3">
              {waitingFirst(all, marked)
                .slice(0, visible)
                .map(session => (
                  <SessionCard
                    key={session.id}
                    session={session}
                    student={studentLabel(students, session.siswa_id)}
                    onMark={status => void handleSetKehadiran(session, status)}
                  />
                ))}
            </ul>
            {all.length > visible && (
              <Button wide onClick={() => setVisible(visible + STEP)}>
                Tampilkan Lebih Banyak
              </Button>
            )}
          </>
        )}
      </AsyncView>
      <SessionForm
        key={form.opening}
        user={user}
        isOpen={form.isOpen}
        onClose={() => setForm(({ opening }) => ({ isOpen: false, opening }))}
      />
    </>
  );
}

/** "Senin, 4 Januari 2027 09.30", in the device's time zone. */
function spokenMoment(jadwal: string | null): string {
  // A session without a time gets a dash; new Date(null) would give a day in 1970.
  if (!jadwal) return '-';
  const at = new Date(jadwal);
  // Pads both parts to two digits: five past nine reads "09.05", not "9.5".
  const clock = [at.getHours(), at.getMinutes()].map(part => String(part).padStart(2, '0')).join('.');
  return `${WEEKDAYS[at.getDay()]}, ${at.getDate()} ${MONTHS[at.getMonth()]} ${at.getFullYear()} ${clock}`;
}

/**
 * Any status not listed, such as "tidak_hadir", falls back to "trouble" where the badge is drawn.
 */
const TONES = { menunggu: 'attention', hadir: 'good' } as Record<string, 'attention' | 'good'>;

interface SessionCardProps {
  session: CounsellingSession;
  student: string;
  onMark: (status: SessionPresence) => void;
}

/** Only sessions that wait have buttons; the others are small, so that today isn't buried under past weeks. */
function SessionCard({ session, student, onMark }: SessionCardProps) {
  const { status_kehadiran: status, jenis_sesi, jadwal } = session;
  const isWaiting = status === 'menunggu';
  // Turns "tidak_hadir" into "tidak hadir". Only the first underscore is replaced, which is enough
  // for the statuses used here.
  const presence = status.replace('_', ' ');
  return (
    <li
      className={cx('rounded-card border border-line bg-card', isWaiting ? 'p-4' : 'px-4 py-2.5 text-muted')}
    >
      <div className="flex items-start gap-2">
        <p className={cx('min-w-0 flex-1', isWaiting ? 'font-semibold text-base' : 'text-xs')}>
          {spokenMoment(jadwal)}
        </p>
        <Badge tone={TONES[status] ?? 'trouble'}>{presence.toUpperCase()}</Badge>
      </div>
      <p className={isWaiting ? 'mt-1 text-sm' : 'text-xs'}>
        {student} · Sesi {capitalized(jenis_sesi)}
      </p>
      {isWaiting ? (
        <div className="mt-3 grid grid-cols-2 gap-2">
          <Button icon={X} onClick={() => onMark('tidak_hadir')}>
            Tidak Hadir
          </Button>
          <Button icon={Check} onClick={() => onMark('hadir')}>
            Hadir
          </Button>
        </div>
      ) : (
        <p className="sr-only">Sesi ini telah ditandai {presence}</p>
      )}
    </li>
  );
}
