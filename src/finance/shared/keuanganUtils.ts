import { dialogService } from '@/core/app/dialogService';
import { todayWib } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { inRupiah, showAmount } from '@/ui/numbers';

/** The finance year as all money rows carry it: "2627" for July 2026 to June 2027. */
export type KodeTahunAjaran = string;

/**
 * Folds a school year, however it is written, into its code; what is no year stays as it is. Older rows hold
 * "2024/2025" and "20242025": compare years only after both sides went through here.
 */
export function normalizeKodeTahunAjaran(value: unknown): KodeTahunAjaran {
  if (!value) return '';
  const text = String(value).trim();
  const digits = text.replace(/\D/g, '');
  if (digits.length === 8) return digits.slice(2, 4) + digits.slice(6);
  return digits.length === 4 ? digits : text;
}

const twoDigits = (year: number) => String(year % 100).padStart(2, '0');

/** By the same clock as the database, wherever the school is. */
function codeOf(date: Date): KodeTahunAjaran {
  const [year = 0, month = 0] = todayWib(date).split('-').map(Number);
  const first = month >= 7 ? year : year - 1;
  return twoDigits(first) + twoDigits(first + 1);
}

interface YearRecord {
  tahun_ajaran_aktif?: unknown;
  config?: { tahun_ajaran?: unknown } | null;
}

/** The running finance year. It turns on 1 July, whatever period the lessons are in. */
export function getActiveKodeTahunAjaran(record?: YearRecord | null): KodeTahunAjaran {
  const ofDevice = localStorage.getItem('TaviNelo_tahun_aktif')?.trim();
  return (
    normalizeKodeTahunAjaran(ofDevice || record?.tahun_ajaran_aktif || record?.config?.tahun_ajaran) ||
    codeOf(new Date())
  );
}

/** The finance year in which a day lies; without a readable day the running one. */
export function kodeTahunAjaranOfDate(value?: string | number | Date | null): KodeTahunAjaran {
  const date = value ? new Date(value) : null;
  return date && !Number.isNaN(date.getTime()) ? codeOf(date) : getActiveKodeTahunAjaran();
}

const currency = new Intl.NumberFormat('id-ID', {
  style: 'currency',
  currency: 'IDR',
  maximumFractionDigits: 0,
});

/** "Rp 1.250.000", "-Rp 50.000": receipts, vouchers, messages. */
export function formatRupiah(value: unknown): string {
  const amount = typeof value === 'string' ? Number.parseFloat(value) : Number(value);
  return inRupiah(showAmount(Math.round(amount) || 0));
}

/** The same with a blank that never breaks, for lists and notices. */
export const formatCurrency = (amount: number): string => currency.format(amount || 0);

/** The whole number at the start of a stored amount; nothing and what is no number count as 0. */
export const wholeRupiah = (value: unknown): number => Math.trunc(Number.parseFloat(String(value))) || 0;

/** Logs a failure of the finance screens and, with `notifyUser`, tells the user. Never throws. */
export function reportFinanceError(
  context: string,
  error: unknown,
  { notifyUser, userMessage }: { notifyUser?: boolean; userMessage?: string } = {},
): void {
  console.error(`[Keuangan:${context}] Error:`, error);
  if (!notifyUser) return;
  const detail = messageOf(error) || 'Terjadi kesalahan sistem';
  void dialogService.fire({
    icon: 'error',
    title: 'Peringatan Operasional Keuangan',
    text: userMessage ? `${userMessage} (${detail})` : detail,
    confirmButtonText: 'Mengerti',
  });
}
