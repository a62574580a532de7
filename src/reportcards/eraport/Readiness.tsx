/*
 * Shows how ready a class is for its report cards, once as totals above the student list and once
 * as badges in each student's row. Both read the same audit query from the shared eraport object
 * and leave the counting to the readiness rules. The choice between PTS and semester lives on that
 * object too, so switching it here affects everything that reads it.
 */
import { TriangleAlert } from 'lucide-react';
import { describeBobot } from '@/grades/shared/bobotUtils';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Figures } from '@/ui/Figures';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Skeleton } from '@/ui/Skeleton';
import { subjectCount, summarizeReadiness } from '../rules/readiness';
import type { Eraport } from './useEraport';

/**
 * These values go to setReport as literals, and 'PTS' is also compared by name in the heading
 * below, so the two must stay in step.
 */
const REPORTS = [
  { value: 'PTS', label: 'Cek PTS' },
  { value: 'SEMESTER', label: 'Cek Semester' },
] as const;

/**
 * Accepts a single string only, which is why the last figure builds its text with a template
 * instead of mixing text and values.
 */
const Unit = ({ children }: { children: string }) => (
  <span className="font-medium text-muted text-sm tracking-normal">{children}</span>
);

/** How far the class is from its report cards. */
export function ReadinessSummary({ eraport }: { eraport: Eraport }) {
  // The weights in the heading are described for the selected report, so they change along with
  // the switch.
  const { audit, students, report, scope } = eraport;
  const all = students.data ?? [];
  // A class that has loaded and is empty has nothing to audit. The check on students.data keeps
  // the section in place while the list is still loading, when all is empty too.
  if (students.data && all.length === 0) return null;
  // Stays undefined until the audit arrives. The figures below are built even then, hence their
  // optional chaining, and the loading flag covers them meanwhile.
  const summary = audit.data && summarizeReadiness(all, audit.data);
  return (
    <section aria-label="Audit Kesiapan Rapor" className="space-y-2.5">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <h2 className="font-semibold text-sm">
          Audit Kesiapan Rapor{' '}
          <span className="font-normal text-muted">
            ({report === 'PTS' ? 'Mode PTS' : 'Mode Semester'} •{' '}
            {describeBobot(scope.bobotConfig, scope.kurikulum, report)})
          </span>
        </h2>
        <SegmentedControl
          label="Rapor yang diperiksa"
          options={REPORTS}
          value={report}
          onChange={eraport.setReport}
          className="max-sm:w-full max-sm:*:flex-1"
        />
      </div>
      {isUnread(audit) ? (
        <Notice
          tone="trouble"
          title="Kesiapan rapor belum bisa diperiksa"
          action={
            <Button size="sm" busy={audit.isFetching} onClick={() => audit.refetch()}>
              Coba lagi
            </Button>
          }
        />
      ) : (
        <Figures
          label="Kesiapan kelas"
          loading={!summary}
          figures={[
            {
              key: 'mapel',
              label: 'Mapel Terdata',
              value: (
                <>
                  {summary?.total} <Unit>Mapel</Unit>
                </>
              ),
            },
            {
              key: 'ready',
              label: 'Lengkap & Tuntas',
              value: (
                <>
                  {summary?.ready} / {all.length} <Unit>Siswa</Unit>
                </>
              ),
            },
            {
              key: 'below',
              label: 'Di Bawah KKM',
              tone: summary?.below ? 'trouble' : undefined,
              value: (
                <>
                  {summary?.below} <Unit>Siswa</Unit>
                </>
              ),
            },
            {
              key: 'open',
              label: 'Perlu Cek / Rekap',
              value: (
                <>
                  {summary?.open} <Unit>{`Siswa • ${summary?.saved} Rekap`}</Unit>
                </>
              ),
            },
          ]}
        />
      )}
    </section>
  );
}

/**
 * Takes the audit query and not its data, because the badges must tell a failed read from one
 * still under way.
 */
interface ReadinessBadgesProps {
  nis: string;
  audit: Eraport['audit'];
  isNarrow: boolean;
}

/** A student's state: how many subjects are graded, and how many of them too low. */
export function ReadinessBadges({ nis, audit, isNarrow }: ReadinessBadgesProps) {
  // Without data there are two outcomes: a dash if the audit could not be read, otherwise a
  // placeholder.
  const { data } = audit;
  // The audit comes after the list; its room is kept.
  if (!data) return isUnread(audit) ? '-' : <Skeleton className="h-5 w-20 rounded-full" />;
  const { count, total } = subjectCount(data, nis);
  // A nis with no entry has no subjects below the KKM, so the list falls back to empty and the
  // second badge is left out.
  const low = data.belowKkmByNis[nis] ?? [];
  // The mark for a saved recap is used only in the wide, complete badge; narrow screens and
  // incomplete students do not show it.
  const saved = data.rekapSavedNis.includes(nis) ? ' ✓' : '';
  // Zero is tested first, so a student with no grades is never called ready, even when total is 0
  // as well. With a total of 12, a count of 0 is empty, 9 shows "9/12" and 12 shows "Siap".
  const state =
    count === 0 ? (
      <Badge tone="trouble">{isNarrow ? 'Kosong' : 'Belum Ada Nilai'}</Badge>
    ) : count < total ? (
      <span title={`Baru ${count} dari ${total} mapel siswa ini yang terisi`}>
        <Badge tone="attention">{isNarrow ? `${count}/${total}` : `${count}/${total} Mapel`}</Badge>
      </span>
    ) : (
      <Badge tone="good">{isNarrow ? `Siap (${count})` : `Siap (${count} Mapel)${saved}`}</Badge>
    );
  // Being below the KKM is independent of completeness, so a ready student can carry both badges.
  // The tooltip lists each low subject, for example "IPA: 68 (KKM 75)".
  return (
    <span className="inline-flex flex-col items-end gap-1 sm:flex-row sm:flex-wrap">
      {state}
      {low.length > 0 && (
        <span
          title={`Nilai di bawah KKM: ${low.map(({ mapel, nilai, kkm }) => `${mapel}: ${nilai} (KKM ${kkm})`).join(', ')}`}
        >
          <Badge tone="trouble" icon={TriangleAlert}>
            {low.length} &lt; KKM
          </Badge>
        </span>
      )}
    </span>
  );
}
