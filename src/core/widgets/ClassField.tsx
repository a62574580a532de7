import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import type { FieldProps } from '@/ui/Field';

interface ClassFieldProps extends FieldProps {
  classes: readonly string[];
  value: string | null;
  onChange: (kelas: string) => void;
  /** For forms, which mustn't save the old class when what was typed fits none. A filter keeps it. */
  onClear?: () => void;
  placeholder?: string;
  /** Before the classes: all of them at once. */
  all?: { value: string; label: string };
}

/** What a list can show at a glance; leaders of large schools find theirs by typing. */
const MOST_LISTED = 15;

export function ClassField({ classes, onChange, onClear, all, ...field }: ClassFieldProps) {
  const names = classes.map(value => ({ value, label: `Kelas ${value}` }));
  const options = all ? [all, ...names] : names;
  return classes.length > MOST_LISTED ? (
    <Combobox {...field} options={options} onChange={kelas => (kelas ? onChange(kelas) : onClear?.())} />
  ) : (
    <CustomDropdown {...field} options={options} onChange={onChange} />
  );
}
