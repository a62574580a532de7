import { RotateCw } from 'lucide-react';
import { Button } from './Button';

interface RetryLineProps {
  /** What is missing from the list: "Sebagian notifikasi belum bisa dimuat." */
  text: string;
  busy: boolean;
  onRetry: () => void;
}

/** Stands under a list of which a part could not be read. */
export function RetryLine({ text, busy, onRetry }: RetryLineProps) {
  return (
    <div className="flex items-center gap-3 px-4 py-3 text-muted text-sm" role="alert">
      <span className="flex-1">{text}</span>
      <Button size="sm" icon={RotateCw} busy={busy} onClick={onRetry}>
        Coba lagi
      </Button>
    </div>
  );
}
