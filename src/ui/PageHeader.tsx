import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { cx } from './cx';
import type { Icon } from './icon';

interface PageHeaderProps {
  title: ReactNode;
  /** One line that says what this page is for or which day and class it shows. */
  note?: ReactNode;
  /** Path of the page above this one. */
  back?: string;
  /** What that page is. */
  backLabel?: string;
  /** Buttons; the primary one last. */
  actions?: ReactNode;
  /** The coloured header of a module's first page. */
  module?: Icon;
  className?: string;
  /** Figures or a choice that belong to the whole page. */
  children?: ReactNode;
}

/** The top of a screen: where am I, and what can I do here. */
export function PageHeader({
  title,
  note,
  back,
  backLabel = 'Kembali',
  actions,
  module: ModuleIcon,
  className,
  children,
}: PageHeaderProps) {
  return (
    <header
      className={cx(
        ModuleIcon && 'accent-gradient ruled relative overflow-hidden rounded-panel px-4 py-5 sm:px-6',
        className,
      )}
    >
      <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
        {back && (
          <Link
            to={back}
            aria-label={backLabel}
            title={backLabel}
            className={cx(
              '-mr-2 -ml-2 inline-flex size-control items-center justify-center rounded-control',
              ModuleIcon ? 'hover:bg-white/15' : 'text-muted hover:bg-ink/6 hover:text-ink',
            )}
          >
            <ArrowLeft className="size-5" />
          </Link>
        )}
        {ModuleIcon && (
          <span className="grid size-11 shrink-0 place-items-center rounded-xl bg-white/16">
            <ModuleIcon className="size-6" strokeWidth={1.75} />
          </span>
        )}
        <div className="min-w-0 flex-1 basis-[min(12rem,60vw)]">
          <h1 className="text-lg leading-snug">{title}</h1>
          {note && <p className={cx('text-sm', ModuleIcon ? 'text-white/90' : 'text-muted')}>{note}</p>}
        </div>
        {actions && (
          <div className="flex flex-wrap items-center gap-2 max-sm:has-[>:not([aria-label])]:w-full max-sm:[&>:not([aria-label])]:flex-auto max-sm:[&>:not([aria-label],div)]:px-2.5">
            {actions}
          </div>
        )}
      </div>
      {children && <div className="mt-4">{children}</div>}
    </header>
  );
}
