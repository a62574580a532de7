/*
 * Reads the school's `payment_config` rows and draws one `GatewayConfigCard` for each registered
 * plugin, below the card for the school's own QRIS code. The registry decides which cards appear,
 * not the rows: a plugin without a row gets its card with `stored` undefined. For the same reason
 * an empty list isn't treated as empty.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { AsyncView } from '@/ui/AsyncView';
import { Notice } from '@/ui/Notice';
import { SkeletonCard } from '@/ui/Skeleton';
import { paymentGatewayRegistry } from '../payments/payment';
import { GatewayConfigCard } from './GatewayConfigCard';
import { QrisMandiriSettingsCard } from './QrisMandiriSettingsCard';
import { useFresh } from './useFresh';

/**
 * `GatewayConfigCard` invalidates this same key after a save and then searches the cached array
 * for its provider. The key and the shape of the result must therefore change in both places
 * together.
 */
const gatewaySettings = (idSekolah: string) =>
  queryOptions({
    queryKey: ['payment_config', idSekolah],
    queryFn: async () =>
      rowsOf(await supabase.from('payment_config').select('*').eq('id_sekolah', idSekolah).order('provider')),
    staleTime: 0,
  });

/** The school's own QRIS code, and the gateways that collect for it. Each card is stored by a button of its own. */
export function PaymentGatewaySettingsTab({ idSekolah }: { idSekolah: string }) {
  // A `staleTime` of 0 makes the rows count as outdated at once, so opening the tab reads them
  // again even when the cache has some.
  const configs = useFresh(useQuery(gatewaySettings(idSekolah)));
  return (
    <div data-own-save className="grid gap-4 pb-2">
      <QrisMandiriSettingsCard idSekolah={idSekolah} />
      <h3 className="mt-2 text-base">Opsi Payment Gateway Otomatis (Midtrans / Tripay)</h3>
      <Notice title="Keamanan Terjamin">
        API key disimpan terenkripsi di server dan tidak pernah dikirim kembali ke browser. Hanya server (Edge
        Function) yang bisa mengakses key saat memproses pembayaran. Setelah disimpan, kolom key akan tampil
        kosong — ini normal dan sengaja untuk keamanan.
      </Notice>
      <AsyncView
        query={configs}
        errorTitle="Pengaturan payment gateway belum bisa dimuat"
        loading={<SkeletonCard />}
        isEmpty={() => false}
      >
        {rows => (
          <div className="grid gap-4 lg:grid-cols-2 lg:items-start">
            {paymentGatewayRegistry.getAllPlugins().map(plugin => (
              <GatewayConfigCard
                key={plugin.id}
                idSekolah={idSekolah}
                plugin={plugin}
                stored={rows.find(({ provider }) => provider === plugin.id)}
              />
            ))}
          </div>
        )}
      </AsyncView>
    </div>
  );
}
