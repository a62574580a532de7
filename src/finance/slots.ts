import { screen } from '@/core/app/screen';
import type { BillMonthKey } from './bills/billMonths';
import type { KodeTahunAjaran } from './shared/keuanganUtils';

/** One line of a cart that a gateway collects. */
export interface PaymentItem {
  name: string;
  amount: number;
  quantity: number;
  kind: 'spp' | 'other';
  /** The month's column or the bill's name. */
  key: BillMonthKey | (string & {});
  year: KodeTahunAjaran;
}

/** A gateway payment that waits for the payer. */
export interface PendingOnlinePayment {
  reference: string;
  provider: string;
  paymentName: string;
  amount: number;
  expiresAt: string;
  vaNumber?: string;
  qrCodeUrl?: string;
  payCode?: string;
  paymentUrl?: string;
}

/** Screens that open inside others, each loaded on first use. */
export const slots = {
  OnlinePaymentPicker: screen(() => import('./payments/OnlinePaymentPicker'), 'OnlinePaymentPicker'),
  PaymentWaitingPanel: screen(() => import('./payments/PaymentWaitingPanel'), 'PaymentWaitingPanel'),
  PengaturanKeuanganModal: screen(
    () => import('./settings/PengaturanKeuanganModal'),
    'PengaturanKeuanganModal',
  ),
  VerifikasiQrisMandiri: screen(() => import('./payments/VerifikasiQrisMandiri'), 'VerifikasiQrisMandiri'),
};
