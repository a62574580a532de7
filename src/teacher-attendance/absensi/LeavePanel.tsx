/*
 * Lets a teacher ask for leave today and hand over tasks for the lessons missed. Today's slots are
 * joined into blocks, and what is typed for each is kept under the block's id until sending.
 * Sending goes through the `send` gate of the page, and its outcome decides what follows: thanks
 * and closing by itself, a message that the request waits on the device, or a form that stays
 * open. The fields are not emptied here, so the parent has to give a new key for an empty form.
 */
import { CircleCheck, Send } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import type { SessionUser } from '@/core/session/sessionRecord';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { FileField } from '@/ui/FileField';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { TextArea } from '@/ui/TextArea';
import { EVIDENCE_KINDS, TASK_KINDS } from './mutations';
import type { TeachingSlot } from './queries';
import {
  compressEvidenceImage,
  LEAVE_CATEGORIES,
  type LeaveCategory,
  submitLeaveRequest,
} from './submitLeaveRequest';
import { buildTeachingBlocks, periodsOf, type TeachingBlock } from './teachingBlocks';

/**
 * In bytes, so 10 MB; it holds for the evidence and for each task's file alike.
 */
const LARGEST_FILE = 10_000_000;
const THANKS_MS = 2000;

interface Task {
  tugas: string;
  file: File | null;
}

/**
 * Stands in for a block that nobody has touched yet. It is shared, so changes are made on a copy.
 */
const NO_TASK: Task = { tugas: '', file: null };

interface LeavePanelProps {
  user: SessionUser;
  /**
   * The panel stays mounted when this is false, so what was typed outlives a mere closing.
   */
  open: boolean;
  /** Today's lessons; null when they could not be read. */
  slots: readonly TeachingSlot[] | null;
  /** Runs one at a time, and does nothing while another is under way. */
  send: <T>(work: () => Promise<T>) => Promise<T | undefined>;
  onClose: () => void;
}

/** Asks for leave today, and leaves a task for every lesson that somebody else will have to watch over. */
export function LeavePanel({ user, open, slots, send, onClose }: LeavePanelProps) {
  const [category, setCategory] = useState<LeaveCategory>('Sakit');
  const [reason, setReason] = useState('');
  const [evidence, setEvidence] = useState<File | null>(null);
  // Holds entries only for blocks that were edited; read it through taskOf, which fills the gaps.
  const [tasks, setTasks] = useState<Record<string, Task>>({});
  // Turns on at the first attempt with a task missing. Before that, empty fields are not marked as
  // errors.
  const [isChecked, setChecked] = useState(false);
  const [isUploading, setUploading] = useState(false);
  const [isSent, setSent] = useState(false);
  // Slots that could not be read give no blocks, so no task is demanded and the request can still
  // go out; a notice asks the teacher to pass the tasks on in person.
  const blocks = useMemo(() => buildTeachingBlocks(slots ?? []), [slots]);
  const taskOf = ({ id }: TeachingBlock) => tasks[id] ?? NO_TASK;

  // The cleanup stops the timer when the panel is taken away, so that onClose does not fire for a
  // panel that is gone.
  useEffect(() => {
    if (!isSent) return;
    const timer = setTimeout(onClose, THANKS_MS);
    return () => clearTimeout(timer);
  }, [isSent, onClose]);

  async function submit() {
    // Only spaces count as missing too. The search stops at the first such block, which is where
    // the focus will go.
    const missing = blocks.find(block => !taskOf(block).tugas.trim());
    if (missing) {
      setChecked(true);
      const text = 'Anda wajib mengisi instruksi tugas pengganti untuk setiap jadwal mengajar Anda hari ini.';
      // The id is escaped because it may hold characters that mean something in a selector. It
      // must match the id that BlockTask gives its frame.
      const field = `#tugas-${CSS.escape(missing.id)} textarea`;
      // The focus waits until the warning has been closed; set earlier, the dialog could take it
      // away again.
      return void dialogService
        .fire('Peringatan', text, 'warning')
        .then(() => document.querySelector<HTMLElement>(field)?.focus());
    }
    // One entry for each block, in the order of the blocks, with the task's text and file laid
    // beside it.
    const request = {
      category,
      reason,
      evidence,
      tasks: blocks.map(block => ({ block, ...taskOf(block) })),
    };
    // Undefined comes back when something else was being sent. Neither branch below applies then,
    // and the form stays open with its contents.
    const outcome = await send(() => submitLeaveRequest(user, request, setUploading));
    if (outcome === 'sent') setSent(true);
    if (outcome !== 'waiting') return;
    // Closes first, so that the message does not lie over an open form that invites a second try.
    onClose();
    const text =
      'Pengajuan izin Anda belum diterima sekolah. Pengajuan ini menunggu di perangkat Anda dan dikirim saat ada koneksi.';
    void dialogService.fire('Tersimpan Offline', text, 'info');
  }

  // Takes the form's place in an open panel until the timer above closes it.
  if (isSent)
    return (
      <Panel open={open} onClose={onClose} title="Pengajuan Izin" size="sm">
        <div role="status" className="flex flex-col items-center px-4 py-8 text-center">
          <CircleCheck className="size-14 text-good" strokeWidth={1.5} aria-hidden />
          <p className="mt-3 font-semibold text-lg">Terkirim!</p>
          <p className="text-muted text-sm">
            Pengajuan izin Anda telah dicatat dan menunggu konfirmasi Admin.
          </p>
        </div>
      </Panel>
    );

  // An empty reason locks the send button, while a missing task is reported only on sending,
  // because the teacher must be told which class it is.
  return (
    <FormPanel
      open={open}
      onClose={onClose}
      title="Pengajuan Izin"
      note="Ketidakhadiran Hari Ini"
      onSave={submit}
      action="Kirim Pengajuan"
      busyAction={isUploading ? 'MENGUNGGAH...' : 'MENGIRIM...'}
      icon={Send}
      disabled={!reason.trim()}
    >
      <div className="space-y-5">
        <div>
          <p aria-hidden="true" className="mb-1.5 font-medium text-sm">
            Kategori Izin
          </p>
          <ChoiceTiles
            label="Kategori Izin"
            options={LEAVE_CATEGORIES}
            value={category}
            onChange={setCategory}
            className="gap-2 sm:grid-cols-3"
          />
        </div>
        <TextArea
          label="Keterangan / Alasan"
          placeholder="Tuliskan keterangan singkat di sini..."
          value={reason}
          onChange={setReason}
          required
        />
        <FileField
          label="Lampiran Bukti (Opsional)"
          accept={EVIDENCE_KINDS}
          largest={LARGEST_FILE}
          shrink={compressEvidenceImage}
          value={evidence}
          onChange={setEvidence}
        />
        {!slots && (
          <Notice tone="attention">
            Jadwal mengajar Anda hari ini belum bisa dimuat. Sampaikan tugas untuk kelas Anda kepada guru
            piket.
          </Notice>
        )}
        {blocks.length > 0 && (
          <section className="space-y-3">
            <div>
              <h3 className="text-base">Tugas Pengganti (Inval)</h3>
              <p className="text-muted text-sm">
                Isi instruksi tugas untuk kelas yang Anda tinggalkan hari ini.
              </p>
            </div>
            {blocks.map(block => (
              <BlockTask
                key={block.id}
                block={block}
                task={taskOf(block)}
                isMissing={isChecked && !taskOf(block).tugas.trim()}
                onChange={change => setTasks({ ...tasks, [block.id]: { ...taskOf(block), ...change } })}
              />
            ))}
          </section>
        )}
      </div>
    </FormPanel>
  );
}

interface BlockTaskProps {
  block: TeachingBlock;
  task: Task;
  isMissing: boolean;
  /**
   * Carries only the field that changed; the panel lays it over the stored task, so that choosing
   * a file does not wipe the text.
   */
  onChange: (change: Partial<Task>) => void;
}

function BlockTask({ block, task, isMissing, onChange }: BlockTaskProps) {
  // The id on the frame is how the panel finds this block's text field when its task is missing.
  return (
    <div id={`tugas-${block.id}`} className="space-y-3 rounded-card border border-line p-3.5">
      <p className="text-sm">
        <b className="font-semibold text-base">{block.kelas}</b> · {block.mapel}
        <span className="float-right text-muted tabular-nums">Jam {periodsOf(block)}</span>
      </p>
      <TextArea
        aria-label={`Tugas ${block.kelas}, ${block.mapel}`}
        placeholder="Tulis instruksi tugas di sini (Wajib)..."
        rows={2}
        value={task.tugas}
        onChange={tugas => onChange({ tugas })}
        error={isMissing && 'Isi tugas untuk kelas ini.'}
      />
      <FileField
        label="Lampirkan File Tugas (Opsional)"
        accept={TASK_KINDS}
        largest={LARGEST_FILE}
        shrink={compressEvidenceImage}
        value={task.file}
        onChange={file => onChange({ file })}
      />
    </div>
  );
}
