/*
 * Lets a teacher pin a short note to a class and lists the notes still stored, each with a button
 * to delete it. The two mutations pass through addReminder and deleteReminder, which report
 * whether the write was saved or put in the offline queue; a queued one gets a small toast. The
 * list itself comes in from the parent as a query, and this panel asks it to load again when
 * queued notes have left the device. The class choices are gathered from the lessons, the session
 * and a query of their own.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { BellOff, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewEntry } from '@/core/backend/writes';
import { coversAllClasses, joinedNames, parseAssignmentList } from '@/core/lib/assignments';
import { messageOf } from '@/core/lib/text';
import { useOfflineQueue } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { ListCard } from '@/ui/ListCard';
import { SkeletonList } from '@/ui/Skeleton';
import { TextArea } from '@/ui/TextArea';
import { unreadChoices } from '@/ui/unreadChoices';
import type { TimetableScope } from '../slots';
import type { TeacherReminder } from './lessonNotices';
import { addReminder, deleteReminder } from './mutations';
import { reminderClasses } from './queries';

interface ReminderPanelProps {
  teacher: SessionUser;
  scope: TimetableScope;
  reminders: Loadable<TeacherReminder[]>;
  lessonClasses: readonly string[];
}

/**
 * Shared by both mutations for the outcome 'queued'. The result of the dialog is dropped with
 * void, so nobody waits for the toast to close.
 */
const tellQueued = (title: string, text: string) =>
  void dialogService.fire({ toast: true, position: 'top-end', icon: 'info', title, text, timer: 2000 });

/** Short notes pinned to a class; they come up with its lessons. */
export function ReminderPanel({ teacher, scope, reminders, lessonClasses }: ReminderPanelProps) {
  // Null means that no class is chosen yet; the submit button and the submit handler both refuse
  // to go on with it.
  const [kelas, setKelas] = useState<string | null>(null);
  const [teks, setTeks] = useState('');
  const classes = useQuery(reminderClasses(teacher));
  // Three sources feed the choices: the classes of the lessons, those named in the session, and
  // the answer of reminderClasses. An entry in the session that stands for all classes is filtered
  // out, since it is no class a note could be pinned to. Until the query answers, or when it
  // fails, the first two still give something to choose from.
  const choices = joinedNames([
    ...lessonClasses,
    ...parseAssignmentList(teacher.kelas).filter(name => !coversAllClasses([name])),
    ...(classes.data ?? []),
  ]);

  // Counts the queued writes to the notes' table, additions and deletions alike; writes to other
  // tables do not matter here.
  const waiting = useOfflineQueue().filter(({ table }) => table === 'catatan_guru').length;
  const before = useRef(waiting);
  // A falling count means that something has left the queue, so the list is read again. Going from
  // 2 to 1 refetches; going from 1 to 2 does not, as nothing new has reached the server. The ref
  // holds the count of the last run and has to be updated after the comparison, or a fall would
  // never be seen.
  useEffect(() => {
    if (waiting < before.current) void reminders.refetch();
    before.current = waiting;
  }, [waiting, reminders.refetch]);

  const entryOf = useNewEntry();
  const add = useMutation({
    // Without a connection the note waits on the device.
    networkMode: 'always',
    // The id is settled here and travels with the note, so the row already has its key when it
    // goes into the offline queue.
    mutationFn: (note: { kelas: string; teks: string }) =>
      addReminder(scope, teacher.username, { ...note, id: entryOf(note.kelas).id }),
    onSuccess: (outcome, sent) => {
      // What was typed while it was on its way is the next note.
      setTeks(typed => (typed === sent.teks ? '' : typed));
      // The class is cleared when both fields still hold what was sent. If the teacher has already
      // typed another text, the class stays chosen for that next note.
      setKelas(chosen => (chosen === sent.kelas && teks === sent.teks ? null : chosen));
      if (outcome === 'queued') tellQueued('Tersimpan Offline', 'Pengingat masuk antrean.');
    },
    onError: error =>
      void dialogService.fire('Gagal', `Gagal menyimpan pengingat. ${messageOf(error)}`, 'error'),
  });
  // One mutation serves all rows, so while a deletion is under way the delete buttons of the whole
  // list are disabled.
  const remove = useMutation({
    networkMode: 'always',
    mutationFn: (id: string) => deleteReminder(scope.id_sekolah, id),
    onSuccess: outcome => {
      if (outcome === 'queued') tellQueued('Dihapus Offline', 'Perintah hapus masuk antrean.');
    },
    onError: error => dialogService.toast('Gagal menghapus pengingat', 'error', messageOf(error)),
  });

  return (
    <div className="space-y-4 lg:space-y-5">
      <Card title="Pengingat Kelas">
        <form
          className="space-y-4"
          onSubmit={event => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // Repeats the conditions of the button, because a form can be submitted by other ways
            // than a click. It also narrows kelas from string or null to string for the mutation.
            if (kelas && teks && !add.isPending) add.mutate({ kelas, teks });
          }}
        >
          <CustomDropdown
            label="Pilih Kelas Target"
            placeholder="-- Pilih Kelas Target --"
            options={choices}
            error={unreadChoices(classes)}
            value={kelas}
            onChange={setKelas}
          />
          <TextArea
            label="Isi Catatan / Pesan"
            placeholder="Misal: Kumpulkan tugas kelompok minggu depan..."
            rows={3}
            value={teks}
            onChange={setTeks}
          />
          <Button type="submit" wide disabled={!kelas || !teks} busy={add.isPending}>
            Simpan Peringatan
          </Button>
        </form>
      </Card>
      <ListCard
        title="Daftar Peringatan Aktif"
        query={reminders}
        errorTitle="Pengingat belum bisa dimuat"
        loading={<SkeletonList rows={2} />}
        icon={BellOff}
        empty="Belum ada pengingat aktif."
      >
        {notes => (
          <ul className="divide-y divide-line border-line border-t">
            {notes.map(note => (
              <li key={note.id} className="flex items-start gap-2 py-2 pr-1.5 pl-4 lg:pl-5">
                <div className="min-w-0 flex-1 py-1">
                  <Badge tone="accent">{note.kelas}</Badge>
                  <p className="mt-1 whitespace-pre-line text-sm">{note.teks}</p>
                </div>
                <IconButton
                  icon={Trash2}
                  label="Hapus Pengingat"
                  variant="danger"
                  disabled={remove.isPending}
                  onClick={() => remove.mutate(note.id)}
                />
              </li>
            ))}
          </ul>
        )}
      </ListCard>
    </div>
  );
}
