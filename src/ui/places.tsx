import { createContext, type ReactNode, useContext } from 'react';
import { Link, useLocation } from 'react-router';
import type { Loadable } from './AsyncView';
import { Badge } from './Badge';
import { CountMark, Dot } from './CountMark';
import type { Icon } from './icon';
import { isUnread } from './isUnread';

/** What a place has to tell from outside: how much waits there, or that something in it is new. */
export interface PlaceMark {
  count?: number;
  /** Somebody waits for an answer. */
  isUrgent?: boolean;
  /** Beside the place's name: "3 Izin", "BARU". */
  pill?: string;
  title: string;
}

/** How much waits in a place. A count that couldn't be read isn't none. */
export function waitingMark(
  query: Pick<Loadable<number>, 'data' | 'isError' | 'isPaused'>,
  what: string,
): PlaceMark | undefined {
  const { data = 0 } = query;
  if (isUnread(query)) return { pill: '?', title: `Belum bisa dimuat: ${what}` };
  return data > 0 ? { count: data, title: `${data} ${what}` } : undefined;
}

/** One of the places that a module's frame leads to. */
export interface Place {
  id: string;
  label: string;
  icon: Icon;
  /** Text colour class of the icon in menus. */
  color?: string;
  /** The page that it opens. Without one the frame's `onChoose` hears its id. */
  path?: string;
  mark?: PlaceMark;
  /** By which guided tours find it: `<anchor>-desktop` in the side menu, `<anchor>-mobile` in the bar of phones. */
  anchor?: string;
  /** A small button beside its name in the open side menu, such as help. */
  aside?: ReactNode;
}

export interface PlaceGroup {
  label: string;
  places: readonly Place[];
}

export interface PlaceChoice {
  /** For places without a page of their own: the id of the one that is shown. */
  chosen?: string;
  onChoose?: (id: string) => void;
}

export const PlaceChoiceContext = createContext<PlaceChoice>({});

/** Tells which place is open; `within` also counts the pages below a place. */
export function useIsOpen(within = false): (place: Place) => boolean {
  const { pathname } = useLocation();
  const { chosen } = useContext(PlaceChoiceContext);
  return ({ id, path }) => {
    if (!path) return id === chosen;
    return pathname === path || (within && pathname.startsWith(`${path}/`));
  };
}

interface PlaceLinkProps {
  id?: string;
  place: Place;
  isOpen: boolean;
  /** Leaves no step back to the page that it is opened from. */
  replace?: boolean;
  title?: string;
  className?: string;
  onClick?: () => void;
  children: ReactNode;
}

/** Leads to a place, whether it is a page or a part of one. */
export function PlaceLink({ place, isOpen, replace, onClick, ...look }: PlaceLinkProps) {
  const { onChoose } = useContext(PlaceChoiceContext);
  const current = isOpen ? 'page' : undefined;
  if (place.path) {
    return <Link {...look} to={place.path} replace={replace} onClick={onClick} aria-current={current} />;
  }
  const choose = () => {
    onClick?.();
    onChoose?.(place.id);
  };
  return <button {...look} type="button" onClick={choose} aria-current={current} />;
}

/** On the corner of a place's icon. */
export function PlaceCorner({ mark }: { mark?: PlaceMark }) {
  if (!mark) return null;
  return mark.count ? <CountMark count={mark.count} className="-top-2 -right-2.5" /> : <Dot />;
}

/** Behind a place's name. */
export function PlacePill({ mark }: { mark?: PlaceMark }) {
  const text = mark?.pill ?? mark?.count;
  return text ? <Badge tone={mark?.count ? 'trouble' : 'accent'}>{text}</Badge> : null;
}
