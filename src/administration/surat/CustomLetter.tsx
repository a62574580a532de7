import { Printer } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/ui/Button';
import { DateField } from '@/ui/DateField';
import { Panel } from '@/ui/Panel';
import { TextField } from '@/ui/TextField';
import { useSaving } from '../carryOut';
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
  const [isIssuing, issuing] = useSaving(() => 'Gagal memproses surat custom.');

  async function issue() {
    const values = Object.fromEntries(words.map(word => [word, typed[word] || '-']));
    let isIssued = false;
    await issuing(async () => {
      isIssued = await issueCustomLetter(idSekolah, template, values);
    });
    if (isIssued) onClose();
  }

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title={template.name}
      note="Lengkapi form berikut. Bidang ini otomatis terdeteksi dari template."
      dismissible={!isIssuing}
      onSubmit={issue}
      footer={
        <>
          <Button disabled={isIssuing} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" icon={Printer} busy={isIssuing}>
            {isIssuing ? 'Memproses...' : 'Cetak & Terbitkan'}
          </Button>
        </>
      }
    >
      <div className="grid gap-4 sm:grid-cols-2">
        {words.map(word => {
          const label = word.replaceAll('_', ' ');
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
    </Panel>
  );
}
