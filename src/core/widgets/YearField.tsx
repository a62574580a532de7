import { useState } from 'react';
import { SuggestField } from '@/ui/SuggestField';
import { isSchoolYear, useTahunAjaranOptions } from '../lib/yearOptions';

interface YearFieldProps {
  idSekolah: string;
  year: string;
  onChange: (year: string) => void;
}

/** Any school year can be typed. Half a year is none: the page stays at the last one until the next is typed out. */
export function YearField({ idSekolah, year, onChange }: YearFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const years = useTahunAjaranOptions(idSekolah, year);
  return (
    <SuggestField
      aria-label="Tahun Ajaran"
      placeholder={year}
      options={years}
      value={typed ?? year}
      onBlur={() => setTyped(null)}
      onChange={next => {
        const isWhole = isSchoolYear(next.trim());
        setTyped(isWhole ? null : next);
        if (isWhole) onChange(next.trim());
      }}
    />
  );
}
