/*
 * Tells users that their account may not open a module, names the roles it is meant for, and
 * offers a way back or to the start page. It checks no rights itself: whoever renders it has
 * already decided, and `allowedRoles` only feeds the text.
 */
import { ShieldAlert } from 'lucide-react';
import { useNavigate } from 'react-router';
import { Button } from '@/ui/Button';
import { useWayBack } from './useWayBack';

export function AccessDeniedScreen({ allowedRoles = [] }: { allowedRoles?: readonly string[] }) {
  const navigate = useNavigate();
  const goBack = useWayBack();
  // "guru_bk" is shown as "guru bk". An empty list joins to an empty string, which `||` replaces
  // with the general wording; `??` would let it through.
  const audience =
    allowedRoles.map(role => role.replaceAll('_', ' ')).join(', ') || 'pengguna dengan otoritas khusus';
  return (
    <div className="mx-auto flex min-h-[70dvh] max-w-md flex-col items-center justify-center gap-3 p-6 text-center">
      <span className="grid size-14 animate-pulse place-items-center rounded-full bg-trouble-soft text-trouble">
        <ShieldAlert className="size-6" aria-hidden />
      </span>
      <h1 className="text-lg">Akses Modul Ditolak</h1>
      <p className="text-muted">
        Akun Anda tidak memiliki hak akses (wewenang) untuk membuka modul ini. Modul ini dikhususkan untuk{' '}
        <strong className="font-semibold text-ink">{audience}</strong>.
      </p>
      <div className="mt-2 flex gap-2">
        <Button variant="quiet" onClick={goBack}>
          Kembali
        </Button>
        <Button variant="primary" onClick={() => navigate('/')}>
          Ke Beranda
        </Button>
      </div>
    </div>
  );
}
