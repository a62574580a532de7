/*
 * Shows a form for what a graduate does now and saves it as a tracer study. The parent opens it by
 * passing an alumnus and closes it by passing null. Each opening starts with a fresh form; save
 * checks the one required field, writes, and hands the success message to FormPanel. The year has
 * no field and stays as newTracer set it.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Person } from '@/ui/Person';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { useOpening } from '../useOpening';
import { ACTIVITIES, newTracer, type TracerStudyForm } from './archive';
import { saveTracerStudy } from './mutations';
import type { ArchivedStudent } from './queries';

interface TracerPanelProps {
  user: SessionUser;
  /** Null while the panel is closed. */
  alumnus: ArchivedStudent | null;
  onClose: () => void;
}

/** Notes where a graduate has gone. */
export function TracerPanel({ user, alumnus, onClose }: TracerPanelProps) {
  // Name and class are drawn from this value, as alumnus is already null while the panel closes.
  const shown = useLast(alumnus);
  const [form, setForm] = useState(newTracer);
  const [isRefused, setRefused] = useState(false);
  // Without this reset, the entries and the error for one graduate would still stand there for the
  // next.
  useOpening(alumnus !== null, () => {
    setForm(newTracer());
    setRefused(false);
  });
  const entryOf = useNewEntry();
  // Builds on the form of the current render, so two calls in one handler would lose the first
  // change. Each field here makes one.
  const set = (change: Partial<TracerStudyForm>) => setForm({ ...form, ...change });

  async function save() {
    if (!alumnus) return;
    // Stops before anything is written. The error also depends on the field being empty, so it
    // disappears as soon as something is typed.
    if (!form.instansi) {
      setRefused(true);
      return;
    }
    await saveTracerStudy(user, alumnus, form, entryOf(alumnus.nis));
    // Reached only after the write has succeeded; a rejection goes on to the caller of onSave.
    return { title: 'Berhasil', text: 'Jejak Karir (Tracer Study) berhasil disimpan.' };
  }

  return (
    <FormPanel
      failure="Error"
      open={alumnus !== null}
      onClose={onClose}
      title="Update Tracer Study"
      action="Simpan Rekam Jejak"
      onSave={save}
    >
      <div className="space-y-4">
        <Person name={shown?.nama ?? ''} note={`Alumni Kelas ${shown?.kelas ?? '-'}`} />
        <CustomDropdown
          label="Aktivitas Saat Ini"
          options={ACTIVITIES}
          value={form.aktivitas}
          onChange={aktivitas => set({ aktivitas })}
        />
        <TextField
          label="Nama Kampus / Perusahaan"
          required
          placeholder="Cth: Universitas Merdeka / PT Maju Bersama"
          value={form.instansi}
          onChange={instansi => set({ instansi })}
          error={isRefused && !form.instansi ? 'Wajib diisi.' : undefined}
        />
        <TextField
          label="Jurusan / Posisi (Opsional)"
          placeholder="Cth: Teknik Informatika / Staff IT"
          value={form.jurusan}
          onChange={jurusan => set({ jurusan })}
        />
      </div>
    </FormPanel>
  );
}
