/*
 * Records a letter in one of the two books, with an optional attachment. The inputs write to a
 * draft of four required texts; `save` checks them and passes the entry through `enterWithNumber`,
 * which may ask the user about a number already in use and then call `registerLetter` a second
 * time. Success returns the text of a message, while a blank field or a declined number returns
 * nothing.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { shrinkPhoto } from '@/core/lib/photos';
import { randomUuid } from '@/core/lib/uuid';
import { DateField } from '@/ui/DateField';
import { FileField } from '@/ui/FileField';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { enterWithNumber } from './issueLetter';
import { type RegisterDraft, registerLetter } from './mutations';
import { type Book, KIND_OF_BOOK } from './queries';

interface RegisterFormProps {
  idSekolah: string;
  book: Book;
  isOpen: boolean;
  onClose: () => void;
}

const EMPTY: RegisterDraft = { nomor_surat: '', tanggal: '', asal_tujuan: '', perihal: '' };

export function RegisterForm({ idSekolah, book, isOpen, onClose }: RegisterFormProps) {
  // `randomUuid` is passed uncalled, so it runs once at mounting. Repeated attempts from the same
  // form, including the second one for a number in use, thus carry the same id.
  const [id] = useState(randomUuid);
  const [draft, setDraft] = useState(EMPTY);
  const [file, setFile] = useState<File | null>(null);
  const [isChecked, setChecked] = useState(false);
  const isIncoming = book === 'masuk';
  const field = (key: keyof RegisterDraft) => ({
    required: true,
    value: draft[key],
    error: isChecked && !draft[key].trim() ? 'Wajib diisi.' : undefined,
    onChange: (value: string) => setDraft({ ...draft, [key]: value }),
  });

  async function save() {
    setChecked(true);
    // Covers the whole draft, so a key added to `EMPTY` becomes required too. The attachment is
    // held apart in `file` and may stay null.
    if (Object.values(draft).some(value => !value.trim())) return;
    // The callback is called with false first, and with true only after the user accepts the
    // duplicate number. A rejection from `registerLetter` is not caught here and reaches `onSave`.
    const isEntered = await enterWithNumber(idSekolah, draft.nomor_surat, nomor_sama =>
      registerLetter(id, idSekolah, book, { ...draft, nomor_sama }, file),
    );
    if (isEntered) return { title: 'Berhasil!', text: `Surat ${book} berhasil dicatat.` };
  }

  return (
    <FormPanel
      title={`Catat Surat ${KIND_OF_BOOK[book]}`}
      note="Isi detail surat dengan lengkap ke dalam arsip."
      open={isOpen}
      onClose={onClose}
      onSave={save}
      reason={message => message || 'Periksa koneksi internet Anda lalu coba lagi.'}
      action="Simpan Surat"
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <TextField label="Nomor Surat" placeholder="Contoh: 001/SK/2026" {...field('nomor_surat')} />
        <DateField label="Tanggal Surat" {...field('tanggal')} />
        <TextField
          label={isIncoming ? 'Instansi Pengirim' : 'Tujuan Instansi'}
          placeholder={isIncoming ? 'Cth: Dinas Pendidikan' : 'Cth: Instansi Tujuan / Lembaga Mitra'}
          className="sm:col-span-2"
          {...field('asal_tujuan')}
        />
        <TextArea
          label="Subjek / Perihal"
          rows={3}
          placeholder="Isi ringkasan perihal surat..."
          className="sm:col-span-2"
          {...field('perihal')}
        />
        <FileField
          label="Upload Lampiran (Opsional)"
          accept="image/*,.pdf"
          largest={10_000_000}
          shrink={shrinkPhoto}
          value={file}
          onChange={setFile}
          className="sm:col-span-2"
        />
      </div>
    </FormPanel>
  );
}
