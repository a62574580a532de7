/*
 * Edits which subjects somebody teaches and in which classes. It holds no state: each row reports
 * a changed subject, the editor puts that into a copy of the list, and the copy goes up through
 * onChange to come back as props. Classes that a colleague already has for the same subject are
 * shown struck out with the holder's name and can't be toggled.
 */
import { Plus, Trash2 } from 'lucide-react';
import { firstName } from '@/core/lib/greeting';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { TextField } from '@/ui/TextField';
import { ToggleChip } from '@/ui/ToggleChip';
import { findTakenClasses, type SubjectRow, type TeachingAccount } from './teaching';

interface SubjectClassesProps {
  subjects: readonly SubjectRow[];
  onChange: (subjects: SubjectRow[]) => void;
  classes: readonly string[];
  /** All of the school, to tell whose classes are taken. */
  accounts: readonly TeachingAccount[];
  edited?: string;
}

/** What somebody teaches: each subject with its classes. */
export function SubjectClassesEditor({ subjects, onChange, ...choice }: SubjectClassesProps) {
  // One button for both places, the empty state and the end of the list. A new row starts with a
  // blank name, which locks the button until that name is typed.
  const add = (
    <Button
      icon={Plus}
      size="sm"
      // An empty row waits already.
      disabled={subjects.some(({ mapel }) => !mapel.trim())}
      onClick={() => onChange([...subjects, { mapel: '', kelas: [] }])}
    >
      Tambah Mapel
    </Button>
  );
  if (subjects.length === 0)
    return (
      <EmptyState
        title="Belum Ada Beban Mengajar"
        text="Tambahkan mapel untuk plotting kelas."
        action={add}
        className="rounded-card border border-edge border-dashed py-6"
      />
    );
  // The methods with and toSpliced return new arrays, so the list from the props is never altered
  // in place. Taking out row 1 of three moves row 2 to place 1, which is harmless as long as the
  // rows keep no state of their own.
  return (
    <div className="space-y-3">
      {subjects.map((subject, at) => (
        <SubjectFields
          // biome-ignore lint/suspicious/noArrayIndexKey: a row keeps its place while its name is typed
          key={at}
          {...choice}
          subject={subject}
          onChange={next => onChange(subjects.with(at, next))}
          onRemove={() => onChange(subjects.toSpliced(at, 1))}
        />
      ))}
      {add}
    </div>
  );
}

/**
 * Carries the classes and accounts through unchanged, while onChange is narrowed from the whole
 * list to a single subject.
 */
interface SubjectFieldsProps extends Omit<SubjectClassesProps, 'subjects' | 'onChange'> {
  subject: SubjectRow;
  onChange: (subject: SubjectRow) => void;
  onRemove: () => void;
}

function SubjectFields({ subject, onChange, onRemove, classes, accounts, edited }: SubjectFieldsProps) {
  const { mapel, kelas } = subject;
  // Looked up by subject name, so the result changes as the name is typed. It maps a class to its
  // holder; a class that is missing from it is free.
  const taken = findTakenClasses(mapel, accounts, edited);
  // A class without students still belongs to its teacher.
  const shown = [...classes, ...kelas.filter(name => !classes.includes(name))];
  // Comparing counts is enough because shown contains every chosen class. With classes 7A and 7B
  // and the choice 7A and 8C, shown has three names and the choice two, so not all are chosen. The
  // first test keeps an empty list from counting as complete.
  const hasAll = shown.length > 0 && kelas.length >= shown.length;
  // Builds a new list each time: a class switched on goes to the end, one switched off is filtered
  // out by name.
  const toggle = (name: string, isOn: boolean) =>
    onChange({ mapel, kelas: isOn ? [...kelas, name] : kelas.filter(one => one !== name) });
  // The cases are tried in order: without a subject name there is nothing to look classes up for,
  // then comes a school without classes, and only then the chips.
  return (
    <fieldset className="flex min-w-0 flex-wrap items-center gap-x-1 rounded-card border border-line p-3">
      <legend className="sr-only">{mapel || 'Mapel baru'}</legend>
      <TextField
        aria-label="Nama mata pelajaran"
        placeholder="Cth: Matematika"
        value={mapel}
        onChange={next => onChange({ mapel: next, kelas })}
        className="flex-1"
      />
      <div className="order-last basis-full">
        {!mapel.trim() ? (
          <p className="mt-2 text-muted text-sm">
            Ketik nama mata pelajaran terlebih dahulu untuk memilih kelas.
          </p>
        ) : shown.length === 0 ? (
          <p className="mt-2 text-muted text-sm">Belum ada kelas terdaftar.</p>
        ) : (
          <>
            <div className="mt-2 mb-1.5 flex items-center justify-between gap-3">
              <p className="min-w-0 truncate font-medium text-sm">Kelas untuk {mapel}</p>
              <Button
                variant="ghost"
                size="sm"
                onClick={() => onChange({ mapel, kelas: hasAll ? [] : shown })}
              >
                {hasAll ? 'Batal Semua' : 'Pilih Semua'}
              </Button>
            </div>
            <div className="flex flex-wrap gap-2">
              {shown.map(name => {
                // Undefined means free, and the chip is locked by that test and not by whether the
                // name is empty.
                const holder = taken.get(name);
                return (
                  <span key={name} title={holder && `Sudah diampu oleh: ${holder}`}>
                    <ToggleChip
                      pressed={kelas.includes(name)}
                      disabled={holder !== undefined}
                      onChange={isOn => toggle(name, isOn)}
                    >
                      {holder === undefined ? name : <TakenClass name={name} holder={holder} />}
                    </ToggleChip>
                  </span>
                );
              })}
            </div>
          </>
        )}
      </div>
      <IconButton icon={Trash2} label="Hapus Mapel" variant="danger" onClick={onRemove} />
    </fieldset>
  );
}

/**
 * Shows just the holder's first name to keep the chip short; the title around the chip has the
 * full name.
 */
const TakenClass = ({ name, holder }: { name: string; holder: string }) => (
  <span>
    <s>{name}</s> <span className="font-normal text-xs">{firstName(holder)}</span>
  </span>
);
