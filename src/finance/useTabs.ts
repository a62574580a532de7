import { useLayoutEffect, useRef, useState } from 'react';
import { useLiteModeStore } from '@/core/app/stores';
import { usePlace } from '@/core/app/usePlace';
import type { MenuId } from './menuGuides';
import { keptTabs } from './tabs';

const scroller = () => document.getElementById('main-scroll-container');

/** Which tab is open, and which others stay as they were left. `offered` are the user's own, the home tab first. */
export function useTabs(offered: readonly MenuId[]) {
  const home = offered[0]!;
  const [chosen, choose] = usePlace<MenuId>('tab', home);
  // The user's role may have changed meanwhile.
  const selected = offered.includes(chosen) ? chosen : home;
  const [{ last, kept }, setTabs] = useState({ last: selected, kept: [selected] });
  if (last !== selected) setTabs({ last: selected, kept: keptTabs(kept, last, selected) });
  const liteMode = useLiteModeStore(state => state.liteMode);
  const places = useRef<Partial<Record<MenuId, number>>>({});

  /** Opens one of the user's own tabs; whatever else is asked for leads home. */
  function open(id: string) {
    const next = offered.find(tab => tab === id) ?? home;
    if (next === selected) return;
    places.current[selected] = scroller()?.scrollTop;
    choose(next);
  }

  useLayoutEffect(() => {
    scroller()?.scrollTo({ top: places.current[selected] ?? 0 });
  }, [selected]);

  return { selected, mounted: liteMode ? [selected] : kept, home, open };
}
