import type { ComponentType } from 'react';
import { screen } from '@/core/app/screen';
import type { BillMonthKey } from './shared/billMonths';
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

interface Slots {
  /** Takes the place of the cart's confirm button in the mode "Online". */
  OnlinePaymentPicker: ComponentType<{
    idSekolah: string;
    nis: string;
    namaSiswa: string;
    kelas: string;
    totalAmount: number;
    items: PaymentItem[];
    onPaymentCreated: (payment: PendingOnlinePayment) => void;
    onBack: () => void;
  }>;
  /** Lies over the cart until the payer has paid. */
  PaymentWaitingPanel: ComponentType<
    PendingOnlinePayment & {
      idSekolah: string;
      onPaid: () => void;
      onExpired: () => void;
      onClose: () => void;
    }
  >;
  /** The finance settings, opened from the profile menu. */
  PengaturanKeuanganModal: ComponentType<{ idSekolah: string; onClose: () => void; onSuccess: () => void }>;
  /** The counter's second mode. */
  VerifikasiQrisMandiri: ComponentType<{
    idSekolah: string;
    namaPetugas: string;
    onPaymentApproved: () => void;
  }>;
}

/** Screens that open inside others, each loaded on first use. The buttons that lead to one appear with its line here. */
export const slots: Partial<Slots> = {
  OnlinePaymentPicker: screen(() => import('./payments/OnlinePaymentPicker'), 'OnlinePaymentPicker'),
  PaymentWaitingPanel: screen(() => import('./payments/PaymentWaitingPanel'), 'PaymentWaitingPanel'),
  PengaturanKeuanganModal: screen(
    () => import('./settings/PengaturanKeuanganModal'),
    'PengaturanKeuanganModal',
  ),
  VerifikasiQrisMandiri: screen(() => import('./payments/VerifikasiQrisMandiri'), 'VerifikasiQrisMandiri'),
};
