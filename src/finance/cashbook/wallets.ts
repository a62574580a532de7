import { useQuery } from '@tanstack/react-query';
import { DEFAULT_FINANCE_SETTINGS, financeSettings } from '../settings/financeSettings';

export const [FOUNDATION, BOS] = DEFAULT_FINANCE_SETTINGS.dompet as [string, string];

/** The school's wallets and work units; none until they have been read. */
export function useWallets(idSekolah: string) {
  const { data } = useQuery(financeSettings(idSekolah));
  const { dompet = [], unitKerja = [] } = data ?? {};
  return { dompet, unitKerja };
}

export const NO_WALLET = 'Daftar dompet sekolah belum terbaca. Periksa koneksi, lalu coba lagi.';

/** The usual wallet when the school has it, else the one at that place in its list; empty while the list is unknown. */
export const walletAt = (dompet: readonly string[], usual: string, place = 0): string =>
  dompet.includes(usual) ? usual : (dompet[place] ?? dompet[0] ?? '');

export const walletOptions = (dompet: readonly string[]) =>
  dompet.map(name => ({ value: name, label: `💳 ${name}` }));
