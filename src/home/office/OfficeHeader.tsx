/*
 * Fills the frame's header with the school's branding on one side and the bell and profile menu on
 * the other. The bell's list is loaded separately, and a plain bell button serves as its trigger.
 */
import { FrameHeader } from '@/core/app/FrameHeader';
import { useBranding } from '@/core/branding/BrandingProvider';
import type { SessionUser } from '@/core/session/sessionRecord';
import { bellButton } from '@/ui/BellMenu';
import { LatePopup } from '@/ui/LatePopup';
import { latePart } from '@/ui/latePart';
import { usePopup } from '@/ui/layers';
import { ProfileMenu } from './ProfileMenu';

/**
 * Created once, outside the component: a new one on each render would be a different component
 * type to React, which would unmount the bell and lose its state.
 */
const NotificationCenter = latePart(() => import('./NotificationCenter'), 'NotificationCenter');

export function OfficeHeader({ record }: { record: SessionUser }) {
  const { appName, appTagline, logoUrl } = useBranding();
  // LatePopup and NotificationCenter receive the same popup, so the list, once loaded, reads the
  // very open state its trigger works with.
  const notices = usePopup();
  return (
    <FrameHeader
      name={
        <>
          {/* On wider screens the sidebar beside it holds the logo. */}
          {logoUrl && (
            <img
              src={logoUrl}
              alt=""
              className="mr-2 size-10 rounded-control border border-line bg-white object-contain p-0.5 max-sm:hidden md:hidden"
            />
          )}
          <div className="min-w-28 flex-1">
            <p className="truncate font-semibold text-base leading-tight">{appName}</p>
            <p className="truncate text-muted text-xs">{appTagline}</p>
          </div>
        </>
      }
    >
      <LatePopup popup={notices} trigger={bellButton({ label: 'Notifikasi' })} part={NotificationCenter}>
        <NotificationCenter record={record} popup={notices} />
      </LatePopup>
      <ProfileMenu record={record} />
    </FrameHeader>
  );
}
