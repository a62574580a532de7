/*
 * Scans a school for unpaid bills and shows the result class by class, from totals down to a
 * single student's payment. The scan's data is grouped by `arrearsByClass` under the chosen
 * filter, and the totals, the cards and the open class panel all draw on that one list. Clicking a
 * card opens its class, and paying from there opens the cashier for that student. Messages to one
 * student, a class or the whole school go through `readDebts`, which asks for the current debts
 * and starts a new scan when the list has fallen behind.
 */
import { useQuery } from '@tanstack/react-query';
import { BellRing, CircleCheck, ScanSearch } from 'lucide-react';
import { useMemo, useState } from 'react';
import { readSession } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Money } from '@/ui/Money';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Progress } from '@/ui/Progress';
import { MenuInfoButton } from '../../MenuInfoButton';
import { getActiveKodeTahunAjaran } from '../../shared/keuanganUtils';
import type { FinanceTabProps } from '../../tabs';
import { KasirModal } from '../KasirModal';
import {
  type ArrearsClassSummary,
  type ArrearsFilter,
  type ArrearsStudent,
  arrearsByClass,
  severityOf,
} from './arrears';
import { ClassPanel } from './ClassPanel';
import { notifySchool, type ReadDebts } from './notices';
import { currentDebts, tunggakanSekolah } from './queries';

/**
 * The values go to `arrearsByClass` and `currentDebts` as they are, and the loading text shows the
 * value, not the label.
 */
const FILTERS: { value: ArrearsFilter; label: string }[] = [
  { value: 'semua', label: 'Semua Tunggakan' },
  { value: 'spp', label: 'Hanya SPP' },
  { value: 'lainnya', label: 'Hanya Tagihan Lainnya' },
];

/** Who still owes what, class by class. */
export function RadarTunggakan({ idSekolah, namaPetugas }: FinanceTabProps) {
  // Written by the running scan through the setter passed to its query; read by the header's bar
  // and the loading text.
  const [progress, setProgress] = useState(0);
  const activeYear = getActiveKodeTahunAjaran();
  // The filter isn't passed to the scan, so changing it regroups the data already loaded.
  const scan = useQuery(tunggakanSekolah(idSekolah, activeYear, setProgress));
  const [filter, setFilter] = useState<ArrearsFilter>('semua');
  // Stays undefined until the scan has data, which keeps the school-wide notification button
  // disabled.
  const classes = useMemo(() => scan.data && arrearsByClass(scan.data, filter), [scan.data, filter]);
  // Holds the class's name, not its summary, so the panel picks up new figures after a rescan or a
  // change of filter. If the class then has no debtors left, the lookup yields null and the panel
  // disappears.
  const [openClass, setOpenClass] = useState<string | null>(null);
  const [payer, setPayer] = useState<ArrearsStudent | null>(null);
  const school = readSession()?.nama_sekolah ?? '';
  // Applies the filter chosen on screen, so with only SPP selected, the messages are based on SPP
  // debts too.
  const readDebts: ReadDebts = async students => {
    const debtors = await currentDebts(idSekolah, activeYear, filter, students);
    // Fewer debtors than asked for, say 28 of 30, means that the list on screen is out of date.
    // The rescan isn't awaited, so the caller gets its answer at once, and `cancelRefetch: false`
    // lets a scan already under way finish instead of starting it over.
    if (debtors.length < students.length) void scan.refetch({ cancelRefetch: false });
    return debtors;
  };

  // `AsyncView` gets the scan's state but the grouped classes as its data. The progress bar is
  // made invisible, not removed, so the header keeps its height between scans. The cashier sits
  // outside `AsyncView` and therefore doesn't depend on the list being shown.
  return (
    <Page>
      <PageHeader
        title={
          <>
            Radar Tunggakan <MenuInfoButton menuId="tunggakan" />
          </>
        }
        note="Pemindaian otomatis sisa tagihan siswa secara real-time."
        actions={
          <>
            <CustomDropdown
              aria-label="Jenis tunggakan"
              options={FILTERS}
              value={filter}
              onChange={setFilter}
              className="w-52 max-sm:w-full max-sm:flex-none!"
            />
            <Button
              icon={BellRing}
              disabled={!classes}
              onClick={() => void notifySchool(idSekolah, classes ?? [], readDebts)}
            >
              <span>
                <span className="max-sm:hidden">Push </span>Notif Ortu
              </span>
            </Button>
            <Button icon={ScanSearch} busy={scan.isFetching} onClick={() => void scan.refetch()}>
              <span>
                Pindai<span className="max-sm:hidden"> Ulang</span>
              </span>
            </Button>
          </>
        }
      >
        <Progress
          label="Pemindaian"
          value={progress}
          bare
          className={cx('transition-opacity', !scan.isFetching && 'invisible')}
        />
      </PageHeader>
      <AsyncView
        query={{ ...scan, data: classes }}
        errorTitle="Tunggakan belum bisa dipindai"
        loading={
          <Card>
            <EmptyState
              icon={ScanSearch}
              title={`Memindai ${progress}%...`}
              text={`Menganalisis Tagihan ${filter}`}
            />
          </Card>
        }
        empty={
          <Card>
            <EmptyState
              icon={CircleCheck}
              title="Semua Lunas!"
              text="Tidak ada tunggakan terdeteksi berdasarkan filter saat ini."
            />
          </Card>
        }
      >
        {all => (
          <>
            <Totals classes={all} />
            <ul className="max-sm:whole-words gap-3 sm:grid sm:grid-cols-2 lg:grid-cols-4">
              {all.map(summary => (
                <li key={summary.kelas}>
                  <ClassCard summary={summary} onOpen={() => setOpenClass(summary.kelas)} />
                </li>
              ))}
            </ul>
            <ClassPanel
              summary={all.find(({ kelas, count }) => kelas === openClass && count > 0) ?? null}
              idSekolah={idSekolah}
              school={school}
              readDebts={readDebts}
              onPay={setPayer}
              onClose={() => setOpenClass(null)}
            />
          </>
        )}
      </AsyncView>
      {payer && (
        <KasirModal
          siswa={payer}
          idSekolah={idSekolah}
          namaPetugas={namaPetugas}
          onClose={() => setPayer(null)}
          onSuccess={() => {
            // The payment itself has the cards read anew.
            setPayer(null);
            // Only a successful payment closes the class panel as well; leaving the cashier
            // without paying returns to the panel.
            setOpenClass(null);
          }}
        />
      )}
    </Page>
  );
}

/**
 * Sums up the classes it is given, so the figures change with the filter.
 */
function Totals({ classes }: { classes: readonly ArrearsClassSummary[] }) {
  const sum = (of: (summary: ArrearsClassSummary) => number) =>
    classes.reduce((all, summary) => all + of(summary), 0);
  // Every class is either clear or in arrears: of 12 classes with 5 clear, the figures show 7 and
  // 5.
  const clear = classes.filter(({ count }) => count === 0).length;
  return (
    <Figures
      label="Ringkasan tunggakan"
      amounts
      figures={[
        { key: 'total', label: 'Total Tunggakan', value: <Money value={sum(({ total }) => total)} /> },
        {
          key: 'siswa',
          label: 'Siswa Menunggak',
          value: `${sum(({ count }) => count)} / ${sum(({ totalSiswa }) => totalSiswa)}`,
        },
        { key: 'kelas', label: 'Kelas Bermasalah', value: `${classes.length - clear} kelas` },
        { key: 'lunas', label: 'Kelas Lunas', value: `${clear} kelas` },
      ]}
    />
  );
}

/**
 * Keyed by the return type of `severityOf`, so a new severity without a tone fails type checking.
 */
const TONES: Record<ReturnType<typeof severityOf>, Tone> = {
  critical: 'trouble',
  warning: 'attention',
  normal: 'info',
  clear: 'good',
};

/**
 * Can't be clicked when nobody in the class owes anything, which matches the panel's own condition
 * of a count above zero.
 */
function ClassCard({ summary, onOpen }: { summary: ArrearsClassSummary; onOpen: () => void }) {
  const { kelas, total, count, totalSiswa } = summary;
  const severity = severityOf(summary);
  // A class without students gets 0 instead of a division by zero. Otherwise the share is rounded
  // to whole percent: 5 of 32 is 15.625, shown as 16. A very small share can round to 0%, so
  // whether the class is clear is decided by `count`, not by this rate.
  const rate = totalSiswa > 0 ? Math.round((count / totalSiswa) * 100) : 0;
  return (
    <button
      type="button"
      disabled={count === 0}
      onClick={onOpen}
      className={cx(
        'flex h-full w-full flex-col gap-2 rounded-card border border-line bg-card p-3 text-left text-sm transition-colors sm:p-4',
        count === 0 ? 'opacity-60' : 'hover:border-edge',
      )}
    >
      <span className="flex min-h-6 w-full items-center justify-between gap-2">
        <span className="min-w-0 font-semibold text-base">{kelas}</span>
        {severity === 'critical' && <Badge tone="trouble">Kritis</Badge>}
      </span>
      <span className="text-muted text-xs tabular-nums">
        {count}/{totalSiswa} menunggak
      </span>
      <span className="flex w-full items-center gap-2 text-xs tabular-nums">
        <Progress label="Tingkat Tunggakan" value={rate} tone={TONES[severity]} bare className="flex-1" />
        {rate}%
      </span>
      <span className="font-semibold text-base">{count === 0 ? 'LUNAS' : <Money value={total} />}</span>
    </button>
  );
}
