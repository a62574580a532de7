/*
 * Draws labelled shortcuts to pages in the order the caller gives, in two columns on a narrow
 * screen and in one wrapping row on wider ones.
 */
import type { PagePath } from '@/core/app/pageTable';
import { ButtonLink } from '@/ui/Button';
import type { Icon } from '@/ui/icon';

export interface QuickLink {
  label: string;
  path: PagePath;
  icon: Icon;
}

/**
 * The label is the React key, so labels must differ within one list, while two links may share a
 * path.
 */
export function QuickLinks({ links }: { links: readonly QuickLink[] }) {
  return (
    <nav aria-label="Pintasan" className="grid grid-cols-2 gap-2 sm:flex sm:flex-wrap">
      {links.map(({ label, path, icon }) => (
        <ButtonLink
          key={label}
          to={path}
          icon={icon}
          className="max-sm:justify-start max-sm:text-left max-sm:last:odd:col-span-2"
        >
          {label}
        </ButtonLink>
      ))}
    </nav>
  );
}
