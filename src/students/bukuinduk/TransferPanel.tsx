/*
 * Asks for the date, new school and reason when a student leaves, then records the transfer. The
 * panel is open as long as `student` is set; the form's state lives here and starts afresh at each
 * opening. `FormPanel` runs the save and receives its result.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { localDate } from '@/core/lib/dates';
import { DateField } from '@/ui/DateField';
import { Notice } from '@/ui/Notice';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { useOpening } from '../useOpening';
import { type Transfer, transferOut } from './mutations';
import type { ListedStudent } from './queries';

interface TransferPanelProps {
  idSekolah: string;
  /** Null while nobody is leaving. */
  student: ListedStudent | null;
  onClose: () => void;
}

/**
 * A function, so that the date is taken anew at each opening instead of once when the module
 * loads.
 */
const blank = (): Transfer => ({ tgl_mutasi: localDate(), sekolah_tujuan: '', alasan_mutasi: '' });

/** A student leaves for another school. */
export function TransferPanel({ idSekolah, student, onClose }: TransferPanelProps) {
  // The note takes the name from here, since `student` is null as soon as the panel closes.
  const shown = useLast(student);
  const [transfer, setTransfer] = useState(blank);
  const [problem, setProblem] = useState('');
  // The component stays in place between students, so without this the next one would open with
  // the last one's school, reason and error.
  useOpening(student !== null, () => {
    setTransfer(blank());
    setProblem('');
  });
  const set = (change: Partial<Transfer>) => setTransfer({ ...transfer, ...change });

  async function transferStudentOut() {
    if (!student) return;
    // All three fields are plain strings, and one empty string is enough to stop before anything
    // is written. Returning no message tells this case from a finished transfer.
    if (Object.values(transfer).some(value => !value)) {
      setProblem('Semua kolom wajib diisi!');
      return;
    }
    // A failure isn't caught here; it rejects `onSave` and so reaches `FormPanel`.
    await transferOut(idSekolah, student, transfer);
    return { title: 'Berhasil', text: 'Siswa telah dimutasi keluar.' };
  }

  return (
    <FormPanel
      failure="Error"
      open={student !== null}
      onClose={onClose}
      title="Proses Mutasi Keluar"
      note={`Anda akan mengeluarkan ${shown?.nama}. Data akan tetap tersimpan di Arsip Mutasi.`}
      action="Ya, Proses Mutasi"
      onSave={transferStudentOut}
    >
      <div className="space-y-4">
        <DateField
          label="Tanggal Keluar"
          required
          value={transfer.tgl_mutasi}
          onChange={tgl_mutasi => set({ tgl_mutasi })}
        />
        <TextField
          label="Sekolah Tujuan"
          required
          placeholder="Cth: SMA Negeri 2 Bandung"
          value={transfer.sekolah_tujuan}
          onChange={sekolah_tujuan => set({ sekolah_tujuan })}
        />
        <TextArea
          label="Alasan Mutasi"
          required
          rows={2}
          placeholder="Cth: Ikut domisili orang tua..."
          value={transfer.alasan_mutasi}
          onChange={alasan_mutasi => set({ alasan_mutasi })}
        />
        {problem && <Notice tone="trouble">{problem}</Notice>}
      </div>
    </FormPanel>
  );
}
