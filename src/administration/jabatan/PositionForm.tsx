/*
 * Edits the structural position and extra duties of one member of staff. Saving stores the record
 * first and closes the panel; only a changed position then leads on to the offer to adapt the
 * login roles. The two steps fail separately: an error while storing rejects the save, whereas one
 * while adapting roles is reported as a warning, because the position is already stored by then.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Person } from '@/ui/Person';
import { TextField } from '@/ui/TextField';
import { type PositionDraft, savePosition } from './mutations';
import type { Holder } from './queries';
import { offerRoleSync } from './syncRoles';

interface PositionFormProps {
  user: SessionUser;
  holder: Holder;
  isOpen: boolean;
  onClose: () => void;
}

export function PositionForm({ user, holder, isOpen, onClose }: PositionFormProps) {
  // Read from holder on mount only, so the parent has to give a new key for another holder. Null
  // becomes an empty string for the text fields.
  const [draft, setDraft] = useState<PositionDraft>({
    jabatan_struktural: holder.jabatan_struktural ?? '',
    mata_pelajaran: holder.mata_pelajaran ?? '',
  });

  async function save() {
    // A rejection here leaves save before onClose, so the panel is not closed and the draft is
    // kept.
    await savePosition(holder, draft);
    onClose();
    // holder still has the values from before the save, which makes this a comparison of old with
    // new. Null and an empty string count as the same.
    if (draft.jabatan_struktural === (holder.jabatan_struktural ?? '')) {
      dialogService.toast(`Tugas & Jabatan untuk ${holder.nama} berhasil diperbarui!`);
      return;
    }
    try {
      dialogService.toast(await offerRoleSync(holder, draft.jabatan_struktural, user));
    } catch (error) {
      // Caught here rather than passed on, since a rejected save would claim that the position was
      // not stored.
      const text = `Tugas & Jabatan tersimpan, tetapi hak akses belum diperbarui: ${messageOf(error)}`;
      void dialogService.fire('Hak akses belum berubah', text, 'warning');
    }
  }

  return (
    <FormPanel
      title="Atur Jabatan & Tugas"
      open={isOpen}
      onClose={onClose}
      onSave={save}
      reason={message => `Gagal menyimpan data: ${message}`}
      action="Simpan Tugas"
    >
      <Person name={holder.nama} note={`NIP/NIK: ${holder.nip_nik || '-'}`} className="mb-5" />
      <div className="space-y-4">
        <TextField
          label="Jabatan Struktural"
          placeholder="Contoh: Kepala Sekolah, Waka Kurikulum..."
          hint="*Kosongkan jika tidak ada jabatan struktural khusus."
          value={draft.jabatan_struktural}
          onChange={jabatan_struktural => setDraft({ ...draft, jabatan_struktural })}
        />
        <TextField
          label="Tugas Tambahan"
          placeholder="Contoh: Kepala Lab Komputer, Pembina Pramuka..."
          hint="*Beban mengajar (Kelas & Mapel) sekarang diatur di Menu Akses Login (Data Akun)."
          value={draft.mata_pelajaran}
          onChange={mata_pelajaran => setDraft({ ...draft, mata_pelajaran })}
        />
      </div>
    </FormPanel>
  );
}
