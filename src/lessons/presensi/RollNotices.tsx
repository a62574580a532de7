import { X } from 'lucide-react';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';

export interface Departure {
  nis: string;
  nama: string;
  tgl_mutasi: string | null;
  sekolah_tujuan: string | null;
  alasan_mutasi: string | null;
}

interface RollNoticesProps {
  departures: readonly Departure[];
  /** The lesson waits on this device for a connection. */
  isQueued: boolean;
  /** The marks on screen are those of an earlier, unsaved attempt. */
  isRestored: boolean;
  onDiscard: () => void;
  onHide: () => void;
}

/** What the teacher should know before marking. */
export function RollNotices({ departures, isQueued, isRestored, onDiscard, onHide }: RollNoticesProps) {
  return (
    <>
      {departures.map(({ nis, nama, tgl_mutasi, alasan_mutasi, sekolah_tujuan }) => (
        <Notice key={nis}>
          Info: Siswa <b>{nama}</b> telah Mutasi Keluar pada {tgl_mutasi}. Alasan: {alasan_mutasi || '-'}.
          {sekolah_tujuan && ` (Ke: ${sekolah_tujuan})`}
        </Notice>
      ))}
      {isQueued && <Notice>Presensi pelajaran ini sudah dicatat dan akan dikirim saat ada koneksi.</Notice>}
      {isRestored && (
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
