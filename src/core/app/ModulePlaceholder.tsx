/*
 * Tells that a module is still to come; its link loads the root address as a whole document, so
 * the application starts anew instead of changing its route.
 */
import { ButtonLink } from '@/ui/Button';

export function ModulePlaceholder() {
  return (
    <div className="mx-auto flex min-h-[70dvh] max-w-md flex-col items-center justify-center gap-3 p-6 text-center">
      <span className="text-5xl" aria-hidden>
        🚧
      </span>
      <h1 className="text-lg">Modul Segera Hadir</h1>
      <p className="text-muted">Modul ini sedang dalam antrean untuk versi TaviNelo.</p>
      <ButtonLink to="/" reloadDocument variant="primary" className="mt-2">
        Kembali ke Launcher
      </ButtonLink>
    </div>
  );
}
