import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import { IconButton } from '@/ui/IconButton';
import type { Icon } from '@/ui/icon';

interface PromptCardProps {
  icon: Icon;
  title: string;
  children: ReactNode;
  /** Buttons, the primary one first. */
  actions?: ReactNode;
  onClose: () => void;
}

/**
 * An offer that can wait: installation, updates, notices. It waits for the launcher, where nobody is in the middle of
 * something; phones have it below the modules, above a lost connection's line. One is shown at a time.
 */
export function PromptCard({ icon: IconPart, title, children, actions, onClose }: PromptCardProps) {
  if (useLocation().pathname !== '/') return null;
  return (
    <section
      aria-label={title}
      className="prompt-card fixed inset-x-3 bottom-[calc(var(--safe-bottom)+0.75rem+min(1px,var(--notices-room,0px))*115)] z-banner flex animate-rise gap-3 rounded-panel border border-line bg-card p-4 shadow-float sm:right-auto sm:bottom-4 sm:left-4 sm:w-96 print:hidden [.prompt-card~&]:hidden"
    >
      <span className="grid size-10 shrink-0 place-items-center rounded-full bg-accent-soft text-accent-strong">
        <IconPart className="size-5" />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="pr-8 text-base">{title}</h2>
        <p className="mt-0.5 text-muted text-sm">{children}</p>
        {actions && <div className="mt-3 flex flex-wrap gap-2">{actions}</div>}
      </div>
      <IconButton icon={X} label="Tutup" onClick={onClose} className="absolute top-2 right-2" />
    </section>
  );
}
