/*
 * Renders the office frame for the signed-in record, or a redirect to the login page when there is
 * none. The record decides the menu groups and bar slots, the menu marks are joined to both by
 * path, and branding supplies the name, logo and colours. All of it goes as props into ModuleFrame
 * around the current page, with the impersonation banner above and the search palette after it.
 */
import { Settings } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { Navigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import type { MenuGroup } from '@/core/app/menu';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { usePalette } from '@/core/app/usePalette';
import { useBranding } from '@/core/branding/BrandingProvider';
import { DEFAULT_BRANDING, legibleColour } from '@/core/branding/brandingConfig';
import { ImpersonationBanner } from '@/core/session/ImpersonationBanner';
import { useSession } from '@/core/session/useSession';
import { ModuleFrame } from '@/ui/ModuleFrame';
import type { CommandPalette } from './CommandPalette';
import { useMenuMarks } from './menuMarks';
import { OfficeHeader } from './OfficeHeader';
import { barMenu, barSlots, officeMenu } from './officeMenu';
import { useSchoolName, useSchoolNameUpdates } from './queries';

const SETTINGS = {
  id: 'pengaturan',
  path: '/pengaturan',
  label: 'Pengaturan',
  icon: Settings,
  color: 'text-slate-600',
};

/** The search, whose code comes once somebody has asked for it. */
function useOfficePalette() {
  const { isOpen, close } = usePalette();
  // The import of CommandPalette is a type only, so naming it here does not pull its code into
  // this bundle.
  const [Palette, setPalette] = useState<typeof CommandPalette | null>(null);

  useEffect(() => {
    // Storing the component runs the effect again, and this check then stops a second import.
    if (!isOpen || Palette) return;
    // React calls a function given to a state setter as an updater, so the component is wrapped in
    // an arrow that returns it.
    import('./CommandPalette').then(
      module => setPalette(() => module.CommandPalette),
      () => {
        // The effect depends on isOpen, so a failed load is tried again only once the search has
        // been closed and reopened.
        close();
        dialogService.toast(
          'Pencarian belum bisa dibuka',
          'error',
          'Periksa koneksi internet, lalu coba lagi.',
        );
      },
    );
  }, [isOpen, Palette, close]);

  return isOpen && Palette ? <Palette isOpen onClose={close} /> : null;
}

/** The frame around every office page: it stays while the page inside changes. */
export function MainLayout({ children }: { children: ReactNode }) {
  const record = useSession();
  // Hooks must run in the same order on every render, so a missing record becomes an empty id here
  // and the redirect waits until all of them have run.
  const idSekolah = record?.id_sekolah ?? '';
  const schoolName = useSchoolName(idSekolah);
  useSchoolNameUpdates(idSekolah);
  const { appName, logoUrl, primaryColor } = useBranding();
  const marks = useMenuMarks();
  const palette = useOfficePalette();
  // Signed out meanwhile, here or in another tab.
  if (!record) return <Navigate to="/login" replace />;

  const menu = officeMenu(record, schoolName);
  const slots = barSlots(record);
  // The path is written after the spread and so replaces the place's own id. SETTINGS does not
  // pass through here: it keeps its id and carries no mark.
  const marked = <T extends { path: string }>(place: T) => ({
    ...place,
    id: place.path,
    mark: marks[place.path],
  });
  const places = (groups: readonly MenuGroup[]) =>
    groups.map(({ groupName, items }) => ({ label: groupName, places: items.map(marked) }));
  // Upper and lower case count as the same colour, given a default in lower case. For an own
  // colour the tint appends 1A, an alpha of 26/255 or about 10%, which needs the six-digit hex
  // form.
  const hasOwnColour = primaryColor.toLowerCase() !== DEFAULT_BRANDING.primaryColor;

  return (
    <div className="flex h-dvh flex-col print:block print:h-auto">
      <ImpersonationBanner note="Anda sedang login sebagai" />
      <div className="min-h-0 flex-1">
        <ModuleFrame
          menu={places(menu)}
          bar={slots.map(marked)}
          barMenu={places(barMenu(menu, slots))}
          side={{
            name: schoolName || appName,
            logo: { src: logoUrl || '/pwa-512x512.png', alt: `${appName} Logo` },
            colours: hasOwnColour
              ? { ink: legibleColour(primaryColor), tint: `${primaryColor}1A` }
              : undefined,
            last: mayOpenPath(record, '/pengaturan') ? SETTINGS : undefined,
          }}
          header={<OfficeHeader record={record} />}
        >
          {children}
        </ModuleFrame>
      </div>
      {palette}
    </div>
  );
}
