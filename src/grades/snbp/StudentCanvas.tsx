/*
 * Shows one ranked student with rank, scores, a chart of marks and a table by semester. The chosen
 * `mapel` is held by the caller and steers the trend, the chart and the table's extra column,
 * while the score and the two averages come from the ranking and don't follow it. One semester is
 * drawn as a bar, two or more as a line. The chart components are loaded only when first drawn.
 */
import { ArrowLeft, Star } from 'lucide-react';
import { lazy } from 'react';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChartFrame } from '@/ui/ChartFrame';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Figures } from '@/ui/Figures';
import { type Column, Table } from '@/ui/Table';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { Slope, showMark } from './figures';
import { shortSemesterLabel } from './periods';
import {
  ALL_SUBJECTS_OPTION,
  markOf,
  type SnbpRankedStudent,
  snbpQuotaPercent,
  trendForMapel,
} from './ranking';
import type { SnbpSemester } from './studentHistory';
import type { Snbp } from './useSnbp';

/**
 * `lazy` expects a default export, so the named one is wrapped in an object. Both charts come from
 * the same module, which is loaded once. Until it has arrived the component suspends, so a
 * Suspense boundary has to stand somewhere above it.
 */
const MarkBars = lazy(async () => ({ default: (await import('./charts')).MarkBars }));
const MarkLines = lazy(async () => ({ default: (await import('./charts')).MarkLines }));

interface StudentCanvasProps {
  snbp: Snbp;
  student: SnbpRankedStudent;
  /**
   * Either a subject's name or `ALL_SUBJECTS_OPTION`, which stands for the average of all
   * subjects.
   */
  mapel: string;
  onMapel: (mapel: string) => void;
  /**
   * Used by the back button, which is drawn only below desktop width.
   */
  onClose: () => void;
}

/** One student's marks across semesters, in all subjects or in one. */
export function StudentCanvas({ snbp, student, mapel, onMapel, onClose }: StudentCanvasProps) {
  const { akreditasi, bonusErapor, mapelPendukung } = snbp.rules;
  const { semesters } = student;
  // Follows the chosen subject, so the candidate badge and the chart colour can change with it.
  // `trend.isEligible` is separate from `isKuotaEligible`, which comes from the ranking: a student
  // may have either badge without the other.
  const trend = trendForMapel(semesters, mapel);
  const isDesktop = useIsDesktop();
  const color = trend.isEligible ? 'var(--color-good)' : 'var(--color-trouble)';
  // One point for each semester, in the order of `semesters`. A mark of 0 is treated as missing:
  // 80, 0, 85 become 80, null, 85, and the text summary shows "-" for the gap. The bar chart needs
  // a number and turns null back into 0.
  const points = semesters.map(semester => ({
    semester: semester.label,
    shortSem: shortSemesterLabel(semester.label),
    skor: markOf(semester, mapel) || null,
  }));
  return (
    <div className="space-y-4">
      <Card>
        <div className="flex flex-wrap items-center gap-3">
          <Avatar name={student.nama} />
          <div className="min-w-0 flex-1 basis-48">
            <h2 className="text-base">{student.nama}</h2>
            <p className="text-muted text-sm tabular-nums">
              {[
                student.nis,
                student.kelasEfektif,
                `Rank #${student.rankParalel}/${student.totalKelompok} (${student.groupKey})`,
              ].join(' • ')}
            </p>
          </div>
          <div className="flex flex-wrap gap-1.5">
            {student.isKuotaEligible && (
              <Badge tone="good">Kuota {snbpQuotaPercent(akreditasi, bonusErapor)}%</Badge>
            )}
            {trend.isEligible && (
              <Badge tone="attention" icon={Star}>
                Kandidat Kuat
              </Badge>
            )}
          </div>
        </div>
      </Card>
      <Figures
        label="Skor siswa"
        figures={[
          { key: 'skor', label: 'Skor SNBP', value: showMark(student.skorKomposit) },
          {
            key: 'semua',
            label: `Semua (${mapelPendukung.length > 0 ? 50 : 100}%)`,
            value: showMark(student.avgSemuaMapel),
          },
          { key: 'pendukung', label: 'Pendukung', value: showMark(student.avgPendukung) },
          {
            key: 'tren',
            label: 'Selisih Tren',
            value: <Slope value={semesters.length > 1 ? trend.slope : null} />,
          },
        ]}
      />
      <ChartFrame
        title={isDesktop ? 'Kanvas Analisis Siswa' : 'Nilai'}
        note={isDesktop && 'Pilih mata pelajaran untuk memantau grafik lintas semester'}
        summary={`Nilai ${student.nama}: ${points.map(({ semester, skor }) => `${semester} ${skor ?? '-'}`).join(', ')}`}
        actions={
          <CustomDropdown
            aria-label="Filter Mata Pelajaran"
            className="w-full sm:w-60"
            options={[ALL_SUBJECTS_OPTION, ...snbp.mapels]}
            value={mapel}
            onChange={onMapel}
          />
        }
      >
        {points.length < 2 ? (
          <MarkBars
            name="Nilai"
            bars={points.map(({ shortSem, skor }) => ({ label: shortSem, value: skor ?? 0, color }))}
          />
        ) : (
          <MarkLines points={points} series={[{ key: 'skor', name: 'Nilai', color }]} />
        )}
      </ChartFrame>
      {points.length < 2 && (
        <p className="text-muted text-sm">
          Baru {points.length} semester — butuh minimal 2 semester untuk garis tren.
        </p>
      )}
      <Card flush>
        <Table
          label="Nilai per semester"
          columns={columnsFor(mapel)}
          rows={semesters}
          rowKey={semester => semester.key}
          phone="scroll"
        />
      </Card>
      {!isDesktop && (
        <Button icon={ArrowLeft} wide onClick={onClose}>
          Daftar
        </Button>
      )}
    </div>
  );
}

/**
 * Built anew for the chosen subject, because its name becomes a column title. With all subjects
 * chosen that column is left out, as the average already stands beside it.
 */
const columnsFor = (mapel: string): Column<SnbpSemester>[] => [
  { key: 'semester', title: 'Semester', cell: semester => semester.label },
  { key: 'kelas', title: 'Kelas', cell: semester => semester.kelas },
  {
    key: 'sumber',
    title: 'Sumber',
    // Only the exact value "Aktif" gets the green badge; any other source is shown in neutral.
    cell: ({ sumber }) => <Badge tone={sumber === 'Aktif' ? 'good' : 'neutral'}>{sumber}</Badge>,
  },
  { key: 'rata', title: 'Rata²', numeric: true, cell: semester => showMark(semester.rataRata) },
  ...(mapel === ALL_SUBJECTS_OPTION
    ? []
    : [
        {
          key: 'mapel',
          title: mapel,
          numeric: true,
          // The mark goes to `showMark` as it is, without the step from 0 to null that the chart
          // points take.
          cell: (semester: SnbpSemester) => showMark(markOf(semester, mapel)),
        },
      ]),
];
