/*
 * Leads the payer from gateway to category to method and then creates the payment. No step number
 * is stored: the step shown follows from which of `gateway` and `category` is still empty, so
 * going back means clearing one of them. A tap on a method sends the cart to the gateway's plugin,
 * and only a successful reply reaches the caller through `onPaymentCreated`. A failed one shows a
 * dialog and leaves the user at the same list of methods.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { closeEntries, useNewEntry } from '@/core/backend/writes';
import { Button } from '@/ui/Button';
import { ErrorState } from '@/ui/ErrorState';
import { IconButton } from '@/ui/IconButton';
import { Spinner } from '@/ui/Spinner';
import type { PaymentItem, PendingOnlinePayment } from '../slots';
import { activeGateways, type PaymentGatewayPlugin } from './payment';
import {
  categoriesOf,
  feeText,
  type GatewayMethod,
  METHOD_CATEGORIES,
  type MethodCategory,
} from './rules/gateways';

interface OnlinePaymentPickerProps {
  idSekolah: string;
  nis: string;
  namaSiswa: string;
  kelas: string;
  totalAmount: number;
  items: PaymentItem[];
  onPaymentCreated: (payment: PendingOnlinePayment) => void;
  onBack: () => void;
}

/** Which gateway, which kind, which bank: three taps, and the parent can pay. */
export function OnlinePaymentPicker({
  idSekolah,
  onPaymentCreated,
  onBack,
  ...cart
}: OnlinePaymentPickerProps) {
  const gateways = useQuery(activeGateways(idSekolah));
  const [chosen, setChosen] = useState<PaymentGatewayPlugin | null>(null);
  const [category, setCategory] = useState<MethodCategory | null>(null);
  const [isCreating, setCreating] = useState(false);
  const entryFor = useNewEntry();

  const active = gateways.data ?? [];
  // A single active gateway counts as chosen without a tap, so the first step is skipped. It is
  // derived and not stored, which is why `chosen` stays null in that case.
  const gateway = chosen ?? (active.length === 1 ? active[0]! : null);

  async function create({ code, name }: GatewayMethod) {
    // A second tap while the first request runs must not create a second payment.
    if (!gateway || isCreating) return;
    setCreating(true);
    const payment = {
      idSekolah,
      paymentMethod: code,
      amount: cart.totalAmount,
      nis: cart.nis,
      namaSiswa: cart.namaSiswa,
      kelas: cart.kelas,
      items: cart.items,
    };
    // The entry is asked for with the gateway and the whole payment, and its id travels along as
    // the idempotency key. What identifies the payment must therefore be in `payment` before this
    // line.
    const { id } = entryFor([gateway.id, payment]);
    const reply = await gateway.createPayment({ ...payment, idempotencyKey: id });
    setCreating(false);
    // Leaves before `closeEntries`, so after a refusal the entry stays open for another try.
    if (!reply.success) return void dialogService.fire('Gagal', reply.error, 'error');
    closeEntries([id]);
    // The reply does not have to name its gateway or method; they are added here, because the
    // waiting panel needs `provider` to ask for the status and `paymentName` for its note.
    onPaymentCreated({ ...reply.data, provider: gateway.id, paymentName: name });
  }

  if (gateways.isError)
    return (
      <ErrorState
        title="Payment gateway belum bisa dimuat"
        busy={gateways.isFetching}
        onRetry={() => void gateways.refetch()}
      />
    );
  // Must come before the test for an empty list: `active` is also empty while loading, and the
  // user would be told that no gateway is active.
  if (!gateways.data) return <Busy>Memuat payment gateway...</Busy>;
  if (active.length === 0)
    return (
      <div className="space-y-3 text-center text-sm">
        <div>
          <p className="font-semibold">Belum Ada Gateway Aktif</p>
          <p className="text-muted">
            Admin perlu mengaktifkan payment gateway di menu Pengaturan Keuangan → tab Payment Gateway.
          </p>
        </div>
        <Button wide onClick={onBack}>
          ← Kembali
        </Button>
      </div>
    );

  if (!gateway)
    return (
      <Step key="gateway" title="Pilih Gateway" note="Pilih penyedia pembayaran" onBack={onBack}>
        {active.map(plugin => (
          <Choice
            key={plugin.id}
            title={plugin.name}
            note={plugin.description}
            onClick={() => setChosen(plugin)}
          />
        ))}
      </Step>
    );
  // Back leads to the list of gateways only if there was a choice. With one gateway, clearing
  // `chosen` would select it again at once and the arrow would seem dead, so it leaves the picker
  // instead.
  if (!category)
    return (
      <Step
        key="category"
        title="Pilih Metode"
        note={`via ${gateway.name}`}
        onBack={active.length > 1 ? () => setChosen(null) : onBack}
        isTiled
      >
        {categoriesOf(gateway).map(each => (
          <Choice
            key={each}
            title={METHOD_CATEGORIES[each]}
            note={`${gateway.supportedMethods.filter(method => method.category === each).length} pilihan`}
            onClick={() => setCategory(each)}
          />
        ))}
      </Step>
    );
  return (
    <Step
      key="method"
      title="Pilih Bank/Channel"
      note={`${METHOD_CATEGORIES[category]} via ${gateway.name}`}
      onBack={() => setCategory(null)}
    >
      {isCreating ? (
        <Busy>Membuat tagihan pembayaran...</Busy>
      ) : (
        gateway.supportedMethods
          .filter(method => method.category === category)
          .map(method => (
            <Choice
              key={method.code}
              title={method.name}
              note={`Biaya: ${feeText(method)}`}
              onClick={() => void create(method)}
            />
          ))
      )}
    </Step>
  );
}

const Busy = ({ children }: { children: ReactNode }) => (
  <p className="flex items-center justify-center gap-2 py-6 text-muted text-sm">
    <Spinner className="size-4.5" /> {children}
  </p>
);

interface StepProps {
  title: string;
  note: string;
  onBack: () => void;
  isTiled?: boolean;
  children: ReactNode;
}

/**
 * The frame shared by the three steps. Each use has its own `key`, so React mounts a new one when
 * the step changes; without the keys the effect below would run for the first step only.
 */
function Step({ title, note, onBack, isTiled, children }: StepProps) {
  // Encloses the choices but not the arrow, so the focus lands on the first choice and Enter does
  // not lead back.
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Enter goes on where the last step has ended; the first step leaves the focus on the mode.
    if (document.activeElement === document.body) list.current?.querySelector('button')?.focus();
  }, []);
  return (
    <div>
      <div className="mb-2 flex items-center gap-1">
        <IconButton icon={ArrowLeft} label="Kembali" onClick={onBack} className="-ml-2" />
        <p className="min-w-0 text-sm leading-snug">
          <span className="block font-semibold">{title}</span>
          <span className="block truncate text-muted">{note}</span>
        </p>
      </div>
      <div
        ref={list}
        className={`grid max-h-64 gap-2 overflow-y-auto overscroll-contain p-0.5 ${isTiled ? 'grid-cols-2' : ''}`}
      >
        {children}
      </div>
    </div>
  );
}

/**
 * One tappable row. The explicit button type keeps a tap from submitting a form around the picker.
 */
const Choice = ({ title, note, onClick }: { title: string; note: string; onClick: () => void }) => (
  <button
    type="button"
    onClick={onClick}
    className="flex min-h-control items-center gap-2 rounded-control border border-edge/70 px-3 py-2 text-left text-sm transition-colors hover:border-edge hover:bg-sunken"
  >
    <span className="min-w-0 flex-1">
      <span className="block font-medium">{title}</span>
      <span className="block text-muted text-xs">{note}</span>
    </span>
    <ChevronRight className="size-4.5 shrink-0 text-faint" aria-hidden />
  </button>
);
