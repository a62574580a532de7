import { CloudOff, RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './Button';
import { cx } from './cx';

interface ErrorStateProps {
  /** What happened, in the user's words. */
  title?: ReactNode;
  text?: ReactNode;
  onRetry?: () => void;
  /** A new try is under way. */
  busy?: boolean;
  /** It is all that the page shows: the title is its heading. */
  alone?: boolean;
  className?: string;
}

/** Something could not be loaded. */
export function ErrorState({
  title = 'Data belum bisa dimuat',
  text = 'Periksa koneksi internet, lalu coba lagi.',
  onRetry,
  busy,
  alone,
  className,
}: ErrorStateProps) {
  const Title = alone ? 'h1' : 'p';
  return (
    <div
      role="alert"
      className={cx('card-alone flex flex-col items-center px-6 py-10 text-center', className)}
    >
      <span className="mb-3 grid size-12 place-items-center rounded-full bg-trouble-soft text-trouble">
        <CloudOff className="size-6" strokeWidth={1.75} />
      </span>
      <Title className="font-semibold text-base">{title}</Title>
      {text && <p className="mt-1 max-w-sm text-balance text-muted text-sm">{text}</p>}
      {onRetry && (
        <Button icon={RotateCw} busy={busy} onClick={onRetry} className="mt-4">
          Coba lagi
        </Button>
      )}
    </div>
  );
}
