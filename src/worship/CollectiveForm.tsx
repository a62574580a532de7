/*
 * Takes the attendance of one class for one prayer session. `CollectiveForm` waits for the
 * students and today's absences, lets a class be chosen and keeps what was tapped, while
 * `ClassRoll` works out each student's status from it and saves. The taps live in the outer
 * component because `ClassRoll` is mounted anew for each class. After a save, `onSaved` passes
 * through the outer component, which drops the class and its taps before it tells its own caller.
 */
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { serverTime } from '@/core/backend/clock';
import { joined } from '@/core/backend/joined';
import { useIfThere } from '@/core/backend/useIfThere';
import { messageOf } from '@/core/lib/text';
import { useToday } from '@/core/lib/useToday';
import { playSuccessChime } from '@/core/scanner/signals';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { Notice } from '@/ui/Notice';
import { Person } from '@/ui/Person';
import { StatusButtons } from '@/ui/StatusButtons';
import { awayToday } from './away';
import { saveRoll } from './mutations';
import {
  type Away,
  type PrayerSession,
  prayerRow,
  type RollStatus,
  recorderName,
  rollStatus,
  toneOf,
  type WorshipStudent,
} from './prayers';
import type { StudentBody } from './queries';
import { ROLL_STATUSES } from './shared/words';

const OPTIONS = ROLL_STATUSES.map(status => ({
  value: status,
  // Five words beside each other on a phone.
  label: status === 'Terlambat' ? 'Telat' : status,
  name: status,
  tone: toneOf(status),
}));

/**
 * A student who is missing here wasn't touched. Saving treats that differently from a tapped
 * "Hadir", so defaults must never be filled in.
 */
type Chosen = Partial<Record<string, RollStatus>>;

interface CollectiveFormProps {
  user: SessionUser;
  session: PrayerSession;
  body: Loadable<StudentBody>;
  /** What is stored of this session already, by student. */
  noted?: ReadonlyMap<string, string | null>;
  onSaved: () => void;
}

/** A whole class at once: whoever is at school has come, until a record or the teacher says otherwise. */
export function CollectiveForm({ user, session, body, noted, onSaved }: CollectiveFormProps) {
  const today = useToday();
  const [kelas, setKelas] = useState<string | null>(null);
  // The day is part of the key, so taps made before midnight don't show up in the next day's roll.
  // Without a class the key ends in "null", but no roll is drawn then and nothing is stored under
  // it.
  const roll = `${today} ${session} ${kelas}`;
  /** What was set and isn't saved, each for its own prayer and class: another one may be looked at meanwhile. */
  const [rolls, setRolls] = useState<Partial<Record<string, Chosen>>>({});
  const away = useIfThere(useQuery(awayToday(user.id_sekolah, today)));
  return (
    <AsyncView
      query={joined([body, away], (students, absent) => ({ ...students, absent }))}
      errorTitle="Data siswa belum bisa dimuat"
    >
      {({ students, classes, absent }) => {
        const choice = (
          <Combobox
            label="Kelas"
            placeholder="Pilih Kelas"
            options={classes}
            value={kelas}
            onChange={setKelas}
          />
        );
        if (!kelas) return <Card>{choice}</Card>;
        return (
          <ClassRoll
            key={kelas}
            user={user}
            session={session}
            kelas={kelas}
            members={students.filter(student => student.kelas === kelas)}
            noted={noted}
            away={absent}
            chosen={rolls[roll] ?? {}}
            onChoose={(nis, status) => setRolls(all => ({ ...all, [roll]: { ...all[roll], [nis]: status } }))}
            onSaved={() => {
              setKelas(null);
              // `roll` is the one from the render in which saving was pressed. An undefined entry
              // reads as an empty choice, and the taps for other classes and sessions stay.
              setRolls(all => ({ ...all, [roll]: undefined }));
              onSaved();
            }}
          >
            {choice}
          </ClassRoll>
        );
      }}
    </AsyncView>
  );
}

interface ClassRollProps extends Omit<CollectiveFormProps, 'body'> {
  kelas: string;
  members: readonly WorshipStudent[];
  away: Away | null;
  chosen: Chosen;
  onChoose: (nis: string, status: RollStatus) => void;
  /** The choice of the class. */
  children: ReactNode;
}

function ClassRoll({
  user,
  session,
  kelas,
  members,
  noted,
  away,
  chosen,
  onChoose,
  onSaved,
  children,
}: ClassRollProps) {
  const [isSaving, setSaving] = useState(false);
  // The first that is there wins: the tap, the stored status, today's absence, then "Hadir".
  // Someone stored as "Terlambat" and tapped as "Hadir" shows "Hadir"; untouched, the stored
  // status stays even if the absences say otherwise.
  const statusOf = ({ nis }: WorshipStudent) =>
    chosen[nis] ?? rollStatus(noted?.get(nis)) ?? away?.[nis] ?? 'Hadir';

  async function saveCollectiveAttendance() {
    if (members.length === 0) {
      void dialogService.fire('Error', 'Tidak ada siswa di kelas ini', 'error');
      return;
    }
    setSaving(true);
    try {
      // Taken once, so all rows of the roll carry the same time.
      const now = serverTime();
      const rowsOf = (some: readonly WorshipStudent[]) =>
        some.map(student => prayerRow(user, student, session, statusOf(student), now));
      // Tapped students go in the first list, even if something is stored for them; the second
      // holds the defaults of those neither tapped nor stored. In a class of 30 with two tapped
      // and five stored, one of them tapped too, the lists have 2 and 24 rows, and the other four
      // stored students are left out. `has` looks for the entry, so a stored null counts as
      // stored.
      const isSent = await saveRoll(
        rowsOf(members.filter(({ nis }) => chosen[nis])),
        rowsOf(members.filter(({ nis }) => !chosen[nis] && !noted?.has(nis))),
      );
      if (isSent) {
        playSuccessChime();
        const details = `${recorderName(user)} melakukan absensi untuk kelas ${kelas} (${session})`;
        // Not awaited: the form doesn't wait for the log, and a rejected log entry wouldn't land
        // in the `catch` below.
        void logActivity('CREATE', 'Presensi Ibadah Kolektif', details);
        dialogService.toast('Berhasil', 'success', `${kelas} · ${session}`);
      } else dialogService.toast('Absensi Kolektif Tersimpan Offline', 'info');
      // Reached whether the roll was sent or kept offline. It takes the class away and `ClassRoll`
      // with it, so `isSaving` needs no reset here.
      onSaved();
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
      // After a failure the form stays with its taps, and the button has to work again for another
      // try.
      setSaving(false);
    }
  }

  return (
    <>
      <Card>
        {children}
        <div className="mt-4 flex items-baseline justify-between gap-3">
          <h3 className="font-semibold text-sm">Daftar Siswa Kelas {kelas}</h3>
          <span className="text-muted text-sm tabular-nums">{members.length} Siswa</span>
        </div>
        {!away && (
          <Notice tone="attention" className="my-3">
            Siapa yang tidak masuk hari ini belum bisa dimuat. Periksa sebelum menyimpan.
          </Notice>
        )}
        <ul className="mt-2 divide-y divide-line border-line border-t">
          {members.map(student => (
            <li key={student.nis} className="items-center gap-4 py-2 md:flex">
              <Person name={student.nama} note={`NIS: ${student.nis}`} className="flex-1 max-md:mb-1.5" />
              <StatusButtons
                label={student.nama}
                options={OPTIONS}
                value={statusOf(student)}
                onChange={status => onChoose(student.nis, status)}
                className="md:w-92"
              />
            </li>
          ))}
        </ul>
      </Card>
      <ActionBar>
        <Button variant="primary" size="lg" wide busy={isSaving} onClick={saveCollectiveAttendance}>
          Simpan Absensi Kolektif ({kelas})
        </Button>
      </ActionBar>
    </>
  );
}
