import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { AsyncView, type Loadable } from './AsyncView';
import { Field, type FieldProps } from './Field';
import { IconButton } from './IconButton';
import { Person } from './Person';
import { SearchField } from './SearchField';
import { SkeletonRows } from './Skeleton';

type Shown = Pick<ComponentProps<typeof Person>, 'name' | 'photo' | 'note' | 'side'> & { key: string };

interface PersonFieldProps<Found> extends Pick<FieldProps, 'label' | 'required'> {
  value: Found | null;
  onChange: (person: Found | null) => void;
  /** What is being typed, once it pauses. */
  text: string;
  onText: (text: string) => void;
  /** Who may be meant by it. */
  found: Loadable<readonly Found[]>;
  show: (person: Found) => Shown;
  placeholder: string;
  /** When nobody fits. */
  none?: string;
  /** The words of the button that leads back to the search. */
  clear?: string;
  /** Milliseconds of pause. */
  delay?: number;
}

/** Fewer letters fit half the school. */
export const LEAST_LETTERS = 3;

/** One person, found by a few letters of the name or number. */
export function PersonField<Found>({
  label,
  required,
  value,
  onChange,
  text,
  onText,
  found,
  show,
  placeholder,
  none = 'Siswa tidak ditemukan.',
  clear,
  delay,
}: PersonFieldProps<Found>) {
  const missing = LEAST_LETTERS - text.trim().length;
  const choose = (person: Found | null) => {
    onText('');
    onChange(person);
  };
  if (value)
    return (
      <Field label={label} required={required}>
        <ChosenPerson {...show(value)} clear={clear} onClear={() => choose(null)} />
      </Field>
    );
  return (
    <Field
      label={label}
      required={required}
      hint={text.trim() && missing > 0 ? `Ketik ${missing} huruf lagi untuk mencari...` : undefined}
    >
      <SearchField value={text} onChange={onText} placeholder={placeholder} delay={delay} />
      {missing <= 0 && (
        <div className="mt-2 max-h-80 overflow-y-auto rounded-control border border-line">
          <AsyncView
            query={found}
            loading={<SkeletonRows rows={3} />}
            errorTitle="Pencarian belum berhasil"
            empty={<p className="px-3 py-4 text-muted text-sm">{none}</p>}
          >
            {hits =>
              hits.map(hit => {
                const { key, ...person } = show(hit);
                return <Person key={key} {...person} onClick={() => choose(hit)} className="px-3 py-2" />;
              })
            }
          </AsyncView>
        </div>
      )}
    </Field>
  );
}

interface ChosenPersonProps extends Omit<Shown, 'key'> {
  clear?: string;
  onClear: () => void;
}

/** Whom a form is about, and the way back to the search. */
export const ChosenPerson = ({ clear = 'Ganti Siswa', onClear, ...person }: ChosenPersonProps) => (
  <div className="flex items-center gap-1 rounded-control border border-accent-line bg-accent-soft py-2 pr-1 pl-3">
    <Person {...person} className="flex-1" />
    <IconButton icon={X} label={clear} onClick={onClear} />
  </div>
);
