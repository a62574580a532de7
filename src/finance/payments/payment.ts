import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { callFunction } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import type { PaymentItem, PendingOnlinePayment } from '../slots';
import { GATEWAYS, type Gateway } from './rules/gateways';

export type PaymentStatus = 'pending' | 'paid' | 'expired' | 'failed';

export interface CreatePaymentRequest {
  idSekolah: string;
  paymentMethod: string;
  /** Whole Rupiah; no fee is added. */
  amount: number;
  nis: string;
  namaSiswa: string;
  kelas: string;
  items: PaymentItem[];
  /** The same on every attempt at one payment, so that a lost answer costs nobody twice. Another payment has another. */
  idempotencyKey: string;
}

type CreatedPayment = Omit<PendingOnlinePayment, 'provider' | 'paymentName'>;

type Reply<T> = { success: true; data: T } | { success: false; error: string };

export interface PaymentGatewayPlugin extends Gateway {
  /** Never throws: a failure is a reply that says why. */
  createPayment(request: CreatePaymentRequest): Promise<Reply<CreatedPayment>>;
  checkStatus(reference: string, idSekolah: string): Promise<Reply<{ status: PaymentStatus }>>;
}

async function ask<T>(name: string, body: object, failure: string): Promise<Reply<T>> {
  const { ok, data, error } = await callFunction<{ data?: T }>(name, body);
  return ok && data?.data ? { success: true, data: data.data } : { success: false, error: error || failure };
}

const pluginOf = (gateway: Gateway): PaymentGatewayPlugin => ({
  ...gateway,
  createPayment: request =>
    ask('create-payment', { ...request, provider: gateway.id }, `Gagal membuat pembayaran ${gateway.name}`),
  checkStatus: (reference, idSekolah) =>
    ask(
      'check-payment-status',
      { reference, idSekolah, provider: gateway.id },
      'Gagal cek status pembayaran',
    ),
});

const plugins = new Map(GATEWAYS.map(gateway => [gateway.id, pluginOf(gateway)]));

/** The gateways that can collect money. Their keys and the talk with them are the server's. */
export const paymentGatewayRegistry = {
  getPlugin: (id: string) => plugins.get(id),
  getAllPlugins: () => [...plugins.values()],
  /** Those that the school has switched on. */
  async getActivePlugins(idSekolah: string): Promise<PaymentGatewayPlugin[]> {
    const active = await supabase
      .from('payment_config')
      .select('provider')
      .match({ id_sekolah: idSekolah, is_active: true })
      .order('provider');
    return rowsOf(active).flatMap(({ provider }) => plugins.get(provider) ?? []);
  },
};

export const activeGateways = (idSekolah: string) =>
  queryOptions({
    queryKey: ['payment_config', idSekolah, 'aktif'],
    // Names alone: the device's copy of an answer holds no functions.
    queryFn: async () => (await paymentGatewayRegistry.getActivePlugins(idSekolah)).map(({ id }) => id),
    select: ids => ids.flatMap(id => plugins.get(id) ?? []),
    staleTime: 0,
  });
