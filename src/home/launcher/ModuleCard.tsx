/*
 * Draws one module as a link and, for the few modules with a width rule, holds the link back on
 * narrow windows and explains why. The rule is looked up by module id and serves twice: its class
 * hides the lock through CSS, while its pixel limit is checked at the click. Waiting items and
 * news share the card's upper right corner, so only one of them is shown.
 */
import { Lock } from 'lucide-react';
import type { CSSProperties, MouseEvent } from 'react';
import { Link } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { getAccent } from '@/core/app/moduleSections';
import { CountMark } from '@/ui/CountMark';
import { cx } from '@/ui/cx';
import type { LauncherModule } from './modules';

interface WideScreenRule {
  /** The widest window, in px, on which the module stays closed. */
  closedUpTo: number;
  /** Takes the lock away where there is room; it may stand longer than the module is closed. */
  unlocked: string;
  menu: string;
  /**
   * Continues the sentence that starts with the menu's name and runs on after a comma, so it
   * begins in lower case and ends without a full stop; advice is a sentence of its own.
   */
  reason: string;
  advice: string;
}

/**
 * Keyed by module id; a module without an entry opens at any width.
 */
const WIDE_SCREEN: Record<string, WideScreenRule> = {
  eraport: {
    closedUpTo: 768,
    unlocked: 'md:hidden',
    menu: 'E-Raport',
    reason: 'memuat tabel penilaian yang sangat kompleks. Demi kenyamanan dan akurasi',
    advice: 'Silakan beralih ke perangkat desktop Anda untuk melanjutkan pengelolaan nilai rapor.',
  },
  game_hub: {
    closedUpTo: 767,
    unlocked: 'lg:hidden',
    menu: 'Game Hub',
    reason: 'memiliki tampilan grafis yang luas. Demi pengalaman bermain yang maksimal',
    advice: 'Silakan beralih ke perangkat desktop Anda untuk mulai bermain.',
  },
};

/**
 * Nothing waits for the dialog's answer, since confirming it merely closes the explanation.
 */
function explain({ menu, reason, advice }: WideScreenRule) {
  void dialogService.fire({
    title: 'Perlu Layar Lebar',
    icon: 'info',
    html: (
      <>
        <p>
          Menu <strong>{menu}</strong> {reason}, fitur ini eksklusif untuk <strong>PC atau Laptop</strong>.
        </p>
        <p className="mt-3 text-xs">{advice}</p>
      </>
    ),
    confirmButtonText: 'Siap, Mengerti!',
  });
}

interface ModuleCardProps {
  module: LauncherModule;
  /**
   * Passed to the stylesheet as the custom property --position; it does not affect the order of
   * the cards.
   */
  position: number;
  /** How much waits in the module. */
  count: number;
  /** What is new in the module, until its user has seen it. */
  news?: string | null;
}

/**
 * A count above 0 takes precedence over the news label, which therefore appears only once nothing
 * is waiting.
 */
export function ModuleCard({ module, position, count, news }: ModuleCardProps) {
  const { id, title, description, icon: IconPart, path } = module;
  const wideScreen = WIDE_SCREEN[id];
  const open = (event: MouseEvent) => {
    // The width is read at the click, so a window resized or a device turned since the last render
    // is judged correctly. The limit itself is still closed: with 767, a window of 767 px gets the
    // explanation and one of 768 px opens the module.
    if (!wideScreen || window.innerWidth > wideScreen.closedUpTo) return;
    // The router's Link does not navigate once the event's default is prevented, so the user stays
    // on the launcher while the dialog shows.
    event.preventDefault();
    explain(wideScreen);
  };
  return (
    <Link
      to={path}
      onClick={open}
      data-accent={getAccent(path)}
      data-module={id}
      style={{ '--position': position } as CSSProperties}
      className={cx(
        'launcher-card group relative flex min-w-0 flex-col items-center gap-1.5 rounded-card border border-line bg-card px-1 pt-3 pb-2.5 text-center',
        'transition-[border-color,transform,box-shadow] hover:border-accent-line hover:shadow-float active:scale-[.97]',
        'sm:flex-row sm:items-start sm:gap-4 sm:px-4 sm:py-3.5 sm:text-left',
      )}
    >
      <span className="relative shrink-0">
        <span className="accent-gradient grid size-12 place-items-center rounded-[0.9rem]">
          <IconPart className="size-6" strokeWidth={1.9} />
        </span>
        {wideScreen && (
          <span className={cx('absolute inset-0 rounded-[0.9rem] bg-card/45', wideScreen.unlocked)}>
            <span className="-right-2 -bottom-1.5 absolute grid size-6 place-items-center rounded-full border border-line bg-card text-muted">
              <Lock className="size-3.5" strokeWidth={2.25} />
            </span>
          </span>
        )}
      </span>
      <span className="min-w-0">
        <span className="line-clamp-2 font-semibold text-[13px] leading-tight tracking-tight sm:text-base sm:tracking-normal">
          {title}
        </span>
        <span className="mt-0.5 line-clamp-2 text-muted text-sm max-sm:hidden">{description}</span>
      </span>
      <CountMark count={count} className="top-2 right-2" />
      {news && count === 0 && (
        <span
          title={news}
          className="absolute top-1.5 right-1.5 rounded-full border border-accent-line bg-accent-soft px-1.5 py-px font-semibold text-[10px] text-accent-strong"
        >
          BARU
        </span>
      )}
    </Link>
  );
}
