import { dialogService } from '@/core/app/dialogService';
import { AmountField } from '@/ui/AmountField';
import type { Components } from './payslip';

interface NameQuestion {
  title: string;
  label?: string;
  placeholder: string;
  /** Says why a name can't be used. */
  refuse?: (name: string) => string | null;
}

/** Asks for the name of a component; null when there is none. */
export async function askName({ title, label, placeholder, refuse }: NameQuestion): Promise<string | null> {
  const { isConfirmed, value } = await dialogService.fire<string>({
    title,
    input: 'text',
    inputLabel: label,
    inputPlaceholder: placeholder,
    inputValidator: text => refuse?.(text.trim()),
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return (isConfirmed && value?.trim()) || null;
}

interface ComponentFieldsProps {
  components: Components;
  onChange: (components: Components) => void;
}

/** An amount for each component, under its name. */
export const ComponentFields = ({ components, onChange }: ComponentFieldsProps) =>
  Object.entries(components).map(([name, amount]) => (
    <AmountField
      key={name}
      label={name}
      placeholder="0"
      value={amount || null}
      onChange={value => onChange({ ...components, [name]: value ?? 0 })}
    />
  ));
