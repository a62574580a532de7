import { Tabs as Base } from '@base-ui/react/tabs';
import type { ReactNode } from 'react';
import { useRef } from 'react';
import { cx } from './cx';
import type { Icon } from './icon';
import { useChosenInSight } from './useChosenInSight';

export interface Tab<T extends string> {
  value: T;
  label: string;
  icon?: Icon;
  /** A number worth knowing before opening the tab. */
  count?: number | string;
  /** Something new lies in the tab: a dot that says what. */
  news?: string;
  /** For what points at the tab, such as a guide. */
  id?: string;
}

interface TabsProps<T extends string> {
  tabs: readonly Tab<T>[];
  value: T;
  onChange: (value: T) => void;
  /** On phones the tabs share the row, so that none hides at its end; their counts stand below. */
  isWhole?: boolean;
  className?: string;
  /** The content of the chosen tab. */
  children?: ReactNode;
}

/** Parts of one screen. On phones the row scrolls and keeps the chosen tab in view. */
export function Tabs<T extends string>({
  tabs,
  value,
  onChange,
  isWhole,
  className,
  children,
}: TabsProps<T>) {
  const list = useRef<HTMLDivElement>(null);
  useChosenInSight(list, value);
  return (
    <Base.Root value={value} onValueChange={next => onChange(next as T)} className={className}>
      <Base.List
        ref={list}
        activateOnFocus
        className={cx(
          'relative flex gap-5 overflow-x-auto border-line border-b [scrollbar-width:none]',
          isWhole && 'max-sm:justify-between max-sm:gap-1',
        )}
      >
        {tabs.map(tab => (
          <Base.Tab
            key={tab.value}
            value={tab.value}
            id={tab.id}
            className={cx(
              'flex min-h-control shrink-0 items-center gap-2 whitespace-nowrap rounded-t-control px-0.5 py-2 font-medium text-muted text-sm',
              'transition-colors hover:text-ink focus-visible:-outline-offset-2 data-active:text-accent-strong',
              isWhole && 'max-sm:flex-col max-sm:gap-0',
            )}
          >
            {tab.icon && <tab.icon className="size-4.5" />}
            {tab.label}
            {tab.count !== undefined && (
              <span className="rounded-full bg-sunken px-1.5 text-muted text-xs tabular-nums">
                {tab.count}
              </span>
            )}
            {tab.news && (
              <span
                role="img"
                aria-label={tab.news}
                title={tab.news}
                className="size-2 animate-pulse rounded-full bg-trouble"
              />
            )}
          </Base.Tab>
        ))}
        <Base.Indicator className="absolute bottom-0 left-0 h-0.5 w-(--active-tab-width) translate-x-(--active-tab-left) rounded-full bg-accent transition-[translate,width] duration-200" />
      </Base.List>
      {children !== undefined && (
        <Base.Panel value={value} tabIndex={-1} className="pt-4 outline-none">
          {children}
        </Base.Panel>
      )}
    </Base.Root>
  );
}
