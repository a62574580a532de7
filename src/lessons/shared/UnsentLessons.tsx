/*
 * Reminds a teacher of today's lessons whose attendance still waits on this device, and links to
 * the page where it can be saved. Without such lessons it shows nothing.
 */
import { Link } from 'react-router';
import { slashDate } from '@/core/lib/dates';
import { payloadRows } from '@/core/offline/flushRules';
import { heldUserId, useLeftWrites } from '@/core/offline/queueStore';
import { Notice } from '@/ui/Notice';

/** Today's attendance that its teacher left unsent when the line was lost: it lies in its draft alone. */
export function UnsentLessons() {
  const today = slashDate(new Date());
  const owner = heldUserId();
  // Writes of another owner are left out. The first row of each write is enough to name its class
  // and subject.
  const lessons = useLeftWrites()
    .filter(({ ownerAuthId }) => ownerAuthId === owner)
    .map(item => payloadRows(item)[0])
    .filter(row => row?.tanggal === today)
    .map(row => `${row?.kelas} (${row?.mapel})`);
  if (lessons.length === 0) return null;
  return (
    <Notice tone="attention" title="Presensi belum tersimpan">
      Kehadiran kelas {lessons.join(', ')} masih di perangkat ini saja.{' '}
      <Link to="/presensi" className="font-medium underline">
        Buka Presensi
      </Link>{' '}
      untuk menyimpannya.
    </Notice>
  );
}
