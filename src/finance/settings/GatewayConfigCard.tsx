/*
 * Draws the card of one payment gateway and runs its two requests: storing the configuration
 * through `save-payment-config`, and trying the gateway with a small payment. Switch, mode and
 * typed keys live in local state, while `before` keeps the row they are compared with. A save
 * sends the changes, has the `payment_config` list read again and sets the form from the row found
 * there. The test is open only once `has_keys` says that keys are stored.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { Database } from '@/core/backend/database.types';
import { callFunction } from '@/core/backend/functions';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { changedFields } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import { randomUuid } from '@/core/lib/uuid';
import { settings } from '@/core/settings';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { Switch } from '@/ui/Switch';
import { TextField } from '@/ui/TextField';
import { useUnsaved } from '@/ui/unsaved';
import type { PaymentGatewayPlugin } from '../payments/payment';

/**
 * These names go into the request body as they are, because the save spreads the typed keys into
 * it. Renaming one here changes what the server function receives.
 */
type KeyField = 'serverKey' | 'clientKey' | 'merchantCode';

interface KeyLabel {
  field: KeyField;
  label: string;
  /** The form of the provider's key. */
  sample: string;
  /**
   * Such a field is shown as readable text, so it has no button for showing or hiding it.
   */
  isPlain?: boolean;
}

/**
 * Looked up by `plugin.id`. A plugin without an entry here still gets its card, but with no key
 * fields.
 */
const KEYS: Record<string, KeyLabel[]> = {
  midtrans: [
    { field: 'serverKey', label: 'Server Key', sample: 'SB-Mid-server-...' },
    { field: 'clientKey', label: 'Client Key', sample: 'SB-Mid-client-...' },
  ],
  tripay: [
    { field: 'serverKey', label: 'API Key', sample: 'DEV-...' },
    { field: 'clientKey', label: 'Private Key', sample: 'Private key Tripay...' },
    { field: 'merchantCode', label: 'Merchant Code', sample: 'T12345', isPlain: true },
  ],
};

const MODES = [
  { value: 'sandbox', label: 'Sandbox', text: 'Testing, uang tidak nyata' },
  { value: 'production', label: 'Production', text: 'Transaksi sungguhan' },
];

/**
 * Used for the payment and for its single item alike, so that the sum of the items agrees with the
 * total: 1 × 10,000 = 10,000.
 */
const TEST_AMOUNT = 10_000;

type PaymentConfig = Database['public']['Tables']['payment_config']['Row'];

interface GatewayConfigCardProps {
  idSekolah: string;
  plugin: PaymentGatewayPlugin;
  /**
   * Absent while the school has no row for this provider; the form then starts switched off and in
   * sandbox mode.
   */
  stored?: PaymentConfig;
}

/** One gateway: switched on or off, with keys that go to the server and never come back. */
export function GatewayConfigCard({ idSekolah, plugin, stored }: GatewayConfigCardProps) {
  // `stored` counts only on the first render. When the list is read again later, switch and mode
  // stay as they are until a save sets them.
  const [isActive, setActive] = useState(stored?.is_active ?? false);
  const [mode, setMode] = useState(stored?.mode ?? 'sandbox');
  // A field gets its entry when it is first typed in, and keeps an empty text when it is cleared
  // again. That is why both the unsaved check and the save look at the text and not at whether an
  // entry exists.
  const [typed, setTyped] = useState<Partial<Record<KeyField, string>>>({});
  /** What the form was filled from. */
  const [before, setBefore] = useState<Partial<PaymentConfig>>(stored ?? {});
  // Taken from the prop and not from `before`, so it follows every new reading of the list.
  const hasKeys = stored?.has_keys ?? false;
  const client = useQueryClient();
  // The defaults must be the same as those of the two states above. With no row, false is compared
  // with false and 'sandbox' with 'sandbox', so an untouched card doesn't count as changed.
  const isSwitched = isActive !== (before.is_active ?? false) || mode !== (before.mode ?? 'sandbox');
  useUnsaved(isSwitched || Object.values(typed).some(Boolean));

  // With `networkMode` 'always' the request is tried even when the browser counts as offline. It
  // then fails with a message, where the default mode would pause it and leave the button busy.
  const save = useMutation({
    mutationFn: async () => {
      // A field left empty isn't sent, and leaves the stored key alone.
      const keys = Object.fromEntries(Object.entries(typed).filter(([, text]) => text));
      // Compared with `before` and not with `stored`, which may have been read again since. A mode
      // that a colleague changed meanwhile would otherwise look like a choice made in this form.
      const change = changedFields(before, { is_active: isActive, mode });
      const { ok, error } = await callFunction('save-payment-config', {
        idSekolah,
        provider: plugin.id,
        isActive: change.is_active,
        mode: change.mode,
        ...keys,
      });
      // A refusal comes back as a value, so it is thrown to reach `onError`. The typed keys are
      // then still there for another try.
      if (!ok) throw new Error(error || 'Gagal menyimpan');
      const queryKey = ['payment_config', idSekolah];
      // Awaited so that the mounted list has been read again before the cache is searched. An
      // earlier look would find the old row and turn the switch back to it.
      await client.invalidateQueries({ queryKey });
      const now = client.getQueryData<PaymentConfig[]>(queryKey)?.find(row => row.provider === plugin.id);
      // With no row for this provider in the list, the form keeps what is on the screen.
      if (!now) return;
      setBefore(now);
      setActive(now.is_active);
      setMode(now.mode);
    },
    networkMode: 'always',
    // Emptying the keys also ends their part in the unsaved check; switch and mode were brought in
    // line with the new row before this runs.
    onSuccess: () => {
      // The server has the keys now; nobody reads them here again.
      setTyped({});
      dialogService.toast('Tersimpan!', 'success', `Konfigurasi ${plugin.id} berhasil disimpan.`);
    },
    onError: error => void dialogService.fire('Error', messageOf(error), 'error'),
  });

  // What is typed in the form plays no part in the test, since none of it is passed on. The random
  // part of the idempotency key makes every run a payment of its own and not a repeat of the last
  // one.
  const test = useMutation({
    mutationFn: async () => {
      const reply = await plugin.createPayment({
        idSekolah,
        paymentMethod: 'QRIS',
        amount: TEST_AMOUNT,
        nis: 'TEST',
        namaSiswa: 'Test Koneksi',
        kelas: '-',
        items: [
          {
            name: 'Test Payment',
            amount: TEST_AMOUNT,
            quantity: 1,
            kind: 'other',
            key: '__TEST__',
            year: '0000',
          },
        ],
        idempotencyKey: `gateway-test-${randomUuid()}`,
      });
      // A failed payment may come back as a reply as well as an exception; throwing here leads
      // both to the same message.
      if (!reply.success) throw new Error(reply.error || 'Gagal terhubung');
    },
    networkMode: 'always',
    onSuccess: () =>
      dialogService.toast('Koneksi Berhasil! ✅', 'success', `API ${plugin.id} terhubung dengan baik.`),
    onError: error => void dialogService.fire('Gagal Terhubung', messageOf(error), 'error'),
  });

  function submit() {
    // Keys are demanded only when a gateway is switched on that has none stored. With `isActive`
    // true and `hasKeys` true this is false, so empty fields pass; a gateway that stays off passes
    // too.
    const isNew = isActive && !hasKeys;
    const refuse = (text: string) => void dialogService.fire('Oops', text, 'warning');
    if (isNew && !typed.serverKey)
      return refuse('API Key / Server Key harus diisi untuk mengaktifkan gateway!');
    if (isNew && plugin.id === 'tripay' && !typed.merchantCode)
      return refuse('Merchant Code Tripay harus diisi!');
    save.mutate();
  }

  // The setting is a JSON text that maps plugin ids to addresses. It is parsed while rendering, so
  // it has to be valid JSON; an id without an entry gives undefined, and the dashboard button is
  // left out.
  const dashboard = (JSON.parse(settings.GATEWAY_DASHBOARD_URLS) as Record<string, string>)[plugin.id];
  return (
    <Card
      title={
        <>
          {plugin.name} {hasKeys && <Badge tone="good">Key Tersimpan</Badge>}{' '}
          {stored && <Badge tone={isActive ? 'accent' : 'neutral'}>{isActive ? 'Aktif' : 'Nonaktif'}</Badge>}
        </>
      }
      note={plugin.description}
      className={cx(isActive && 'border-accent ring-1 ring-accent')}
    >
      <div className="grid gap-3">
        <Switch label="Aktifkan Payment Gateway" checked={isActive} onChange={setActive} />
        <ChoiceTiles label="Mode" options={MODES} value={mode} onChange={setMode} />
        <p className="font-medium text-sm">
          {hasKeys
            ? 'Key sudah tersimpan di server. Isi ulang hanya jika ingin mengganti.'
            : 'Masukkan API key dari dashboard provider.'}
        </p>
        {(KEYS[plugin.id] ?? []).map(key => (
          <SecretField
            key={key.field}
            {...key}
            hasKeys={hasKeys}
            value={typed[key.field] ?? ''}
            onChange={text => setTyped({ ...typed, [key.field]: text })}
          />
        ))}
        <div className="mt-1 flex flex-wrap items-center gap-2">
          <Button variant="primary" busy={save.isPending} onClick={submit}>
            {save.isPending ? 'Menyimpan...' : 'Simpan Konfigurasi'}
          </Button>
          <Button busy={test.isPending} disabled={!hasKeys} onClick={() => test.mutate()}>
            {test.isPending ? 'Testing...' : 'Test'}
          </Button>
          {dashboard && (
            <Button variant="ghost" onClick={() => void hybridOpenUrl(dashboard)}>
              Buka Dashboard {plugin.name} →
            </Button>
          )}
        </div>
      </div>
    </Card>
  );
}

/**
 * `hasKeys` speaks for the gateway as a whole, so its fields all change their placeholder
 * together.
 */
interface SecretFieldProps extends KeyLabel {
  hasKeys: boolean;
  value: string;
  onChange: (text: string) => void;
}

function SecretField({ label, sample, isPlain, hasKeys, value, onChange }: SecretFieldProps) {
  const [isShown, setShown] = useState(false);
  // The number of dots is fixed and says nothing about the length of the stored key.
  const dots = isPlain ? '••••' : '••••••••';
  return (
    <TextField
      label={label}
      type={isPlain || isShown ? 'text' : 'password'}
      // Neither the browser's password store nor its proposals may take a key.
      autoComplete={isPlain ? 'off' : 'new-password'}
      spellCheck={false}
      placeholder={hasKeys ? `${dots}  (tersimpan aman di server)` : sample}
      value={value}
      onChange={onChange}
      end={
        !isPlain && (
          <IconButton
            icon={isShown ? EyeOff : Eye}
            size="sm"
            label={isShown ? `Sembunyikan ${label}` : `Tampilkan ${label}`}
            onClick={() => setShown(!isShown)}
          />
        )
      }
    />
  );
}
