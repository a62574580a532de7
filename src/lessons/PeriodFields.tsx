/*
 * Draws two dropdowns that choose a school year and a semester, and holds no choice itself. The
 * parent passes the period in and gets a whole new one back when either part changes.
 */
import { SEMESTER_FILTER_OPTIONS } from '@/core/lib/period';
import { useTahunAjaranOptions } from '@/core/lib/yearOptions';
import { CustomDropdown } from '@/ui/CustomDropdown';

export interface Period {
  tahun_ajaran: string;
  /** "Semua" for the whole year. */
  semester: (typeof SEMESTER_FILTER_OPTIONS)[number];
}

interface PeriodFieldsProps {
  idSekolah: string;
  value: Period;
  onChange: (period: Period) => void;
}

/**
 * Built once, outside the component, as it depends on no school. Only the label of "Semua" differs
 * from its value.
 */
const SEMESTERS = SEMESTER_FILTER_OPTIONS.map(value => ({
  value,
  label: value === 'Semua' ? 'Semua Sem.' : value,
}));

/** School year and semester, for the row of choices above a list. */
export function PeriodFields({ idSekolah, value, onChange }: PeriodFieldsProps) {
  const years = useTahunAjaranOptions(idSekolah, value.tahun_ajaran);
  return (
    <>
      <CustomDropdown
        label="Tahun Ajaran"
        options={years}
        value={value.tahun_ajaran}
        onChange={tahun_ajaran => onChange({ ...value, tahun_ajaran })}
      />
      <CustomDropdown
        label="Semester"
        options={SEMESTERS}
        value={value.semester}
        onChange={semester => onChange({ ...value, semester })}
      />
    </>
  );
}
