import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { DateField } from '@/ui/DateField';
import { SavePanel } from '@/ui/SavePanel';
import { TextField } from '@/ui/TextField';
import { EMPTY_AGENDA } from './agenda';
import { saveAgenda } from './mutations';

const newAgendaId = () => `KAL_${Date.now()}_${Math.floor(Math.random() * 1000)}`;

interface AgendaPanelProps {
  idSekolah: string;
  open: boolean;
  onClose: () => void;
}

/** The form for a new calendar item. What was typed stays until it is saved, also while the panel is closed. */
export function AgendaPanel({ idSekolah, open, onClose }: AgendaPanelProps) {
  const [form, setForm] = useState(EMPTY_AGENDA);
  const [id, setId] = useState(newAgendaId);
  const [isSaving, setSaving] = useState(false);
  const set = (name: keyof typeof form) => (value: string) => setForm({ ...form, [name]: value });

  async function save() {
    if (isSaving) return;
    if (!form.tgl_mulai || !form.nama_agenda.trim()) {
      dialogService.fire('Info', 'Tanggal Mulai dan Nama Agenda wajib diisi!', 'info');
      return;
    }
    setSaving(true);
    try {
      await saveAgenda(idSekolah, id, form);
      setForm(EMPTY_AGENDA);
      setId(newAgendaId);
      onClose();
      dialogService.fire({
        title: 'Berhasil!',
        text: 'Agenda baru berhasil disematkan ke dalam kalender.',
        icon: 'success',
        showConfirmButton: false,
        timer: 2000,
      });
    } catch (error) {
      dialogService.fire('Error', `Gagal menyimpan agenda: ${messageOf(error)}`, 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <SavePanel
      open={open}
      onClose={onClose}
      title="Agenda Baru"
      onSave={save}
      action="SIMPAN AGENDA"
      isSaving={isSaving}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <DateField label="Tanggal Mulai" required value={form.tgl_mulai} onChange={set('tgl_mulai')} />
        <DateField
          label="Tanggal Akhir (Opsional)"
          min={form.tgl_mulai}
          placeholder="Sama dengan tanggal mulai"
          hint={
            form.tgl_akhir && form.tgl_akhir < form.tgl_mulai
              ? 'Lebih awal dari tanggal mulai: agenda tidak akan tampil di kalender.'
              : undefined
          }
          value={form.tgl_akhir}
          onChange={set('tgl_akhir')}
        />
        <TextField
          className="sm:col-span-2"
          label="Nama Agenda"
          required
          placeholder="Cth: Penilaian Akhir Tahun (PAT)"
          value={form.nama_agenda}
          onChange={set('nama_agenda')}
        />
        <TextField
          className="sm:col-span-2"
          label="Kategori (Opsional)"
          placeholder="Cth: Ujian, Rapat, Ekstrakurikuler"
          hint="Tulis “Libur” bila sekolah libur: presensi hari itu tidak ditagih."
          value={form.kategori}
          onChange={set('kategori')}
        />
      </div>
    </SavePanel>
  );
}
