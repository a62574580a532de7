/*
 * Renders an empty state that names the active semester and school year, with advice and a button
 * that depend on the user's role; without a session it renders nothing.
 */
import { CalendarClock } from 'lucide-react';
import { PAGES } from '@/core/app/pageTable';
import { mayOpen } from '@/core/app/RoleGuard';
import { activePeriod } from '@/core/lib/period';
import { useSession } from '@/core/session/useSession';
import { ButtonLink } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';

const PLANNING = '/jadwal-master';

/** In place of lessons that nobody has planned yet; leads whoever plans them to where that is done. */
export function NoTimetable() {
  const user = useSession();
  if (!user) return null;
  const { tahun_ajaran, semester } = activePeriod(user);
  // The roles are read from the entry of the page that the button opens, so a change there also
  // changes who sees the button.
  const mayPlan = mayOpen(user, PAGES[PLANNING].roles);
  return (
    <EmptyState
      icon={CalendarClock}
      title="Jadwal Belum Disusun"
      text={`Jadwal pelajaran Semester ${semester} ${tahun_ajaran} belum ada. ${
        mayPlan ? 'Susun sekarang agar guru tahu jam mengajarnya.' : 'Hubungi bagian kurikulum sekolah.'
      }`}
      action={
        mayPlan && (
          <ButtonLink to={PLANNING} variant="primary">
            Susun Jadwal
          </ButtonLink>
        )
      }
    />
  );
}
