/*
 * Records one student's answer for one prayer session in a panel that is open as long as `student`
 * isn't null. Either button passes its status to `markAttendance`, which builds a row and hands it
 * to `savePrayers`; the outcome decides between a success message with an audit entry and a notice
 * that the row waits on this device. While saving runs, both buttons are disabled and the panel
 * can't be dismissed.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { messageOf } from '@/core/lib/text';
import { playSuccessChime } from '@/core/scanner/signals';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import { addRecentActivity } from './deviceLists';
import { HistoryButton } from './HistoryButton';
import { savePrayers } from './mutations';
import {
  type PrayerSession,
  type PrayerStatus,
  prayerRow,
  recorderName,
  type WorshipStudent,
} from './prayers';

interface PrayerSheetProps {
  user: SessionUser;
  session: PrayerSession;
  student: WorshipStudent | null;
  onClose: () => void;
}

const button =
  'min-h-18 rounded-card border border-line bg-card px-4 py-3 text-center transition-colors hover:border-edge hover:bg-sunken disabled:opacity-50';

/** One student, one tap. Both answers look alike: being excused is nobody's business. */
export function PrayerSheet({ user, session, student, onClose }: PrayerSheetProps) {
  // Title, note and history button read from this, while opening the panel and saving go by
  // `student` itself.
  const shown = useLast(student);
  const [isSaving, setSaving] = useState(false);

  async function markAttendance(status: PrayerStatus) {
    if (!student) return;
    setSaving(true);
    try {
      const taken = await savePrayers([prayerRow(user, student, session, status)]);
      // Runs for stored and waiting rows alike, so the feed shows both. A save that throws never
      // gets here.
      addRecentActivity(student, `Presensi - ${status}`, session);
      // `savePrayers` resolves to null when the row waits on the device. Only a row that went to
      // the school gets the chime and the audit entry.
      if (taken) {
        playSuccessChime();
        const details = `${recorderName(user)} menandai ${student.nama} - ${status} (${session})`;
        void logActivity('CREATE', 'Presensi Ibadah', details);
        dialogService.toast('Berhasil', 'success', student.nama);
      } else dialogService.toast('Tersimpan Offline', 'info');
      // Skipped on failure: the sheet stays open and, once `finally` has released the buttons, the
      // same answer can be tapped again.
      onClose();
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      open={student !== null}
      onClose={onClose}
      dismissible={!isSaving}
      title={shown?.nama}
      note={shown && `${shown.kelas || '-'} • ${shown.nis}`}
      size="sm"
      tools={shown && <HistoryButton idSekolah={user.id_sekolah} student={shown} />}
    >
      <div className="grid grid-cols-2 gap-3">
        <button type="button" disabled={isSaving} onClick={() => markAttendance('Hadir')} className={button}>
          <b className="block font-semibold text-base">HADIR</b>
          <span className="text-muted text-xs">{session}</span>
        </button>
        <button
          type="button"
          disabled={isSaving}
          onClick={() => markAttendance("Udzur Syar'i")}
          className={button}
        >
          <b className="block font-semibold text-base">UDZUR</b>
          <span className="text-muted text-xs">Haid / Sakit</span>
        </button>
      </div>
    </Panel>
  );
}
