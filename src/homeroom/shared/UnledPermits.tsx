import type { SessionUser } from '@/core/session/sessionRecord';
import { PermitPanel } from '../izin/PermitPanel';

/** Parents' requests from classes without a homeroom teacher, for the school's leaders to decide. */
export function UnledPermits({ user, classes }: { user: SessionUser; classes: readonly string[] }) {
  const kelas = classes.join(', ');
  const note = `Kelas ${kelas} belum memiliki Wali Kelas: izinnya diputuskan pimpinan sekolah.`;
  return <PermitPanel key={kelas} teacher={user} kelas={kelas} note={note} />;
}
