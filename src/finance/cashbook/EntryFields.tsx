/*
 * Draws the input fields that cash book entry forms share, and keeps no state of its own. The
 * caller holds the draft; each field reports a change as a partial with just its own key, which
 * the caller has to merge into the rest. Labels, hints and categories come from the caller too, so
 * the same fields can serve differently worded forms.
 */
import { AmountField } from '@/ui/AmountField';
import { FileField } from '@/ui/FileField';
import { Notice } from '@/ui/Notice';
import { SuggestField } from '@/ui/SuggestField';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { isJournal } from './ledger';

/** What income and expenses have in common. */
export interface EntryDraft {
  kategori: string;
  /**
   * Null stands for no amount yet, which is distinct from a typed 0.
   */
  nominal: number | null;
  pihak: string;
  keterangan: string;
  foto: File | null;
}

/**
 * One shared object: replace it with a merged copy on change, because writing into it would alter
 * the start of every later form.
 */
export const EMPTY_ENTRY: EntryDraft = { kategori: '', nominal: null, pihak: '', keterangan: '', foto: null };

interface EntryFieldsProps {
  draft: EntryDraft;
  onChange: (change: Partial<EntryDraft>) => void;
  categories: readonly string[];
  /**
   * In each pair the first text is the label and the second the placeholder, or the hint for the
   * photo.
   */
  words: {
    kategori: [label: string, placeholder: string];
    nominal: string;
    pihak: [label: string, placeholder: string];
    keterangan: [label: string, placeholder: string];
    foto: [label: string, hint: string];
    /**
     * Shown as a notice only while the chosen category counts as a journal.
     */
    jurnal: string;
  };
  /**
   * Governs both the required mark and the error of the note; without it an empty note raises no
   * message.
   */
  isNoteRequired?: boolean;
  /** A save was tried: empty fields say that they are needed. */
  isTried: boolean;
}

/**
 * 5,242,880 bytes. The hint and the size refusal spell out 5MB as text, so all three have to
 * change together.
 */
const MOST_BYTES = 5 * 1024 * 1024;
/**
 * Spaces alone count as empty: with isTried true, '  ' gives the message; with isTried false it
 * gives undefined.
 */
const needed = (isTried: boolean, text: string) => (isTried && !text.trim() ? 'Wajib diisi.' : undefined);

export function EntryFields({
  draft,
  onChange,
  categories,
  words,
  isNoteRequired,
  isTried,
}: EntryFieldsProps) {
  // From here these names hold wording, not entered values; the values are read from `draft`.
  const [kategori, nominal, pihak, keterangan, foto] = [
    words.kategori,
    words.nominal,
    words.pihak,
    words.keterangan,
    words.foto,
  ];
  return (
    <>
      <SuggestField
        label={kategori[0]}
        placeholder={kategori[1]}
        required
        options={categories}
        value={draft.kategori}
        onChange={value => onChange({ kategori: value })}
      />
      <AmountField
        label={nominal}
        placeholder="0"
        required
        value={draft.nominal}
        onChange={value => onChange({ nominal: value })}
        className="[&_input]:font-semibold [&_input]:text-xl! [&_input]:tabular-nums"
      />
      <TextField
        label={pihak[0]}
        placeholder={pihak[1]}
        required
        value={draft.pihak}
        onChange={value => onChange({ pihak: value })}
        error={needed(isTried, draft.pihak)}
      />
      <TextArea
        label={keterangan[0]}
        placeholder={keterangan[1]}
        required={isNoteRequired}
        value={draft.keterangan}
        onChange={value => onChange({ keterangan: value })}
        error={isNoteRequired && needed(isTried, draft.keterangan)}
      />
      {isJournal(draft.kategori) && <Notice tone="attention">{words.jurnal}</Notice>}
      <FileField
        label={foto[0]}
        hint={`${foto[1]}. JPG, PNG, WEBP (Maks 5MB) - Akan dikompres otomatis`}
        accept="image/*"
        largest={MOST_BYTES}
        refusals={{
          kind: 'Hanya file gambar (JPG/PNG/WEBP) yang diperbolehkan',
          size: 'Ukuran gambar maksimal 5MB sebelum kompresi',
        }}
        value={draft.foto}
        onChange={value => onChange({ foto: value })}
      />
    </>
  );
}
