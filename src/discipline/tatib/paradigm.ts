import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { queryClient } from '@/core/backend/queryClient';
import { changeSettings } from '@/core/backend/writes';

/** "sra" is positive discipline: awards and restitution beside violations. "konvensional" only adds up sanctions. */
export type Paradigm = 'sra' | 'konvensional';

const isParadigm = (value: unknown): value is Paradigm => value === 'sra' || value === 'konvensional';

const deviceKey = (idSekolah: string) => `tavinelo_tatib_mode_${idSekolah}`;

/** The device's copy stands in while the school can't be asked; the launcher names its card by it. */
function onDevice(idSekolah: string): Paradigm | null {
  const copy = localStorage.getItem(deviceKey(idSekolah));
  return isParadigm(copy) ? copy : null;
}

/** The school's paradigm; null until somebody has chosen one. */
export const schoolParadigm = (idSekolah: string) =>
  queryOptions({
    queryKey: ['tatib_mode', idSekolah],
    networkMode: 'always',
    staleTime: 0,
    placeholderData: () => onDevice(idSekolah) ?? undefined,
    queryFn: async (): Promise<Paradigm | null> => {
      const { data, error } = await supabase
        .from('config')
        .select('mode:pengaturan_akademik->tatib_mode')
        .eq('id_sekolah', idSekolah)
        .maybeSingle();
      const stored = (data as { mode?: unknown } | null)?.mode;
      const copy = onDevice(idSekolah);
      // Without a copy nobody can say how this school works: that is no reason to take it for one that has not chosen.
      if (error && !copy) throw new Error(error.message);
      if (!isParadigm(stored)) return copy;
      localStorage.setItem(deviceKey(idSekolah), stored);
      return stored;
    },
  });

/** Chooses for the whole school. The device follows at once; resolves to whether the school's setting was saved. */
export async function saveParadigm(idSekolah: string, mode: Paradigm): Promise<boolean> {
  localStorage.setItem(deviceKey(idSekolah), mode);
  queryClient.setQueryData(schoolParadigm(idSekolah).queryKey, mode);
  try {
    await changeSettings(idSekolah, 'pengaturan_akademik', { tatib_mode: mode });
    return true;
  } catch (error) {
    console.error('Sync tatib_mode failed:', error);
    return false;
  }
}

/** What the book calls things in each paradigm. */
export const WORDS = {
  sra: {
    badge: 'Dispo (SRA)',
    pill: 'Dispo (Disiplin Positif SRA/MRA)',
    short: 'Dispo',
    gate: 'Gerbang Dispo',
    violations: 'Pembinaan',
    violation: 'Binaan',
    record: 'Catat',
    accent: 'emerald',
  },
  konvensional: {
    badge: 'Tatib',
    pill: 'Kedisiplinan Tatib Konvensional',
    short: 'Tatib',
    gate: 'Piket non-stop',
    violations: 'Pelanggaran',
    violation: 'Pelanggaran',
    record: 'Lapor',
    accent: 'rose',
  },
} as const satisfies Record<Paradigm, unknown>;
