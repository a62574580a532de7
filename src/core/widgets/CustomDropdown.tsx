/*
 * Adapts options with string or number values to a Select that works with strings. Each option is
 * known to the Select by its position, and a pick is turned back into the original value, so
 * numbers reach onChange as numbers.
 */
import type { ReactNode } from 'react';
import type { Icon } from '@/ui/icon';
import { Select } from '@/ui/Select';

type Value = string | number;

interface CustomDropdownProps<V extends Value> {
  options: readonly (V | { value: V; label: string })[];
  value?: V | null;
  onChange: (value: V) => void;
  placeholder?: string;
  label?: ReactNode;
  className?: string;
  disabled?: boolean;
  icon?: Icon;
}

/** A single choice among values that may be numbers; the look and the keyboard are the kit's Select. */
export function CustomDropdown<V extends Value>({
  options,
  value,
  onChange,
  placeholder = '-- Pilih --',
  icon: IconPart,
  label,
  ...rest
}: CustomDropdownProps<V>) {
  const records = options.map(option =>
    typeof option === 'object' ? option : { value: option, label: String(option) },
  );
  // The match is strict: 1 doesn't find '1'. No match gives -1, which is passed on as null so that
  // nothing is selected. With duplicate values the first one is shown as chosen.
  const chosen = records.findIndex(option => option.value === value);
  return (
    <Select
      {...rest}
      label={
        label && (
          <span className="inline-flex items-center gap-1.5">
            {IconPart && <IconPart className="size-4 text-muted" />}
            {label}
          </span>
        )
      }
      aria-label={label ? undefined : placeholder}
      placeholder={placeholder}
      options={
        records.length > 0
          ? records.map((option, at) => ({ value: String(at), label: option.label }))
          : [{ value: '', label: 'Tidak ada opsi', disabled: true }]
      }
      value={chosen < 0 ? null : String(chosen)}
      onChange={at => onChange(records[Number(at)]!.value)}
    />
  );
}
