/*
 * Shows the curriculum, class, semester and year that the page works on, and sends each change
 * straight to the setters of the shared eraport object. It keeps no state of its own, so the
 * fields follow scope.
 */
import { SEMESTERS } from '@/core/lib/period';
import { ClassField } from '@/core/widgets/ClassField';
import { YearField } from '@/core/widgets/YearField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { unreadChoices } from '@/ui/unreadChoices';
import type { Eraport } from './useEraport';

/**
 * The as const keeps the values as literals, so setKurikulum receives 'MERDEKA' or 'K13' and not
 * any string.
 */
const CURRICULA = [
  { value: 'MERDEKA', label: 'Kurikulum Merdeka' },
  { value: 'K13', label: 'Kurikulum 2013' },
] as const;

/**
 * Stands for "all classes" inside the field only. In scope that choice is an empty kelas, so it is
 * translated on change: 'SEMUA' becomes '', while '7A' passes through.
 */
const ALL = 'SEMUA';

/** Which class and period the page is about. */
export function EraportFilters({ eraport }: { eraport: Eraport }) {
  // Only managers are offered the all-classes entry. An empty kelas is shown as null, which means
  // the field falls back to its placeholder instead of marking that entry as chosen.
  const { scope, classes, canManage } = eraport;
  return (
    <div className="grid min-w-0 flex-1 grid-cols-2 gap-2 lg:grid-cols-[11.5rem_14rem_10.5rem_9rem]">
      <CustomDropdown
        aria-label="Kurikulum"
        options={CURRICULA}
        value={scope.kurikulum}
        onChange={eraport.setKurikulum}
      />
      <ClassField
        aria-label="Kelas"
        placeholder={classes.isLoading ? 'Memuat data...' : '-- Pilih Ruang Kelas --'}
        classes={classes.data ?? []}
        error={unreadChoices(classes)}
        all={canManage ? { value: ALL, label: 'Semua Kelas (Admin)' } : undefined}
        value={scope.kelas || null}
        onChange={kelas => eraport.setKelas(kelas === ALL ? '' : kelas)}
      />
      <CustomDropdown
        aria-label="Semester"
        options={SEMESTERS}
        value={scope.semester}
        onChange={semester => eraport.setPeriod({ semester })}
      />
      <YearField
        idSekolah={scope.idSekolah}
        year={scope.tahunAjaran}
        onChange={tahunAjaran => eraport.setPeriod({ tahunAjaran })}
      />
    </div>
  );
}
