import { normalizeRoles } from '@/core/session/roles';

interface OfficeRole {
  label: 'Kepala Sekolah' | 'Administrator' | 'Guru / Staff';
  /** Looks after the whole school: its settings, its open work. */
  leads: boolean;
  teaches: boolean;
}

/** What the frame calls a user and whose open work it shows them. A role such as "admin_keuangan" administers too. */
export function officeRole(role: string | null | undefined): OfficeRole {
  const text = (role || 'guru').toLowerCase();
  const isPrincipal = normalizeRoles(role).includes('kepala_sekolah');
  const administers = text.includes('admin');
  return {
    label: isPrincipal ? 'Kepala Sekolah' : administers ? 'Administrator' : 'Guru / Staff',
    leads: isPrincipal || administers,
    teaches: text.includes('guru'),
  };
}
