/*
 * Lets a teacher choose classes one by one, by level or all at once. It keeps no state: what is
 * pressed follows from `value`, and each click passes a complete new list to `onChange`, which the
 * caller has to feed back for the change to show.
 */
import { Badge } from '@/ui/Badge';
import { Spinner } from '@/ui/Spinner';
import { ToggleChip } from '@/ui/ToggleChip';
import { levelsOf, toggledClass, toggledLevel } from './classChoice';

interface ClassPickerProps {
  classes: readonly string[];
  /**
   * Matters only while `classes` is empty: it decides between the waiting line and the advice to
   * ask the administrator.
   */
  isLoading: boolean;
  value: readonly string[];
  onChange: (classes: string[]) => void;
}

/** The classes that sit an exam: one key serves them all. */
export function ClassPicker({ classes, isLoading, value, onChange }: ClassPickerProps) {
  // Compares counts alone, so `value` must hold no duplicates and no class missing from `classes`.
  // With both empty this is true as well, but the button that uses it appears only from two
  // classes on.
  const isAll = value.length === classes.length;
  // A level counts as pressed once all its members are chosen. Resetting keeps the first class
  // instead of none: with 7A, 7B and 8A all chosen it leaves 7A, and from any smaller choice the
  // same button selects all three.
  return (
    <fieldset id="ljk-kelas" className="min-w-0 sm:col-span-2">
      <legend className="mb-1.5 font-medium text-sm">
        Kelas Target <Badge tone="accent">{value.length} Kelas</Badge>
      </legend>
      {classes.length === 0 && (
        <p className="flex items-center gap-2 text-muted text-sm">
          {isLoading ? (
            <>
              <Spinner className="size-4.5" /> Memuat data kelas sesuai akun...
            </>
          ) : (
            'Akun ini belum memiliki daftar kelas pada profil Akun atau Jadwal Mengajar. Hubungi Admin Sekolah jika kelas belum muncul.'
          )}
        </p>
      )}
      {classes.length > 1 && (
        <div className="mb-2 flex flex-wrap gap-2 border-line border-b pb-2">
          {levelsOf(classes).map(({ level, members }) => (
            <ToggleChip
              key={level}
              pressed={members.every(name => value.includes(name))}
              onChange={() => onChange(toggledLevel(value, members))}
            >
              Semua {level}
            </ToggleChip>
          ))}
          <ToggleChip pressed={isAll} onChange={() => onChange(isAll ? classes.slice(0, 1) : [...classes])}>
            {isAll ? 'Reset 1 Kelas' : 'Pilih Semua'}
          </ToggleChip>
        </div>
      )}
      <div className="flex max-h-44 flex-wrap gap-2 overflow-y-auto">
        {classes.map(name => (
          <ToggleChip
            key={name}
            pressed={value.includes(name)}
            onChange={() => onChange(toggledClass(value, name))}
          >
            {name}
          </ToggleChip>
        ))}
      </div>
      <p className="mt-1.5 text-muted text-sm">
        1 kali buat kunci jawaban berlaku untuk seluruh kelas yang dicentang; hasil scan otomatis masuk ke
        kelas masing-masing siswa di Buku Nilai.
      </p>
    </fieldset>
  );
}
