/*
 * Lets staff pick one student and shows that student's discipline record in a panel.
 * StudentDisciplineReport holds the chosen student and mounts History only once there is one.
 * History runs the school-and-student query and hands AsyncView the loading, error, empty and
 * filled views. The filled view merges late arrivals, conduct and archived semesters into one
 * total and one case list, and puts awards in a list of their own. caseEntry turns history items
 * into timeline entries, and Entries draws either list under its heading.
 */
import { useQuery } from '@tanstack/react-query';
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { SkeletonRows } from '@/ui/Skeleton';
import { Timeline, type TimelineEntry } from '@/ui/Timeline';
import { burdenOf, isAward, signedPoints } from '../shared/points';
import { shortDay } from '../shared/recordDates';
import { studentRecords } from '../shared/records';
import { type ChosenStudent, StudentField } from '../shared/StudentField';
import { type DisciplineHistoryItem, historyOf } from './history';

interface StudentDisciplineReportProps {
  user: SessionUser;
  onClose: () => void;
}

/** Looks up one student: everything on file, newest first, with one total. */
export function StudentDisciplineReport({ user, onClose }: StudentDisciplineReportProps) {
  // Null until somebody is chosen, so no records are queried before that. History is keyed by NIS:
  // choosing another student mounts a fresh one instead of reusing the last student's.
  const [student, setStudent] = useState<ChosenStudent | null>(null);
  return (
    <Panel open onClose={onClose} title="Rapor Siswa">
      <StudentField
        idSekolah={user.id_sekolah}
        label="Siswa"
        placeholder="Ketik NIS atau Nama Siswa..."
        student={student}
        onChoose={setStudent}
      />
      {student && <History key={student.nis} idSekolah={user.id_sekolah} nis={student.nis} />}
    </Panel>
  );
}

/**
 * The query yields three lists: late, conduct and archived. The empty state needs all three to be
 * empty, so a student with nothing but an archived semester still gets a total and a case list.
 */
function History({ idSekolah, nis }: { idSekolah: string; nis: string }) {
  const records = useQuery(studentRecords(idSekolah, nis));
  return (
    <AsyncView
      query={records}
      loading={<SkeletonRows />}
      errorTitle="Gagal memuat rekam jejak siswa."
      isEmpty={({ late, conduct, archived }) => late.length + conduct.length + archived.length === 0}
      empty={
        <EmptyState
          icon={ShieldCheck}
          title="Siswa Bersih!"
          text="Tidak ada catatan pelanggaran atau keterlambatan untuk siswa ini."
        />
      }
    >
      {({ late, conduct, archived }) => {
        // Awards leave the case list and appear below it. filter makes a new array, so the
        // reversal doesn't touch the query's cached one. The total starts at burdenOf and adds
        // each archived semester: a burden of 15 with archives of 25 and 30 shows 70. The case
        // list is drawn only if something other than awards exists: with two awards and nothing
        // else, 2 > 2 is false and it is left out.
        const awards = conduct.filter(isAward).toReversed();
        return (
          <>
            <p className="py-5">
              <span className="block text-muted text-sm">Total Poin</span>
              <b className="font-semibold text-2xl tabular-nums">
                {archived.reduce((sum, { poin }) => sum + poin, burdenOf(late, conduct))}
              </b>{' '}
              poin
            </p>
            {late.length + conduct.length + archived.length > awards.length && (
              <Entries
                title="Riwayat Kasus"
                entries={[
                  ...historyOf(late, conduct, 'Keterlambatan').map(caseEntry),
                  ...archived.map(({ periode, kasus, poin }) => ({
                    key: periode,
                    time: 'Arsip',
                    title: periode,
                    detail: `${kasus} kasus; rinciannya sudah diarsipkan.`,
                    side: `+${poin}`,
                  })),
                ]}
              />
            )}
            {awards.length > 0 && (
              <Entries
                title="Penghargaan"
                entries={awards.map(({ id, tanggal, bentuk_pelanggaran, pelapor, poin }) => ({
                  key: id,
                  time: shortDay(tanggal),
                  title: bentuk_pelanggaran || '-',
                  detail: `Petugas ${pelapor || '-'}`,
                  side: `+${poin} Apresiasi`,
                  tone: 'good',
                }))}
              />
            )}
          </>
        );
      }}
    </AsyncView>
  );
}

/**
 * Keyed by an item's tipe and used for both the badge and the timeline entry, so the two agree in
 * colour. A new tipe needs a tone here.
 */
const TONES = { Keterlambatan: 'attention', Pelanggaran: 'trouble', Restitusi: 'care' } as const;

/**
 * Passed straight to map over historyOf's result. A missing officer reads as a dash, and only the
 * badge shortens Keterlambatan to Telat; the lookup in TONES still uses the full word.
 */
const caseEntry = ({ id, tanggal, tipe, detail, petugas, poin }: DisciplineHistoryItem): TimelineEntry => ({
  key: id,
  time: shortDay(tanggal),
  title: detail,
  detail: (
    <>
      <Badge tone={TONES[tipe]}>{tipe === 'Keterlambatan' ? 'Telat' : tipe}</Badge> Petugas {petugas || '-'}
    </>
  ),
  side: signedPoints(poin),
  tone: TONES[tipe],
});

/**
 * The title serves twice, as the visible heading and as the timeline's label.
 */
function Entries({ title, entries }: { title: string; entries: readonly TimelineEntry[] }) {
  return (
    <>
      <h3 className="mb-3 font-semibold text-sm">{title}</h3>
      <Timeline label={title} entries={entries} />
    </>
  );
}
