/*
 * Pieces for report screens: an empty state for a range without data, the two export buttons and a
 * class picker, none of which holds state of its own.
 */
import { FileSpreadsheet, Printer } from 'lucide-react';
import { Button } from '@/ui/Button';
import { Combobox } from '@/ui/Combobox';
import { EmptyState } from '@/ui/EmptyState';
import { ALL_CLASSES } from './prayerRecap';

export const NOTHING = <EmptyState title="Tidak ada data untuk rentang waktu ini" />;

export function Outputs({ onExcel, onPdf }: { onExcel: () => void; onPdf: () => void }) {
  return (
    <>
      <Button size="sm" icon={FileSpreadsheet} onClick={onExcel}>
        Excel
      </Button>
      <Button size="sm" icon={Printer} onClick={onPdf}>
        PDF
      </Button>
    </>
  );
}

interface ClassFilterProps {
  classes: readonly string[];
  value: string;
  onChange: (kelas: string) => void;
}

/**
 * ALL_CLASSES heads the options, and a cleared choice (null or undefined) is turned back into it,
 * so `onChange` gets a string in every case.
 */
export function ClassFilter({ classes, value, onChange }: ClassFilterProps) {
  return (
    <Combobox
      aria-label="Kelas"
      placeholder="Kelas"
      options={[ALL_CLASSES, ...classes]}
      value={value}
      onChange={next => onChange(next ?? ALL_CLASSES)}
    />
  );
}
