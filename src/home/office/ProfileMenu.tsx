/*
 * Shows the signed-in user's name, role and avatar as a button, with the menu behind it loaded
 * separately. It holds the two states involved, the open menu and the open credential editor, and
 * the menu's account entry switches on the second.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Avatar } from '@/ui/Avatar';
import { LatePopup } from '@/ui/LatePopup';
import { latePart } from '@/ui/latePart';
import { usePopup } from '@/ui/layers';
import { CredentialEditor } from './CredentialEditor';
import { officeRole } from './officeRole';

/**
 * Made at module level so that its identity stays the same between renders and an open menu is not
 * mounted anew.
 */
const Entries = latePart(() => import('./ProfileEntries'), 'ProfileEntries');

/** Who is signed in, and behind it what concerns only them. */
export function ProfileMenu({ record }: { record: SessionUser }) {
  const popup = usePopup();
  // Kept here, beside the menu and not in it, so that the editor stays mounted when the choice
  // closes the menu.
  const [isEditing, setEditing] = useState(false);
  // An empty name falls back as well as a missing one.
  const nama = record.nama || 'Pengguna';
  const role = officeRole(record.role).label;
  // One element is used twice, by LatePopup and by the loaded menu, so the button looks the same
  // in both. The data-popup-open classes tint it and turn the arrow while the menu is open.
  const trigger = (
    <button
      type="button"
      aria-label={`Profil ${nama} ${role}`}
      className="group flex min-h-11 min-w-0 items-center gap-2.5 rounded-control px-1.5 transition-colors hover:bg-ink/6 data-popup-open:bg-ink/6 sm:pl-3"
    >
      <span className="min-w-0 text-right leading-tight @max-xl:hidden">
        <span className="block max-w-44 lg:max-w-60 truncate font-semibold text-sm">{nama}</span>
        <span className="block text-muted text-xs">{role}</span>
      </span>
      <Avatar name={nama} />
      <ChevronDown className="size-4 shrink-0 text-muted transition-transform group-data-popup-open:rotate-180 @max-xl:hidden" />
    </button>
  );
  return (
    <>
      <LatePopup popup={popup} trigger={trigger} part={Entries}>
        <Entries
          popup={popup}
          trigger={trigger}
          record={record}
          nama={nama}
          role={role}
          onEdit={() => setEditing(true)}
        />
      </LatePopup>
      <CredentialEditor record={record} open={isEditing} onClose={() => setEditing(false)} />
    </>
  );
}
