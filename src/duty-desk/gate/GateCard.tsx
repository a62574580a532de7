/*
 * Shows one scanned permit to the person at the gate and records the student's passing. The
 * permit's status is reduced to a group, and the group picks the coloured band, the progress
 * display and the next step; a group without a step gets the button for the next scan instead. A
 * tap sends the action with the PIN and shows the outcome above the button. The card keeps no copy
 * of the permit, so the band and the step move on when the parent hands down a permit with a new
 * status.
 */
import { useQuery } from '@tanstack/react-query';
import { Check, ScanLine } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Notice } from '@/ui/Notice';
import { TextField } from '@/ui/TextField';
import { type GateAction, type PermitGroup, passesGate, permitGroup, shortTime } from '../shared/permits';
import { type GatePermit, keptPin, schoolStaff, submitGateAction } from './gatePermit';
import { playGateTone } from './gateTone';

interface Band {
  look: string;
  badge: string;
  /**
   * A function, because some bands quote a time from the permit.
   */
  line: (permit: GatePermit) => string;
}

/**
 * Complete by type: a new group doesn't compile until it has a band here.
 */
const BANDS: Record<PermitGroup, Band> = {
  done: {
    look: 'bg-good',
    badge: 'SUDAH KEMBALI (SELESAI)',
    line: ({ waktu_kembali }) => `Siswa telah aman kembali ke sekolah pukul ${shortTime(waktu_kembali)} WIB`,
  },
  home: {
    look: 'bg-trouble',
    badge: 'IZIN PULANG KE RUMAH',
    line: () => 'Siswa telah diizinkan pulang ke rumah oleh piket',
  },
  waiting: {
    look: 'bg-info',
    badge: 'SCAN 1: MENUNGGU KELUAR GERBANG',
    line: () => 'Siswa membawa izin resmi dari piket, siap keluar gerbang',
  },
  out: {
    look: 'bg-attention',
    badge: 'SCAN 2: SEDANG DI LUAR SEKOLAH',
    line: ({ waktu_keluar }) => `Siswa sedang berada di luar sejak ${shortTime(waktu_keluar)} WIB`,
  },
};

/**
 * Takes the place of the group's band whenever passesGate says no, whatever the group is.
 */
const NO_GATE: Band = {
  look: 'bg-good',
  badge: 'TIDAK PERLU LEWAT GERBANG',
  line: ({ kategori_izin, waktu_keluar }) =>
    `Izin "${kategori_izin}" dicatat Meja Piket pukul ${shortTime(waktu_keluar)} WIB`,
};

interface Step {
  action: GateAction;
  label: string;
  running: string;
  hint: string;
}

/**
 * Partial on purpose of the lookup: "done" has no entry, and the undefined result is what brings
 * up the scan button.
 */
const STEPS: Partial<Record<PermitGroup, Step>> = {
  waiting: {
    action: 'keluar',
    label: '[SCAN 1] IZINKAN SISWA KELUAR GERBANG',
    running: 'Mencatat Waktu Keluar...',
    hint: 'Ketuk tombol saat siswa melewati pos gerbang. Waktu keluar akan tercatat otomatis.',
  },
  out: {
    action: 'kembali',
    label: '[SCAN 2] KONFIRMASI SISWA KEMBALI',
    running: 'Mencatat Waktu Kembali...',
    hint: 'Ketuk tombol saat siswa tiba kembali di gerbang. Status Meja Piket akan terbarui "Sudah Kembali".',
  },
  home: {
    action: 'pulang',
    label: 'VALIDASI SISWA PULANG KE RUMAH',
    running: 'Mencatat Waktu Pulang...',
    hint: 'Siswa telah diizinkan meninggalkan sekolah dan pulang ke rumah (Izin Selesai).',
  },
};

/**
 * Keyed by action and not by group, since a waiting permit can take two: "keluar" by the large
 * button or "kembali" by the shortcut. The time passed in is the one that the submission resolves
 * to.
 */
const DONE: Record<GateAction, (time: string) => string> = {
  keluar: time => `[SCAN 1 SUKSES] Siswa diizinkan keluar gerbang pukul ${time} WIB.`,
  kembali: time => `[SCAN 2 SUKSES] Siswa dicatat kembali ke sekolah pukul ${time} WIB.`,
  pulang: time => `Siswa divalidasi pulang ke rumah pukul ${time} WIB.`,
};

/**
 * How long the buttons stay locked after a success; a failure skips this wait, so another try is
 * possible at once.
 */
const SETTLE_MS = 800;

/** One permit at the gate, with the one large button that it is about. */
export function GateCard({ permit, onScan }: { permit: GatePermit; onScan: () => void }) {
  const { id_sekolah, status } = permit;
  // The function form reads the kept PIN when the card mounts, not on every render.
  const [pin, setPin] = useState(() => keptPin(id_sekolah));
  // Holds which action runs rather than a plain flag: any action locks both buttons, but the large
  // one shows its running label just for its own.
  const [acting, setActing] = useState<GateAction | null>(null);
  const [answer, setAnswer] = useState<{ isGood: boolean; text: string } | null>(null);
  // Until this has data, also while loading or after an error, the PIN field is shown.
  const staff = useQuery(schoolStaff(id_sekolah));
  // Null for a status that belongs to no group; there is then no step, and a permit that does pass
  // the gate gets the grey band.
  const group = permitGroup(status);
  const step = group && STEPS[group];
  const passes = passesGate(permit);

  // Runs one action from tap to unlock. The old answer is cleared first, so that a message from an
  // earlier attempt doesn't stand beside the new one. Errors end here as a notice and a warning
  // tone, and callers can therefore drop the promise.
  async function act(action: GateAction) {
    if (acting) return;
    setActing(action);
    setAnswer(null);
    try {
      // Tone and message wait for this to resolve, so success isn't announced before the action
      // has gone through. The PIN is trimmed here because the field keeps it as typed.
      const time = await submitGateAction(permit, action, pin.trim());
      playGateTone('success');
      setAnswer({ isGood: true, text: DONE[action](time) });
      // The next step's button stands where this one stood: a second tap isn't meant for it.
      await new Promise(resolve => setTimeout(resolve, SETTLE_MS));
    } catch (error) {
      playGateTone('warn');
      setAnswer({ isGood: false, text: messageOf(error) });
    }
    // Reached after success and failure alike, since the catch doesn't throw again; without it the
    // buttons would stay locked.
    setActing(null);
  }

  // A permit to go home ends at the gate, so it gets neither the tracker nor a time of return.
  return (
    <>
      <StatusBand permit={permit} band={passes ? group && BANDS[group] : NO_GATE} />
      <div className="flex-1 space-y-4 px-4 py-4">
        {passes && group && group !== 'home' && <Tracker permit={permit} group={group} />}
        <div>
          <p className="text-muted">Nama Siswa</p>
          <h2 className="break-words font-bold text-[28px] leading-tight">{permit.nama_siswa}</h2>
          <p className="mt-1 text-muted">
            Kelas {permit.kelas}
            {permit.nis && ` · NIS: ${permit.nis}`}
          </p>
        </div>
        {passes && (
          <dl className="grid grid-cols-2 gap-3">
            <Time label="Jam Keluar" time={permit.waktu_keluar} none="Saat Validasi" />
            {group !== 'home' && <Time label="Jam Kembali" time={permit.waktu_kembali} none="— Belum —" />}
          </dl>
        )}
        <div className="text-muted">
          <p>Keperluan / Alasan: "{permit.alasan}"</p>
          <p>
            Kategori: {permit.kategori_izin || 'Izin Keluar'} · Petugas:{' '}
            {permit.petugas_piket || 'Piket Sekolah'}
          </p>
        </div>
        {step && <p className="font-medium">{step.hint}</p>}
        {group === 'waiting' && (
          <Button wide disabled={acting !== null} onClick={() => void act('kembali')}>
            Siswa langsung kembali? Klik di sini untuk selesaikan
          </Button>
        )}
        {step && !staff.data && (
          <p className="text-muted">
            PIN disimpan sementara selama shift di browser ini agar satpam cukup mengetik sekali.
          </p>
        )}
      </div>

      <div className="sticky bottom-0 space-y-3 border-line border-t bg-card px-4 py-3">
        {/* Here, where the thumb is: above the name it would be out of sight on a small phone. */}
        {answer && <Notice tone={answer.isGood ? 'good' : 'trouble'}>{answer.text}</Notice>}
        {step ? (
          <>
            {staff.data ? (
              <p className="text-good">Terautentikasi sebagai Petugas Sekolah</p>
            ) : (
              <PinField pin={pin} onChange={setPin} />
            )}
            <GateButton
              busy={acting === step.action}
              disabled={acting !== null}
              onClick={() => void act(step.action)}
            >
              {acting === step.action ? step.running : step.label}
            </GateButton>
          </>
        ) : (
          <Button wide variant="primary" size="lg" icon={ScanLine} className="min-h-16!" onClick={onScan}>
            Scan Siswa Lainnya
          </Button>
        )}
      </div>
    </>
  );
}

/**
 * Without a band it falls back to grey and the raw status in capitals, and sends the student to
 * the desk. As an output element it is a live region, so screen readers can announce a changed
 * status.
 */
function StatusBand({ permit, band }: { permit: GatePermit; band: Band | null }) {
  return (
    <output className={cx('block px-4 py-4 text-white', band ? band.look : 'bg-muted')}>
      <b className="block font-bold text-xl leading-tight">
        {band ? band.badge : permit.status.toUpperCase()}
      </b>
      <span>
        {band
          ? band.line(permit)
          : // "DISETUJUI" alone reads like leave to pass, and the desk would never know.
            'Belum berlaku di gerbang. Arahkan siswa ke Meja Piket.'}
      </span>
    </output>
  );
}

/**
 * Draws the way out and back as two stages with a bar between. Waiting gives an empty bar with
 * stage 1 next, out a half bar with stage 2 next, and done a full bar with both ticked.
 */
function Tracker({ permit, group }: { permit: GatePermit; group: PermitGroup }) {
  // Every group but "waiting" counts as out, "home" too, which is why the card doesn't render the
  // tracker for it.
  const isOut = group !== 'waiting';
  const isBack = group === 'done';
  const time = (stored: string | null, none: string) => (stored ? `${shortTime(stored)} WIB` : none);
  return (
    <ol className="flex items-center gap-3">
      <Stage
        number={1}
        name="Keluar"
        time={time(permit.waktu_keluar, 'Menunggu')}
        isDone={isOut}
        isNext={!isOut}
      />
      <li aria-hidden className="h-1 flex-1 overflow-hidden rounded-full bg-line">
        <span className={cx('block h-full bg-good', isBack ? 'w-full' : isOut ? 'w-1/2' : 'w-0')} />
      </li>
      <Stage
        number={2}
        name="Kembali"
        time={time(permit.waktu_kembali, 'Belum')}
        isDone={isBack}
        isNext={isOut && !isBack}
      />
    </ol>
  );
}

/**
 * Done and next exclude each other in what Tracker passes. Both can be false: stage 2 is neither
 * while the student still waits to leave.
 */
interface StageProps {
  number: number;
  name: string;
  time: string;
  isDone: boolean;
  isNext: boolean;
}

/**
 * Colour isn't the sole sign of progress: a finished stage swaps its number for a labelled tick,
 * and the next one is marked with aria-current.
 */
function Stage({ number, name, time, isDone, isNext }: StageProps) {
  return (
    <li className="flex items-center gap-2" aria-current={isNext ? 'step' : undefined}>
      <span
        className={cx(
          'grid size-9 shrink-0 place-items-center rounded-full border-2 font-semibold',
          isDone && 'border-good bg-good text-white',
          isNext && 'border-accent text-accent-strong',
          !isDone && !isNext && 'border-line text-muted',
        )}
      >
        {isDone ? <Check className="size-5" aria-label="Selesai" /> : number}
      </span>
      <span className="leading-tight">
        <b className="block font-semibold">
          {number}. {name}
        </b>
        <span className="text-muted tabular-nums">{time}</span>
      </span>
    </li>
  );
}

/**
 * A null or empty time shows the substitute text as it is, without "WIB" behind it.
 */
function Time({ label, time, none }: { label: string; time: string | null; none: string }) {
  return (
    <div className="rounded-card border border-line bg-card px-3.5 py-2.5">
      <dt className="text-muted">{label}</dt>
      <dd className="font-semibold text-xl tabular-nums">{time ? `${shortTime(time)} WIB` : none}</dd>
    </div>
  );
}

/**
 * The PIN stays a string, so "0042" keeps its zeros. The numeric input mode merely suggests a
 * keypad and doesn't keep letters out.
 */
function PinField({ pin, onChange }: { pin: string; onChange: (pin: string) => void }) {
  return (
    <TextField
      label="PIN Pos Satpam (Wajib Validasi)"
      type="password"
      inputMode="numeric"
      autoComplete="off"
      maxLength={12}
      placeholder="Masukkan PIN gerbang sekolah..."
      value={pin}
      onChange={onChange}
    />
  );
}

/**
 * The caller sets disabled during its own action as well, so busy and disabled can both be true.
 */
interface GateButtonProps {
  busy: boolean;
  disabled: boolean;
  onClick: () => void;
  children: ReactNode;
}

function GateButton({ busy, disabled, onClick, children }: GateButtonProps) {
  // While its own action runs, the button is passed as busy and not as disabled; a tap that still
  // gets through ends at the check in act. During the shortcut's action, busy is false and the
  // button is plainly disabled.
  return (
    <Button
      wide
      variant="primary"
      size="lg"
      busy={busy}
      disabled={disabled && !busy}
      onClick={onClick}
      className="min-h-16! text-balance font-semibold!"
    >
      {children}
    </Button>
  );
}
