/*
 * Builds a form from the codes found in a school's own template and issues the letter with what
 * was typed. The entries are kept by code, and saving turns them into one value for each code
 * before `issueCustomLetter` gets them.
 */
import { Printer } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { DateField } from '@/ui/DateField';
import { TextField } from '@/ui/TextField';
import { issueCustomLetter } from './issueLetter';
import type { LetterTemplateRef } from './letterSettings';

interface CustomLetterProps {
  idSekolah: string;
  template: LetterTemplateRef;
  /** The codes in the template: each is a field. */
  words: readonly string[];
  isOpen: boolean;
  onClose: () => void;
}

/** A letter from the school's own template. */
export function CustomLetter({ idSekolah, template, words, isOpen, onClose }: CustomLetterProps) {
  const [typed, setTyped] = useState<Record<string, string>>({});

  async function issue() {
    // A field left empty goes out as "-", so no code is without a value.
    const values = Object.fromEntries(words.map(word => [word, typed[word] || '-']));
    // The panel closes only on a truthy result; otherwise it stays open with the entries.
    if (await issueCustomLetter(idSekolah, template, values)) onClose();
  }

  return (
    <FormPanel
      title={template.name}
      note="Lengkapi form berikut. Bidang ini otomatis terdeteksi dari template."
      open={isOpen}
      onClose={onClose}
      onSave={issue}
      reason={() => 'Gagal memproses surat custom.'}
      action="Cetak & Terbitkan"
      busyAction="Memproses..."
      icon={Printer}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        {words.map(word => {
          const label = word.replaceAll('_', ' ');
          // The code's name decides the control: "tanggal_lahir" or "TGL_SURAT" gets a date field,
          // "nama_wali" a text field.
          const isDay = /tanggal|tgl/i.test(word);
          const Control = isDay ? DateField : TextField;
          return (
            <Control
              key={word}
              label={<span className="first-letter:uppercase inline-block">{label}</span>}
              placeholder={isDay ? undefined : `Isi ${label}`}
              value={typed[word] ?? ''}
              onChange={value => setTyped({ ...typed, [word]: value })}
            />
          );
        })}
      </div>
    </FormPanel>
  );
}
