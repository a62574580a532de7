import { storedRoleWords } from '@/core/session/roles';

interface OfficeRole {
  label: 'Kepala Sekolah' | 'Administrator' | 'Guru / Staff';
  /** Looks after the whole school: its settings, its open work. */
  leads: boolean;
  teaches: boolean;
}

/** What the frame calls a user and whose open work it shows them. A role such as "admin_keuangan" administers too. */
export function officeRole(role: string | null | undefined): OfficeRole {
  const words = storedRoleWords(role || 'guru').join();
  const isPrincipal = /kepala_sekolah|kepsek/.test(words);
  const administers = /admin|owner/.test(words);
  return {
    label: isPrincipal ? 'Kepala Sekolah' : administers ? 'Administrator' : 'Guru / Staff',
    leads: isPrincipal || administers,
    teaches: words.includes('guru'),
  };
}
