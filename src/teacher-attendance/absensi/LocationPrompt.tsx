import { MapPinOff, Settings } from 'lucide-react';
import { mayOpenPath } from '@/core/app/RoleGuard';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button, ButtonLink } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { SETTINGS } from './AttendanceHeader';

interface LocationPromptProps {
  user: SessionUser;
  reason: string;
  onRetry: () => void;
}

/** Stands in place of the page: without a position nobody can check in or out. */
export function LocationPrompt({ user, reason, onRetry }: LocationPromptProps) {
  return (
    <Card role="alert" className="text-center">
      <span className="mx-auto mt-2 grid size-14 place-items-center rounded-full bg-attention-soft text-attention">
        <MapPinOff className="size-7" />
      </span>
      <h1 className="mt-4 text-lg">Akses Lokasi Wajib</h1>
      <p className="mx-auto mt-2 max-w-sm text-muted text-sm">
        Demi keamanan, aplikasi membutuhkan akses GPS untuk memastikan Anda berada di lokasi sekolah.
      </p>
      <p className="mx-auto mt-3 max-w-sm font-semibold text-sm">{reason}</p>
      <div className="mx-auto mt-6 grid max-w-xs gap-2">
        <Button variant="primary" size="lg" onClick={onRetry}>
          Coba Izinkan Lagi
        </Button>
        <ButtonLink to="/" size="lg">
          Kembali ke Beranda
        </ButtonLink>
        {/* The office sets the school's point on the map at a desk, which may know no position. */}
        {mayOpenPath(user, SETTINGS) && (
          <ButtonLink to={SETTINGS} size="lg" icon={Settings}>
            Pengaturan Absensi
          </ButtonLink>
        )}
      </div>
    </Card>
  );
}
