/*
 * Turns each card the camera reads into a late entry in the device's buffer and leaves the sending
 * to the upload hook. A scan goes through handleGateScan, which finds the student in the roll,
 * turns away whoever already waits or is already booked, stores the entry and only then reports it
 * to the hook, which restarts its countdown. The buffer is what gets sent; the list of recent
 * names is kept for display alone and so survives an upload. Closing offers to send what still
 * waits, and whatever isn't sent stays on the device for the next opening.
 */
import { useQuery } from '@tanstack/react-query';
import { CloudUpload, Volume2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { useToday } from '@/core/lib/useToday';
import { CameraView, type ScanAnswer } from '@/core/scanner/CameraView';
import { cardKey, studentOfCard } from '@/core/scanner/studentCard';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Panel } from '@/ui/Panel';
import { Spinner } from '@/ui/Spinner';
import { TextField } from '@/ui/TextField';
import { LATE_POINTS, USUAL_REASON } from '../../shared/points';
import { schoolRoll } from '../../shared/roll';
import { lateToday } from '../feed';
import { type GateScanEntry, lateEntry } from './gateScan';
import { addToBuffer, scanBuffer, scannedToday, useScanBuffer, wasSentToday } from './scanBuffer';
import { gateToast, useGateUpload } from './useGateUpload';

/**
 * Limits the list on screen, not the buffer, which may hold more.
 */
const RECENT = 10;

interface GateLatenessScannerProps {
  user: SessionUser;
  onClose: () => void;
}

/** The lane for late students at the gate: a card a second, whatever the network does. */
export function GateLatenessScanner({ user, onClose }: GateLatenessScannerProps) {
  const { id_sekolah } = user;
  const today = useToday();
  // Without the roll no card can be matched to a student, so scans are turned away until it has
  // loaded.
  const roll = useQuery(schoolRoll(id_sekolah));
  // Whom another gate has booked already.
  const late = useQuery(lateToday(id_sekolah, today));
  // Subscribes to the buffer, so a scan and a finished upload both render the panel anew. The
  // heading needs that too, because scannedToday reads the store without a subscription of its
  // own.
  const waiting = useScanBuffer(id_sekolah);
  // Starts with what an earlier session left in the buffer and then goes its own way: uploaded
  // names stay listed.
  const [recent, setRecent] = useState<readonly GateScanEntry[]>(() =>
    scanBuffer(id_sekolah).slice(0, RECENT),
  );
  // Goes into each entry at the moment of its scan. A later change leaves the entries already in
  // the buffer as they are, and a blank text becomes the usual reason in lateEntry.
  const [reason, setReason] = useState(USUAL_REASON);
  const { isUploading, secondsLeft, cardAccepted, uploadScanBuffer } = useGateUpload(id_sekolah);
  const count = waiting.length;

  // The browser asks before the page is left as long as entries wait. The effect hangs on the
  // count, so the listener goes once the buffer is empty.
  useEffect(() => {
    if (count === 0) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  }, [count]);

  // Answers without waiting for the network. The checks run from the roll to the buffer to what
  // was already booked, and a card that fails one of them changes neither the buffer nor the
  // countdown.
  function handleGateScan(text: string): ScanAnswer {
    if (!roll.data) {
      // Starts a failed load again, but leaves one that is still running alone.
      if (!roll.isFetching) void roll.refetch();
      gateToast('warning', 2000, 'Daftar siswa belum dimuat', 'Tunggu sebentar, lalu scan kartu ini lagi.');
      return { tone: 'attention' };
    }
    const student = studentOfCard(id_sekolah, text, roll.data);
    if (!student) {
      const title = `NIS "${cardKey(text)}" Tidak Dikenali`;
      gateToast('warning', 2000, title, 'Pastikan siswa sudah terdaftar di sistem.');
      return { tone: 'attention' };
    }
    // Reads the store and not `waiting`, which is as old as the last render: a second scan may
    // come before the next one.
    if (scanBuffer(id_sekolah).some(({ nis }) => nis === student.nis)) {
      gateToast('info', 1800, `${student.nama} Sudah Ada di Antrean`);
      return { tone: 'attention' };
    }
    // The device's own list knows what it has handed on, even if the query hasn't been read since;
    // the query adds what other gates booked. While the query has no data, the device's list
    // decides alone.
    if (wasSentToday({ id_sekolah, nis: student.nis }) || late.data?.some(({ nis }) => nis === student.nis)) {
      gateToast('info', 1800, `${student.nama} Sudah Tercatat Hari Ini`);
      return { tone: 'attention' };
    }
    const entry = lateEntry(user, student, reason);
    // Writing to localStorage throws when the store is full. The card then reaches neither the
    // list nor the countdown, and can be held up again.
    try {
      addToBuffer(entry);
    } catch (error) {
      gateToast('error', 4000, `${student.nama} belum tercatat`, messageOf(error));
      return { tone: 'trouble' };
    }
    setRecent(entries => [entry, ...entries].slice(0, RECENT));
    // Must come after addToBuffer, because the hook counts the buffer to see whether a batch is
    // full.
    cardAccepted();
    return {
      tone: 'good',
      name: entry.nama_siswa,
      detail: `${entry.kelas} · ${entry.nis} · ${entry.jam_kedatangan}`,
      figure: `+${LATE_POINTS} Poin`,
    };
  }

  // Waits for the upload before closing. A failed one closes the panel as well, since its entries
  // are still in the buffer; declining leaves them there too.
  async function close() {
    if (count > 0) {
      const { isConfirmed } = await dialogService.fire({
        icon: 'question',
        title: 'Antrean Masih Tersisa!',
        text: `Terdapat ${count} siswa di antrean lokal yang belum diunggah. Ingin mengunggahnya sekarang?`,
        confirmButtonText: 'Unggah Sekarang',
        showCancelButton: true,
        cancelButtonText: 'Simpan di Lokal & Tutup',
      });
      if (isConfirmed) await uploadScanBuffer();
    }
    onClose();
  }

  // The three figures differ on purpose. After 12 different students on a fresh day and one
  // successful upload, the footer shows 0 waiting, the heading still 12 scanned, and the list the
  // last 10 names.
  return (
    <Panel
      open
      onClose={() => void close()}
      size="full"
      closesByButton
      // Cards come first here; the reason mostly stays as it is.
      toRead
      title={
        <span className="flex items-center gap-2">
          Scan Cepat Gerbang <Badge tone="accent">Piket</Badge>
        </span>
      }
      note="Mode Non-Stop • Keterlambatan Massal"
      footer={
        <div className="flex w-full flex-wrap items-center gap-x-3 gap-y-2">
          <p className="flex-auto whitespace-nowrap text-sm">
            <span className="block text-muted text-xs">Antrean Lokal:</span>
            <b className={cx('font-semibold tabular-nums', count > 0 && 'text-attention')}>{count} Siswa</b>
          </p>
          <Button
            variant="primary"
            icon={CloudUpload}
            busy={isUploading}
            disabled={count === 0}
            onClick={() => void uploadScanBuffer()}
            className="w-56 tabular-nums max-sm:flex-auto"
          >
            {isUploading ? 'Mengunggah...' : `Upload Sekarang (${count})`}
          </Button>
        </div>
      }
    >
      <div className="mx-auto flex h-full max-w-5xl flex-col gap-3 lg:flex-row lg:gap-8">
        <div className="shrink-0 space-y-3 lg:w-110">
          <div className="flex items-center gap-2 text-sm">
            <label htmlFor="alasan-gerbang" className="text-muted">
              Alasan:
            </label>
            <TextField
              id="alasan-gerbang"
              preset
              value={reason}
              onChange={setReason}
              placeholder={USUAL_REASON}
              enterKeyHint="done"
              onKeyDown={event => event.key === 'Enter' && event.currentTarget.blur()}
              className="flex-1"
            />
            <span className="flex shrink-0 items-center gap-1 text-muted text-xs">
              <Volume2 className="size-4" aria-hidden /> Audio On
            </span>
          </div>
          <CameraView
            viewId="reader-gate"
            onScan={handleGateScan}
            renewsCooldown
            hint="Arahkan Barcode / QR ID Card Siswa"
            codeLabel="Ketik NIS"
            refusal={{
              title: 'Kamera tidak aktif atau izin ditolak.',
              action: <Button onClick={onClose}>Kembali</Button>,
            }}
          >
            {roll.isLoading && (
              <output className="absolute inset-x-0 bottom-0 flex items-center justify-center gap-2 bg-card/90 p-2 text-sm">
                <Spinner className="size-4" /> Menyiapkan Cache Siswa...
              </output>
            )}
          </CameraView>
        </div>
        <section className="flex min-h-32 flex-1 flex-col">
          <h3 className="flex justify-between gap-3 pb-1 font-semibold text-sm tabular-nums">
            Terpindai Hari Ini ({scannedToday(id_sekolah)})
            {secondsLeft !== null && (
              <span className="font-normal text-muted">Auto upload: {secondsLeft}s</span>
            )}
          </h3>
          {recent.length === 0 ? (
            <p className="py-4 text-muted text-sm">Belum ada siswa yang discan pada sesi ini.</p>
          ) : (
            <ol className="min-h-0 flex-1 divide-y divide-line overflow-y-auto text-sm tabular-nums">
              {recent.map((entry, index) => (
                <li key={entry.id} className="flex min-h-11 items-center gap-3">
                  <span className="w-5 shrink-0 text-muted">{index + 1}</span>
                  <span className="min-w-0 flex-1 truncate font-medium">{entry.nama_siswa}</span>
                  <span className="shrink-0 text-muted">
                    {entry.kelas} · {entry.nis}
                  </span>
                  <span className="shrink-0">{entry.jam_kedatangan}</span>
                </li>
              ))}
            </ol>
          )}
        </section>
      </div>
    </Panel>
  );
}
