/*
 * Offers the way into a correction for one cash book line. The line's category decides whether a
 * button appears at all; a query on its id then decides whether it can still be pressed and which
 * wording it shows.
 */
import { useQuery } from '@tanstack/react-query';
import { Undo2 } from 'lucide-react';
import { Button } from '@/ui/Button';
import { type CashBookLine, categoryName, isJournal } from './ledger';
import { isCorrected } from './queries';

interface CorrectionButtonProps {
  idSekolah: string;
  line: CashBookLine;
  onClick: () => void;
  className?: string;
}

/** Takes a posted line back, once; nothing for one that puts another right. */
export function CorrectionButton({ idSekolah, line, onClick, className }: CorrectionButtonProps) {
  const canBeWrong = !isJournal(categoryName(line.kategori, line.sub_kategori));
  // Hooks have to run on every render, so the query stands before the early return and is switched
  // off through `enabled` instead of being skipped.
  const { data: isPutRight, isPending } = useQuery({
    ...isCorrected(idSekolah, line.id_trx),
    enabled: canBeWrong,
  });
  if (!canBeWrong) return null;
  return (
    <Button
      icon={Undo2}
      busy={isPending}
      disabled={isPutRight}
      title={isPutRight ? 'Transaksi ini sudah pernah dikoreksi' : 'Koreksi Transaksi'}
      onClick={onClick}
      className={className}
    >
      {isPutRight ? 'Sudah Dikoreksi' : 'Koreksi Transaksi'}
    </Button>
  );
}
