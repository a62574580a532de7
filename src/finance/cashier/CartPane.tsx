/*
 * Shows the open cart of one student with its totals and the ways to pay. The pane keeps no state
 * of its own: lines come from the cart, the mode from the caller, and every change goes back
 * through callbacks. The keyboard path runs from an amount field through onGoOn to the choice of
 * mode, where Enter confirms. In the mode "Online" the caller's own content replaces the confirm
 * button, and onlineRefusal tells whether such a payment is possible at all.
 */
import { ArrowUpRight, History, ShoppingCart, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type Ref, Suspense } from 'react';
import { AmountField } from '@/ui/AmountField';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { Notice } from '@/ui/Notice';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Skeleton } from '@/ui/Skeleton';
import { type CartLine, type Customer, type PaymentMode, sumsOf } from './posting';
import type { Cart } from './useCart';

const MODES: PaymentMode[] = ['Tunai', 'Transfer', 'Tabungan', 'Online'];

interface CartPaneProps {
  siswa: Customer;
  /**
   * The pane changes the cart only through setNominal and remove, both addressed by the id of the
   * line.
   */
  cart: Cart;
  /** Undefined until they are read. */
  balance?: number;
  owed?: number;
  owedLabel: string;
  mode: PaymentMode;
  onMode: (mode: PaymentMode) => void;
  /** Holds the choice of the mode; Enter leads there. */
  modeRef: Ref<HTMLDivElement>;
  historyRef: Ref<HTMLButtonElement>;
  onHistory: () => void;
  onGoOn: () => void;
  onConfirm: () => void;
  isPosting: boolean;
  /** Takes the place of the button in the mode "Online". */
  online?: ReactNode;
}

/** What is paid now, and how: the left side of the till. */
export function CartPane({
  siswa,
  cart,
  balance,
  owed,
  owedLabel,
  mode,
  onMode,
  modeRef,
  historyRef,
  onHistory,
  onGoOn,
  onConfirm,
  isPosting,
  online,
}: CartPaneProps) {
  const { lines } = cart;
  const { paid, handedOut } = sumsOf(lines);
  // True when the cart holds nothing but withdrawals. The length has to be tested as well, because
  // every() is true for an empty list and an empty cart would then be titled as a withdrawal.
  const isOut = lines.length > 0 && lines.every(({ savings }) => savings === 'TARIK');
  // A cart of withdrawals shows only what is handed out, even at 0. A cart of bills, or an empty
  // one, shows only what is paid. Bills together with a withdrawal of 50000 show both rows, and
  // then in smaller type.
  const totals = [
    ...(isOut ? [] : [['Total Bayar', paid] as const]),
    ...(isOut || handedOut > 0 ? [['Total Diserahkan', handedOut] as const] : []),
  ];
  // Compared with undefined because a balance of 0 is a valid one. Until it is read, the confirm
  // button is blocked and an empty cart says that it is being prepared.
  const isReady = balance !== undefined;
  // Hears the keydown that bubbles up from the mode buttons. Preventing the default keeps Enter
  // from also pressing the focused button. A held key sends repeats, and these are ignored:
  // otherwise the Enter that led here from an amount field could confirm the payment at once. In
  // the mode "Online" Enter does nothing.
  const pressEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    if (!event.repeat && mode !== 'Online') onConfirm();
  };
  // The figures at the top show a skeleton for undefined and a real amount for 0, so an unread
  // value can't pass for an empty one. The online part sits in a Suspense without a fallback, so
  // its place stays blank while it loads. The confirm button needs a sum above zero, counting paid
  // and handed out money together.
  return (
    <div className="flex h-full min-h-0 flex-col overflow-y-auto">
      <div className="space-y-3 px-4 pb-3 sm:px-6">
        <div className="flex items-start gap-2">
          <div className="min-w-0 flex-1">
            <p className="font-semibold text-lg leading-snug">{siswa.nama}</p>
            <p className="font-medium text-base text-muted tabular-nums">
              {siswa.nis} • {siswa.kelas || '-'}
            </p>
          </div>
          <IconButton
            ref={historyRef}
            icon={History}
            label="Riwayat Pembayaran Siswa"
            onClick={onHistory}
            className="max-sm:hidden"
          />
        </div>
        <dl className="grid grid-cols-2 gap-px overflow-hidden rounded-card border border-line bg-line text-sm">
          {(
            [
              ['Saldo', balance],
              [owedLabel, owed],
            ] as const
          ).map(([label, amount]) => (
            <div key={label} className="bg-card px-3 py-2">
              <dt className="text-muted text-xs">{label}</dt>
              <dd className="font-semibold">
                {amount === undefined ? <Skeleton className="my-1 h-4 w-20" /> : <Money value={amount} />}
              </dd>
            </div>
          ))}
        </dl>
      </div>
      <h3 className="flex items-center justify-between border-line border-t px-4 pt-3 pb-1 text-sm sm:px-6">
        Keranjang Tagihan
        <span className="text-muted tabular-nums">{lines.length}</span>
      </h3>
      <ul className="min-h-24 flex-1 divide-y divide-line overflow-y-auto overscroll-contain px-4 sm:px-6">
        {lines.map(line => (
          <CartRow
            key={line.id}
            line={line}
            onNominal={nominal => cart.setNominal(line.id, nominal)}
            onRemove={() => cart.remove(line.id)}
            onGoOn={onGoOn}
          />
        ))}
        {lines.length === 0 && (
          <li>
            <EmptyState
              icon={ShoppingCart}
              title={isReady ? 'Keranjang kosong.' : 'Menyiapkan keranjang...'}
              text={isReady && 'Pilih tagihan di sebelah kanan.'}
            />
          </li>
        )}
      </ul>
      <div className="space-y-3 border-line border-t px-4 pt-3 pb-[calc(var(--safe-bottom)+1rem)] sm:px-6">
        {totals.map(([label, total]) => (
          <p key={label} className="flex items-baseline justify-between gap-3 font-semibold">
            {label}
            <output
              className={cx('leading-tight tracking-tight', totals.length > 1 ? 'text-xl' : 'text-2xl')}
            >
              <Money value={total} />
            </output>
          </p>
        ))}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: hears Enter on the buttons inside */}
        <div ref={modeRef} onKeyDown={pressEnter}>
          <SegmentedControl
            label="Cara bayar"
            wide
            disabled={lines.length === 0 || isPosting}
            options={MODES}
            value={mode}
            onChange={onMode}
          />
        </div>
        {mode === 'Online' ? (
          // The lines above make room for it.
          <div className="max-h-[50dvh] overflow-y-auto overscroll-contain">
            <Suspense>{online}</Suspense>
          </div>
        ) : (
          <Button
            variant="primary"
            size="lg"
            wide
            busy={isPosting}
            disabled={!isReady || paid + handedOut === 0}
            onClick={onConfirm}
          >
            {isPosting ? 'Memproses...' : isOut ? 'Konfirmasi Penarikan' : 'Konfirmasi Bayar'}
          </Button>
        )}
      </div>
    </div>
  );
}

interface CartRowProps {
  line: CartLine;
  /**
   * The field may report null for an empty amount, so setNominal has to accept it.
   */
  onNominal: (nominal: number | null) => void;
  onRemove: () => void;
  onGoOn: () => void;
}

/**
 * One line of the cart with its amount field. A withdrawal is set apart by colour and an arrow,
 * since its money leaves the till. An amount of 0 is passed to the field as null, so the
 * placeholder appears and the cashier need not delete a zero before typing.
 */
function CartRow({ line, onNominal, onRemove, onGoOn }: CartRowProps) {
  const isOut = line.savings === 'TARIK';
  return (
    <li
      className={cx(
        'flex flex-wrap items-center justify-end gap-2 py-2',
        isOut && '-mx-2 rounded-control bg-attention-soft px-2',
      )}
    >
      <span className="flex min-w-0 flex-1 basis-24 items-center gap-1.5 text-sm">
        {isOut && <ArrowUpRight className="size-4 shrink-0 text-attention" aria-label="Uang keluar" />}
        <span className="line-clamp-2">{line.name}</span>
      </span>
      <AmountField
        aria-label={`Nominal ${line.name}`}
        value={line.nominal || null}
        onChange={onNominal}
        onKeyDown={event => {
          if (event.key !== 'Enter') return;
          event.preventDefault();
          // Only the first keydown moves on; the repeats of a held key are swallowed.
          if (!event.repeat) onGoOn();
        }}
        placeholder="0"
        className="w-36 shrink-0 [&_input]:text-right [&_input]:font-medium [&_input]:tabular-nums"
      />
      <IconButton icon={X} size="sm" label={`Hapus ${line.name}`} onClick={onRemove} />
    </li>
  );
}

/** Why a gateway can't collect this cart; null when it can. */
export function onlineRefusal(lines: readonly CartLine[]): string | null {
  // Tested before the total, and one withdrawal is enough: a cart with a bill of 100000 and a
  // withdrawal of 20000 is refused for the withdrawal, not for its sum.
  if (lines.some(({ savings }) => savings === 'TARIK'))
    return 'Penarikan tabungan tidak bisa dibayar online. Hapus dari keranjang atau pilih cara bayar lain.';
  return sumsOf(lines).paid === 0 ? 'Total nominal harus lebih dari 0!' : null;
}

/**
 * Takes a string, so a caller must first rule out the null that onlineRefusal gives for a cart
 * that can be collected.
 */
export function OnlineRefused({ reason }: { reason: string }) {
  return <Notice tone="attention">{reason}</Notice>;
}
