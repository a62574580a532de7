/*
 * Shows the form for a new calendar item and stores it through saveAgenda. The fields write into
 * one form object, and save checks it, sends it under the panel's id and hands FormPanel the
 * success message to show.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { DateField } from '@/ui/DateField';
import { TextField } from '@/ui/TextField';
import { EMPTY_AGENDA } from './agenda';
import { saveAgenda } from './mutations';

/**
 * The digits after KAL_ matter: isTyped refuses ids that go on with NAS_ or OFFLINE_, and only
 * typed items can be deleted.
 */
const newAgendaId = () => `KAL_${Date.now()}_${Math.floor(Math.random() * 1000)}`;

interface AgendaPanelProps {
  idSekolah: string;
  onClose: () => void;
}

/** The form for a new calendar item. It lives only while it is open: each item begins empty, with an id of its own. */
export function AgendaPanel({ idSekolah, onClose }: AgendaPanelProps) {
  const [form, setForm] = useState(EMPTY_AGENDA);
  // Passed as a function, so the id is made on the first render and kept. A second try at saving
  // then writes the same row.
  const [id] = useState(newAgendaId);
  const set = (name: keyof typeof form) => (value: string) => setForm({ ...form, [name]: value });

  async function save() {
    // A name of nothing but spaces counts as empty; the return comes before anything is written.
    if (!form.tgl_mulai || !form.nama_agenda.trim()) {
      dialogService.fire('Info', 'Tanggal Mulai dan Nama Agenda wajib diisi!', 'info');
      return;
    }
    // A failed write throws here, so the success message is only returned once the row is stored.
    await saveAgenda(idSekolah, id, form);
    return {
      toast: false,
      title: 'Berhasil!',
      text: 'Agenda baru berhasil disematkan ke dalam kalender.',
      showConfirmButton: false,
      timer: 2000,
    };
  }

  // The end day is compared with the start as text, which works because year-month-day sorts by
  // date: "2026-08-04" is less than "2026-08-05". An empty end raises no error.
  return (
    <FormPanel
      onClose={onClose}
      title="Agenda Baru"
      onSave={save}
      failure="Error"
      reason={message => `Gagal menyimpan agenda: ${message}`}
      action="SIMPAN AGENDA"
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <DateField label="Tanggal Mulai" required value={form.tgl_mulai} onChange={set('tgl_mulai')} />
        <DateField
          label="Tanggal Akhir (Opsional)"
          min={form.tgl_mulai}
          placeholder="Sama dengan tanggal mulai"
          {...(form.tgl_akhir &&
            form.tgl_akhir < form.tgl_mulai && {
              error: 'Lebih awal dari tanggal mulai.',
              'data-refused': true,
            })}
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
    </FormPanel>
  );
}
