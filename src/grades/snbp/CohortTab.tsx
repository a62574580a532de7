/*
 * Shows how the mean marks of the class levels move over the semesters, as figures, a chart and a
 * table fed by the same trend rows. It holds no state: a choice of subject, class or hidden series
 * goes up through onView, and the parent answers with a new view and trend. The number of rows
 * decides the chart: none gives a message, one gives bars, more give lines. Hiding a series or
 * adding a class changes the chart, while the table keeps its columns.
 */
import { Upload } from 'lucide-react';
import { lazy } from 'react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChartFrame, chartColors } from '@/ui/ChartFrame';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import { type Column, Table } from '@/ui/Table';
import { ToggleChip } from '@/ui/ToggleChip';
import { ALL_CLASSES, LEVELS, type Level, levelStanding, type Series, type SnbpTrendRow } from './cohort';
import { Slope } from './figures';
import { shortSemesterLabel } from './periods';
import { ALL_SUBJECTS_OPTION } from './ranking';
import type { Snbp } from './useSnbp';

/**
 * Both charts come from one module that is fetched when a chart is first drawn; until then they
 * suspend.
 */
const MarkBars = lazy(async () => ({ default: (await import('./charts')).MarkBars }));
const MarkLines = lazy(async () => ({ default: (await import('./charts')).MarkLines }));

/** How the cohort is looked at. */
export interface CohortView {
  mapel: string;
  /** A class that is drawn beside the levels. */
  rombel: string;
  /**
   * Lists what is hidden rather than what is shown, so an empty list draws everything.
   */
  hidden: readonly Series[];
}

interface CohortTabProps {
  snbp: Snbp;
  /**
   * Already worked out by the parent for the view's subject and class, so nothing is filtered
   * again here.
   */
  trend: readonly SnbpTrendRow[];
  view: CohortView;
  onView: (changes: Partial<CohortView>) => void;
  /** Missing for those who may not import. */
  onImport?: () => void;
}

/**
 * The keys are also the fields of a trend row, which lets the bars read their means by key.
 * chartColors[3] is left out because the extra class takes it.
 */
const SERIES = [
  { key: 'semua', name: 'Semua', bar: 'Semua', color: 'var(--color-ink)', isMain: true },
  { key: 'X', name: 'Kelas X', bar: 'Kls X', color: chartColors[4]! },
  { key: 'XI', name: 'Kelas XI', bar: 'Kls XI', color: chartColors[1]! },
  { key: 'XII', name: 'Kelas XII', bar: 'Kls XII', color: chartColors[2]! },
] as const;

/**
 * Puts the levels first and the total after them, unlike SERIES, which begins with the total.
 */
const BAR_ORDER = ['X', 'XI', 'XII', 'semua', 'rombel'] as const;

/** The means of the levels, semester by semester. */
export function CohortTab({ snbp, trend, view, onView, onImport }: CohortTabProps) {
  const { mapel, rombel, hidden } = view;
  const overlay = {
    key: 'rombel',
    name: rombel,
    bar: rombel,
    color: chartColors[3]!,
    isDashed: true,
  } as const;
  // The extra class isn't subject to `hidden`; it goes when ALL_CLASSES is chosen. With 'X' hidden
  // and 'XI-IPA-1' chosen, the series are semua, XI, XII and rombel.
  const series = [
    ...SERIES.filter(({ key }) => !hidden.includes(key)),
    ...(rombel === ALL_CLASSES ? [] : [overlay]),
  ];
  // Sends a new list instead of altering the old one, which is the parent's state. From ['X'],
  // toggling XII gives ['X', 'XII'], and toggling it again gives ['X'].
  const toggle = (key: Series) =>
    onView({ hidden: hidden.includes(key) ? hidden.filter(other => other !== key) : [...hidden, key] });
  return (
    <div className="space-y-4">
      <Figures
        label="Rata-rata terbaru"
        figures={LEVELS.map(level => {
          // A null average reads '-', and a null change leaves the slope out, so a missing
          // comparison doesn't look like a change of 0.
          const { average, count, change } = levelStanding(trend, level);
          return {
            key: level,
            label: `Kls ${level}`,
            value: average === null ? '-' : average.toFixed(1),
            note: (
              <>
                {count > 0 ? `${count} siswa` : 'Kosong'}
                {change !== null && (
                  <span className="ml-2">
                    <Slope value={change} decimals={1} />
                  </span>
                )}
              </>
            ),
          };
        })}
      />
      <ChartFrame
        title="Grafik Rata-Rata Nilai Umum (X–XII)"
        note="Gabungan arsip semester lalu & nilai aktif kronologis."
        height={320}
        summary={trend.map(row => `${row.semester}: ${row.semua?.toFixed(2) ?? '-'}`).join(', ') || 'Kosong'}
        actions={
          <div className="grid w-full gap-2 sm:w-auto sm:grid-cols-[15rem_15rem]">
            <CustomDropdown
              aria-label="Filter Mapel Agregat"
              options={[ALL_SUBJECTS_OPTION, ...snbp.mapels]}
              value={mapel}
              onChange={next => onView({ mapel: next })}
            />
            <CustomDropdown
              aria-label="Bandingkan Rombel"
              options={[
                { value: ALL_CLASSES, label: 'Overlay Rombel: Tidak' },
                ...snbp.classes.filter(kelas => kelas !== ALL_CLASSES),
              ]}
              value={rombel}
              onChange={next => onView({ rombel: next })}
            />
            <div className="flex flex-wrap gap-1.5 sm:col-span-2 sm:justify-end">
              {SERIES.map(({ key, name, color }) => (
                <ToggleChip key={key} pressed={!hidden.includes(key)} onChange={() => toggle(key)}>
                  <span className="size-2.5 rounded-[3px]" style={{ background: color }} />
                  {name}
                </ToggleChip>
              ))}
            </div>
          </div>
        }
      >
        {trend.length === 0 && (
          <EmptyState
            title={snbp.isLoading ? 'Memuat grafik...' : 'Belum ada data nilai untuk ditampilkan.'}
          />
        )}
        {trend.length === 1 && (
          <MarkBars
            name="Rata-Rata"
            bars={BAR_ORDER.flatMap(key => {
              // A bar needs both a series on show and a mean that isn't null or 0; the empty array
              // makes flatMap drop the rest without a gap. With XI hidden and no mean for XII, X
              // and semua remain.
              const shown = series.find(each => each.key === key);
              const value = trend[0]![key];
              return shown && value ? [{ label: shown.bar, value, color: shown.color }] : [];
            })}
          />
        )}
        {trend.length > 1 && (
          <MarkLines
            series={series}
            points={trend.map(({ counts: _, ...row }) => ({
              ...row,
              shortSem: shortSemesterLabel(row.semester),
            }))}
          />
        )}
      </ChartFrame>
      {trend.length === 1 && (
        <p className="text-muted text-sm">
          Perbandingan tingkat <b>{trend[0]!.semester}</b> ({trend[0]!.sumber}). Otomatis menjadi grafik garis
          saat ≥ 2 semester.
        </p>
      )}
      {trend.length > 0 && (
        <Card flush>
          <Table
            label="Rata-rata per semester"
            columns={COLUMNS}
            rows={trend}
            rowKey={row => row.key}
            phone="scroll"
          />
        </Card>
      )}
      {onImport && snbp.archiveCount === 0 && !snbp.isLoading && (
        <Notice
          action={
            <Button size="sm" icon={Upload} onClick={onImport}>
              Import Rapor
            </Button>
          }
        >
          <b>Belum ada arsip semester lalu.</b> Unggah Excel rapor historis agar grafik XI–XII menampilkan
          histori sejak kelas X.
        </Notice>
      )}
    </div>
  );
}

/**
 * One key picks both the mean and its count, so the two can't come from different levels. A mean
 * of 81.5 from 30 students reads 81.50 (30).
 */
const levelColumn = (key: 'semua' | Level, title: string): Column<SnbpTrendRow> => ({
  key,
  title,
  numeric: true,
  // Compared with null, not tested for truth, so a mean of 0 would read 0.00 and not '-'.
  cell: row =>
    row[key] === null ? (
      '-'
    ) : (
      <>
        {row[key].toFixed(2)} <span className="text-muted text-xs">({row.counts[key]})</span>
      </>
    ),
});

/**
 * May stand below CohortTab, which reads it only when rendering, but must stay below levelColumn,
 * which is called while the module loads.
 */
const COLUMNS: Column<SnbpTrendRow>[] = [
  {
    key: 'semester',
    title: 'Semester',
    // On phones the source moves under the semester, because its own column is hidden there. Both
    // classes have to switch at the same width, or the source would show twice or not at all.
    cell: row => (
      <>
        {row.semester}
        <span className="block font-normal text-muted text-xs sm:hidden">{row.sumber}</span>
      </>
    ),
  },
  { key: 'sumber', title: 'Sumber', className: 'max-sm:hidden', cell: row => row.sumber },
  ...LEVELS.map(level => levelColumn(level, level)),
  levelColumn('semua', 'Semua'),
];
