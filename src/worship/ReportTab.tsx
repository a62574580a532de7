/*
 * Switches between the prayer report and the memorisation report, both of which wait for the
 * students and classes in `body` to load. The chosen kind is local state and starts with prayers.
 */
import { useState } from 'react';
import { useBranding } from '@/core/branding/BrandingProvider';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { SegmentedControl } from '@/ui/SegmentedControl';
import type { EntryKind } from './EntryTab';
import { MemorisationReport } from './MemorisationReport';
import { PrayerReport } from './PrayerReport';
import type { StudentBody } from './queries';

/**
 * `as const` keeps the values as literals, which lets the control hand an `EntryKind` to
 * `setKind`.
 */
const KINDS = [
  { value: 'presensi', label: 'Presensi' },
  { value: 'setoran', label: 'Setoran' },
] as const;

interface ReportTabProps {
  user: SessionUser;
  today: string;
  body: Loadable<StudentBody>;
}

/** What the days came to, on the screen and to take along. */
export function ReportTab({ user, today, body }: ReportTabProps) {
  const [kind, setKind] = useState<EntryKind>('presensi');
  const { poweredBy, appDescription } = useBranding();
  // Both reports get the same user and footer. Only the chosen one is mounted, so state kept
  // inside a report is gone after switching away and back.
  const frame = { user, footer: `${poweredBy} - ${appDescription}` };
  return (
    <>
      <SegmentedControl label="Jenis laporan" options={KINDS} value={kind} onChange={setKind} />
      <AsyncView query={body} errorTitle="Data siswa belum bisa dimuat">
        {school =>
          kind === 'presensi' ? (
            <PrayerReport frame={frame} today={today} school={school} />
          ) : (
            <MemorisationReport frame={frame} classes={school.classes} />
          )
        }
      </AsyncView>
    </>
  );
}
