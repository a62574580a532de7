/*
 * Draws the head of the launcher: a greeting with the user's name beside a card that holds the
 * clock, the date and the lite-mode controls. One value from useClock feeds the greeting, the time
 * and both date forms, so they cannot disagree within a render. The lite-mode flag lives in a
 * shared store, while the open state of the explanation is local to this component. The info
 * button opens LiteModePanel, and the panel's onClose sets that state back.
 */
import { Hand, Info } from 'lucide-react';
import { useState } from 'react';
import { useLiteModeStore } from '@/core/app/stores';
import { clockWithColon, formatLongDate, formatShortDate, weekdayName } from '@/core/lib/dates';
import { greetingAt } from '@/core/lib/greeting';
import { useClock } from '@/core/lib/useClock';
import { Switch } from '@/ui/Switch';
import { LiteModePanel } from './LiteModePanel';

/** The greeting, the time, and the switch for weak devices. */
export function Welcome({ nama }: { nama: string }) {
  const now = useClock();
  // Worked out once for two date lines: narrow screens show its first three characters with the
  // short date, wider ones the whole word with the long date. Both are rendered, and CSS hides
  // one.
  const weekday = weekdayName(now);
  const { liteMode, toggleLiteMode } = useLiteModeStore();
  // Kept apart from liteMode, so that reading the explanation does not switch the mode.
  const [isExplaining, setExplaining] = useState(false);
  return (
    <div className="grid items-center gap-4 lg:grid-cols-2 lg:gap-6">
      <div className="launcher-greeting">
        <h1 className="line-clamp-3 text-xl lg:text-2xl">
          {greetingAt(now)}, {nama}{' '}
          <Hand className="launcher-wave -mt-1 inline size-[1.1em] text-attention" aria-hidden />
        </h1>
        <p className="mt-1 max-w-prose text-pretty text-muted text-xs sm:text-sm">
          Akses seluruh ekosistem aplikasi manajemen sekolah terpadu dari satu portal cerdas.
        </p>
      </div>
      <div className="launcher-clock flex items-center justify-between gap-4 rounded-card border border-line bg-card px-4 py-2 sm:py-3">
        <div>
          <p className="font-semibold text-xl tabular-nums sm:text-2xl leading-none">
            {clockWithColon(now)} <span className="font-medium text-muted text-xs">WIB</span>
          </p>
          <p className="mt-1 text-muted text-xs sm:mt-1.5 sm:text-sm">
            <span className="sm:hidden">
              {weekday.slice(0, 3)}, {formatShortDate(now)}
            </span>
            <span className="max-sm:hidden">
              {weekday}, {formatLongDate(now)}
            </span>
          </p>
        </div>
        <div className="flex items-center gap-2.5">
          <button
            type="button"
            aria-label="Tentang Lite Mode"
            onClick={() => setExplaining(true)}
            className="flex min-h-11 items-center gap-1.5 rounded-control px-1.5 font-medium text-muted text-sm hover:text-ink"
          >
            Lite Mode
            <Info className="size-4" aria-hidden />
          </button>
          <span title="Toggle Mode Performa">
            <Switch aria-label="Lite Mode" checked={liteMode} onChange={toggleLiteMode} />
          </span>
        </div>
      </div>
      <LiteModePanel open={isExplaining} onClose={() => setExplaining(false)} />
    </div>
  );
}
