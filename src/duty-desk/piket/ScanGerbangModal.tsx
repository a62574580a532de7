/*
 * Turns a scanned or typed permit code into a recorded passage at the gate. `answer` parses the
 * code, looks the permit up, shows it and, in automatic mode, passes it to `record`; otherwise the
 * button under the shown permit does so through `press`. Both ways write through `record`, and
 * `scanStep` decides from the permit's status which step is due. The result of a write replaces
 * the shown permit, so the next step follows from the new status.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { CameraView, type ScanAnswer } from '@/core/scanner/CameraView';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { Switch } from '@/ui/Switch';
import { parsePermitQr, permitGroup, returnTime, shortTime } from '../shared/permits';
import { recordScanExit, recordScanReturn } from './mutations';
import { wib } from './permitSlip';
import { findPermit, type Permit } from './queries';

const HISTORY = 5;
/**
 * Counted from the end of a write, whether it succeeded or failed.
 */
const SETTLE_MS = 800;
const REFUSAL = {
  title: 'Kamera tidak ditemukan atau izin diblokir',
  text: 'Pastikan browser diberi izin mengakses kamera.',
};

type Step = 'exit' | 'return' | null;

/** What a slip at the camera may do. The homeroom teacher's approval alone opens no gate. */
function scanStep({ status }: Permit): Step {
  // A waiting permit leads to 'exit', which sets 'Belum Kembali'; that status leads to 'return',
  // which sets 'Sudah Kembali'.
  if (permitGroup(status) === 'waiting') return 'exit';
  return status === 'Belum Kembali' ? 'return' : null;
}

interface ScanGerbangModalProps {
  user: SessionUser;
  today: string;
  onClose: () => void;
}

/** Reads slips at the desk: the first time a student goes, the second time the student is back. */
export function ScanGerbangModal({ user, today, onClose }: ScanGerbangModalProps) {
  const [permit, setPermit] = useState<Permit | null>(null);
  const [isAuto, setAuto] = useState(true);
  const [isBusy, setBusy] = useState(false);
  const [history, setHistory] = useState<readonly Permit[]>([]);

  async function record(found: Permit, step: 'exit' | 'return'): Promise<ScanAnswer> {
    // Only going out is bound to the permit's own date. A student who left yesterday and still
    // reads 'Belum Kembali' can be recorded as back today.
    if (step === 'exit' && found.tanggal !== today) {
      return { tone: 'trouble', name: found.nama_siswa, detail: 'Izin ini bukan untuk hari ini.' };
    }
    setBusy(true);
    try {
      // Both calls resolve to the permit with its new status and time, and reject when a colleague
      // was quicker; the `catch` below turns the rejection into an answer.
      const changed = await (step === 'exit' ? recordScanExit(found) : recordScanReturn(found));
      setPermit(changed);
      // Newest first, each permit once: with 5, 4, 3, 2, 1 in the list, a new step for 3 gives 3,
      // 5, 4, 2, 1, and then 6 gives 6, 3, 5, 4, 2.
      setHistory(rows => [changed, ...rows.filter(({ id }) => id !== changed.id)].slice(0, HISTORY));
      const detail =
        step === 'exit'
          ? `Tercatat KELUAR gerbang pukul ${wib(changed.waktu_keluar)}`
          : `Tercatat kembali pukul ${wib(changed.waktu_kembali)}`;
      return { tone: 'good', name: `${changed.nama_siswa} (${changed.kelas})`, detail };
    } catch (error) {
      return { tone: 'trouble', name: found.nama_siswa, detail: messageOf(error) };
    } finally {
      // The next step's button stands where this one stood: a second tap isn't meant for it.
      setTimeout(() => setBusy(false), SETTLE_MS);
    }
  }

  async function answer(code: string): Promise<ScanAnswer> {
    const id = parsePermitQr(code);
    if (!id) {
      const detail = 'Format QR tidak dikenali oleh sistem gerbang.';
      return { tone: 'attention', name: 'Bukan QR Izin Siswa', detail };
    }
    let found: Permit | undefined;
    try {
      // A failed lookup and a permit that isn't there get different answers: the first may succeed
      // on a second try. In either case the permit shown before stays on screen.
      found = await findPermit(user.id_sekolah, id);
    } catch (error) {
      return { tone: 'trouble', name: 'Izin belum bisa diperiksa', detail: messageOf(error) };
    }
    if (!found) {
      const detail = 'Data izin ini tidak terdaftar di sistem.';
      return { tone: 'trouble', name: 'Izin Tidak Ditemukan', detail };
    }
    setPermit(found);
    const step = scanStep(found);
    // Automatic mode covers both steps, going out as well as coming back. With it off, or with no
    // step due, the answer gives name and status, and nothing is written.
    if (isAuto && step) return record(found, step);
    return { tone: 'good', name: `${found.nama_siswa} (${found.kelas})`, detail: found.status };
  }

  // A tap has no camera view to show its answer, so it is put into a toast or an error dialog.
  // `record` returns 'good' or 'trouble' and no other tone.
  async function press(found: Permit, step: 'exit' | 'return') {
    const { tone, name, detail } = await record(found, step);
    if (tone === 'good') dialogService.toast(String(name), 'success', String(detail));
    else void dialogService.fire({ title: 'Error', text: String(detail), icon: 'error' });
  }

  return (
    <Panel
      open
      onClose={onClose}
      title="Validasi Gerbang & Pos Satpam"
      note="Scan QR Slip Izin Siswa Keluar / Masuk"
      footer={<Button onClick={onClose}>Tutup Scanner</Button>}
    >
      <Switch
        checked={isAuto}
        onChange={setAuto}
        label="Auto Check-in Kembali"
        hint="Otomatis ubah status saat QR terbaca"
      />
      <CameraView
        viewId="reader-gate-izin"
        className="mt-3"
        cooldownMs={3000}
        // A slip that is held up longer is still one passage.
        renewsCooldown
        codeLabel="Ketik kode izin"
        hint="Arahkan kamera ke QR Slip Izin siswa untuk memvalidasi."
        refusal={REFUSAL}
        onScan={answer}
      />
      {permit && <ShownPermit permit={permit} isBusy={isBusy} onStep={step => void press(permit, step)} />}
      {history.length > 0 && (
        <div className="mt-5 text-sm">
          <h3 className="font-medium">Riwayat Validasi Terakhir:</h3>
          <ul className="divide-y divide-line">
            {history.map(({ id, nama_siswa, kelas, waktu_keluar, waktu_kembali }) => (
              <li key={id} className="flex justify-between gap-3 py-2 tabular-nums">
                <span className="min-w-0 truncate">
                  {nama_siswa} ({kelas})
                </span>
                {shortTime(waktu_kembali || waktu_keluar)} WIB
              </li>
            ))}
          </ul>
        </div>
      )}
    </Panel>
  );
}

interface ShownPermitProps {
  permit: Permit;
  isBusy: boolean;
  onStep: (step: 'exit' | 'return') => void;
}

function ShownPermit({ permit, isBusy, onStep }: ShownPermitProps) {
  // Derived from the permit and not stored, so the button changes from the first step to the
  // second as soon as the changed permit comes in.
  const step = scanStep(permit);
  // A status outside this table, such as 'Belum Kembali', falls back to 'attention'; the cast is
  // there for the lookup's type alone.
  const tone = { 'Sudah Kembali': 'good', Pulang: 'trouble' } as const;
  return (
    <div className="mt-4">
      <p className="flex items-center justify-between gap-3">
        <span className="min-w-0">
          <b className="font-semibold">{permit.nama_siswa}</b>
          <span className="block text-muted text-sm">
            Kelas {permit.kelas} • NIS: {permit.nis || '-'}
          </span>
        </span>
        <Badge tone={tone[permit.status as keyof typeof tone] ?? 'attention'}>{permit.status}</Badge>
      </p>
      <Facts
        facts={[
          ['Keperluan:', permit.alasan],
          ['Jam Keluar:', wib(permit.waktu_keluar)],
          !!returnTime(permit) && ['Jam Kembali:', wib(returnTime(permit))],
        ]}
      />
      {step && (
        <Button
          wide
          variant="primary"
          size="lg"
          busy={isBusy}
          onClick={() => onStep(step)}
          className="mt-3 min-h-16! text-balance"
        >
          {step === 'exit'
            ? '[Scan 1] Validasi Siswa Keluar Gerbang'
            : '[Scan 2] Konfirmasi Siswa Sudah Masuk Kembali'}
        </Button>
      )}
      {permit.status === 'Sudah Kembali' && (
        <Notice tone="good" className="mt-3">
          Izin Telah Selesai (Siswa Berada di Sekolah)
        </Notice>
      )}
    </div>
  );
}
