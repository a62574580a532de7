/*
 * Lists the day's permits and offers the next step for each, beside buttons for a new permit, the
 * gate scanner and the gate PIN. One query feeds the badge and the cards, which are put into desk
 * order before they are drawn. Each card derives its step from the permit's status; the tap then
 * passes through a short lock that starts whenever the order or a status changes. The slip has its
 * own state, apart from the other two dialogs, because it can be opened from a card or straight
 * after a new permit is saved.
 */
import { useQuery } from '@tanstack/react-query';
import { ClipboardPlus, DoorOpen, KeyRound, LogIn, LogOut, QrCode, ScanLine } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { SkeletonCard } from '@/ui/Skeleton';
import { isActive, returnTime, shortTime } from '../shared/permits';
import { CatatIzinModal } from './CatatIzinModal';
import {
  confirmPermitReturn,
  type PermitRow,
  saveGatePin,
  useDeskWork,
  validatePermitExit,
} from './mutations';
import { inDeskOrder, nextStep, permitTone } from './permitList';
import { type Permit, permitsOfDay } from './queries';
import { ScanGerbangModal } from './ScanGerbangModal';
import { SlipIzinModal } from './SlipIzinModal';

/**
 * Both ends are anchored, so the whole text must be digits: 0042 passes, 123 and 12a4 don't.
 */
const PIN = /^\d{4,8}$/;

/**
 * Asks for a new PIN and stores it. A failed save is caught and told in a dialog, so the click
 * handler can start this without awaiting it.
 */
async function askGatePin(idSekolah: string): Promise<void> {
  const { isConfirmed, value } = await dialogService.fire<string>({
    title: 'Atur PIN Pos Satpam',
    text: 'PIN ini dipakai satpam pada halaman publik QR Gerbang (/gate) untuk memvalidasi siswa keluar & kembali.',
    input: 'password',
    inputPlaceholder: 'Masukkan 4–8 digit PIN angka...',
    inputAttributes: { maxLength: '8', inputMode: 'numeric', autoComplete: 'off' },
    // Trimmed here and again before saving, so the PIN that is stored is the one that was tested.
    // It stays a string throughout, which keeps leading zeros.
    inputValidator: text => (PIN.test(text.trim()) ? null : 'PIN harus berupa 4 sampai 8 digit angka.'),
    confirmButtonText: 'Simpan PIN',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Cancelling changes nothing: the PIN in use stays as it was.
  if (!isConfirmed || !value) return;
  try {
    await saveGatePin(idSekolah, value.trim());
    void dialogService.fire('PIN Tersimpan', 'PIN Pos Satpam berhasil diperbarui.', 'success');
  } catch (error) {
    void dialogService.fire('Gagal Menyimpan PIN', messageOf(error), 'error');
  }
}

/** Who may leave class or school today, and who is still out. */
export function IzinTab({ user, today }: { user: SessionUser; today: string }) {
  const permits = useQuery(permitsOfDay(user.id_sekolah, today));
  // One value for two dialogs, so the form and the scanner can't be open together.
  const [open, setOpen] = useState<'catat' | 'scan' | null>(null);
  // Holds the row itself, not its id. A slip for a new permit can therefore be shown before the
  // list has loaded that permit, and an open slip keeps the row it was given.
  const [slip, setSlip] = useState<PermitRow | null>(null);
  const close = () => setOpen(null);
  // Zero while loading too, which hides the badge; the non-null assertion on the data below relies
  // on that.
  const count = permits.data?.length ?? 0;

  return (
    <section className="space-y-4">
      <header className="flex flex-wrap items-center gap-x-4 gap-y-3">
        <div className="min-w-0 flex-1 basis-52">
          <h2 className="flex items-center gap-2 text-base">
            Izin Siswa
            {count > 0 && <Badge tone="accent">{permits.data!.filter(isActive).length} Aktif</Badge>}
          </h2>
          <p className="text-muted text-sm">Rekap Harian & Gate Pass</p>
        </div>
        <div className="grid grid-cols-2 gap-2 max-sm:w-full sm:flex">
          <Button
            icon={KeyRound}
            title="Atur PIN Pos Satpam untuk Validasi QR Gerbang"
            onClick={() => void askGatePin(user.id_sekolah)}
          >
            PIN Gerbang
          </Button>
          <Button icon={ScanLine} title="Scan QR Gerbang / Pos Satpam" onClick={() => setOpen('scan')}>
            Scan Gerbang
          </Button>
          <Button
            variant="primary"
            icon={ClipboardPlus}
            onClick={() => setOpen('catat')}
            className="max-sm:order-first max-sm:col-span-2"
          >
            Catat Izin
          </Button>
        </div>
      </header>

      <AsyncView
        query={permits}
        errorTitle="Izin hari ini belum bisa dimuat"
        loading={
          <div className="grid gap-3 lg:grid-cols-2">
            <SkeletonCard />
            <SkeletonCard />
          </div>
        }
        empty={
          <EmptyState
            icon={DoorOpen}
            title="Belum Ada Izin"
            text="Belum ada siswa yang tercatat meninggalkan area sekolah hari ini."
          />
        }
      >
        {rows => <PermitCards permits={inDeskOrder(rows)} onSlip={setSlip} />}
      </AsyncView>

      {open === 'catat' && <CatatIzinModal user={user} onClose={close} onShowQrSlip={setSlip} />}
      {open === 'scan' && <ScanGerbangModal user={user} today={today} onClose={close} />}
      {slip && <SlipIzinModal izin={slip} onClose={() => setSlip(null)} />}
    </section>
  );
}

/**
 * How long the cards ignore steps after a change: long enough to cover the second half of a double
 * tap, short enough to go unnoticed in ordinary use.
 */
const SETTLE_MS = 400;

function PermitCards({ permits, onSlip }: { permits: readonly Permit[]; onSlip: (permit: Permit) => void }) {
  // Nobody lets the wrong child out because the list moved under the thumb, nor back in with the second half of a
  // double tap.
  const movedAt = useRef(0);
  // A text that changes when a permit is added, removed, moved or given another status. A refetch
  // that brings the same rows yields the same text, so it doesn't lock the buttons again.
  const order = permits.map(({ id, status }) => `${id} ${status}`).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: counts from each new order
  useEffect(() => {
    // Runs after the first render as well, so a list that has just appeared is locked briefly too.
    // The moment sits in a ref because writing it must not cause another render.
    movedAt.current = performance.now();
  }, [order]);
  // Wraps an action so that the lock is checked at the moment of the tap, not at the time of
  // rendering.
  const step = (run: (permit: Permit) => Promise<void>) => (permit: Permit) => {
    // If the list moved at 1000 ms, a tap at 1250 is dropped and one at 1401 runs; exactly 1400 is
    // still dropped. A dropped tap is not made up for later. performance.now() never runs
    // backwards, so setting the phone's clock can't stretch the lock.
    if (performance.now() - movedAt.current > SETTLE_MS) void run(permit);
  };
  // Showing a slip skips the lock, as it records nothing. Keys are permit ids, so a card moves
  // along with its permit when the order changes.
  return (
    <ul className="grid gap-3 lg:grid-cols-2">
      {permits.map(permit => (
        <li key={permit.id} className="min-w-0">
          <PermitCard
            permit={permit}
            onSlip={() => onSlip(permit)}
            onExit={step(validatePermitExit)}
            onReturn={step(confirmPermitReturn)}
          />
        </li>
      ))}
    </ul>
  );
}

interface PermitCardProps {
  permit: Permit;
  onSlip: () => void;
  onExit: (permit: Permit) => void;
  onReturn: (permit: Permit) => void;
}

/**
 * Draws one permit with at most one step button beside the slip button. It doesn't change the
 * permit itself: a tap goes up to the list, and the new status comes back down through the permit
 * prop.
 */
function PermitCard({ permit, onSlip, onExit, onReturn }: PermitCardProps) {
  // Disables the step button while desk work is running, which the time lock alone wouldn't cover
  // if a save takes longer than 400 ms. The slip stays available.
  const { isBusy } = useDeskWork();
  // 'exit' and 'return' each bring their own button; any other result leaves the slip button alone
  // on the card.
  const step = nextStep(permit.status);
  return (
    <Card className="p-3! sm:p-4!">
      <div className="flex items-start gap-3">
        <p className="w-13 shrink-0 font-semibold text-base tabular-nums">{shortTime(permit.waktu_keluar)}</p>
        <div className="min-w-0 flex-1 text-sm">
          <p className="flex items-start justify-between gap-2">
            <b className="line-clamp-2 font-semibold leading-snug">{permit.nama_siswa}</b>
            <Badge tone={permitTone(permit.status)}>{permit.status}</Badge>
          </p>
          <p className="text-muted tabular-nums">
            {permit.kelas}
            {returnTime(permit) && ` • Kembali ${shortTime(returnTime(permit))}`}
            <span className="max-sm:hidden"> • {permit.kategori_izin || 'Meninggalkan Kelas'}</span>
          </p>
        </div>
      </div>
      <div className="mt-1.5 flex flex-wrap items-center justify-end gap-2">
        <p className="min-w-0 grow basis-28 truncate text-muted text-sm">
          <span className="sr-only">Alasan:</span> "{permit.alasan}"
        </p>
        <div className="flex gap-2">
          <Button size="sm" variant="ghost" icon={QrCode} title="Lihat & Cetak QR Slip Izin" onClick={onSlip}>
            QR Slip
          </Button>
          {step === 'exit' && (
            <Button
              size="sm"
              icon={LogOut}
              title="Validasi Siswa Keluar Gerbang"
              disabled={isBusy}
              onClick={() => onExit(permit)}
            >
              Validasi Keluar
            </Button>
          )}
          {step === 'return' && (
            <Button
              size="sm"
              icon={LogIn}
              title="Konfirmasi Siswa Kembali ke Sekolah"
              disabled={isBusy}
              onClick={() => onReturn(permit)}
            >
              Konfirmasi Kembali
            </Button>
          )}
        </div>
      </div>
    </Card>
  );
}
