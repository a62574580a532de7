/*
 * Chooses the home dashboard by the user's role and loads only that one's code. dashboardFor makes
 * the choice both for rendering, where Suspense shows the caption meanwhile, and for the load
 * function, which fetches the code without rendering. Sharing it keeps the fetched dashboard the
 * same as the one shown for a given role.
 */
import { Suspense } from 'react';
import { ModuleLoader } from '@/core/app/ModuleLoader';
import { screen } from '@/core/app/screen';
import { isUserGlobalAdmin, normalizeRoles } from '@/core/session/roles';
import { readSession } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';

const DashboardAdmin = screen(() => import('./admin/DashboardAdmin'), 'DashboardAdmin');
const DashboardTU = screen(() => import('./tu/DashboardTU'), 'DashboardTU');
const DashboardGuru = screen(() => import('./guru/DashboardGuru'), 'DashboardGuru');

const OFFICE_STAFF = ['admin_tu', 'staf_tu'];

/**
 * The order decides for users with several roles: a global admin who is also office staff gets the
 * admin dashboard. Roles that fit neither test get the teacher's.
 */
function dashboardFor(role: string) {
  if (isUserGlobalAdmin(role)) return { Dashboard: DashboardAdmin, caption: 'Memuat dashboard admin...' };
  if (normalizeRoles(role).some(word => OFFICE_STAFF.includes(word)))
    return { Dashboard: DashboardTU, caption: 'Memuat dashboard TU...' };
  return { Dashboard: DashboardGuru, caption: 'Memuat dashboard guru...' };
}

/** The office's home page: each user's own. */
export function DashboardRouter() {
  const record = useSession();
  if (!record) return null;
  const { Dashboard, caption } = dashboardFor(record.role);
  return (
    <Suspense fallback={<ModuleLoader caption={caption} />}>
      <Dashboard />
    </Suspense>
  );
}

/** Fetches the code of the signed-in user's dashboard. */
DashboardRouter.load = () => dashboardFor(readSession()?.role ?? '').Dashboard.load();
