/*
 * Lists a day's leave requests and lets the user approve or refuse them. A decision runs through
 * decide: a refusal is confirmed first, then the request is sent, and the row's id is remembered
 * so that the row stays in the list after its status changes. One deciding state for the whole
 * list locks the other rows while a request is under way. Days with waiting requests besides the
 * shown one appear below as buttons that ask the parent to change the day.
 */
import { Inbox, Paperclip } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { spokenDay } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { isSafeUrl } from '@/core/lib/html';
import { messageOf } from '@/core/lib/text';
import type { TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import { readSubstituteTasks } from '@/teacher-attendance/shared/substituteTasks';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { SkeletonRows } from '@/ui/Skeleton';
import { isPending } from '../shared/teacherRadar';
import { type Decision, decideLeaveRequest } from './mutations';

interface LeaveRequestsProps {
  idSekolah: string;
  day: string;
  /** All rows of the day. */
  requests: Loadable<TeacherAttendance[]>;
  /** The days of all requests that wait. */
  waiting: readonly string[];
  /**
   * The day belongs to the parent; this card merely asks for another.
   */
  onDay: (day: string) => void;
}

/** The requests of a day. A decided one keeps its place, so that no other slides under the finger. */
export function LeaveRequests({ idSekolah, day, requests, waiting, onDay }: LeaveRequestsProps) {
  // Ids decided while this card is mounted. The list filter lets them through although they are no
  // longer pending.
  const [decided, setDecided] = useState<ReadonlySet<string>>(new Set());
  // Holds the request and the pressed choice together, so the list can tell which row is busy and
  // with which button. Null means that nothing is being sent.
  const [deciding, setDeciding] = useState<{ id: string; decision: Decision } | null>(null);
  // Each waiting request adds its day once, so repeats are the count. With 1 May, 1 May and 2 May
  // waiting and 1 May shown, the badge says 2 and one button offers 2 May (1).
  const count = waiting.filter(other => other === day).length;
  const otherDays = groupBy(
    waiting.filter(other => other !== day),
    other => other,
  );

  // Approval is sent at once; a refusal asks first, because it marks the teacher Alpha for the
  // day.
  async function decide({ id, status, nama_guru }: TeacherAttendance, decision: Decision) {
    if (decision === 'Tolak') {
      const { isConfirmed } = await dialogService.fire({
        icon: 'warning',
        danger: true,
        restsOn: [],
        title: 'Tolak Pengajuan?',
        text: `${nama_guru} akan tercatat Alpha pada ${spokenDay(day)}.`,
        confirmButtonText: 'Ya, Tolak',
        showCancelButton: true,
        cancelButtonText: 'Batal',
      });
      // Leaves before anything is locked or sent, so a cancelled refusal changes nothing.
      if (!isConfirmed) return;
    }
    setDeciding({ id, decision });
    try {
      // Gives back the status the request now has, which the toast shows. If it throws, the next
      // line is skipped: the id is not remembered as decided, and the error message appears
      // instead of the toast.
      const next = await decideLeaveRequest(idSekolah, day, { id, status: status ?? '' }, decision);
      // Builds on the newest set, not on the one from the render in which the tap happened, since
      // that may be old after the wait. The copy is needed for React to see a change.
      setDecided(before => new Set(before).add(id));
      dialogService.toast('Berhasil', 'success', `Pengajuan telah ${decision} (Status: ${next}).`);
    } catch (error) {
      void dialogService.fire('Gagal Memproses', messageOf(error), 'error');
    } finally {
      // Runs after success and failure alike; without it a failed request would leave the other
      // rows locked.
      setDeciding(null);
    }
  }

  // The filter runs on a copy of the query, so its loading and error state reach AsyncView
  // unchanged, and missing data stay undefined instead of turning into an empty inbox. The card's
  // id is the scroll target "approval" used by CommandCenter.
  return (
    <Card
      id="approval"
      className="scroll-mt-14"
      title="Approval Center"
      note="Antrean perizinan pegawai"
      actions={count > 0 && <Badge tone="attention">{count} Menunggu</Badge>}
      flush
    >
      <AsyncView
        query={{ ...requests, data: requests.data?.filter(row => isPending(row) || decided.has(row.id)) }}
        errorTitle="Pengajuan izin belum bisa dimuat"
        loading={<SkeletonRows rows={2} />}
        empty={
          <EmptyState
            icon={Inbox}
            title="Inbox Bersih"
            text="Tidak ada pengajuan izin/sakit yang perlu ditinjau hari ini."
          />
        }
      >
        {rows => (
          <ul>
            {rows.map(row => (
              <li key={row.id} className="border-line border-t px-4 py-4 lg:px-5">
                <LeaveRequest
                  row={row}
                  deciding={deciding?.id === row.id ? deciding.decision : null}
                  isLocked={deciding !== null}
                  onDecide={decision => void decide(row, decision)}
                />
              </li>
            ))}
          </ul>
        )}
      </AsyncView>
      {otherDays.size > 0 && (
        <div className="border-line border-t px-4 py-3 lg:px-5">
          <p className="mb-2 text-muted text-sm">Menunggu dari tanggal lain</p>
          <p className="flex flex-wrap gap-2">
            {Array.from(otherDays, ([other, requested]) => (
              <Button key={other} size="sm" onClick={() => onDay(other)}>
                {spokenDay(other)} ({requested.length})
              </Button>
            ))}
          </p>
        </div>
      )}
    </Card>
  );
}

interface LeaveRequestProps {
  row: TeacherAttendance;
  /** What is being sent. */
  deciding: Decision | null;
  /** One decision at a time. */
  isLocked: boolean;
  onDecide: (decision: Decision) => void;
}

/**
 * Draws one request and reports the choice upwards; it keeps no state. If A is being approved, A
 * gets deciding "Setujui" and shows that button busy, while B gets null with isLocked true and has
 * both buttons disabled. When the row is no longer pending, a line with its status takes the place
 * of the buttons.
 */
function LeaveRequest({ row, deciding, isLocked, onDecide }: LeaveRequestProps) {
  const { nama_guru, status, keterangan, foto_bukti, data_inval } = row;
  // The empty string stands in for a missing name because the label and the avatar take this value
  // too.
  const name = nama_guru ?? '';
  // An empty list hides the whole section. The rows are keyed by class and period, so that pair
  // should occur once within a request.
  const tasks = readSubstituteTasks(data_inval);
  return (
    <article aria-label={name} className="space-y-3 text-sm">
      <header className="flex items-center gap-3">
        <Avatar name={name} />
        <div className="min-w-0 flex-1">
          <h3 className="text-sm">{name}</h3>
          <p className="text-muted">{status}</p>
        </div>
      </header>
      <div>
        <p className="text-muted text-xs">Keterangan</p>
        <p>{keterangan ? `"${keterangan}"` : 'Tidak menyertakan alasan'}</p>
      </div>
      {isSafeUrl(foto_bukti) && <Attachment address={foto_bukti!}>Lihat Lampiran / Surat Bukti</Attachment>}
      {tasks.length > 0 && (
        <div>
          <p className="text-muted text-xs">Tugas Pengganti (Inval):</p>
          <ul className="mt-1 space-y-2">
            {tasks.map(({ kelas, jam_ke, mapel, tugas, file_url }) => (
              <li key={`${kelas} ${jam_ke}`} className="rounded-control bg-sunken px-3 py-2">
                <p className="flex flex-wrap items-center justify-between gap-x-2 font-medium">
                  {kelas} Jam ke-{jam_ke} <Badge>{mapel}</Badge>
                </p>
                <p className="whitespace-pre-line">{tugas}</p>
                {file_url && <Attachment address={file_url}>Lampiran Tugas</Attachment>}
              </li>
            ))}
          </ul>
        </div>
      )}
      {isPending(row) ? (
        <div className="grid grid-cols-2 gap-2">
          <Button
            disabled={isLocked && !deciding}
            busy={deciding === 'Tolak'}
            onClick={() => onDecide('Tolak')}
          >
            Tolak
          </Button>
          <Button
            variant="primary"
            disabled={isLocked && !deciding}
            busy={deciding === 'Setujui'}
            onClick={() => onDecide('Setujui')}
          >
            Setujui Cuti
          </Button>
        </div>
      ) : (
        <p className="flex min-h-control items-center text-muted">Sudah diputuskan: {status}</p>
      )}
    </article>
  );
}

/**
 * Opens in a new tab, so the list and its remembered decisions stay as they are. The rel value
 * gives the opened page neither a handle on this window nor a referrer.
 */
const Attachment = ({ address, children }: { address: string; children: string }) => (
  <a
    href={address}
    target="_blank"
    rel="noopener noreferrer"
    className="inline-flex min-h-8 items-center gap-1.5 font-medium text-accent underline underline-offset-2 pointer-coarse:min-h-11"
  >
    <Paperclip className="size-4" />
    {children}
  </a>
);
