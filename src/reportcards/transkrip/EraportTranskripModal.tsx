/*
 * Shows one student's averages over the semesters as a trend box, a chart and a table, and prints
 * them. The history query brings live grades and the archive, transcriptPeriods merges them into
 * one list, and the trend, chart and table all read that list. The chart module is loaded on
 * demand, so printing has to wait for it before it takes the printable area.
 */
import { useQuery } from '@tanstack/react-query';
import { Minus, Printer, TrendingDown, TrendingUp } from 'lucide-react';
import { lazy } from 'react';
import { A4 } from '@/core/documents/paper';
import { usePrintArea } from '@/core/documents/printArea';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { ChartFrame } from '@/ui/ChartFrame';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { showDecimals } from '@/ui/numbers';
import { Panel } from '@/ui/Panel';
import { Skeleton } from '@/ui/Skeleton';
import type { Kurikulum } from '../reportSettings';
import type { ListedStudent } from '../rules/classStats';
import { studentHistory } from './queries';
import {
  isUpperSecondary,
  type TranscriptPeriod,
  type Trend,
  transcriptPeriods,
  trendOf,
} from './transcript';

/**
 * Shared by the lazy component and print(). A module is loaded once, so print() waits for the same
 * load that the chart on screen depends on.
 */
const loadChart = () => import('./AverageLine');
/**
 * lazy() expects a module with a default export, while AverageLine is a named one.
 */
const AverageLine = lazy(async () => ({ default: (await loadChart()).AverageLine }));
/**
 * Milliseconds between the arrival of the chart module and printing.
 */
const DRAWN_MS = 150;

/**
 * The id of the printed element. usePrintArea, the div in the panel and hybridPrintElement must
 * agree on it.
 */
const AREA = 'printable-transkrip-area';

interface EraportTranskripModalProps {
  isOpen: boolean;
  onClose: () => void;
  student: Pick<ListedStudent, 'nis' | 'nama' | 'kelas'>;
  user: SessionUser;
  kurikulum?: Kurikulum;
  /**
   * Part of the query key together with kurikulum, so other weights lead to another query instead
   * of reusing averages counted with the old ones.
   */
  bobotConfig: unknown;
}

/** One student's way through all semesters. */
export function EraportTranskripModal({
  isOpen,
  onClose,
  student,
  user,
  kurikulum = 'MERDEKA',
  bobotConfig,
}: EraportTranskripModalProps) {
  usePrintArea(AREA, A4);
  const { nis } = student;
  // Kept in a variable because print() needs the same queryKey that the history was read under.
  const asked = studentHistory(user.id_sekolah, nis, { kurikulum, bobotConfig });
  const history = useQuery(asked);
  // The list in which the student was chosen may be older.
  const { nama, kelas } = { ...student, ...history.data?.student };
  // Empty while the history loads or after it failed, and this is what keeps the print button
  // disabled until there is something to print. The current class goes along as a stand-by for
  // live semesters that name none.
  const periods = history.data ? transcriptPeriods(history.data.live, history.data.archive, kelas) : [];
  // Decides the wording of the trend and the label of the target line; the figures stay the same.
  const isSma = isUpperSecondary(user.nama_sekolah, kelas);
  // Null with fewer than two semesters, and then no box is shown.
  const trend = trendOf(periods, isSma);

  async function print() {
    // While the chart is on its way, paper would show an empty frame.
    await loadChart();
    // The loaded module still has to be rendered by React and measured by its container, which
    // happens after the import resolves. Without this pause the chart could be missing from the
    // page.
    await new Promise(resolve => setTimeout(resolve, DRAWN_MS));
    // Fetched on the first print, so opening the panel does not load the print code.
    const { hybridPrintElement } = await import('@/core/documents/hybridPrint');
    // The name becomes part of the document title, with "Siswa" in its place when it is empty.
    await hybridPrintElement(AREA, `Transkrip_${nama || 'Siswa'}`, false, [asked.queryKey]);
  }

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="lg"
      title="Jejak Akademik Siswa"
      note="Transkrip Nilai Berbobot & Arsip Lintas Semester"
      footer={
        <Button variant="primary" icon={Printer} disabled={periods.length === 0} onClick={print}>
          Cetak / PDF
        </Button>
      }
    >
      <div id={AREA} className="space-y-4">
        <div>
          <p className="font-semibold text-lg leading-snug">{nama}</p>
          <p className="text-muted text-sm tabular-nums">
            NIS: {nis} • Kelas Saat Ini: {kelas || '-'}
          </p>
        </div>
        <AsyncView
          query={history}
          loading={
            <div role="status" className="space-y-3">
              <p className="text-muted text-sm">Menganalisa data nilai & arsip...</p>
              <Skeleton className="h-72" />
            </div>
          }
          errorTitle="Riwayat nilai belum bisa dimuat"
        >
          {() =>
            periods.length === 0 ? (
              <EmptyState title="Belum ada data nilai rapor untuk siswa ini." />
            ) : (
              <>
                {trend && <TrendBox trend={trend} />}
                <ChartFrame
                  title="Grafik Rata-Rata Nilai Rapor (Sesuai Bobot Sekolah)"
                  summary={periods
                    .map(({ name, rataRata }) => `${name}: ${showDecimals(rataRata, 2)}`)
                    .join('; ')}
                  height={220}
                >
                  <AverageLine periods={periods} target={isSma ? 'Batas Ideal SNBP' : 'Target Ideal (85)'} />
                </ChartFrame>
                <PeriodTable periods={periods} />
              </>
            )
          }
        </AsyncView>
      </div>
    </Panel>
  );
}

/**
 * Look and icon for each direction that trendOf can return. A new direction needs an entry here,
 * since TrendBox reads the entry without a check.
 */
const TRENDS = {
  naik: { look: 'border-good-line bg-good-soft text-good', icon: TrendingUp },
  turun: { look: 'border-trouble-line bg-trouble-soft text-trouble', icon: TrendingDown },
  stabil: { look: 'border-info-line bg-info-soft text-info', icon: Minus },
};

function TrendBox({ trend: { direction, title, text } }: { trend: Trend }) {
  // Renamed with a capital letter because JSX takes a lower-case tag for an HTML element.
  const { look, icon: TrendIcon } = TRENDS[direction];
  return (
    <div className={cx('flex gap-3 rounded-card border px-4 py-3 text-sm', look)}>
      <TrendIcon className="mt-0.5 size-5 shrink-0" />
      <div>
        <p className="font-semibold">{title}</p>
        <p className="text-ink">{text}</p>
      </div>
    </div>
  );
}

/** A plain table: it is printed as it stands. */
function PeriodTable({ periods }: { periods: readonly TranscriptPeriod[] }) {
  // Shared by head and body cells so that the columns keep the same padding. The outer cells get
  // more of it, in line with the heading above the table.
  const cell = 'border-line border-t px-1.5 py-2 first:pl-4 last:pr-4 sm:px-3';
  return (
    <section className="overflow-hidden rounded-card border border-line">
      <h3 className="px-4 py-3 font-semibold text-sm">
        Ringkasan Riwayat Semester ({periods.length} Periode)
      </h3>
      <div className="overflow-x-auto">
        <table className="w-full text-left text-xs sm:text-sm">
          <thead className="text-muted text-xs">
            <tr>
              {['Periode', 'Kelas', 'Mapel', 'Sumber', 'Rata-rata Rapor'].map(head => (
                <th key={head} className={cx(cell, 'font-medium last:text-right')}>
                  {head}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {periods.map(({ name, kelas, mapelCount, sumber, rataRata }) => (
              <tr key={name}>
                <td className={cx(cell, 'font-medium')}>{name}</td>
                <td className={cell}>{kelas}</td>
                <td className={cx(cell, 'tabular-nums')}>{mapelCount || '-'}</td>
                <td className={cell}>
                  <Badge tone={sumber === 'Aktif' ? 'good' : 'neutral'}>{sumber}</Badge>
                </td>
                <td className={cx(cell, 'text-right font-semibold tabular-nums')}>
                  {showDecimals(rataRata, 2)}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </section>
  );
}
