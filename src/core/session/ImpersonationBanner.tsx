/*
 * Shows a sticky bar with the name and role from the stored session record while an account is
 * borrowed, and a button that ends it. It keeps no state of its own: storage is read at each
 * render.
 */
import { UserRoundCog } from 'lucide-react';
import { Button } from '@/ui/Button';
import { endImpersonation } from './impersonation';
import { isImpersonating, readSession } from './sessionRecord';

/** Reminds an administrator whose eyes the page is seen through, and leads back. */
export function ImpersonationBanner({ note = '' }) {
  const record = isImpersonating() ? readSession() : null;
  // The bar also stays away when the session record yields nothing to name.
  if (!record) return null;
  return (
    <div className="sticky top-0 z-banner flex items-center justify-center gap-3 border-attention-line border-b bg-attention-soft px-4 pt-[calc(var(--safe-top)+0.375rem)] pb-1.5 text-attention text-xs sm:text-sm print:hidden">
      <UserRoundCog className="size-4.5 shrink-0 animate-pulse" aria-hidden />
      <span>
        Mode Impersonate: {note} <strong className="font-semibold">{record.nama}</strong> ({record.role})
      </span>
      <Button size="sm" className="shrink-0" onClick={endImpersonation}>
        Kembali ke Admin
      </Button>
    </div>
  );
}
