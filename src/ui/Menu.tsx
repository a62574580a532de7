import { Menu as Base } from '@base-ui/react/menu';
import { EllipsisVertical } from 'lucide-react';
import type { ReactElement } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';
import type { Icon } from './icon';
import { usePopup } from './layers';
import { popupClass, popupItemClass } from './popup';

export interface MenuItem {
  label: string;
  icon?: Icon;
  onSelect: () => void;
  /** Red; the action itself must still ask. */
  danger?: boolean;
  disabled?: boolean;
}

interface MenuProps {
  /** Falsy entries are left out, so that rights can decide in place. */
  items: readonly (MenuItem | false | null | undefined)[];
  /** Name of the three-dots button. */
  label?: string;
  /** Another button in place of the three dots. */
  trigger?: ReactElement;
}

/** Further actions behind one button. */
export function Menu({ items, label = 'Tindakan lain', trigger }: MenuProps) {
  const popup = usePopup();
  const shown = items.filter(item => !!item);
  if (shown.length === 0) return null;
  return (
    <Base.Root {...popup}>
      <Base.Trigger render={trigger ?? <IconButton icon={EllipsisVertical} label={label} />} />
      <Base.Portal>
        <Base.Positioner sideOffset={4} align="end" className="z-popup outline-none">
          <Base.Popup className={cx(popupClass, 'min-w-48')}>
            {shown.map(item => (
              <Base.Item
                key={item.label}
                disabled={item.disabled}
                onClick={item.onSelect}
                className={cx(popupItemClass, item.danger && 'text-trouble data-highlighted:bg-trouble-soft')}
              >
                {item.icon && <item.icon className={cx('size-4.5 shrink-0', !item.danger && 'text-muted')} />}
                {item.label}
              </Base.Item>
            ))}
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
