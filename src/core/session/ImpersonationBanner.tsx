import { UserRoundCog } from 'lucide-react';
import { Button } from '@/ui/Button';
import { endImpersonation } from './impersonation';
import { isImpersonating, readSession } from './sessionRecord';

/** Reminds an administrator whose eyes the page is seen through, and leads back. */
export function ImpersonationBanner() {
  const record = isImpersonating() ? readSession() : null;
  if (!record) return null;
  return (
    <div className="sticky top-0 z-banner flex flex-wrap items-center justify-center gap-x-3 gap-y-1 border-attention-line border-b bg-attention-soft px-4 py-1.5 text-attention text-sm print:hidden">
      <UserRoundCog className="size-4.5 animate-pulse" aria-hidden />
      <span>
        Mode Impersonate: <strong className="font-semibold">{record.nama}</strong> ({record.role})
      </span>
      <Button size="sm" onClick={endImpersonation}>
        Kembali ke Admin
      </Button>
    </div>
  );
}
