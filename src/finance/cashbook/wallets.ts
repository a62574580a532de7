import { useQuery } from '@tanstack/react-query';
import { DEFAULT_FINANCE_SETTINGS, financeSettings } from '../settings/financeSettings';

export const [FOUNDATION, BOS] = DEFAULT_FINANCE_SETTINGS.dompet as [string, string];

/** The school's wallets and work units. */
export function useWallets(idSekolah: string) {
  const { data } = useQuery(financeSettings(idSekolah));
  const { dompet, unitKerja } = data ?? DEFAULT_FINANCE_SETTINGS;
  return { dompet, unitKerja };
}

/** The usual wallet when the school has it, else the one at that place in its list. */
export const walletAt = (dompet: readonly string[], usual: string, place = 0): string =>
  dompet.includes(usual) ? usual : (dompet[place] ?? dompet[0] ?? usual);

export const walletOptions = (dompet: readonly string[]) =>
  dompet.map(name => ({ value: name, label: `💳 ${name}` }));
