/*
 * Collects students, a category, an exit kind and a reason, and turns them into permit rows and
 * conduct rows that are saved in two steps. Students arrive by name search or by card reader, and
 * both ways end in the same list. Permits go first; if the conduct rows are then refused, the rows
 * of both kinds are kept and the next save sends just the conduct part. After a full success the
 * modal closes itself before it asks whether to show the slip.
 */
import { Keyboard, ScanBarcode, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { logActivity } from '@/core/audit/logger';
import { useNewEntry } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type RollStudent, studentByCard } from '@/discipline/shared/roll';
import { StudentField } from '@/discipline/shared/StudentField';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { Notice } from '@/ui/Notice';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { type ConductRow, type PermitRow, saveConduct, savePermits } from './mutations';
import { conductRows, permitRows } from './permitForm';
import { CATEGORIES, type Category, type ExitKind } from './permitList';

/**
 * The literal values must match ExitKind, because the segmented control hands them straight to
 * setKind.
 */
const EXIT_KINDS = [
  { value: 'sementara', label: 'Keluar Sementara' },
  { value: 'pulang', label: 'Pulang Awal' },
] as const;

interface CatatIzinModalProps {
  user: SessionUser;
  onClose: () => void;
  /**
   * Called after onClose, when this modal may already be gone, so the state it sets has to live in
   * the parent.
   */
  onShowQrSlip: (permit: PermitRow) => void;
}

/** Lets one or several students out of the normal course of the day. */
export function CatatIzinModal({ user, onClose, onShowQrSlip }: CatatIzinModalProps) {
  // Each nis occurs once here, which add takes care of; the list keys and the removal by nis rely
  // on it.
  const [students, setStudents] = useState<readonly RollStudent[]>([]);
  // Swaps the name search for the card field. CardField is mounted afresh at each switch to the
  // reader, and so takes the focus each time.
  const [hasReader, setReader] = useState(false);
  const [category, setCategory] = useState<Category>('Meninggalkan Kelas');
  const [kind, setKind] = useState<ExitKind>('sementara');
  const [reason, setReason] = useState('');
  /** Permits that stand, while the conduct book has refused its part. */
  const [unfinished, setUnfinished] = useState<{ permits: PermitRow[]; conduct: ConductRow[] } | null>(null);
  const permitOf = useNewEntry();
  // The time alone would not tell apart rows made within the same millisecond, so a random whole
  // number from 0 to 999,999,999 follows it. A random value of 0.5 gives a text ending in
  // _500000000.
  const conductOf = useNewEntry(() => `PLG_${Date.now()}_${Math.floor(Math.random() * 1e9)}`);

  const add = (student: RollStudent | null) => {
    if (!student) return;
    // Works on the latest list rather than the rendered one, so lookups that finish close together
    // don't overwrite each other. Cards 101, 102 and 101 again leave two students; for the
    // duplicate the same array comes back and nothing changes.
    setStudents(chosen => (chosen.some(({ nis }) => nis === student.nis) ? chosen : [...chosen, student]));
  };

  // Returns a message for FormPanel when the permits were queued offline, and undefined otherwise.
  // An error from savePermits is not caught here: it leaves through FormPanel while unfinished is
  // still null, so the next attempt sends the permits as well.
  async function save(): Promise<DialogOptions | undefined> {
    // kind is passed along for every category, even when its picker is hidden; the row builders
    // get both values.
    const form = { students, category, kind, reason };
    // A second attempt takes the very rows of the first instead of building new ones, so the
    // conduct rows still belong to the permits that were stored.
    const { permits, conduct } = unfinished ?? {
      permits: permitRows(user, form, permitOf),
      conduct: conductRows(user, form, conductOf),
    };
    // The order of this test matters: with unfinished set, savePermits is not called at all, and
    // the permits that stand are not written twice. A truthy answer means the rows went into the
    // offline queue; the conduct rows were handed over with them, so saveConduct must not run too.
    if (!unfinished && (await savePermits(permits, conduct))) {
      const text = 'Izin siswa masuk antrean dan akan disinkronkan saat online.';
      return { icon: 'info', title: 'Tersimpan Offline', text, position: 'top', timer: 2200 };
    }
    try {
      await saveConduct(conduct);
    } catch (error) {
      // From here on the form fields give way to a notice, so nothing can be edited between the
      // two attempts. onClose is not called, and the chosen students and the reason stay in state,
      // which keeps the save button present and enabled.
      setUnfinished({ permits, conduct });
      const text = `Database menolak data: ${messageOf(error)}`;
      return void dialogService.fire({ title: 'Gagal Simpan Tatib', text, icon: 'error' });
    }
    // Not awaited, so a slow log entry doesn't hold up the closing or the question that follows.
    void logActivity('UPDATE', 'Piket Izin', `Mencatat izin (${category}) untuk ${permits.length} siswa`);
    onClose();
    const { isConfirmed } = await dialogService.fire({
      title: 'Izin Berhasil Dicatat!',
      text: 'Tampilkan Slip QR digital untuk ditunjukkan ke satpam?',
      icon: 'success',
      confirmButtonText: 'Tampilkan QR Slip',
      showCancelButton: true,
      cancelButtonText: 'Tutup',
    });
    // One slip is offered, even for several students: with three permits it is that of the first.
    // The list is not empty, since the save button is missing until a student is chosen.
    if (isConfirmed) onShowQrSlip(permits[0]!);
  }

  return (
    <FormPanel
      onClose={onClose}
      title="Catat Izin Siswa"
      note="Formulir keluar kelas atau pulang awal."
      onSave={save}
      reason={message => message || 'Terjadi kesalahan sistem'}
      action={students.length > 0 ? 'Simpan & Buat Slip' : null}
      cancel={null}
      disabled={!reason}
    >
      {unfinished ? (
        <Notice tone="attention" title="Izin sudah tersimpan">
          Catatan tata tertib belum tersimpan. Simpan sekali lagi untuk mencatatnya.
        </Notice>
      ) : (
        <>
          {students.length > 0 && (
            <ChosenStudents
              students={students}
              onRemove={nis => setStudents(chosen => chosen.filter(student => student.nis !== nis))}
            />
          )}
          <div className="mb-1 flex items-center justify-between gap-3">
            <h3 className="font-medium text-sm">Tambah Siswa</h3>
            <Button
              size="sm"
              variant={hasReader ? 'quiet' : 'ghost'}
              icon={hasReader ? Keyboard : ScanBarcode}
              aria-pressed={hasReader}
              onClick={() => setReader(!hasReader)}
            >
              {hasReader ? 'Mode Manual' : 'Mode Scanner ID'}
            </Button>
          </div>
          {hasReader ? (
            <CardField idSekolah={user.id_sekolah} onStudent={add} />
          ) : (
            <StudentField
              idSekolah={user.id_sekolah}
              label=""
              placeholder="Ketik minimal 3 huruf nama siswa..."
              student={null}
              onChoose={add}
              limit={5}
            />
          )}
          {students.length > 0 && (
            <div className="mt-5 space-y-4">
              <div>
                <h3 className="mb-1.5 font-medium text-sm">Kategori Izin</h3>
                <ChoiceTiles
                  label="Kategori Izin"
                  options={CATEGORIES}
                  value={category}
                  onChange={setCategory}
                  className="grid-cols-2 gap-2! [&>label]:p-3 [&>label]:pr-8"
                />
              </div>
              {category === 'Meninggalkan Kelas' && (
                <div>
                  <h3 className="mb-1.5 font-medium text-sm">Pilih Jenis Keluar</h3>
                  <SegmentedControl
                    label="Pilih Jenis Keluar"
                    options={EXIT_KINDS}
                    value={kind}
                    onChange={setKind}
                    wide
                  />
                </div>
              )}
              <TextArea
                label="Alasan Izin"
                rows={2}
                placeholder={
                  kind === 'pulang'
                    ? 'Cth: Sakit demam, dijemput orang tua...'
                    : 'Cth: Mengambil buku di fotokopi...'
                }
                value={reason}
                onChange={setReason}
              />
            </div>
          )}
        </>
      )}
    </FormPanel>
  );
}

/**
 * Draws the chosen students as removable chips. It holds no state of its own: the parent filters
 * the list by the nis passed to onRemove, and the chip disappears with the next render.
 */
function ChosenStudents({
  students,
  onRemove,
}: {
  students: readonly RollStudent[];
  onRemove: (nis: string) => void;
}) {
  return (
    <div className="mb-4">
      <h3 className="mb-1.5 font-medium text-sm">Siswa Terpilih ({students.length})</h3>
      <ul className="flex flex-wrap gap-2">
        {students.map(({ nis, nama, kelas }) => (
          <li
            key={nis}
            className="flex items-center rounded-full border border-accent-line bg-accent-soft pl-3 text-sm"
          >
            {nama} ({kelas ?? '-'})
            <button
              type="button"
              aria-label={`Hapus ${nama}`}
              onClick={() => onRemove(nis)}
              className="grid size-9 place-items-center rounded-full text-muted hover:text-ink"
            >
              <X className="size-4" />
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** For a card reader that types like a keyboard: the field keeps the focus, so that five cards are five beeps. */
function CardField({
  idSekolah,
  onStudent,
}: {
  idSekolah: string;
  onStudent: (student: RollStudent) => void;
}) {
  const [text, setText] = useState('');
  const field = useRef<HTMLInputElement>(null);
  // The empty dependency list focuses the field once, on mounting. Running on every render would
  // pull the focus away from other fields, such as the reason.
  useEffect(() => field.current?.focus(), []);

  // Looks up one card and passes the student on. Calls may overlap when cards are read quickly, in
  // which case students are added in the order the answers arrive, not in the order of scanning.
  async function take(card: string) {
    if (!card) return;
    try {
      const student = await studentByCard(idSekolah, card);
      // No refocusing on success: no dialog was opened, so the cursor is still in the field for
      // the next card.
      if (student) return onStudent(student);
      await dialogService.fire('Tidak Ditemukan', 'Siswa tidak ditemukan. Pastikan barcode benar.', 'error');
    } catch (error) {
      await dialogService.fire('Siswa belum bisa dicari', messageOf(error), 'error');
    }
    // Reached after a dialog for an unknown card or a failed lookup. Both dialogs are awaited, so
    // the focus comes back when they have closed and the next card isn't typed into nowhere.
    field.current?.focus();
  }

  return (
    <TextField
      ref={field}
      aria-label="Scan kartu pelajar"
      placeholder="Scan kartu pelajar di sini..."
      autoComplete="off"
      value={text}
      onChange={setText}
      onKeyDown={event => {
        if (event.key !== 'Enter') return;
        // Enter in a text field would submit a form around it, and the permit would be saved after
        // the first card.
        event.preventDefault();
        // Cleared before the lookup ends, so the next card starts in an empty field instead of
        // being appended to this one.
        setText('');
        // text is still the value of this render, so the clearing above doesn't empty it. A lone
        // Enter or mere spaces become '' and take returns at once.
        void take(text.trim());
      }}
    />
  );
}
