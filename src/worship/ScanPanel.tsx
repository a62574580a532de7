/*
 * Reads cards in a row and answers each on the camera view at once, without waiting for the
 * network. For prayers, an accepted card goes into the scan buffer on this device, into the feed,
 * and then sets the upload timer. For `setoran` nothing is stored here: the card only opens a
 * student or reports an unknown key. The badge and the upload button follow the buffer of the
 * user's own school.
 */
import { CloudUpload } from 'lucide-react';
import { clockWithPoint, localDate } from '@/core/lib/dates';
import { CameraView, type ScanAnswer } from '@/core/scanner/CameraView';
import { cardKey, studentOfCard } from '@/core/scanner/studentCard';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { addRecentActivity, addScan, useWaitingScans, waitingScans } from './deviceLists';
import type { EntryKind } from './EntryTab';
import { uploadScanBuffer, uploadSoon, useUpload } from './mutations';
import { type PrayerSession, prayerRow, type WorshipStudent } from './prayers';

const REFUSAL = {
  title: 'Kamera Gagal',
  text: 'Kamera tidak ditemukan atau izin akses diblokir browser.',
};

interface ScanPanelProps {
  user: SessionUser;
  session: PrayerSession;
  kind: EntryKind;
  students: readonly WorshipStudent[];
  /**
   * NIS of those already recorded. While it is undefined, only the waiting scans can reveal a
   * repeated card.
   */
  present: ReadonlySet<string> | undefined;
  /** A card that opens a student's sheet in place of recording a prayer. */
  onStudent: (student: WorshipStudent) => void;
  /** What stood on a card of nobody. */
  onUnknown: (key: string) => void;
  onClose: () => void;
}

/** One card after the other, without a tap between them. */
export function ScanPanel({
  user,
  session,
  kind,
  students,
  present,
  onStudent,
  onUnknown,
  onClose,
}: ScanPanelProps) {
  const { length } = useWaitingScans(user.id_sekolah);
  const { isUploading } = useUpload();
  useCustomBack(onClose);

  function handleScan(code: string): ScanAnswer | undefined {
    const key = cardKey(code);
    const student = studentOfCard(user.id_sekolah, code, students);
    if (kind === 'setoran') {
      if (student) onStudent(student);
      else onUnknown(key);
      return undefined;
    }
    // The session beside every answer: a long queue stays with the prayer it came for.
    const detail = `${session} · ${clockWithPoint()}`;
    // Has to come before the lookup result is judged: with an empty list no card finds its
    // student, and each would be reported as unknown.
    if (students.length === 0) return { tone: 'attention', name: 'Sedang memuat data siswa...', detail };
    if (!student) {
      return { tone: 'trouble', name: `NIS: ${key}`, detail: `Tidak Ditemukan · ${detail}`, figure: 'Gagal' };
    }
    const name = student.nama;
    const place = `${student.kelas || '-'} · ${detail}`;
    // Asked anew: two cards can be read before the screen is drawn again.
    const isScanned = waitingScans(user.id_sekolah).some(
      row => row.nis === student.nis && row.sesi === session && row.tanggal === localDate(),
    );
    // Either source is enough: the buffer knows scans not yet uploaded, `present` those recorded
    // elsewhere. The buffer check matches student, session and today's date, so a row left from
    // yesterday or from another prayer doesn't block this one.
    if (isScanned || present?.has(student.nis)) {
      return { tone: 'attention', name, detail: place, figure: 'Sudah Hadir' };
    }
    // The row must be in the buffer before `uploadSoon` counts it. With 14 rows waiting, this one
    // makes 15 and an upload starts right away unless one is running; with fewer, it starts 30
    // seconds after the last accepted card, as each one resets the timer.
    addScan(prayerRow(user, student, session, 'Hadir'));
    addRecentActivity(student, 'Presensi - Hadir (Antrean)', session);
    uploadSoon(user);
    return { tone: 'good', name, detail: place, figure: 'Hadir' };
  }

  return (
    <div className={kind === 'setoran' ? 'mt-4' : undefined}>
      <div className="mb-2 flex items-center justify-between gap-2 text-sm">
        <span className="font-medium">Scan Cepat Non-Stop</span>
        <Badge tone={length > 0 ? 'attention' : 'neutral'}>{length} Antrean Lokal</Badge>
      </div>
      <CameraView onScan={handleScan} refusal={REFUSAL} codeLabel="Ketik NIS" hint={`Sesi ${session}`} />
      <div className="mt-3 flex gap-2">
        {length > 0 && (
          <Button
            icon={CloudUpload}
            busy={isUploading}
            onClick={() => uploadScanBuffer(user)}
            className="flex-1"
          >
            {isUploading ? 'Mengunggah...' : `Upload (${length})`}
          </Button>
        )}
        <Button onClick={onClose} className="flex-1">
          Selesai
        </Button>
      </div>
    </div>
  );
}
