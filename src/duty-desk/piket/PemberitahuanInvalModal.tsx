/*
 * Renders a two-level list: teachers, and under each of them their lessons with the task text and
 * an optional attachment link. It keeps no state and loads nothing: the caller hands in the
 * finished list and takes the dialog away when `onClose` is called.
 */
import { BellOff, Paperclip } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { Person } from '@/ui/Person';
import type { leaveWithTasks } from '../shared/dutyDay';

interface PemberitahuanInvalModalProps {
  /**
   * Typed by the function that builds it, so a change to that function's result surfaces here at
   * compile time.
   */
  teachers: ReturnType<typeof leaveWithTasks>;
  onClose: () => void;
}

/** What teachers on leave have left for their classes. */
export function PemberitahuanInvalModal({ teachers, onClose }: PemberitahuanInvalModalProps) {
  // An empty list shows the empty state. A status of 'Alpha' stands bare, while another one, say
  // 'Izin', reads 'Izin (Disetujui Kepsek)'. Lesson keys join class, period and subject, which
  // must differ within one teacher.
  return (
    <Panel open onClose={onClose} closesByButton title="Pemberitahuan Inval" note="Tugas Pengganti Guru Izin">
      {teachers.length === 0 && (
        <EmptyState
          icon={BellOff}
          title="Tidak ada instruksi inval"
          text="Belum ada guru izin yang memberikan tugas pengganti hari ini."
        />
      )}
      <ul className="space-y-5">
        {teachers.map(({ id, name, status, tasks }) => (
          <li key={id}>
            <Person name={name} note={status === 'Alpha' ? status : `${status} (Disetujui Kepsek)`} />
            <ul className="mt-2 ml-12 space-y-2">
              {tasks.map(({ kelas, jam_ke, mapel, tugas, file_url }) => (
                <li key={`${kelas} ${jam_ke} ${mapel}`} className="rounded-control bg-sunken p-3 text-sm">
                  <p className="flex flex-wrap items-center gap-2 font-semibold">
                    {kelas} Jam ke-{jam_ke} {mapel && <Badge tone="accent">{mapel}</Badge>}
                  </p>
                  <p className="mt-1 whitespace-pre-line">{tugas}</p>
                  {file_url && (
                    <a
                      href={file_url}
                      target="_blank"
                      rel="noreferrer"
                      className="mt-1.5 inline-flex min-h-8 items-center gap-1.5 font-medium text-accent-strong"
                    >
                      <Paperclip className="size-4" /> Unduh Lampiran Tugas
                    </a>
                  )}
                </li>
              ))}
            </ul>
          </li>
        ))}
      </ul>
    </Panel>
  );
}
