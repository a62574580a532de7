/*
 * Lists the writes of this user that the server has refused, with the reason, and lets the user
 * send, keep or delete them. The items come live from useOfflineQueue, so the list follows the
 * queue without a state of its own. The single state is the id of the item being worked on: it
 * disables the buttons of all rows, and it holds that item in the list until the work is done.
 * Deleting asks first and then takes the same way as keeping, through keepMarks.
 */
import { useState } from 'react';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { dialogService } from '../app/dialogService';
import { clockWithPoint, formatLongDate } from '../lib/dates';
import { isOvertaken, payloadRows, refusalOf, wordsOf } from './flushRules';
import { keepMarks, sendAgain } from './queue';
import { isRefusedHere, type OfflineQueueItem, useOfflineQueue } from './queueStore';

/**
 * Keys are table names as they stand in a queue item. A table that is missing here is shown as
 * 'Data'.
 */
const NAMES: Record<string, string> = {
  absensi: 'Presensi',
  absensi_guru: 'Absensi guru',
  bk_sesi: 'Sesi konseling',
  catatan_guru: 'Pengingat',
  inventaris_laporan_kerusakan: 'Laporan kerusakan',
  izin_siswa: 'Izin siswa',
  jurnal_akademik: 'Jurnal mengajar',
  jurnal_piket: 'Jurnal piket',
  keterlambatan: 'Keterlambatan',
  ljk_hasil: 'Hasil LJK',
  ljk_ujian: 'Paket ujian LJK',
  log_sholat: 'Presensi ibadah',
  nilai: 'Nilai',
  p5_nilai: 'Capaian projek',
  pelanggaran: 'Catatan kedisiplinan',
  pengumuman: 'Pengumuman',
  setoran_hafalan: 'Setoran hafalan',
  tugas_konfirmasi_ortu: 'Pemeriksaan tugas',
  tugas_pr: 'Tugas',
};

/** What tells one write from the others of its kind. */
function titleOf(item: OfflineQueueItem): string {
  // The first row speaks for the whole write. An 'absensi' item of 30 rows with kelas '7A' and
  // mapel 'IPA' becomes 'Presensi · 7A · IPA'.
  const rows = payloadRows(item);
  const { kelas, mapel, mata_pelajaran, jenis, judul, nama_siswa } = rows[0] ?? {};
  // A student's name is used only when the write has a single row, since one name would mislead
  // for a whole class. Otherwise the entry is false and is filtered out below, as missing fields
  // are.
  const named = [kelas, mapel ?? mata_pelajaran, jenis, judul, rows.length === 1 && nama_siswa];
  // A description that came with the item replaces the fields of its rows altogether.
  const parts = item.about ? [item.about] : named;
  return [NAMES[item.table] ?? 'Data', ...parts.filter(Boolean)].join(' · ');
}

/** What the school has refused of this user's work, and why. It stays until it has arrived. */
export function RefusedWrites({ onClose }: { onClose: () => void }) {
  const [sending, setSending] = useState<string | null>(null);
  // An item may stop counting as refused while it is being sent. Matching it by id as well keeps
  // its row, with the busy button, from vanishing before the answer is there.
  const items = useOfflineQueue().filter(item => isRefusedHere(item) || item.id === sending);

  // Serves both the button that keeps the marks and, after a confirmation, the one that deletes.
  async function keep(id: string) {
    setSending(id);
    await keepMarks(id);
    setSending(null);
  }

  /** Nothing else would ever take it away. */
  async function discard(item: OfflineQueueItem) {
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      title: 'Hapus dari Perangkat?',
      text: `${titleOf(item)} di sekolah tidak berubah. Yang ada di perangkat ini akan dihapus.`,
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Closing or cancelling the dialog leaves the item in the queue.
    if (isConfirmed) await keep(item.id);
  }

  async function send(id: string) {
    setSending(id);
    // A false answer is an expected outcome and gets a warning toast. The item can then be tried
    // again from the same list.
    const hasArrived = await sendAgain(id);
    if (hasArrived) dialogService.toast('Terkirim', 'success', 'Data sudah diterima server.');
    else dialogService.toast('Belum diterima', 'warning', 'Periksa alasannya, lalu coba lagi nanti.');
    // From here on the item shows only if it is still refused, so one that has arrived leaves the
    // list now.
    setSending(null);
  }

  // The send button stands in every row. An undecided item has the keep button beside it and calls
  // sending 'Ganti', since it is a choice between two values; an overtaken item can be deleted.
  return (
    <Panel
      open
      onClose={onClose}
      title="Data yang Ditolak"
      note="Data ini masih tersimpan di perangkat Anda, tetapi belum diterima server."
      toRead
    >
      {items.length === 0 && <p className="text-muted text-sm">Tidak ada lagi data yang ditolak.</p>}
      <ul className="divide-y divide-line">
        {items.map(item => (
          <li key={item.id} className="flex flex-wrap items-start gap-x-4 gap-y-2 py-3">
            <div className="min-w-0 flex-1 basis-56 text-sm">
              <p className="font-semibold">{titleOf(item)}</p>
              <p className="text-muted">
                {formatLongDate(new Date(item.timestamp))}, {clockWithPoint(new Date(item.timestamp))}
              </p>
              <p className="mt-1">{refusalOf(item)}</p>
              {wordsOf(item) && (
                <p className="mt-1 whitespace-pre-line">
                  <b className="font-semibold">Catatan Anda:</b> {wordsOf(item)}
                </p>
              )}
            </div>
            <div className="flex gap-2">
              {item.undecided && (
                <Button disabled={sending !== null} onClick={() => void keep(item.id)}>
                  Pertahankan
                </Button>
              )}
              {isOvertaken(item) && (
                <Button disabled={sending !== null} onClick={() => void discard(item)}>
                  Hapus
                </Button>
              )}
              <Button
                busy={sending === item.id}
                disabled={sending !== null}
                onClick={() => void send(item.id)}
              >
                {item.undecided ? 'Ganti' : 'Kirim ulang'}
              </Button>
            </div>
          </li>
        ))}
      </ul>
    </Panel>
  );
}
