/*
 * Takes a user from the search for a person to an issued letter, in one panel that shows either
 * the form or the preview. The chosen person, number, date and fields are combined into a
 * `Letter`, which exists only while nothing speaks against that person. Both preview and issue go
 * through `run`, which checks the required fields, holds off a second press and reports failures.
 * Where `fillsSlot` accepts the school's template, the letter is issued straight from the form;
 * otherwise the preview comes first.
 */
import { useQuery } from '@tanstack/react-query';
import { Eye, Printer } from 'lucide-react';
import { useState } from 'react';
import { dialogService, isStillTrue } from '@/core/app/dialogService';
import { useChosen } from '@/core/backend/useChosen';
import { useNewEntry } from '@/core/backend/writes';
import { PdfView } from '@/core/documents/PdfView';
import { isEnrolled } from '@/core/lib/students';
import { Button } from '@/ui/Button';
import { DateField } from '@/ui/DateField';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { ChosenPerson } from '@/ui/PersonField';
import { SuggestField } from '@/ui/SuggestField';
import { TextField } from '@/ui/TextField';
import { fillsSlot, issueLetter, type LetterDesk, previewLetter } from './issueLetter';
import { type Letter, type LetterKind, type LetterPerson, letterFile, refusalOf } from './letterKinds';
import { letterYear, nextLetterNumber } from './letterNumber';
import { Unanswered } from './mutations';
import { findPeople, outgoingCount, readPerson } from './queries';

interface LetterGeneratorProps {
  desk: LetterDesk;
  kind: LetterKind;
  isOpen: boolean;
  onClose: () => void;
}

/**
 * An empty text falls through just as null does, down to "-".
 */
const positionOf = (person: LetterPerson) => person.jabatan_struktural || person.jenis_ptk || '-';

/**
 * Adds the status only for somebody who is no longer enrolled, with the separator in front: " | "
 * and "Lulus" would give " | Lulus". For the enrolled, the separator goes too.
 */
const leftAs = ({ status }: LetterPerson, before: string) => (isEnrolled(status) ? '' : `${before}${status}`);

/** From a name to the printed letter. */
export function LetterGenerator({ desk, kind, isOpen, onClose }: LetterGeneratorProps) {
  const { idSekolah, letters } = desk;
  // Kept apart from the number, date and fields, so choosing another person leaves those as they
  // were typed.
  const [chosen, setChosen] = useState<LetterPerson | null>(null);
  const { row: person, restsOn } = useChosen([kind.about, idSekolah, chosen?.id], chosen, ({ id }) =>
    readPerson(idSekolah, kind.about, id),
  );
  // Undefined until the user types, and until then the proposal shows. An emptied field is "" and
  // counts as typed, so the proposal doesn't come back by itself.
  const [typedNumber, setNumber] = useState<string>();
  const [tanggal, setTanggal] = useState('');
  const [fields, setFields] = useState<Record<string, string>>({});
  const [isChecked, setChecked] = useState(false);
  const [preview, setPreview] = useState<Blob | null>(null);
  const [isBusy, setBusy] = useState(false);
  const entryOf = useNewEntry();
  const year = letterYear(tanggal);
  const outgoing = useQuery(outgoingCount(idSekolah, year));
  // Without a count there is no proposal, since a number based on a guess could repeat one in use.
  // An empty code in the settings gives way to the blank code of this kind.
  const proposed =
    outgoing.data === undefined
      ? ''
      : nextLetterNumber(letters.settings[kind.code] || kind.blankCode, outgoing.data, year);
  const isWord = fillsSlot(letters.templates[kind.key]);
  const refusal = person && refusalOf(kind, person);
  // Null without a person or with a refusal. The fields are hidden then, the buttons are disabled
  // and `run` does nothing.
  const letter: Letter | null =
    person && !refusal ? { person, nomor: typedNumber ?? proposed, tanggal, fields } : null;

  async function run(work: (letter: Letter) => Promise<void>) {
    if (!letter || isBusy) return;
    // Set before the check below, so that the missing fields are marked when it stops the work.
    // Spaces alone count as missing there and at the field.
    setChecked(true);
    if (kind.fields.some(({ key, required }) => required && !fields[key]?.trim())) return;
    setBusy(true);
    try {
      await work(letter);
    } catch (error) {
      console.error('Surat gagal dibuat:', error);
      // Here it is uncertain whether the letter was recorded, so the user gets a warning of its
      // own instead of being told that the PDF failed.
      if (error instanceof Unanswered)
        void dialogService.fire('Belum Pasti Tercatat', error.message, 'warning');
      else void dialogService.fire('Error', 'Terjadi kesalahan saat memproses PDF.', 'error');
    } finally {
      setBusy(false);
    }
  }
  const show = () => run(async current => setPreview(await previewLetter(kind, current, desk)));
  const issue = () =>
    run(async current => {
      // What it says goes into the register, too.
      if (!(await isStillTrue(undefined, restsOn))) return setPreview(null);
      // Success closes the panel. Otherwise the preview is dropped, because it may show a number
      // that no longer fits, and the count is fetched again to renew the proposal. A number typed
      // by hand stays.
      if (await issueLetter(kind, current, desk, entryOf(current.person.id).id)) return onClose();
      setPreview(null);
      await outgoing.refetch();
    });

  // Used in both footers: under the preview, and under the form when no preview is shown.
  const print = (
    <Button variant="primary" icon={Printer} busy={isBusy} disabled={!letter} onClick={issue}>
      {isBusy ? 'Menyimpan...' : 'Cetak & Terbitkan'}
    </Button>
  );
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title={preview ? kind.previewTitle : kind.title}
      note={preview ? 'Periksa kembali draf surat sebelum mencetak' : kind.note}
      size={preview ? 'lg' : 'md'}
      dismissible={!isBusy}
      onSubmit={isWord ? issue : show}
      footer={
        preview ? (
          <>
            <Button disabled={isBusy} onClick={() => setPreview(null)}>
              Kembali Edit
            </Button>
            {print}
          </>
        ) : (
          <>
            <Button disabled={isBusy} onClick={onClose}>
              Batal
            </Button>
            {isWord ? (
              print
            ) : (
              <Button type="submit" variant="primary" icon={Eye} busy={isBusy} disabled={!letter}>
                {isBusy ? 'Memproses...' : 'Lihat Pratinjau'}
              </Button>
            )}
          </>
        )
      }
    >
      {preview ? (
        <PdfView file={preview} name={letterFile(kind.fileName, person?.nama ?? '', 'pdf')} />
      ) : (
        <div className="space-y-4">
          {person ? (
            <ChosenPerson
              name={person.nama}
              note={
                kind.about === 'siswa'
                  ? `NIS: ${person.nis || '-'} | Kls: ${person.kelas || '-'}${leftAs(person, ' | ')}`
                  : `NIP: ${person.nip_nik || '-'} | Jabatan: ${positionOf(person)}`
              }
              clear="Pilih orang lain"
              onClear={() => setChosen(null)}
            />
          ) : (
            <PersonField idSekolah={idSekolah} kind={kind} onChoose={setChosen} />
          )}
          {refusal && <Notice tone="attention">{refusal}</Notice>}
          {letter && (
            <div className="grid gap-4 sm:grid-cols-2">
              <TextField
                label="Nomor Surat"
                // The field in which the person was looked for is gone.
                autoFocus
                placeholder={kind.numberExample}
                preset={typedNumber === undefined}
                value={typedNumber ?? proposed}
                onChange={setNumber}
              />
              <DateField label="Tanggal Surat" placeholder="Hari ini" value={tanggal} onChange={setTanggal} />
              {kind.fields.map(({ key, label, placeholder, isDay, required }) => {
                const Control = isDay ? DateField : TextField;
                return (
                  <Control
                    key={key}
                    label={label}
                    placeholder={placeholder}
                    required={required}
                    maxLength={isDay ? undefined : 250}
                    value={fields[key] ?? ''}
                    error={isChecked && required && !fields[key]?.trim() ? 'Wajib diisi.' : undefined}
                    onChange={value => setFields({ ...fields, [key]: value })}
                    className="sm:col-span-2"
                  />
                );
              })}
            </div>
          )}
        </div>
      )}
    </Panel>
  );
}

interface PersonFieldProps {
  idSekolah: string;
  kind: LetterKind;
  onChoose: (person: LetterPerson) => void;
}

function PersonField({ idSekolah, kind, onChoose }: PersonFieldProps) {
  const [text, setText] = useState('');
  // The suggestions carry only an id and texts, while `onChoose` needs the whole person; the
  // people of the latest search are kept here to look the id up.
  const [found, setFound] = useState<LetterPerson[]>([]);
  const isStudent = kind.about === 'siswa';
  return (
    <SuggestField
      label={isStudent ? 'Pilih Data Siswa' : 'Pilih Data Guru'}
      placeholder={isStudent ? 'Ketik nama siswa...' : 'Ketik nama guru...'}
      hint="Ketik minimal 3 huruf."
      value={text}
      onChange={setText}
      find={async (name, signal) => {
        const people = await findPeople(idSekolah, kind.about, name, signal);
        // A search that was given up may answer after a newer one. Storing its people would
        // replace the list on show, and a pick from that list could then find nobody.
        if (!signal.aborted) setFound(people);
        return people.map(person => ({
          value: person.id,
          label: person.nama,
          note: isStudent
            ? `Kelas: ${person.kelas || '-'} • NIS: ${person.nis || '-'}${leftAs(person, ' • ')}`
            : `NIP: ${person.nip_nik || '-'} • Jabatan: ${positionOf(person)}`,
        }));
      }}
      onPick={id => {
        const person = found.find(one => one.id === id);
        if (person) onChoose(person);
      }}
    />
  );
}
