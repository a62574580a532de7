/*
 * Stacks the notices above the roll, chosen from where the lesson stands (`place`) and whether the
 * marks on screen are unsaved or restored. A saved lesson gives one of two notices: a confirmation
 * when nothing is unsaved, or a warning that other marks are already stored. Queued lessons,
 * students who left and a restored draft have their own notices. Nothing is changed here; the
 * buttons only call back to the sheet.
 */
import { X } from 'lucide-react';
import { Link } from 'react-router';
import { spokenDay } from '@/core/lib/dates';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { useMediaQuery } from '@/ui/useMediaQuery';
import type { Lesson } from './attendanceRows';
import type { LessonState } from './queries';

export interface Departure {
  nis: string;
  nama: string;
  tgl_mutasi: string | null;
  sekolah_tujuan: string | null;
  /**
   * A null or empty reason is shown as '-', and without a `sekolah_tujuan` the part in brackets is
   * left out.
   */
  alasan_mutasi: string | null;
}

interface RollNoticesProps {
  lesson: Lesson;
  departures: readonly Departure[];
  place: LessonState['place'];
  /** There are marks on screen that are neither with the school nor on their way there. */
  isUnsaved: boolean;
  /** They are those of an earlier attempt. */
  isRestored: boolean;
  /**
   * Called by two buttons, the one that shows what is stored and the one that throws a draft away.
   * The parent decides which of the two it means.
   */
  onDiscard: () => void;
  onHide: () => void;
}

/** What the teacher should know before looking at the roll. */
export function RollNotices({
  lesson: { kelas, mapel },
  departures,
  place,
  isUnsaved,
  isRestored,
  onDiscard,
  onHide,
}: RollNoticesProps) {
  // Also silences the draft notice: with `place` 'saved' and both `isUnsaved` and `isRestored`
  // true, only the warning appears, so there are never two discard buttons at once.
  const isTaken = place === 'saved' && isUnsaved;
  return (
    <>
      {place === 'saved' && !isUnsaved && (
        <Notice tone="good" title="Presensi tersimpan">
          Kehadiran kelas {kelas} untuk {mapel} sudah dicatat. Ada yang keliru? Perbaiki di{' '}
          <Link to="/rekap" className="font-medium underline">
            Rekap Data
          </Link>
          , tombol Matriks Absen.
        </Notice>
      )}
      {isTaken && (
        <Notice tone="attention" title="Presensi ini sudah tersimpan dari perangkat lain">
          Yang Anda tandai di bawah belum tersimpan.{' '}
          <Button size="sm" onClick={onDiscard} className="mt-1">
            Lihat yang tersimpan
          </Button>
        </Notice>
      )}
      {place === 'queued' && (
        <Notice title="Presensi tersimpan di perangkat ini">Akan dikirim begitu ada koneksi.</Notice>
      )}
      {departures.map(departure => (
        <DepartureNotice key={departure.nis} {...departure} />
      ))}
      {isRestored && !isTaken && (
        <Notice
          tone="attention"
          action={<IconButton icon={X} label="Tutup" size="sm" onClick={onHide} className="-mr-1.5" />}
        >
          <b>DRAFT DIPULIHKAN:</b> Presensi sebelumnya yang belum disimpan telah dimuat ulang.{' '}
          <Button size="sm" onClick={onDiscard} className="mt-1">
            Buang
          </Button>
        </Notice>
      )}
    </>
  );
}

function DepartureNotice({ nama, tgl_mutasi, alasan_mutasi, sekolah_tujuan }: Departure) {
  // Both limits must hold, so a narrow but tall screen still gets the full text.
  const isShort = useMediaQuery('(width < 48rem) and (height < 47rem)');
  const text = (
    <>
      Info: Siswa <b>{nama}</b> telah Mutasi Keluar pada {spokenDay(tgl_mutasi)}. Alasan:{' '}
      {alasan_mutasi || '-'}.{sekolah_tujuan && ` (Ke: ${sekolah_tujuan})`}
    </>
  );
  return (
    <Notice>
      {isShort ? (
        // The cards need the room: a tap shows the rest of the line.
        <details className="group">
          <summary className="line-clamp-1 group-open:line-clamp-none">{text}</summary>
        </details>
      ) : (
        text
      )}
    </Notice>
  );
}
