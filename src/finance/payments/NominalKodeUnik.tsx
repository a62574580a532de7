import { showAmount } from '@/ui/numbers';

interface NominalKodeUnikProps {
  amount: number;
  kodeUnik: number | null;
}

/** A total whose last three digits are what the treasurer looks for on the bank's statement. */
export function NominalKodeUnik({ amount, kodeUnik }: NominalKodeUnikProps) {
  const text = showAmount(amount || 0);
  const isMarked = (kodeUnik ?? 0) > 0 && text.length > 3;
  return (
    <span className="whitespace-nowrap font-semibold tabular-nums">
      <span className="font-normal text-muted">Rp </span>
      {isMarked ? (
        <>
          {text.slice(0, -3)}
          <mark className="-mr-1 rounded-md bg-attention-soft px-1 py-0.5 text-attention">
            {text.slice(-3)}
          </mark>
        </>
      ) : (
        text
      )}
    </span>
  );
}
