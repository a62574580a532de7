import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { localDate } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { DateField } from '@/ui/DateField';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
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

const blank = (): Transfer => ({ tgl_mutasi: localDate(), sekolah_tujuan: '', alasan_mutasi: '' });

/** A student leaves for another school. */
export function TransferPanel({ idSekolah, student, onClose }: TransferPanelProps) {
  const shown = useLast(student);
  const [transfer, setTransfer] = useState(blank);
  const [problem, setProblem] = useState('');
  const [isSaving, setSaving] = useState(false);
  useOpening(student !== null, () => {
    setTransfer(blank());
    setProblem('');
  });
  const set = (change: Partial<Transfer>) => setTransfer({ ...transfer, ...change });

  async function save() {
    if (!student || isSaving) return;
    if (Object.values(transfer).some(value => !value)) return setProblem('Semua kolom wajib diisi!');
    setSaving(true);
    try {
      await transferOut(idSekolah, student.id, transfer);
      onClose();
      dialogService.toast('Berhasil', 'success', 'Siswa telah dimutasi keluar.');
    } catch (error) {
      void dialogService.fire('Error', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <Panel
      open={student !== null}
      onClose={onClose}
      title="Proses Mutasi Keluar"
      note={`Anda akan mengeluarkan ${shown?.nama}. Data akan tetap tersimpan di Arsip Mutasi.`}
      onSubmit={save}
      dismissible={!isSaving}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving}>
            Ya, Proses Mutasi
          </Button>
        </>
      }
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
    </Panel>
  );
}
