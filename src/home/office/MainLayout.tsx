import { type ReactNode, useEffect, useState } from 'react';
import { Navigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { ImpersonationBanner } from '@/core/session/ImpersonationBanner';
import { useSession } from '@/core/session/useSession';
import type { CommandPalette } from './CommandPalette';
import { useMenuMarks } from './menuMarks';
import { OfficeBottomNav } from './OfficeBottomNav';
import { OfficeHeader } from './OfficeHeader';
import { OfficeSidebar } from './OfficeSidebar';
import './office.css';
import { officeMenu } from './officeMenu';
import { useSchoolName, useSchoolNameUpdates } from './queries';

/** The palette's open state, its shortcut, and its code once somebody has asked for it. */
function usePalette() {
  const [isOpen, setOpen] = useState(false);
  const [Palette, setPalette] = useState<typeof CommandPalette | null>(null);

  useEffect(() => {
    const open = () => setOpen(true);
    const toggle = (event: KeyboardEvent) => {
      if (!(event.ctrlKey || event.metaKey) || event.key !== 'k') return;
      event.preventDefault();
      setOpen(isShown => !isShown);
    };
    document.addEventListener('open-command-palette', open);
    window.addEventListener('keydown', toggle);
    return () => {
      document.removeEventListener('open-command-palette', open);
      window.removeEventListener('keydown', toggle);
    };
  }, []);

  useEffect(() => {
    if (!isOpen || Palette) return;
    import('./CommandPalette').then(
      module => setPalette(() => module.CommandPalette),
      () => {
        setOpen(false);
        dialogService.toast(
          'Pencarian belum bisa dibuka',
          'error',
          'Periksa koneksi internet, lalu coba lagi.',
        );
      },
    );
  }, [isOpen, Palette]);

  return isOpen && Palette ? <Palette isOpen onClose={() => setOpen(false)} /> : null;
}

/** The frame around every office page: it stays while the page inside changes. */
export function MainLayout({ children }: { children: ReactNode }) {
  const record = useSession();
  const idSekolah = record?.id_sekolah ?? '';
  const schoolName = useSchoolName(idSekolah);
  useSchoolNameUpdates(idSekolah);
  const marks = useMenuMarks();
  const palette = usePalette();
  const [isSidebarOpen, setSidebarOpen] = useState(false);
  // Signed out meanwhile, here or in another tab.
  if (!record) return <Navigate to="/login" replace />;
  const menu = officeMenu(record, schoolName);

  return (
    <div className="office-frame flex h-dvh flex-col overflow-hidden print:block print:h-auto print:overflow-visible">
      {/* The menu lies before the page; this saves the keyboard some twenty steps. */}
      <button
        type="button"
        onClick={() => document.getElementById('main-scroll-container')?.focus()}
        className="fixed top-2 left-2 z-popup rounded-control bg-card px-4 py-2 font-medium text-accent-strong text-sm shadow-float not-focus-visible:sr-only print:hidden"
      >
        Langsung ke isi
      </button>
      <ImpersonationBanner note="Anda sedang login sebagai" />
      <div className="flex min-h-0 flex-1 print:block">
        <OfficeSidebar
          record={record}
          menu={menu}
          schoolName={schoolName}
          marks={marks}
          isOpen={isSidebarOpen}
          setOpen={setSidebarOpen}
        />
        <div className="relative flex min-w-0 flex-1 flex-col print:block">
          <OfficeHeader record={record} />
          <main
            id="main-scroll-container"
            tabIndex={-1}
            className="relative outline-none min-h-0 flex-1 overflow-y-auto overscroll-contain p-4 pb-(--page-end) in-data-demo:max-md:pt-14 [--page-end:calc(6rem+var(--safe-bottom)+var(--notices-room,0px))] md:p-6 md:[--page-end:1.5rem] print:overflow-visible print:p-0"
          >
            {children}
          </main>
          <OfficeBottomNav record={record} menu={menu} marks={marks} />
        </div>
      </div>
      {palette}
    </div>
  );
}
