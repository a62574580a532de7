/*
 * Draws the filters of the module and the bar that carries them at a desk. The filters are fully
 * controlled: class, period and template come in as props, and each field reports its own change
 * to the parent. The bar takes the filters as children and sets them between the module's name
 * and, on wide screens, a link and a clock.
 */
import { BookOpenText, Sprout } from 'lucide-react';
import type { ReactNode } from 'react';
import { clockWithPoint } from '@/core/lib/dates';
import { SEMESTERS } from '@/core/lib/period';
import { useClock } from '@/core/lib/useClock';
import { ClassField } from '@/core/widgets/ClassField';
import { YearField } from '@/core/widgets/YearField';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { unreadChoices } from '@/ui/unreadChoices';
import type { P5Period } from './rules/capaian';
import { TEMPLATES, type Template } from './rules/templates';

/**
 * The const assertion keeps the values as the two literals, so that an option fits Template and
 * not just string. The order here is the order in the menu.
 */
const TEMPLATE_OPTIONS = (['dinas', 'kemenag'] as const).map(value => ({
  value,
  label: TEMPLATES[value].menuLabel,
}));

interface P5FiltersProps {
  /**
   * Needs isLoading besides the load state, because the placeholder tells a list that is still
   * loading from one that waits for a choice.
   */
  classes: Loadable<readonly string[]> & { isLoading: boolean };
  /**
   * An empty string means no class and is handed to the field as null, which lets the placeholder
   * show.
   */
  kelas: string;
  onClass: (kelas: string) => void;
  period: P5Period;
  /**
   * Carries only the field that was changed: picking a semester sends just the semester, without a
   * year. The receiver has to merge it into the period it holds, or the year would be lost.
   */
  onPeriod: (changed: { tahun_ajaran?: string; semester?: 'Ganjil' | 'Genap' }) => void;
  /** Only where sheets are printed. */
  template?: Template;
  /**
   * Required even where template is absent, although no dropdown is drawn then and nothing calls
   * it.
   */
  onTemplate: (template: Template) => void;
}

/** Which class and period all pages of the module are about. */
export function P5Filters({
  classes,
  kelas,
  onClass,
  period,
  onPeriod,
  template,
  onTemplate,
}: P5FiltersProps) {
  const { tahun_ajaran, semester, id_sekolah } = period;
  return (
    <div
      className={cx(
        'grid min-w-0 flex-1 grid-cols-2 gap-2 lg:max-w-3xl',
        template ? 'md:grid-cols-4' : 'md:grid-cols-3',
      )}
    >
      <ClassField
        aria-label="Kelas"
        className="max-md:col-span-2"
        placeholder={classes.isLoading ? 'Memuat data...' : '-- Pilih Ruang Kelas --'}
        classes={classes.data ?? []}
        error={unreadChoices(classes)}
        value={kelas || null}
        onChange={onClass}
      />
      <CustomDropdown
        aria-label="Semester"
        options={SEMESTERS}
        value={semester as 'Ganjil' | 'Genap'}
        onChange={next => onPeriod({ semester: next })}
      />
      <YearField
        idSekolah={id_sekolah}
        year={tahun_ajaran}
        onChange={next => onPeriod({ tahun_ajaran: next })}
      />
      {template && (
        <CustomDropdown
          aria-label="Template"
          className="max-md:col-span-2"
          options={TEMPLATE_OPTIONS}
          value={template}
          onChange={onTemplate}
        />
      )}
    </div>
  );
}

/** The head of the module at a desk. */
export function P5Header({ children }: { children: ReactNode }) {
  // Each tick renders this bar again, but the children are an element made by the parent, so React
  // can leave the filters alone. The clock is hidden by styles only; the hook runs at any width.
  const now = useClock();
  return (
    <header className="z-bar flex shrink-0 items-center gap-4 border-line border-b bg-card px-6 py-2.5 pt-[calc(var(--safe-top)+0.625rem)] print:hidden">
      <Sprout className="size-6 shrink-0 text-accent" strokeWidth={1.75} />
      <span className="-ml-1.5 shrink-0 leading-tight">
        <span className="block font-semibold">Raport P5</span>
        <span className="block text-muted text-xs">Profil Pancasila</span>
      </span>
      {children}
      <span className="ml-auto hidden shrink-0 items-center gap-3 xl:flex">
        <Badge tone="accent">Kurikulum Merdeka (P5)</Badge>
        <ButtonLink to="/eraport" icon={BookOpenText} title="Pindah ke E-Raport Akademik">
          E-Raport Reguler
        </ButtonLink>
        <span className="font-semibold text-sm tabular-nums max-2xl:hidden">{clockWithPoint(now)} WIB</span>
      </span>
    </header>
  );
}
