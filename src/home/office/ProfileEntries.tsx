/*
 * Shows the profile menu: account settings, system settings for those who may open that path, and
 * the way back to the portal. The open state, the trigger and the display texts come from the
 * parent. Two entries navigate from here, while the account entry only reports back through
 * onEdit. One popup serves all widths, with CSS turning it into a bottom sheet on phones.
 */
import { Menu } from '@base-ui/react/menu';
import { KeyRound, LayoutGrid, Settings } from 'lucide-react';
import { useLocation, useNavigate } from 'react-router';
import { mayOpenPath } from '@/core/app/RoleGuard';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Avatar } from '@/ui/Avatar';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';
import type { PopupTrigger } from '@/ui/LatePopup';
import type { usePopup } from '@/ui/layers';
import { popupItemClass } from '@/ui/popup';

/**
 * Base UI closes the menu after a click on an item, so onSelect does not have to do so.
 */
function Entry({ icon: IconPart, label, onSelect }: { icon: Icon; label: string; onSelect: () => void }) {
  return (
    <Menu.Item onClick={onSelect} className={cx(popupItemClass, 'max-sm:min-h-13 max-sm:text-base')}>
      <IconPart className="size-5 shrink-0 text-muted" />
      {label}
    </Menu.Item>
  );
}

interface ProfileEntriesProps {
  /**
   * Spread whole onto Menu.Root, so the menu keeps no open state of its own and follows the
   * parent.
   */
  popup: ReturnType<typeof usePopup>;
  /**
   * Passed to Menu.Trigger as its render element, which merges in the click handler, the aria
   * attributes and data-popup-open. The button's looks follow that attribute.
   */
  trigger: PopupTrigger;
  record: SessionUser;
  /**
   * Name and role arrive as finished text with fallbacks applied, and here serve only the heading
   * of the phone sheet.
   */
  nama: string;
  role: string;
  /**
   * The editor is opened by the parent and not inside the popup, whose content goes away when the
   * menu closes.
   */
  onEdit: () => void;
}

/** What concerns only the user: a card under the button, on phones a sheet from the bottom. */
export function ProfileEntries({ popup, trigger, record, nama, role, onEdit }: ProfileEntriesProps) {
  const navigate = useNavigate();
  // Handed to the portal as fromPath in the navigation state, which tells it the page the user
  // came from without putting that into the address.
  const { pathname } = useLocation();
  return (
    <Menu.Root {...popup}>
      <Menu.Trigger render={trigger} />
      <Menu.Portal>
        <Menu.Backdrop className="fixed inset-0 z-panel transition-opacity duration-200 data-ending-style:opacity-0 data-starting-style:opacity-0 max-sm:bg-ink/45" />
        <Menu.Positioner
          align="end"
          sideOffset={8}
          className="z-panel outline-none max-sm:fixed! max-sm:inset-x-0! max-sm:top-auto! max-sm:bottom-0! max-sm:transform-none!"
        >
          <Menu.Popup
            className={cx(
              'min-w-56 bg-card p-1 outline-none transition-[transform,opacity]',
              'sm:origin-(--transform-origin) sm:rounded-xl sm:border sm:border-line sm:shadow-float sm:duration-120 sm:data-ending-style:scale-[.98] sm:data-starting-style:scale-[.98] sm:data-ending-style:opacity-0 sm:data-starting-style:opacity-0',
              'max-sm:rounded-t-panel max-sm:px-3 max-sm:pb-[calc(var(--safe-bottom)+1rem)] max-sm:shadow-panel max-sm:duration-200 max-sm:data-ending-style:translate-y-full max-sm:data-starting-style:translate-y-full',
            )}
          >
            <div className="flex flex-col items-center pt-2.5 pb-4 text-center sm:hidden">
              <span aria-hidden className="mb-4 h-1 w-10 rounded-full bg-line" />
              <Avatar name={nama} size="lg" className="size-16" />
              <p className="mt-3 font-semibold text-base">{nama}</p>
              <p className="text-muted text-sm">{role}</p>
            </div>
            <Entry icon={KeyRound} label="Pengaturan Akun" onSelect={onEdit} />
            {mayOpenPath(record, '/pengaturan') && (
              <Entry icon={Settings} label="Pengaturan Sistem" onSelect={() => navigate('/pengaturan')} />
            )}
            <Menu.Separator className="mx-2 my-1 h-px bg-line" />
            <Entry
              icon={LayoutGrid}
              label="Kembali ke Portal"
              onSelect={() => navigate('/', { state: { fromPath: pathname } })}
            />
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
