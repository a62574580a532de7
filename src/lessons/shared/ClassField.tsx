import { Combobox } from '@/ui/Combobox';
import { Select } from '@/ui/Select';

interface ClassFieldProps {
  label: string;
  classes: readonly string[];
  value: string | null;
  onChange: (kelas: string) => void;
  placeholder: string;
}

/** What a list can show at a glance; leaders of large schools find theirs by typing. */
const MOST_LISTED = 15;

export function ClassField({ classes, onChange, ...field }: ClassFieldProps) {
  const options = classes.map(value => ({ value, label: `Kelas ${value}` }));
  return classes.length > MOST_LISTED ? (
    <Combobox {...field} options={options} onChange={kelas => kelas && onChange(kelas)} />
  ) : (
    <Select {...field} options={options} onChange={onChange} />
  );
}
