/*
 * Edits a school's letter settings: the text fields and the logo are gathered in one draft, and
 * nothing is sent until `save` runs. Each text input gets its value, error and change handler from
 * `field`, which reads and writes the draft by key. `save` checks the required keys, hands the
 * draft to `saveLetterSettings` along with the letters as they were at mounting, and returns the
 * options of the dialog that reports the outcome.
 */
import { useState } from 'react';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { readAsDataUrl } from '@/core/lib/files';
import { messageOf } from '@/core/lib/text';
import { FileField } from '@/ui/FileField';
import { FormSection } from '@/ui/FormSection';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { LetterSettings } from './letterSettings';
import { saveLetterSettings } from './mutations';
import type { Letters } from './queries';

interface LetterSettingsFormProps {
  idSekolah: string;
  letters: Letters;
  isOpen: boolean;
  onClose: () => void;
}

/**
 * `as const` keeps the literal keys, which is what lets `save` read `draft[key]` with type
 * checking.
 */
const REQUIRED = ['namaSekolah', 'alamatSekolah', 'namaKepsek'] as const;

export function LetterSettingsForm({ idSekolah, letters, isOpen, onClose }: LetterSettingsFormProps) {
  // Taken once, at mounting. If the query behind `letters` is read again meanwhile, neither this
  // nor the draft follows, so the save still receives the state the user started from.
  const [opened] = useState(letters);
  const [draft, setDraft] = useState(letters.settings);
  const [logo, setLogo] = useState<File | null>(null);
  const [isChecked, setChecked] = useState(false);
  const field = (key: keyof LetterSettings) => {
    const required = REQUIRED.some(one => one === key);
    return {
      required,
      value: draft[key],
      error: isChecked && required && !draft[key].trim() ? 'Wajib diisi.' : undefined,
      // Builds on the current draft rather than the rendered one, because a logo may finish
      // loading while someone types; spreading an older draft would drop one of the two changes.
      onChange: (value: string) => setDraft(current => ({ ...current, [key]: value })),
    };
  };

  async function save(): Promise<DialogOptions | undefined> {
    setChecked(true);
    // Tests the draft itself, as `isChecked` is still the old value during this run. Spaces alone
    // count as blank, and returning nothing means that no request was made.
    if (REQUIRED.some(key => !draft[key].trim())) return;
    try {
      await saveLetterSettings(idSekolah, opened, draft);
      return { title: 'Berhasil!', text: 'Konfigurasi persuratan berhasil disimpan ke Database!' };
    } catch (error) {
      console.error('Gagal simpan ke DB:', error);
      const text = `Disimpan lokal. Error DB: ${messageOf(error)}`;
      return { toast: false, title: 'Belum tersimpan di sekolah', text, icon: 'warning' };
    }
  }

  return (
    <FormPanel
      title="Pengaturan E-Office"
      note="Standarisasi identitas sekolah untuk cetakan dokumen resmi."
      size="lg"
      open={isOpen}
      onClose={onClose}
      onSave={save}
      action="Simpan Konfigurasi"
    >
      <FormSection title="Informasi Instansi (Kop Surat)">
        <TextField label="Nama Instansi / Sekolah" className="sm:col-span-2" {...field('namaSekolah')} />
        <TextArea label="Alamat Lengkap" rows={2} className="sm:col-span-2" {...field('alamatSekolah')} />
        <TextField label="Telepon" {...field('teleponSekolah')} />
        <TextField label="Email / Website" {...field('emailSekolah')} />
      </FormSection>
      <FormSection title="Penandatangan (Kepala Sekolah)">
        <TextField label="Nama Kepala Sekolah" {...field('namaKepsek')} />
        <TextField label="NIP" {...field('nipKepsek')} />
      </FormSection>
      <FormSection title="Format Klasifikasi Nomor Surat" columns={3}>
        <TextField label="Surat Aktif" placeholder="Contoh: 421.3" {...field('kodeSuratAktif')} />
        <TextField label="Surat Mutasi" placeholder="Contoh: 421.3" {...field('kodeSuratMutasi')} />
        <TextField label="Surat Tugas" placeholder="Contoh: 800" {...field('kodeSuratTugas')} />
      </FormSection>
      <FormSection title="Logo Instansi (Untuk QR Code)" columns={1}>
        <FileField
          label="Unggah Logo"
          accept="image/png,image/jpeg"
          largest={2_000_000}
          value={logo}
          stored={draft.logoQR || null}
          onRemoveStored={() => setDraft(current => ({ ...current, logoQR: '' }))}
          onChange={async file => {
            // Set before the file is read, so the choice shows at once. Clearing the field passes
            // null, which also empties `logoQR` in the draft.
            setLogo(file);
            const logoQR = file ? await readAsDataUrl(file) : '';
            setDraft(current => ({ ...current, logoQR }));
          }}
        />
      </FormSection>
    </FormPanel>
  );
}
