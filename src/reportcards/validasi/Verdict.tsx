/*
 * Draws the banner for a positive answer: the shield and the `bg-good` colour are fixed, and the
 * caller supplies the words.
 */
import { ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';

interface VerdictProps {
  /**
   * Stands above the title; without it the line is left out altogether, so no gap remains.
   */
  badge?: ReactNode;
  title: string;
  children: ReactNode;
}

/** The answer that a stranger came for, before anything else. */
export function Verdict({ badge, title, children }: VerdictProps) {
  return (
    <section className="flex items-center gap-3 rounded-card bg-good px-4 sm:gap-4 sm:px-5 py-4 text-white">
      <ShieldCheck className="size-10 shrink-0" strokeWidth={1.75} />
      <div className="min-w-0">
        {badge && <p className="font-medium text-sm">{badge}</p>}
        <h1 className="text-balance text-base leading-tight sm:text-lg">{title}</h1>
        <p className="mt-1 text-sm">{children}</p>
      </div>
    </section>
  );
}
