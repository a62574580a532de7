/*
 * Decides when the changelog dialog opens, and loads its code only then. A window event opens it
 * at once; otherwise a timer loads it if news is due, and isDue then waits for onceClear before
 * the dialog opens. Closing stores the version, which stops the automatic opening.
 */
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { CURRENT_VERSION } from '@/core/app/version';
import { DEMO_SCHOOL, readSession } from '@/core/session/sessionRecord';
import { onceClear } from '@/ui/layers';
import type { ChangelogModal } from './ChangelogModal';

const SEEN_VERSION = 'last_seen_version';
const OPEN_AFTER_MS = 900;
const QUIET_PATHS = ['/login', '/gate', '/validasi', '/public'];

/** Whether this device still owes its user the notes of the running version. */
export function isNewsDue(path: string): boolean {
  // Prefixes are compared as plain text, so '/gate-pass' is quiet too. Browsers driven by
  // automation are left alone.
  if (QUIET_PATHS.some(prefix => path.startsWith(prefix)) || navigator.webdriver) return false;
  const record = readSession();
  if (!record || record.id_sekolah === DEMO_SCHOOL) return false;
  return localStorage.getItem(SEEN_VERSION) !== CURRENT_VERSION;
}

/** Shows what is new: on request from any page, and by itself once for each version. */
export function ReleaseNotesOpener() {
  const { pathname } = useLocation();
  const [isOpen, setOpen] = useState(false);
  const [isDue, setDue] = useState(false);
  const [Modal, setModal] = useState<typeof ChangelogModal | null>(null);

  useEffect(() => {
    // The component is wrapped in a function because React would call a bare function given to a
    // state setter as an updater.
    const load = () =>
      import('./ChangelogModal').then(({ ChangelogModal }) => setModal(() => ChangelogModal));
    const showOnRequest = () =>
      void load().then(
        () => setOpen(true),
        () =>
          dialogService.toast(
            'Catatan pembaruan belum bisa dibuka',
            'error',
            'Periksa koneksi internet, lalu coba lagi.',
          ),
      );
    window.addEventListener('open-tavinelo-changelog', showOnRequest);
    // Nobody has asked for them: without a connection they can wait for the next page.
    const timer = isNewsDue(pathname)
      ? setTimeout(
          () =>
            void load().then(
              () => setDue(true),
              () => undefined,
            ),
          OPEN_AFTER_MS,
        )
      : undefined;
    // Each change of path starts the wait anew, so leaving a page within 900 ms cancels its timer.
    return () => {
      window.removeEventListener('open-tavinelo-changelog', showOnRequest);
      clearTimeout(timer);
    };
  }, [pathname]);

  useEffect(() => (isDue ? onceClear(() => setOpen(true)) : undefined), [isDue]);

  const close = () => {
    // Both flags are cleared, however the dialog was opened.
    setDue(false);
    setOpen(false);
    localStorage.setItem(SEEN_VERSION, CURRENT_VERSION);
  };
  return Modal && <Modal open={isOpen} onClose={close} />;
}
